import { createApprovalQrLogin, pollApprovalQrLogin } from './qr-login-api';
import { ShownCodeView } from './ShownCodeView';
import { useShownCode, type ShownCodeRules } from './use-shown-code';

const RULES: ShownCodeRules = {
  open: createApprovalQrLogin,
  check: async ({ requestId, verifier }) => {
    const status = await pollApprovalQrLogin(requestId, verifier);
    if (status === 'authenticated') location.replace('/');
    return status;
  },
  checkEveryMs: 1800,
  checkFailure: 'Не удалось проверить вход',
  endings: { expired: 'Код истёк', denied: 'Вход отклонён', consumed: 'Код уже использован' },
};

/** A new device's own code: whoever is signed in elsewhere scans or types it there, and lets this device in. */
export function QrLoginCodeGenerator() {
  return (
    <ShownCodeView {...useShownCode(RULES)} hint="Отсканируйте QR или введите код на устройстве, где вы уже вошли." />
  );
}
