import { useAuthStore } from '../../core/stores/auth-store';
import styles from './Qr.module.css';

/** Says whose account a new device will open. Whoever helps somebody else, or has two accounts, may think of the other one. */
export function OpenedAccount() {
  const user = useAuthStore((state) => state.user);
  if (!user) return null;
  // Both accounts can bear the same name.
  const handle = user.username ? ` (@${user.username})` : '';
  return <p className={styles.hint}>{`На новом устройстве откроется ваш аккаунт «${user.name}»${handle}.`}</p>;
}

/** Says before signing in whose account is open here, because the new one takes its place. */
export function ReplacedAccount() {
  const name = useAuthStore((state) => state.user?.name);
  if (name === undefined) return null;
  return <p className={styles.hint}>Сейчас здесь открыт аккаунт «{name}»: новый вход его сменит.</p>;
}
