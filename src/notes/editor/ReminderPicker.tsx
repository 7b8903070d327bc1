import { useState } from 'react';
import { DateTimePicker } from '../../ui/controls/DateTimePicker';
import { formatPickerDateTime } from '../../ui/controls/picker-dates';

/** The chosen time as local text, and the month that the picker shows. */
export function useReminderTime(start: () => Date) {
  const [first] = useState(start);
  const [value, setValue] = useState(() => formatPickerDateTime(first));
  const [view, setView] = useState<'date' | 'time'>('date');
  const [shown, setShown] = useState({ month: first.getMonth(), year: first.getFullYear() });
  /** Chooses a given time, and shows its month. */
  const choose = (date: Date) => {
    setValue(formatPickerDateTime(date));
    setShown({ month: date.getMonth(), year: date.getFullYear() });
  };
  return { value, setValue, view, setView, shown, setShown, choose };
}

/** Chooses the time of a reminder. Past times are not possible. */
export function ReminderPicker({ time }: { time: ReturnType<typeof useReminderTime> }) {
  return (
    <DateTimePicker
      value={time.value}
      onChange={time.setValue}
      min={formatPickerDateTime()}
      view={time.view}
      onViewChange={time.setView}
      {...time.shown}
      onMonthChange={(month, year) => time.setShown({ month, year })}
    />
  );
}
