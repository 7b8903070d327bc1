import type { SearchEntry } from '../core/records/user';
import { type IconName, TCIcon } from '../ui/look/TCIcon';
import { PersonLine } from './PersonLine';
import styles from './UserPickRow.module.css';

export interface UserPickRowProps {
  entry: SearchEntry;
  onPick: (entry: SearchEntry) => void;
  /** Ticked or not, where several people can be picked. */
  selected?: boolean;
  /** Stands at the end of the row and shows what a press does. */
  icon?: IconName;
  disabled?: boolean;
}

/** A person or bot that a search has found and a press picks. */
export function UserPickRow({ entry, onPick, selected, icon, disabled }: UserPickRowProps) {
  const { id, name, username, avatar } = entry;
  const mark = selected ? 'check' : icon;
  return (
    <button
      type="button"
      aria-pressed={selected}
      disabled={disabled}
      className={styles.row}
      onClick={() => onPick(entry)}
    >
      <PersonLine id={id} name={name} note={username && `@${username}`} avatar={avatar} />
      {mark && (
        <span className={styles.mark}>
          <TCIcon name={mark} size={18} />
        </span>
      )}
    </button>
  );
}
