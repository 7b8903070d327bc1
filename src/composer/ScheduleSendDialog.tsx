/*
 * Holds a date as the picker's text until the user confirms it, then hands it on as an ISO string.
 * The picker reports each choice to this dialog, which keeps the value, the open view and the
 * shown month, and passes them back as props. A chosen time is checked against the clock on
 * submit, and a refused one leaves the dialog open with an error that the next choice clears.
 */
import { useState } from 'react';
import { Btn } from '../ui/controls/Btn';
import { DateTimePicker } from '../ui/controls/DateTimePicker';
import { formatPickerDateTime, parsePickerDate } from '../ui/controls/picker-dates';
import { Modal } from '../ui/layers/Modal';
import styles from './ScheduleSendDialog.module.css';

interface ScheduleSendDialogProps {
  /** Receives the chosen time in ISO format. */
  onSubmit: (scheduledAt: string) => void;
  /** Returns to the menu that has opened the dialog. */
  onBack: () => void;
  onClose: () => void;
}

/** Lets the user choose when a message will be sent. */
export function ScheduleSendDialog({ onSubmit, onBack, onClose }: ScheduleSendDialogProps) {
  const [value, setValue] = useState('');
  const [error, setError] = useState('');
  // One minute after the dialog opened, computed once, so the picker's minimum doesn't shift
  // between renders. It can therefore fall behind the clock: with an opening at 12:00 and a choice
  // of 12:01, a submit at 12:05 still has to be refused by `handleSubmit`.
  const [earliest] = useState(() => new Date(Date.now() + 60_000));
  const [view, setView] = useState<'date' | 'time'>('date');
  // The month counts from 0, as `getMonth` returns it.
  const [shown, setShown] = useState({ month: earliest.getMonth(), year: earliest.getFullYear() });

  const handleSubmit = () => {
    const date = parsePickerDate(value);
    if (!date) return;
    if (date.getTime() <= Date.now()) setError('Это время уже прошло. Выберите другое.');
    else onSubmit(date.toISOString());
  };

  return (
    <Modal title="Запланировать отправку" isQuestion className={styles.dialog} onClose={onClose}>
      <DateTimePicker
        value={value}
        min={formatPickerDateTime(earliest)}
        view={view}
        {...shown}
        onChange={(chosen) => {
          setValue(chosen);
          setError('');
        }}
        onViewChange={setView}
        onMonthChange={(month, year) => setShown({ month, year })}
      />
      <p role="alert" className={styles.error}>
        {error}
      </p>
      <div className={styles.buttons}>
        <Btn variant="secondary" onClick={onBack}>
          Назад
        </Btn>
        <Btn icon="timer" disabled={!value} onClick={handleSubmit}>
          Запланировать
        </Btn>
      </div>
    </Modal>
  );
}
