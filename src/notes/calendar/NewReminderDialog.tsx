/*
 * Lets the user write a reminder and saves it as a new note with a time attached. The fields live
 * in a draft hook that the caller runs, while the dialog only reads and changes them. The quick
 * buttons and the picker set the same time value, which is parsed again on each render to decide
 * whether the reminder can be created.
 */
import { useState } from 'react';
import { Btn } from '../../ui/controls/Btn';
import { Input } from '../../ui/controls/Input';
import { parsePickerDate } from '../../ui/controls/picker-dates';
import { TextArea } from '../../ui/controls/TextArea';
import { Modal } from '../../ui/layers/Modal';
import { noteBodyOfText } from '../saving/note-text';
import { minutesLater } from '../editor/note-times';
import { useMinute } from '../../ui/hooks/use-minute';
import { useNotesStore } from '../saving/notes-store';
import { ReminderPicker, useReminderTime } from '../editor/ReminderPicker';
import styles from './Calendar.module.css';

/** The draft of a new reminder. It stays when the dialog closes, and is lost when the calendar closes. */
export function useNewReminder() {
  const [title, setTitle] = useState('');
  const [details, setDetails] = useState('');
  // The first suggestion is one hour ahead.
  const time = useReminderTime(() => minutesLater(new Date(), 60));
  return { title, setTitle, details, setDetails, time };
}

interface NewReminderDialogProps {
  draft: ReturnType<typeof useNewReminder>;
  onClose: () => void;
}

/** Creates a reminder: a blue note with a time. */
export function NewReminderDialog({ draft, onClose }: NewReminderDialogProps) {
  const { title, setTitle, details, setDetails, time } = draft;
  const now = useMinute();
  const at = parsePickerDate(time.value);
  // A title of spaces is not enough, and the time must lie strictly in the future. An unreadable
  // time parses to null and also keeps the button disabled.
  const isReady = title.trim() !== '' && at !== null && at.getTime() > now;

  const handleCreate = () => {
    // Checked again with the real clock, because the time used for the button was read at the last
    // render and may have passed since.
    if (!at || at.getTime() <= Date.now()) return;
    const { addNote, addReminder } = useNotesStore.getState();
    const label = title.trim();
    // The note has to come first, because the reminder is attached by its id.
    const note = addNote({ title: label, body: noteBodyOfText(details.trim()), color: 'blue' });
    addReminder(note.id, label, at.toISOString());
    // The draft outlives the dialog, so the saved text would otherwise appear again in the next
    // reminder.
    setTitle('');
    setDetails('');
    onClose();
  };
  return (
    <Modal title="Новое напоминание" className={styles.dialog} onClose={onClose}>
      <Input
        label="Название"
        placeholder="О чём напомнить"
        // oxlint-disable-next-line jsx-a11y/no-autofocus -- the dialog was opened to write here
        autoFocus
        autoComplete="off"
        value={title}
        onChange={({ target }) => setTitle(target.value)}
      />
      <TextArea
        label="Заметка"
        placeholder="Дополнительные детали"
        rows={3}
        className={styles.words}
        value={details}
        onChange={({ target }) => setDetails(target.value)}
      />
      <ReminderPicker time={time} />
      <div className={styles.quick}>
        <Btn size="sm" variant="secondary" onClick={() => time.choose(minutesLater(new Date(), 60))}>
          Через час
        </Btn>
        <Btn size="sm" variant="secondary" onClick={() => time.choose(tomorrowMorning(new Date()))}>
          Завтра, 09:00
        </Btn>
      </div>
      <Btn disabled={!isReady} onClick={handleCreate}>
        Создать напоминание
      </Btn>
    </Modal>
  );
}

/**
 * Nine o'clock local time on the next calendar day. Date carries the overflow: on 31 January the
 * day is 32, which becomes 1 February.
 */
const tomorrowMorning = (now: Date): Date => new Date(now.getFullYear(), now.getMonth(), now.getDate() + 1, 9);
