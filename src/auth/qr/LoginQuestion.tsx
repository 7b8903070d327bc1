import { useAuthStore } from '../../core/stores/auth-store';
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
  const user = useAuthStore((state) => state.user);
  // Whoever helps somebody else, or has two accounts, may think of the other one. Both can bear the same name.
  const handle = user?.username ? ` (@${user.username})` : '';
  return (
    <>
      {!isDecided && <p className={styles.question}>Разрешить этому устройству войти в аккаунт?</p>}
      {!isDecided && user && <p className={styles.hint}>{`На нём откроется ваш аккаунт «${user.name}»${handle}.`}</p>}
      {deviceName && (
        <dl className={styles.claim}>
          <dt>Устройство называет себя</dt>
          <dd>{deviceName}</dd>
        </dl>
      )}
    </>
  );
}
