import { Btn } from '../../ui/controls/Btn';
import { OpenedAccount } from './AccountHints';
import { cancelQrLogin, createAuthorizedQrLogin, getQrLoginRequest } from './qr-login-api';
import { ShownCodeView } from './ShownCodeView';
import { useShownCode, type ShownCodeRules } from './use-shown-code';
import styles from './Qr.module.css';

const RULES: ShownCodeRules = {
  open: createAuthorizedQrLogin,
  check: async ({ requestId }) => (await getQrLoginRequest(requestId)).status,
  checkEveryMs: 1500,
  checkFailure: 'Не удалось проверить код',
  endings: { expired: 'Код истёк', denied: 'Код отозван' },
  withdraw: ({ requestId }) => {
    cancelQrLogin(requestId).catch(() => {
      // The code expires by itself within minutes.
    });
  },
};

/** Shows the code of a signed-in device. The user scans or types it on a new device to sign in there. */
export function QrLoginCodePanel() {
  const code = useShownCode(RULES);
  if (code.status !== 'consumed') {
    return (
      <>
        <OpenedAccount />
        <ShownCodeView {...code} hint="Отсканируйте QR или введите код на новом устройстве." />
      </>
    );
  }
  return (
    <>
      <b className={styles.device}>Устройство подключено</b>
      <p className={styles.hint}>Новая сессия создана. Код больше не действует.</p>
      <Btn onClick={code.renew}>Новый код</Btn>
    </>
  );
}
