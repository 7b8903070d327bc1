/*
 * Renders the colour button with its palette, and the bell for the reminder of a note. Changes go
 * straight to the notes store, while the note itself comes in through props. Whether the palette
 * is open is kept here, but whether a reminder is being set belongs to the parent, which the bell
 * only asks to switch.
 */
import { useState } from 'react';
import { Btn } from '../ui/controls/Btn';
import { IconBtn } from '../ui/controls/IconBtn';
import { cn } from '../ui/cn';
import { confirmAction } from '../ui/layers/confirm-action';
import { NOTE_COLORS, noteColorClass } from './note-colors';
import type { Note } from './note-records';
import { formatReminderTime } from './note-times';
import { useMinute } from '../ui/hooks/use-minute';
import { useNotesStore } from './notes-store';
import styles from './NoteTools.module.css';

interface NoteToolsProps {
  note: Note;
  isReminding: boolean;
  onRemindingChange: (isReminding: boolean) => void;
}

/** The colour of a note and its reminder. */
export function NoteTools({ note, isReminding, onRemindingChange }: NoteToolsProps) {
  const [isChoosing, setChoosing] = useState(false);
  // "In 5 minutes" changes by itself.
  useMinute();
  // A reminder that has fired counts as none: the button with its time gives way to the plain
  // bell, which can start a new one.
  const { reminder } = note;
  // Reads the actions once per render without subscribing, so a change in the store alone does not
  // render this component again.
  const { updateNote, deleteReminder } = useNotesStore.getState();

  const handleDelete = async (reminderId: string) => {
    // The id was fixed at the click, so what gets deleted is the reminder shown then, even if the
    // note has received another one while the question was open.
    if (await confirmAction('Удалить напоминание?', 'Удалить')) deleteReminder(reminderId);
  };
  return (
    <div className={styles.tools}>
      <button
        type="button"
        className={styles.color}
        title="Цвет заметки"
        aria-label="Цвет заметки"
        aria-expanded={isChoosing}
        onClick={() => setChoosing(!isChoosing)}
      />
      {isChoosing && (
        <div role="group" aria-label="Цвет заметки" className={styles.colors}>
          {NOTE_COLORS.map(({ key, label }) => (
            <button
              key={key}
              type="button"
              title={label}
              aria-label={label}
              aria-pressed={noteColorClass(note.color) === noteColorClass(key)}
              className={cn(noteColorClass(key), key === 'default' && styles.plain)}
              onClick={() => {
                // Only the key is stored. The palette marks the current colour by comparing
                // classes, so keys that share a class are marked together.
                updateNote(note.id, { color: key });
                setChoosing(false);
              }}
            />
          ))}
        </div>
      )}
      {reminder && !reminder.fired ? (
        <Btn
          size="sm"
          variant="soft"
          icon="bell"
          title="Удалить напоминание"
          aria-label={`Удалить напоминание, ${formatReminderTime(reminder.at)}`}
          className={cn(styles.reminder, isChoosing && styles.short)}
          onClick={() => void handleDelete(reminder.id)}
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
