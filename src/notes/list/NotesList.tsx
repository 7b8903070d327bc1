import { useDeferredValue, useMemo } from 'react';
import { searchable } from '../../core/text/searchable';
import { Notice } from '../../ui/controls/Notice';
import { SearchInput } from '../../ui/controls/SearchInput';
import { Announced } from '../../ui/controls/Announced';
import { cn } from '../../ui/cn';
import { useLoadMoreSentinel } from '../../ui/hooks/use-load-more-sentinel';
import { TCIcon } from '../../ui/look/TCIcon';
import type { Note } from '../saving/note-records';
import { noteText } from '../saving/note-text';
import { NoteRow } from './NoteRow';
import { isNothingLoaded, useNotesStore } from '../saving/notes-store';
import { loadMoreNotesFromServer, loadAllNotes } from '../saving/notes-sync';
import { useMinute } from '../../ui/hooks/use-minute';
import type { NotesView } from './notes-view';
import rowStyles from './NoteRow.module.css';
import styles from './NotesList.module.css';

interface NotesListProps {
  /** Whether the first answer has arrived. Before that, an empty list does not mean that there are no notes. */
  isLoaded: boolean;
  view: NotesView;
  query: string;
  onQueryChange: (query: string) => void;
  onOpen: (noteId: string) => void;
  onDelete: (noteId: string) => void;
}

/** All notes, or the results of a search. Pinned notes come first. */
export function NotesList({ isLoaded, view, query, onQueryChange, onOpen, onDelete }: NotesListProps) {
  const state = useNotesStore();
  const { notes, hasMore, loadingMore, nextCursor } = state;
  // The device stores only unsent notes. Until the others are loaded, they must not look like the complete list.
  const isIncomplete = notes.length === 0 || hasMore;
  // Without a network nothing is requested, so no request can report an error.
  const loadError = state.loadError ?? (isLoaded && !loadingMore && isNothingLoaded(state) ? 'Нет сети' : null);
  const now = useMinute();
  // The search field reacts at once. A long list may follow a moment later.
  const wanted = useDeferredValue(query);
  const found = useMemo(() => findNotes(notes, wanted), [notes, wanted]);
  const isSearching = query.trim() !== '';
  // After a failure the user decides when to try again.
  const end = useLoadMoreSentinel(
    hasMore && !loadingMore && loadError === null && !isSearching && nextCursor !== null,
    () => void loadMoreNotesFromServer(),
    nextCursor,
  );

  const [pinned, others] = [found.filter((note) => note.pinned), found.filter((note) => !note.pinned)];
  const rowsOf = (group: readonly Note[]) => (
    <ul className={cn(rowStyles.rows, view === 'list' && rowStyles.lines)}>
      {group.map((note) => (
        <NoteRow key={note.id} note={note} now={now} onOpen={onOpen} onPin={pinNote} onDelete={onDelete} />
      ))}
    </ul>
  );
  return (
    <>
      <SearchInput
        placeholder="Поиск"
        aria-label="Поиск по заметкам"
        autoComplete="off"
        value={query}
        onChange={({ target }) => onQueryChange(target.value)}
      />
      {pinned.length > 0 && (
        <section>
          <h3 className={styles.group}>
            <TCIcon name="pin" size={14} /> Закреплённые
          </h3>
          {rowsOf(pinned)}
        </section>
      )}
      {others.length > 0 && (
        <section className={cn(pinned.length === 0 && styles.only)}>
          {pinned.length > 0 && <h3 className={styles.group}>Остальные</h3>}
          {rowsOf(others)}
        </section>
      )}
      <Announced>
        {notes.length > 0 && found.length === 0 && <Notice state="empty" title="Ничего не найдено" />}
      </Announced>
      {isIncomplete && !loadingMore && loadError !== null && <LoadFailure reason={loadError} />}
      {notes.length === 0 && loadError === null && !loadingMore && isLoaded && (
        <Notice state="empty" icon="note" title="Нет заметок" note="Нажмите + чтобы создать первую заметку" />
      )}
      {loadingMore && <Notice state="loading" title="Загрузка заметок…" />}
      <div ref={end} />
    </>
  );
}

const LoadFailure = ({ reason }: { reason: string }) => (
  <Notice
    state="failed"
    icon="note"
    title="Не удалось загрузить заметки"
    error={new Error(reason)}
    note={reason}
    onRetry={() => void loadAllNotes()}
  />
);

const pinNote = (noteId: string, pinned: boolean) => useNotesStore.getState().pinNote(noteId, pinned);

/** Finds the typed text in the notes, in upper or lower case. */
function findNotes(notes: readonly Note[], query: string): readonly Note[] {
  if (!query.trim()) return notes;
  const wanted = searchable(query);
  return notes.filter((note) => searchable(note.title).includes(wanted) || searchable(noteText(note)).includes(wanted));
}
