/*
 * Lists what the global search found, one button per entry. While a search runs, a waiting line
 * takes the place of the rows, and the section is marked busy for assistive technology. The rows
 * only describe an entry and report a press; opening it is up to the parent.
 */
import type { SearchEntry } from '../core/records/user';
import { initialsFrom, paletteColorFor } from '../core/text/initials';
import { PlainAvatar } from '../ui/look/PlainAvatar';
import { isClosedTo } from './global-search';
import styles from './GlobalResults.module.css';

interface GlobalResultsProps {
  entries: readonly SearchEntry[];
  isSearching: boolean;
  onOpen: (entry: SearchEntry) => void;
}

/** The people, groups, channels and bots that the service has found. They are shown below the user's own chats. */
export function GlobalResults({ entries, isSearching, onOpen }: GlobalResultsProps) {
  return (
    <section className={styles.results} aria-label="Глобальный поиск" aria-busy={isSearching}>
      {entries.length > 0 && <h3 className={styles.title}>Глобальный поиск</h3>}
      {isSearching ? (
        <p className={styles.wait}>Ищем…</p>
      ) : (
        entries.map((entry) => <ResultRow key={`${entry.kind}:${entry.id}`} entry={entry} onOpen={onOpen} />)
      )}
    </section>
  );
}

const KINDS: Record<SearchEntry['kind'], string> = { user: '', group: 'Группа', channel: 'Канал', bot: 'Бот' };

function ResultRow({ entry, onOpen }: { entry: SearchEntry; onOpen: (entry: SearchEntry) => void }) {
  const { id, kind, name, username, avatar, privateAccess } = entry;
  const isClosed = isClosedTo(entry);
  const details = [KINDS[kind], username && `@${username}`, privateAccess && 'Приватный'].filter(Boolean);
  // `aria-disabled` only announces the state. Unlike `disabled`, it keeps the button focusable,
  // and a press still reaches `onOpen`, which must cope with closed entries.
  return (
    <button
      type="button"
      aria-disabled={isClosed}
      title={isClosed ? 'Приватный — только по ссылке-приглашению' : undefined}
      className={styles.row}
      onClick={() => onOpen(entry)}
    >
      <PlainAvatar initials={initialsFrom(name)} color={paletteColorFor(id)} avatar={avatar} size={42} />
      <span className={styles.text}>
        <b>{name}</b>
        <span className={styles.details}>{details.join(' · ')}</span>
      </span>
    </button>
  );
}
