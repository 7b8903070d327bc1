import { TCIcon } from '../../ui/look/TCIcon';
import type { ChatEntry } from './chat-menu';
import styles from './ChatListRow.module.css';

export interface SwipeActionsProps {
  entries: readonly ChatEntry[];
  isOpen: boolean;
  /** The row slides back. */
  onClose: () => void;
}

/** The buttons that lie behind a row until it is swiped aside. */
export function SwipeActions({ entries, isOpen, onClose }: SwipeActionsProps) {
  return (
    <div className={styles.actions} inert={!isOpen}>
      {entries.map(({ name, short, onClick, ...entry }) => (
        <button
          key={name}
          type="button"
          className={styles[name]}
          onClick={(event) => {
            event.stopPropagation();
            onClose();
            onClick?.();
          }}
        >
          <TCIcon name={short?.icon ?? entry.icon} size={20} />
          {short?.label ?? entry.label}
        </button>
      ))}
    </div>
  );
}
