/*
 * Renders the button for a note's colour and the one for its reminder. Whether the colours are
 * shown is state of this component, while the open state of the reminder form belongs to the
 * parent and comes in by props. A picked colour and a confirmed deletion go straight to the notes
 * store. With a pending reminder the second button shows its time and deletes it, otherwise it is
 * a bell that opens and closes the form.
 */
import { useRef, useState } from 'react';
import { Btn } from '../../ui/controls/Btn';
import { IconBtn } from '../../ui/controls/IconBtn';
import { named } from '../../ui/controls/named';
import { cn } from '../../ui/cn';
import { confirmAction } from '../../ui/layers/confirm-action';
import { useDismissKeys } from '../../ui/layers/use-dismiss-keys';
import { useReturningFocus } from '../../ui/layers/use-focus-inside';
import { NOTE_COLORS, noteColorClass } from './note-colors';
import type { Note } from '../saving/note-records';
import { formatReminderTime } from './note-times';
import { useMinute } from '../../ui/hooks/use-minute';
import { useNotesStore } from '../saving/notes-store';
import styles from './NoteTools.module.css';

interface NoteToolsProps {
  note: Note;
  isReminding: boolean;
  /**
   * Receives the wanted state, not a signal to switch: the bell passes `!isReminding`.
   */
  onRemindingChange: (isReminding: boolean) => void;
}

/** The buttons for the colour and the reminder of a note. */
export function NoteTools({ note, isReminding, onRemindingChange }: NoteToolsProps) {
  const [isChoosing, setChoosing] = useState(false);
  // Relative times such as "через 5 минут" change every minute.
  useMinute();
  const { reminder } = note;
  // A reminder that has fired counts as none, so the bell comes back and a new one can be set.
  const isReminderSet = reminder ? !reminder.fired : false;
  const { updateNote, deleteReminder } = useNotesStore.getState();

  const handleDelete = async () => {
    // Nothing is deleted until the question is answered with yes. The id is that of the note shown
    // at the press, even if another one is rendered while the question is open.
    if (await confirmAction('Удалить напоминание?', 'Удалить')) deleteReminder(note.id);
  };
  return (
    <div data-focus-frame className={styles.tools}>
      <button
        type="button"
        className={styles.color}
        {...named('Цвет заметки')}
        aria-expanded={isChoosing}
        onClick={() => setChoosing(!isChoosing)}
      />
      {isChoosing && (
        <ColorChoice
          color={note.color}
          onPick={(color) => updateNote(note.id, { color })}
          onClose={() => setChoosing(false)}
        />
      )}
      {reminder && isReminderSet ? (
        <Btn
          size="sm"
          variant="soft"
          icon="bell"
          title="Удалить напоминание"
          aria-label={`Удалить напоминание, ${formatReminderTime(reminder.at)}`}
          className={cn(styles.reminder, isChoosing && styles.short)}
          onClick={() => void handleDelete()}
        >
          <span>{formatReminderTime(reminder.at)}</span>
        </Btn>
      ) : (
        <IconBtn
          icon="bell"
          size={18}
          title="Напоминание"
          aria-expanded={isReminding}
          className={styles.reminder}
          onClick={() => onRemindingChange(!isReminding)}
        />
      )}
    </div>
  );
}

interface ColorChoiceProps {
  /**
   * May be a colour that is not offered. The buttons compare classes instead of keys, so an
   * unknown 'pink' gets the class of 'default' and marks the white button as pressed.
   */
  color: string;
  onPick: (color: string) => void;
  onClose: () => void;
}

/**
 * Mounted only while the colours are shown, so its hooks for keys and focus work just as long.
 */
function ColorChoice({ color, onPick, onClose }: ColorChoiceProps) {
  const choice = useRef<HTMLDivElement>(null);
  useDismissKeys(onClose);
  useReturningFocus(choice);
  return (
    <div ref={choice} role="group" aria-label="Цвет заметки" className={styles.colors}>
      {NOTE_COLORS.map(({ key, label }) => (
        <button
          key={key}
          type="button"
          {...named(label)}
          aria-pressed={noteColorClass(color) === noteColorClass(key)}
          className={cn(noteColorClass(key), key === 'default' && styles.plain)}
          onClick={() => {
            // The current colour can be picked too: it is passed on like the others, and the
            // choice closes.
            onPick(key);
            onClose();
          }}
        />
      ))}
    </div>
  );
}
