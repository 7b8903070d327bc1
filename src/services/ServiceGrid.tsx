/*
 * Lays out one tile per entry, in the order given, and hands the whole pressed entry to `onPick`,
 * not just its id.
 */
import type { ServiceEntry } from './service-entries';
import styles from './ServicesMenu.module.css';
import { ServiceTile } from './ServiceTile';

interface ServiceGridProps {
  entries: readonly ServiceEntry[];
  onPick: (entry: ServiceEntry) => void;
}

export const ServiceGrid = ({ entries, onPick }: ServiceGridProps) => (
  <div className={styles.grid}>
    {entries.map((entry) => (
      <ServiceTile key={entry.id} svc={entry} onClick={() => onPick(entry)} />
    ))}
  </div>
);
