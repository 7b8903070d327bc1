/*
 * Offers archiving and deleting for the selected chats, and lets the dismiss keys end the
 * selection. It keeps no state and does not hide itself at a count of 0, so the parent decides
 * when it is mounted. The keys are bound for just as long.
 */
import { TCIcon } from '../ui/look/TCIcon';
import { useDismissKeys } from '../ui/layers/use-dismiss-keys';
import { shielded } from '../ui/second-press';
import styles from './SelectionBar.module.css';

interface SelectionBarProps {
  count: number;
  onArchive: () => void;
  onDelete: () => void;
  /** Ends the selection. */
  onEnd: () => void;
}

/** The actions for all selected chats. */
export function SelectionBar({ count, onArchive, onDelete, onEnd }: SelectionBarProps) {
  useDismissKeys(onEnd);
  return (
    <div role="toolbar" aria-label="Действия с выбранными чатами" className={styles.bar}>
      <button type="button" onClick={shielded(onArchive)}>
        <TCIcon name="archive" size={20} />
        <span>{`В архив (${count})`}</span>
      </button>
      <button type="button" className={styles.danger} onClick={onDelete}>
        <TCIcon name="trash" size={20} />
        <span>{`Удалить (${count})`}</span>
      </button>
    </div>
  );
}
