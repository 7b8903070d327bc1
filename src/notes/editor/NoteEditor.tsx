/*
 * Lays out one note as a sheet: tools on top, the reminder form while it is open, then the title,
 * the body and the time of the last change. The text is not kept here: an edit goes to the notes
 * store, and the title field shows what comes back in `note`. Only the open state of the reminder
 * form is local, shared with the tools, whose bell switches it.
 */
import { useRef, useState } from 'react';
import { cn } from '../../ui/cn';
import { isBlank, type Note } from '../saving/note-records';
import { noteName } from '../saving/note-text';
import { formatNoteTime } from './note-times';
import { noteColorClass } from './note-colors';
import { type BodyEditor, NoteBody } from './NoteBody';
import { NoteReminderForm } from './NoteReminderForm';
import { NoteTools } from './NoteTools';
import { useMinute } from '../../ui/hooks/use-minute';
import { useNotesStore } from '../saving/notes-store';
import styles from './NoteEditor.module.css';

/** Shows and edits one note. Every change is saved at once. */
export function NoteEditor({ note }: { note: Note }) {
  const { id, title, updatedAt, refusal } = note;
  const body = useRef<BodyEditor>(null);
  const [isReminding, setReminding] = useState(false);
  // Takes only actions, without subscribing, so a change in the store reaches this component
  // through `note`.
  const { updateNote, writeNote, addReminder } = useNotesStore.getState();

  return (
    <article className={cn(styles.sheet, noteColorClass(note.color))}>
      <NoteTools note={note} isReminding={isReminding} onRemindingChange={setReminding} />
      {isReminding && (
        <NoteReminderForm
          noteTitle={noteName(note, 40, 'Заметка')}
          onSave={(label, at) => {
            // The form marks itself as decided before it calls this, so its removal by the next
            // line does not save the reminder a second time.
            addReminder(id, label, at);
            setReminding(false);
          }}
          onClose={() => setReminding(false)}
        />
      )}
      <input
        className={styles.title}
        placeholder="Заголовок..."
        aria-label="Заголовок заметки"
        autoComplete="off"
        value={title}
        onChange={({ target }) => updateNote(id, { title: target.value })}
        onKeyDown={(event) => {
          // While an input method composes a word, Enter confirms that word and must not leave the
          // title.
          if (event.key !== 'Enter' || event.nativeEvent.isComposing) return;
          // Otherwise the same Enter could still act after the focus has moved, and add a line to
          // the body.
          event.preventDefault();
          body.current?.focusStart();
        }}
      />
      <NoteBody
        ref={body}
        body={note.body}
        startsFocused={isBlank(note)}
        onChange={(html, shown) => writeNote(id, html, shown)}
      />
      {refusal && (
        <p role="alert" className={styles.refusal}>
          {`Не сохранено: ${refusal}`}
        </p>
      )}
      <footer className={styles.changed}>{`${formatNoteTime(updatedAt, useMinute())} · изменено`}</footer>
    </article>
  );
}
