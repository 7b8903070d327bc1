/*
 * Shows a switch and, while it is on, one row per day with its opening times. Nothing is stored
 * here: a time input reports one value, the row names the field, the card completes it to the full
 * record of that day, and the parent merges the day into the week. Hours stay with the parent
 * while the switch is off, so they reappear when it is turned on.
 */
import { useId } from 'react';
import { Card } from '../ui/controls/Card';
import { SwitchRow } from '../ui/controls/Rows';
import { Toggle } from '../ui/controls/Toggle';
import { BUSINESS_DAY_KEYS, BUSINESS_DAY_LABELS, type DayHours, type WorkHours } from './business-draft';
import styles from './Business.module.css';

interface WorkHoursCardProps {
  isOn: boolean;
  hours: WorkHours;
  onSwitch: (isOn: boolean) => void;
  /**
   * Gets only the changed day, but that day with all its fields. If start changes to 10:00, open
   * and end are copied from the current hours.
   */
  onChange: (days: Partial<WorkHours>) => void;
}

/** The days and hours when the business is open. */
export function WorkHoursCard({ isOn, hours, onSwitch, onChange }: WorkHoursCardProps) {
  return (
    <Card>
      <SwitchRow
        icon="clock"
        tone="purple"
        title="Указать рабочее время"
        note="Клиенты видят часы работы в вашем профиле"
        on={isOn}
        onChange={onSwitch}
      />
      {isOn && (
        <div className={styles.days}>
          {BUSINESS_DAY_KEYS.map((day, index) => (
            <DayRow
              key={day}
              label={BUSINESS_DAY_LABELS[index] ?? day}
              hours={hours[day]}
              onChange={(changed) => onChange({ [day]: { ...hours[day], ...changed } })}
            />
          ))}
        </div>
      )}
    </Card>
  );
}

interface DayRowProps {
  label: string;
  hours: DayHours;
  /**
   * Gets only the changed field. Closing a day sends just open, so its start and end are kept and
   * come back when the day is opened again.
   */
  onChange: (hours: Partial<DayHours>) => void;
}

function DayRow({ label, hours: { open, start, end }, onChange }: DayRowProps) {
  // Connects the visible day name with its toggle, so a click on the name switches the day. The id
  // differs for each row.
  const toggleId = useId();
  return (
    <div className={styles.day}>
      <Toggle id={toggleId} on={open} onChange={(isOpen) => onChange({ open: isOpen })} label={label} />
      <label htmlFor={toggleId}>
        <b>{label}</b>
        {!open && <span>Выходной</span>}
      </label>
      {open && (
        <>
          <TimeInput label={`${label}, начало`} value={start} onChange={(time) => onChange({ start: time })} />
          —
          <TimeInput label={`${label}, конец`} value={end} onChange={(time) => onChange({ end: time })} />
        </>
      )}
    </div>
  );
}

interface TimeInputProps {
  label: string;
  /**
   * A time input works with 24-hour text such as "09:30", whatever format the browser displays.
   */
  value: string;
  onChange: (time: string) => void;
}

/** An incomplete time is ignored, so the last complete one stays. */
const TimeInput = ({ label, value, onChange }: TimeInputProps) => (
  <input
    type="time"
    aria-label={label}
    className={styles.time}
    value={value}
    onChange={({ target }) => target.value && onChange(target.value)}
  />
);
