import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { Btn } from '../../ui/controls/Btn';
import { IconBtn } from '../../ui/controls/IconBtn';
import { Input } from '../../ui/controls/Input';
import { parsePickerDate } from '../../ui/controls/picker-dates';
import { useBackHandler } from '../../ui/hooks/use-back-handler';
import { useEscapeKey } from '../../ui/hooks/use-escape-key';
import { showInAppToast } from '../../ui/layers/in-app-toast';
import { useReturningFocus } from '../../ui/layers/use-focus-inside';
import { TCIcon } from '../../ui/look/TCIcon';
import { minutesLater } from './note-times';
import { ReminderPicker, useReminderTime } from './ReminderPicker';
import styles from './NoteReminderForm.module.css';

const PAST = {
  id: 'past-reminder',
  title: 'Напоминание не сохранено',
  body: 'Это время уже прошло. Выберите другое.',
  tone: 'error',
} as const;

interface NoteReminderFormProps {
  /** The default text of the reminder. */
  noteTitle: string;
  onSave: (label: string, at: string) => void;
  onClose: () => void;
}

/**
 * Asks for the time and the text of a reminder. Like the note's text, a chosen time or a written text is saved without a
 * press on the button, too, when the user goes on or leaves. Only "Отмена", the cross and Escape drop it.
 */
export function NoteReminderForm({ noteTitle, onSave, onClose }: NoteReminderFormProps) {
  const form = useRef<HTMLElement>(null);
  useReturningFocus(form);
  // Until the user types, the text follows the note, whose title another device may change.
  const [label, setLabel] = useState<string | null>(null);
  const time = useReminderTime(() => minutesLater(new Date(), 30));
  const [suggested] = useState(time.value);
  const isDecided = useRef(false);

  const handleSave = () => {
    const at = parsePickerDate(time.value);
    if (!at || at.getTime() <= Date.now()) return showInAppToast(PAST);
    isDecided.current = true;
    onSave(label || noteTitle, at.toISOString());
  };
  const handleCancel = () => {
    isDecided.current = true;
    onClose();
  };
  const isOnTop = useBackHandler(onClose);
  useEscapeKey(() => isOnTop() && handleCancel());

  const keepChoice = useEffectEvent(() => {
    const isWritten = Boolean(label?.trim()) && label !== noteTitle;
    if (!isDecided.current && (isWritten || time.value !== suggested)) handleSave();
  });
  useEffect(() => {
    const leave = () => keepChoice();
    // The notes are handed over on the same event, after this.
    window.addEventListener('pagehide', leave, true);
    return () => {
      window.removeEventListener('pagehide', leave, true);
      leave();
    };
  }, []);
  return (
    <section ref={form} aria-label="Напоминание" className={styles.form}>
      <header>
        <TCIcon name="bell" size={18} />
        <b>Напоминание</b>
        <IconBtn icon="close" size={18} title="Закрыть" onClick={handleCancel} />
      </header>
      <div className={styles.fields}>
        <div className={styles.side}>
          <Input
            placeholder="Текст напоминания"
            aria-label="Текст напоминания"
            value={label ?? noteTitle}
            onChange={({ target }) => setLabel(target.value)}
          />
          <div className={styles.answers}>
            <Btn size="sm" onClick={handleSave}>
              Сохранить
            </Btn>
            <Btn size="sm" variant="secondary" onClick={handleCancel}>
              Отмена
            </Btn>
          </div>
        </div>
        <ReminderPicker time={time} />
      </div>
    </section>
  );
}
