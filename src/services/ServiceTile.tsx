/*
 * Draws a service as a button with an icon, an optional badge and its label. A locked entry gets a
 * lock icon and a "скоро" badge in place of its own, and its tooltip says the same instead of
 * naming the purpose.
 */
import { cn } from '../ui/cn';
import { TCIcon } from '../ui/look/TCIcon';
import type { ServiceEntry } from './service-entries';
import styles from './ServicesMenu.module.css';

interface ServiceTileProps {
  svc: ServiceEntry;
  onClick: () => void;
}

/** One service in the menu. An announced service cannot be opened yet. */
export function ServiceTile({ svc, onClick }: ServiceTileProps) {
  // Locking sets only aria-disabled, so a locked button still gets clicks and calls onClick. The
  // receiver has to ignore them.
  const { icon, label, sub, badge, locked = false, route } = svc;
  return (
    <button
      type="button"
      title={locked ? `${label} · скоро` : `${label} — ${sub}`}
      aria-disabled={locked}
      className={cn(styles.service, locked && styles.locked)}
      onClick={onClick}
    >
      <span className={cn(styles.tile, route && styles.own)}>
        <TCIcon name={locked ? 'lock' : icon} size={26} />
        {badge && !locked && <span className={styles.badge}>{badge}</span>}
        {locked && <span className={cn(styles.badge, styles.soon)}>скоро</span>}
      </span>
      {label}
    </button>
  );
}
