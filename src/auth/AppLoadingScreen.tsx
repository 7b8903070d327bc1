import { GateFrame } from './GateFrame';
import styles from './AppLoadingScreen.module.css';

/** Shown while the service is asked who is signed in. */
export function AppLoadingScreen({ label = 'Проверяем…' }: { label?: string }) {
  return (
    <GateFrame hasLogo>
      <p className={styles.line} role="status">
        <span className={styles.ring} />
        {label}
      </p>
    </GateFrame>
  );
}
