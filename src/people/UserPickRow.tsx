import type { SearchEntry } from '../core/records/user';
import { type IconName, TCIcon } from '../ui/look/TCIcon';
import { shielded } from '../ui/second-press';
import { PersonLine } from './PersonLine';
import styles from './UserPickRow.module.css';

interface UserPickRowProps {
  entry: SearchEntry;
  onPick: (entry: SearchEntry) => void;
  /** Whether the row is ticked. Only where several people can be chosen. */
  selected?: boolean;
  /** An icon at the end of the row for the action of a press. */
  icon?: IconName;
  disabled?: boolean;
}

/** A person or bot among the search results. A press chooses the entry. */
export function UserPickRow({ entry, onPick, selected, icon, disabled }: UserPickRowProps) {
  const { id, name, username, avatar } = entry;
  const mark = selected ? 'check' : icon;
  return (
    <button
      type="button"
      aria-pressed={selected}
      disabled={disabled}
      className={styles.row}
      onClick={shielded(() => onPick(entry))}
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
