import { useState } from 'react';
import { Btn } from '../ui/controls/Btn';
import { DateTimePicker } from '../ui/controls/DateTimePicker';
import { formatPickerDateTime, parsePickerDate } from '../ui/controls/picker-dates';
import { Modal } from '../ui/layers/Modal';
import styles from './ScheduleSendDialog.module.css';

interface ScheduleSendDialogProps {
  /** Gets the chosen moment as an ISO time. */
  onSubmit: (scheduledAt: string) => void;
  /** Leads back to the menu that the dialog came from. */
  onBack: () => void;
  onClose: () => void;
}

/** What was looked at last, for the next time. */
let lastView: { view: 'date' | 'time'; month: number; year: number } | undefined;

/** Chooses when a message goes out. */
export function ScheduleSendDialog({ onSubmit, onBack, onClose }: ScheduleSendDialogProps) {
  const [value, setValue] = useState('');
  const [error, setError] = useState('');
  const [earliest] = useState(() => formatPickerDateTime(new Date(Date.now() + 60_000)));
  const [place, setPlace] = useState(() => {
    const now = new Date();
    return lastView ?? { view: 'date' as const, month: now.getMonth(), year: now.getFullYear() };
  });

  const look = (change: Partial<typeof place>) => {
    lastView = { ...place, ...change };
    setPlace(lastView);
  };
  const handleSubmit = () => {
    const date = parsePickerDate(value);
    if (!date) return;
    if (date.getTime() <= Date.now()) setError('Это время уже прошло. Выберите другое.');
    else onSubmit(date.toISOString());
  };

  return (
    <Modal title="Запланировать отправку" isQuestion className={styles.dialog} onClose={onClose} onBack={onBack}>
      <DateTimePicker
        value={value}
        min={earliest}
        view={place.view}
        month={place.month}
        year={place.year}
        onChange={(chosen) => {
          setValue(chosen);
          setError('');
        }}
        onViewChange={(view) => look({ view })}
        onMonthChange={(month, year) => look({ month, year })}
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
