/*
 * Searches for people and toggles them in and out of the member list of a new group. The list
 * belongs to the parent: the chips and the result rows both call `handleToggle`, which hands a new
 * array to `onChange` and leaves the given one untouched. Only the search text and the last query
 * that led to a toggle are kept here.
 */
import { useRef, useState } from 'react';
import type { SearchEntry } from '../../core/records/user';
import { Announced } from '../../ui/controls/Announced';
import { Notice } from '../../ui/controls/Notice';
import { RemoveBtn } from '../../ui/controls/RemoveBtn';
import { SearchInput } from '../../ui/controls/SearchInput';
import { personKey, usePeopleSearch } from '../../people/use-people-search';
import { UserPickRow } from '../../people/UserPickRow';
import styles from './NewChat.module.css';

interface NewGroupMembersProps {
  /** The members in the order in which they were chosen. */
  members: readonly SearchEntry[];
  onChange: (members: readonly SearchEntry[]) => void;
}

/** Finds and collects the first members of a new group. */
export function NewGroupMembers({ members, onChange }: NewGroupMembersProps) {
  const [query, setQuery] = useState('');
  /** The last search that has led to a member. */
  const answered = useRef('');
  const { found, isSearching, failure } = usePeopleSearch(query, PEOPLE);
  // Holds keys and not objects, since a later search may return the same person as a different
  // object.
  const picked = new Set(members.map(personKey));

  const handleToggle = (person: SearchEntry) => {
    const key = personKey(person);
    // Kept in a ref because it only matters at the next click on the field and needs no redraw.
    answered.current = query;
    // With members A and B, toggling B gives A alone, and toggling C gives A, B, C. Someone
    // removed and chosen again moves to the end.
    onChange(picked.has(key) ? members.filter((member) => personKey(member) !== key) : [...members, person]);
  };

  return (
    <>
      <SearchInput
        placeholder="Добавить участников"
        aria-label="Добавить участников"
        value={query}
        onChange={(event) => setQuery(event.target.value)}
        // The next name replaces the old one.
        onClick={({ currentTarget }) => {
          // After picking a person for "an", the first click selects "an" so that typing replaces
          // it. If the query was edited since, the text is left alone.
          if (query === answered.current) currentTarget.select();
          // Cleared on the first click, so a second click can place the cursor inside the text.
          answered.current = '';
        }}
        // Otherwise Enter would create the group while the user is still searching for members.
        onKeyDown={(event) => event.key === 'Enter' && event.preventDefault()}
      />
      {members.length > 0 && (
        <ul className={styles.chips} aria-label="Выбранные участники">
          {members.map((person) => (
            <li key={personKey(person)} className={styles.chip}>
              {person.name}
              <RemoveBtn aria-label={`Убрать: ${person.name}`} onClick={() => handleToggle(person)} />
            </li>
          ))}
        </ul>
      )}
      {failure && <Notice {...failure} />}
      <Announced>
        {query.trim() && !isSearching && !failure && found.length === 0 && (
          <Notice state="empty" title="Ничего не найдено" />
        )}
      </Announced>
      {found.length > 0 && (
        <div className={styles.people}>
          {found.map((person) => (
            <UserPickRow
              key={personKey(person)}
              entry={person}
              selected={picked.has(personKey(person))}
              onPick={handleToggle}
            />
          ))}
        </div>
      )}
    </>
  );
}

const PEOPLE = ['user'] as const;
