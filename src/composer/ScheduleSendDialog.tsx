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

/** The last shown month. The dialog opens with it the next time, as long as one of its days is left. */
let lastMonth: { month: number; year: number } | undefined;

/** Lets the user choose when a message will be sent. */
export function ScheduleSendDialog({ onSubmit, onBack, onClose }: ScheduleSendDialogProps) {
  const [value, setValue] = useState('');
  const [error, setError] = useState('');
  const [earliest] = useState(() => new Date(Date.now() + 60_000));
  const [view, setView] = useState<'date' | 'time'>('date');
  const [shown, setShown] = useState(() => {
    const hasDaysLeft = lastMonth && new Date(lastMonth.year, lastMonth.month + 1) > earliest;
    return lastMonth && hasDaysLeft ? lastMonth : { month: earliest.getMonth(), year: earliest.getFullYear() };
  });

  const showMonth = (month: number, year: number) => {
    lastMonth = { month, year };
    setShown(lastMonth);
  };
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
        onMonthChange={showMonth}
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
