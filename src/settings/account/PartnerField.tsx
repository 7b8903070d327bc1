import { getSignedInUserId } from '../../core/stores/signed-in-user';
import { usePeopleSearch } from '../../people/use-people-search';
import { UserPickRow } from '../../people/UserPickRow';
import { Input } from '../../ui/controls/Input';
import { Notice } from '../../ui/controls/Notice';
import styles from './Account.module.css';

const MIN_QUERY = 2;
const MAX_FOUND = 6;
const PAUSE_MS = 250;

interface PartnerFieldProps {
  name: string;
  /** Whether the name belongs to a person chosen from the list. */
  isPicked: boolean;
  /** The id is empty while the user is typing. */
  onChange: (userId: string, name: string) => void;
}

/** Finds the person whom the user's relationship status is about. */
export function PartnerField({ name, isPicked, onChange }: PartnerFieldProps) {
  const query = name.trim();
  const isWanted = !isPicked && query.length >= MIN_QUERY;
  const { found, isSearching, failure } = usePeopleSearch(isWanted ? query : '', ['user'], PAUSE_MS);
  const ownId = getSignedInUserId();
  return (
    <div>
      <Input
        label="В кого"
        maxLength={80}
        autoComplete="off"
        value={name}
        onChange={(event) => onChange('', event.target.value)}
      />
      {isSearching && (
        <p role="status" className={styles.searching}>
          Ищем...
        </p>
      )}
      {failure && <Notice {...failure} />}
      {found
        .filter(({ id }) => id !== ownId)
        .slice(0, MAX_FOUND)
        .map((entry) => (
          <UserPickRow key={entry.id} entry={entry} onPick={() => onChange(entry.id, entry.name)} />
        ))}
    </div>
  );
}
