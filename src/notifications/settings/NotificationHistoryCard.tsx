/*
 * Joins the switch for the notification history with the list itself. The entries come from
 * useNotifHistory, while the switch is controlled by the parent through props. When it is on, the
 * card shows either an empty state or the count, a clear button and one row per entry.
 */
import { pluralRu } from '../../core/text/plural';
import { Btn } from '../../ui/controls/Btn';
import { Card } from '../../ui/controls/Card';
import { Notice } from '../../ui/controls/Notice';
import { SwitchRow } from '../../ui/controls/Rows';
import { confirmAction } from '../../ui/layers/confirm-action';
import { useNotifHistory } from '../notif-history';
import styles from './NotificationHistory.module.css';
import { NotificationHistoryRow } from './NotificationHistoryRow';

/**
 * These names match the props of SwitchRow, because the card spreads them into it unchanged.
 */
interface NotificationHistoryCardProps {
  disabled: boolean;
  on: boolean;
  onChange: (on: boolean) => void;
}

/** The last notifications of this device. Turning the history off only hides them. */
export function NotificationHistoryCard(props: NotificationHistoryCardProps) {
  const { entries, clear } = useNotifHistory();
  const handleClear = async () => {
    // Clearing waits for the answer of the dialog and does not happen if the user declines.
    if (await confirmAction('Очистить историю уведомлений?')) clear();
  };

  // The three word forms for the count follow Russian plural rules: 1 уведомление, 2 уведомления,
  // 5 уведомлений.
  return (
    <Card>
      <SwitchRow icon="bell" title="Хранить историю" note="Последние 100 уведомлений" {...props} />
      {props.on && entries.length === 0 && <Notice state="empty" title="Уведомлений пока нет" />}
      {props.on && entries.length > 0 && (
        <>
          <div className={styles.head}>
            <span>{`${entries.length} ${pluralRu(entries.length, 'уведомление', 'уведомления', 'уведомлений')}`}</span>
            <Btn size="sm" variant="ghost" onClick={() => void handleClear()}>
              Очистить
            </Btn>
          </div>
          <div className={styles.list}>
            {entries.map((entry) => (
              <NotificationHistoryRow key={entry.id} entry={entry} />
            ))}
          </div>
        </>
      )}
    </Card>
  );
}
