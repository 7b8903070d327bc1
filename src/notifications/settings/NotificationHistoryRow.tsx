/*
 * Draws one entry of the notification history with its chat, time and text, and adds the
 * interactive part if the entry has one.
 */
import { userTimeLabel } from '../../core/stores/user-clock';
import type { NotificationHistoryEntry } from '../notif-history';
import { InteractiveNotificationActions } from './InteractiveNotificationActions';
import styles from './NotificationHistory.module.css';

/**
 * The timestamp has to be a valid date, because toISOString throws a RangeError otherwise and the
 * row could not render.
 */
export function NotificationHistoryRow({ entry }: { entry: NotificationHistoryEntry }) {
  return (
    <article className={styles.row}>
      <div className={styles.top}>
        <b>{entry.chatName}</b>
        <time dateTime={new Date(entry.ts).toISOString()}>{historyTime(entry.ts)}</time>
      </div>
      <p className={styles.body}>{entry.body}</p>
      {entry.interactive && <InteractiveNotificationActions entry={entry} block={entry.interactive} />}
    </article>
  );
}

/** "14:05" today, "09.06 14:05" on all other days. */
function historyTime(ts: number, now = new Date()): string {
  const date = new Date(ts);
  // Pads to two digits. Months count from 0, so 9 June has getMonth() 5 and becomes "09.06".
  const two = (value: number) => String(value).padStart(2, '0');
  const clock = userTimeLabel(date);
  // Compares calendar days and not elapsed hours: at 00:10 an entry from 23:50 already carries its
  // date.
  if (date.toDateString() === now.toDateString()) return clock;
  return `${two(date.getDate())}.${two(date.getMonth() + 1)} ${clock}`;
}
