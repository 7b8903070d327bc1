import { leavePage } from '../../core/connection/leave-page';
import { createApprovalQrLogin, pollApprovalQrLogin } from './qr-login-api';
import { ShownCodeView } from './ShownCodeView';
import { useShownCode, type ShownCodeRules } from './use-shown-code';

const RULES: ShownCodeRules = {
  open: createApprovalQrLogin,
  check: async ({ requestId, verifier }) => {
    const status = await pollApprovalQrLogin(requestId, verifier);
    if (status === 'authenticated') void leavePage('/');
    return status;
  },
  checkEveryMs: 1800,
  checkFailure: 'Не удалось проверить вход',
  endings: { expired: 'Код истёк', denied: 'Вход отклонён', consumed: 'Код уже использован' },
};

/** Shows the code of a new device. The user scans or types it on a signed-in device to allow the new one. */
export function QrLoginCodeGenerator() {
  return (
    <ShownCodeView {...useShownCode(RULES)} hint="Отсканируйте QR или введите код на устройстве, где вы уже вошли." />
  );
}
