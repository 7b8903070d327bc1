import { useRef, useState } from 'react';
import { Btn } from '../../ui/controls/Btn';
import { IconBtn } from '../../ui/controls/IconBtn';
import { Input } from '../../ui/controls/Input';
import { parsePickerDate } from '../../ui/controls/picker-dates';
import { useDismissKeys } from '../../ui/layers/use-dismiss-keys';
import { useReturningFocus } from '../../ui/layers/use-focus-inside';
import { TCIcon } from '../../ui/look/TCIcon';
import { minutesLater } from './note-times';
import { ReminderPicker, useReminderTime } from './ReminderPicker';
import styles from './NoteReminderForm.module.css';

interface NoteReminderFormProps {
  /** The default text of the reminder. */
  noteTitle: string;
  onSave: (label: string, at: string) => void;
  onClose: () => void;
}

/** Asks for the time and the text of a reminder. */
export function NoteReminderForm({ noteTitle, onSave, onClose }: NoteReminderFormProps) {
  const form = useRef<HTMLElement>(null);
  useDismissKeys(onClose);
  useReturningFocus(form);
  const [label, setLabel] = useState(noteTitle);
  const time = useReminderTime(() => minutesLater(new Date(), 30));

  const handleSave = () => {
    const at = parsePickerDate(time.value);
    if (at && at.getTime() > Date.now()) onSave(label || noteTitle, at.toISOString());
  };
  return (
    <section ref={form} aria-label="Напоминание" className={styles.form}>
      <header>
        <TCIcon name="bell" size={18} />
        <b>Напоминание</b>
        <IconBtn icon="close" size={18} title="Закрыть" onClick={onClose} />
      </header>
      <div className={styles.fields}>
        <div className={styles.side}>
          <Input
            placeholder="Текст напоминания"
            aria-label="Текст напоминания"
            value={label}
            onChange={({ target }) => setLabel(target.value)}
          />
          <div className={styles.answers}>
            <Btn size="sm" onClick={handleSave}>
              Сохранить
            </Btn>
            <Btn size="sm" variant="secondary" onClick={onClose}>
              Отмена
            </Btn>
          </div>
        </div>
        <ReminderPicker time={time} />
      </div>
    </section>
  );
}
