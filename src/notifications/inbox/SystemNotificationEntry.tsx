/*
 * Draws one row of the inbox and keeps no state: every change goes out through `onOpen` and
 * `onHide`. The row has two separate buttons side by side, so a press on the cross does not also
 * open the entry. `readAt` decides how the row stands out, and `actionUrl` decides whether an
 * arrow shows.
 */
import { userTimeLabel } from '../../core/stores/user-clock';
import { IconBtn } from '../../ui/controls/IconBtn';
import { IconTile } from '../../ui/look/IconTile';
import { TCIcon } from '../../ui/look/TCIcon';
import { shielded } from '../../ui/second-press';
import { noticeTarget } from '../push-content/notification-links';
import { systemNotificationIcon } from './system-notifications';
import type { SystemNotification } from './system-notifications-api';
import styles from './SystemNotificationsPanel.module.css';

interface SystemNotificationEntryProps {
  entry: SystemNotification;
  /**
   * Runs also for an entry without an arrow: the whole text is a button either way.
   */
  onOpen: () => void;
  onHide: () => void;
}

export function SystemNotificationEntry({ entry, onOpen, onHide }: SystemNotificationEntryProps) {
  // Without `readAt` the entry counts as unread and gets the accent tile and the dot. `at` goes
  // unchanged into `dateTime`, and only the visible label is formatted.
  const { title, body, at, readAt, actionUrl } = entry;
  return (
    <div className={styles.entry}>
      <button type="button" className={styles.open} onClick={shielded(onOpen)}>
        <IconTile icon={systemNotificationIcon(entry)} tone={readAt ? 'neutral' : 'accent'} />
        <span className={styles.text}>
          <span className={styles.top}>
            <b>{title}</b>
            {!readAt && <i className={styles.dot} role="img" aria-label="Не прочитано" title="Не прочитано" />}
            <time dateTime={at}>{userTimeLabel(at)}</time>
          </span>
          <span className={styles.body}>{body}</span>
        </span>
        <span className={styles.side}>{noticeTarget(actionUrl) && <TCIcon name="chev-r" size={16} />}</span>
      </button>
      <IconBtn icon="close" size={16} title="Скрыть" className={styles.hide} onClick={onHide} />
    </div>
  );
}
