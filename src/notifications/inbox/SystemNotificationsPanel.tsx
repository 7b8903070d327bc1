/*
 * Shows the notifications grouped by day, with a filter, and lets the user open, hide, mark or
 * delete them. The chosen tab goes into `useSystemNotifications`, which returns the entries, the
 * state of loading and the actions on them. The numbers in the subtitle and on the tabs come from
 * a separate source, `useNotificationCounts`, so they do not depend on how many pages are loaded.
 * Errors of loading are read from the query, while the panel itself remembers only a failed
 * deletion.
 */
import { useRef, useState } from 'react';
import { messageOf } from '../../core/api/api-errors';
import { pluralRu } from '../../core/text/plural';
import { nextMidnight } from '../../core/text/times';
import { hasBackHandler } from '../../platform/browser/back-handlers';
import { Btn } from '../../ui/controls/Btn';
import { IconBtn } from '../../ui/controls/IconBtn';
import { Notice } from '../../ui/controls/Notice';
import { PageFrame } from '../../ui/controls/PageFrame';
import { Tabs } from '../../ui/controls/Tabs';
import { useEscapeKey } from '../../ui/hooks/use-escape-key';
import { useNow } from '../../ui/hooks/use-now';
import { askToConfirm } from '../../ui/layers/confirm-action';
import { useMeantPresses } from '../../ui/use-meant-presses';
import { noticeTarget } from '../push-content/notification-links';
import { openNoticeTarget } from '../received/open-notice';
import { useNotificationCounts } from './notification-counts';
import { groupByDay } from './system-notifications';
import { reportSystemNotificationAction, type SystemNotification } from './system-notifications-api';
import { SystemNotificationEntry } from './SystemNotificationEntry';
import styles from './SystemNotificationsPanel.module.css';
import { type InboxTab, useSystemNotifications } from './use-system-notifications';

/**
 * The keys are the tab ids, because the empty state is looked up with `EMPTY[tab]`. A new tab
 * needs its own text here.
 */
const EMPTY = {
  all: { icon: 'bell', title: 'Уведомлений пока нет', note: 'Важные новости и события появятся здесь.' },
  unread: { icon: 'delivered', title: 'Новых уведомлений нет', note: 'Здесь появятся непрочитанные уведомления.' },
} as const;

/** Nobody has seen a change that is younger than this. */
const UNSEEN_MS = 300;

/**
 * Finds the rows by the class that `SystemNotificationEntry` puts on its outer element, so the two
 * must keep using the same name from the shared stylesheet. Day headings lack the class and are
 * left out. The spread makes an array, since the live collection has no `map`.
 */
const readRows = (list: HTMLElement) =>
  [...list.getElementsByClassName(styles.entry ?? '')].map((element) => {
    // These are distances from the top of the window, so they hold only until the next scroll or
    // change of layout.
    const { top, bottom } = element.getBoundingClientRect();
    return { element, top, bottom };
  });

/** The inbox with the notifications of the service. */
export function SystemNotificationsPanel({ onClose }: { onClose: () => void }) {
  const [tab, setTab] = useState<InboxTab>('all');
  // Holds the text of a failed deletion. It stays when the tab changes and goes away with a manual
  // refresh or the next confirmed deletion.
  const [failure, setFailure] = useState('');
  const counts = useNotificationCounts();
  const { query, entries, reload, markRead, markAllRead, hide, deleteAll } = useSystemNotifications(tab);
  const { isFetchingNextPage, hasNextPage, isFetchNextPageError } = query;
  // `isFetching` is also true while a further page loads, so that case is taken out. While page 2
  // loads, this is false and the button below the list stays, disabled. During a reload it is true
  // and the button disappears.
  const isLoading = query.isFetching && !isFetchingNextPage;
  // Goes into `groupByDay`: which day an entry falls under, seen from today, changes at midnight.
  const now = useNow(nextMidnight);
  const list = useRef<HTMLDivElement>(null);
  // Every rendering may move the entries: a failure stands above them.
  const presses = useMeantPresses({ list, readRows, content: {}, ownAct: tab, unseenMs: UNSEEN_MS });
  // While a back handler is registered, Escape leaves the panel open and the callback returns
  // false instead.
  useEscapeKey(() => (hasBackHandler() ? false : onClose()));

  const open = (entry: SystemNotification) => {
    // Not awaited, so the link opens without waiting for the service.
    void markRead(entry);
    const target = noticeTarget(entry.actionUrl);
    // An entry that leads nowhere ends here: it is marked as read, but no click is reported. The
    // arrow in the row depends on the same `noticeTarget`, so it shows just where a press goes on.
    if (!target) return;
    void reportSystemNotificationAction(entry.key, 'click');
    openNoticeTarget(target);
  };
  const handleReload = () => {
    setFailure('');
    reload();
  };
  const handleDeleteAll = async () => {
    const isSure = await askToConfirm({
      title: 'Удалить все уведомления?',
      message: 'Системные уведомления исчезнут из списка на всех ваших устройствах.',
      confirmLabel: 'Удалить все',
      cancelLabel: 'Отмена',
      danger: true,
    });
    // A refusal changes nothing, and the text of an earlier failure stays too.
    if (!isSure) return;
    setFailure('');
    try {
      // The `await` matters: without it a rejection would slip past the `catch`, and the user
      // would not learn that the deletion failed.
      await deleteAll();
    } catch (error) {
      setFailure(messageOf(error, 'Не удалось удалить уведомления'));
    }
  };

  // A failed first load or reload is told above the list, once no new load is running. A failed
  // further page also sets `isError`, so it is excluded there and told below the entries, next to
  // the button that tries again. The empty state waits for `isSuccess`, so a list that is still
  // loading or has failed is not called empty.
  return (
    <PageFrame
      narrow
      title="Уведомления"
      subtitle={
        counts.unread > 0 ? `${counts.unread} ${pluralRu(counts.unread, 'новое', 'новых', 'новых')}` : 'Всё прочитано'
      }
      onBack={onClose}
      actions={
        <>
          <IconBtn icon="refresh" size={18} title="Обновить" onClick={handleReload} />
          <IconBtn
            icon="trash"
            size={18}
            title="Удалить все"
            disabled={counts.total === 0}
            onClick={() => void handleDeleteAll()}
          />
        </>
      }
    >
      <div className={styles.inbox}>
        <div className={styles.bar}>
          <Tabs
            label="Фильтр уведомлений"
            className={styles.tabs}
            tabs={[
              { id: 'all', label: 'Все', count: counts.total },
              { id: 'unread', label: 'Новые', count: counts.unread },
            ]}
            activeId={tab}
            onPick={(id) => setTab(id as InboxTab)}
          />
          <Btn
            icon="delivered"
            variant="ghost"
            size="sm"
            disabled={counts.unread === 0}
            onClick={() => void markAllRead()}
          >
            Прочитать все
          </Btn>
        </div>
        {failure && (
          <p role="alert" className={styles.failure}>
            {failure}
          </p>
        )}
        {query.isError && !isFetchNextPageError && !isLoading && (
          <Notice state="failed" title={messageOf(query.error, 'Не удалось загрузить уведомления')} onRetry={reload} />
        )}
        {query.isPending && isLoading && <Notice state="loading" title="Загружаем уведомления..." />}
        {query.isSuccess && entries.length === 0 && <Notice state="empty" {...EMPTY[tab]} />}
        <div ref={list} {...presses}>
          {groupByDay(entries, now).map(({ label, entries: ofDay }) => (
            <section key={label} aria-label={label}>
              <h3 className={styles.day}>{label}</h3>
              {ofDay.map((entry) => (
                <SystemNotificationEntry
                  key={entry.key}
                  entry={entry}
                  onOpen={() => open(entry)}
                  onHide={() => void hide(entry)}
                />
              ))}
            </section>
          ))}
        </div>
        {isFetchNextPageError && !isFetchingNextPage && (
          <p role="alert" className={styles.failure}>
            {messageOf(query.error, 'Не удалось загрузить еще')}
          </p>
        )}
        {hasNextPage && !isLoading && (
          <div className={styles.more}>
            <Btn size="sm" variant="soft" disabled={isFetchingNextPage} onClick={() => void query.fetchNextPage()}>
              {isFetchingNextPage ? 'Загружаем...' : 'Еще'}
            </Btn>
          </div>
        )}
      </div>
    </PageFrame>
  );
}
