import { useAuthStore } from '../../core/stores/auth-store';
import styles from './Qr.module.css';

/** Says before signing in whose account is open here, because the new one takes its place. */
export function ReplacedAccount() {
  const name = useAuthStore((state) => state.user?.name);
  if (name === undefined) return null;
  return <p className={styles.hint}>Сейчас здесь открыт аккаунт «{name}»: новый вход его сменит.</p>;
}
