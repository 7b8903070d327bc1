import type { CSSProperties, RefObject } from 'react';
import { TCIcon } from '../../ui/look/TCIcon';
import styles from './ArchiveRow.module.css';

interface ArchiveRowProps {
  ref: RefObject<HTMLDivElement | null>;
  isRevealed: boolean;
  onOpen: () => void;
}

/** The row that opens the archive. It is hidden above the first chat until the user pulls the list down. */
export function ArchiveRow({ ref, isRevealed, onOpen }: ArchiveRowProps) {
  const style = { '--revealed': isRevealed ? 1 : 0 } as CSSProperties;
  return (
    <div ref={ref} className={styles.slide} style={style} inert={!isRevealed}>
      <button type="button" aria-label="Открыть архив" className={styles.button} onClick={onOpen}>
        <span className={styles.icon}>
          <TCIcon name="archive" size={24} />
        </span>
        Архив
      </button>
    </div>
  );
}
