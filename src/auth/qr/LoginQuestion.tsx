import { listStoredAccounts } from '../../core/account/stored-accounts';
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
  // Whoever has two accounts on a phone may think of the other one. Both can bear the same name.
  const isInDoubt = !isDecided && user !== null && listStoredAccounts().length > 1;
  const handle = user?.username ? ` (@${user.username})` : '';
  return (
    <>
      {!isDecided && <p className={styles.question}>Разрешить этому устройству войти в аккаунт?</p>}
      {isInDoubt && <p className={styles.hint}>{`Сейчас открыт аккаунт «${user.name}»${handle}.`}</p>}
      {deviceName && (
        <dl className={styles.claim}>
          <dt>Устройство называет себя</dt>
          <dd>{deviceName}</dd>
        </dl>
      )}
    </>
  );
}
