/*
 * Lets the user edit the text of a message and saves it as a note, with a reminder if one is
 * switched on. The dialog keeps its own copy of the text and the chosen time until saving. The
 * note is then added first, because the reminder needs its id, and a toast tells which of the two
 * results came about.
 */
import { useState } from 'react';
import { Btn } from '../ui/controls/Btn';
import { parsePickerDate } from '../ui/controls/picker-dates';
import { TextArea } from '../ui/controls/TextArea';
import { showInAppToast } from '../ui/layers/in-app-toast';
import { Modal } from '../ui/layers/Modal';
import { TCIcon } from '../ui/look/TCIcon';
import { noteBodyOfText } from './saving/note-text';
import { useNotesStore } from './saving/notes-store';
import { ReminderPicker, useReminderTime } from './editor/ReminderPicker';
import styles from './SaveAsNoteModal.module.css';

interface SaveAsNoteModalProps {
  text: string;
  /** The author of the message; empty when there is none. */
  senderName: string;
  onClose: () => void;
}

/** Saves the text of a message as a note, with an optional reminder. */
export function SaveAsNoteModal({ text: given, senderName, onClose }: SaveAsNoteModalProps) {
  // The given text is only the starting value; a later change of the prop does not overwrite what
  // the user has typed.
  const [text, setText] = useState(given);
  const [isReminding, setReminding] = useState(false);
  const time = useReminderTime(nextFullHour);

  const handleSave = () => {
    const { addNote, addReminder } = useNotesStore.getState();
    // An empty sender name gives an empty title rather than a lone "От".
    const title = senderName && `От ${senderName}`;
    const note = addNote({ title, body: noteBodyOfText(text) });
    const at = isReminding ? parsePickerDate(time.value) : null;
    // The time is checked at the moment of saving, as it may have passed while the dialog was
    // open. A missing or past time does not stop the note: it is saved without a reminder, and the
    // toast says so.
    const hasReminder = at !== null && at.getTime() > Date.now();
    // The label is the first 60 UTF-16 units of the text, then the title if the text is empty,
    // then a general word.
    if (hasReminder) addReminder(note.id, text.slice(0, 60) || title || 'Напоминание', at.toISOString());
    showInAppToast({
      id: `note-saved-${Date.now()}`,
      title: 'Таво.Заметки',
      body: hasReminder ? 'Заметка сохранена с напоминанием' : 'Сохранено в заметки',
      tone: 'success',
    });
    onClose();
  };
  return (
    <Modal
      headerStart={<TCIcon name="doc" size={20} className={styles.icon} />}
      title="Сохранить как заметку"
      className={styles.sheet}
      onClose={onClose}
    >
      <TextArea
        placeholder="Текст заметки..."
        aria-label="Текст заметки"
        rows={4}
        value={text}
        onChange={({ target }) => setText(target.value)}
      />
      <button
        type="button"
        role="switch"
        aria-checked={isReminding}
        className={styles.reminding}
        onClick={() => setReminding(!isReminding)}
      >
        <TCIcon name="bell" size={18} />
        <span>{isReminding ? 'Напоминание включено' : 'Добавить напоминание'}</span>
        <i />
      </button>
      {isReminding && <ReminderPicker time={time} />}
      <div className={styles.answers}>
        <Btn icon="check" onClick={handleSave}>
          Сохранить
        </Btn>
        <Btn variant="secondary" onClick={onClose}>
          Отмена
        </Btn>
      </div>
    </Modal>
  );
}

function nextFullHour(): Date {
  const now = new Date();
  // Minutes are left out and so become zero: 14:20 gives 15:00, and 14:00 gives 15:00 too. At
  // 23:40 the hour is 24, which Date carries over to midnight of the next day.
  return new Date(now.getFullYear(), now.getMonth(), now.getDate(), now.getHours() + 1);
}
