import { OpenedAccount } from './AccountHints';
import type { QrLoginRequest } from './qr-login-api';
import styles from './Qr.module.css';

interface LoginQuestionProps {
  request: QrLoginRequest;
  isDecided: boolean;
}

/**
 * Asks whether a device may sign in. Anybody can send such a request and name the device as they like, so the name must
 * not look like a text of the app.
 */
export function LoginQuestion({ request: { deviceName }, isDecided }: LoginQuestionProps) {
  return (
    <>
      {!isDecided && (
        <>
          <p className={styles.question}>Разрешить этому устройству войти в аккаунт?</p>
          <OpenedAccount />
        </>
      )}
      {deviceName && (
        <dl className={styles.claim}>
          <dt>Устройство называет себя</dt>
          <dd>{deviceName}</dd>
        </dl>
      )}
    </>
  );
}
