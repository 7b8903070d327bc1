import { TCIcon } from '../ui/TCIcon';
import { useBackHandler } from '../ui/use-back-handler';
import { useEscapeKey } from '../ui/use-escape-key';
import styles from './SelectionBar.module.css';

export interface SelectionBarProps {
  count: number;
  onArchive: () => void;
  onDelete: () => void;
  /** Gives up the selection. */
  onEnd: () => void;
}

/** What can be done with all picked chats. */
export function SelectionBar({ count, onArchive, onDelete, onEnd }: SelectionBarProps) {
  const isOnTop = useBackHandler(onEnd);
  useEscapeKey(() => {
    if (!isOnTop()) return false;
    onEnd();
    return true;
  });
  return (
    <div role="toolbar" aria-label="Действия с выбранными чатами" className={styles.bar}>
      <button type="button" onClick={onArchive}>
        <TCIcon name="archive" size={20} />В архив ({count})
      </button>
      <button type="button" className={styles.danger} onClick={onDelete}>
        <TCIcon name="trash" size={20} />
        Удалить ({count})
      </button>
    </div>
  );
}
