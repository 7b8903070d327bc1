import { type InfiniteData, useInfiniteQuery } from '@tanstack/react-query';
import { useEffect, useRef } from 'react';
import { ownKey, queryClient, readAnew } from '../../core/api/query-client';
import { moment } from '../../core/moment';
import { addSocketHandlers } from '../../core/realtime/realtime-sync';
import { type Change, createChanges } from '../../core/stores/changes';
import { countChanges, NO_NOTIFICATIONS, useNotificationCounts } from './notification-counts';
import { mergePages } from './system-notifications';
import {
  deleteAllSystemNotifications,
  hideSystemNotification,
  listSystemNotifications,
  markAllSystemNotificationsRead,
  markSystemNotificationRead,
  reportSystemNotificationAction,
  type SystemNotification,
  type SystemNotificationPage,
} from './system-notifications-api';

export type InboxTab = 'all' | 'unread';

type Pages = InfiniteData<SystemNotificationPage, string | undefined>;

const INBOX = 'system-notifications';
const REPORTED = 20;

/** The entries of an inbox tab and the actions on them. Each change shows at once. */
export function useSystemNotifications(tab: InboxTab) {
  const query = useInfiniteQuery({
    queryKey: ownKey(INBOX, tab),
    queryFn: ({ pageParam, signal }) => loadPage(tab, pageParam, signal),
    initialPageParam: undefined as string | undefined,
    getNextPageParam: ({ nextCursor }) => nextCursor,
    staleTime: 0,
    gcTime: 0,
  });
  useEffect(
    () =>
      addSocketHandlers({
        'system-notification:new': reload,
        'system-notification:delete': reload,
      }),
    [],
  );
  const loaded = mergePages(query.data?.pages ?? []);
  const entries = tab === 'unread' ? loaded.filter(({ readAt }) => !readAt) : loaded;
  useShownReports(loaded);
  return { query, entries, reload, markRead, markAllRead, hide, deleteAll };
}

async function loadPage(tab: InboxTab, cursor: string | undefined, signal: AbortSignal) {
  const askedAt = moment();
  const takeCounts = countChanges.ask();
  const page = await listSystemNotifications({ cursor, unreadOnly: tab === 'unread', signal });
  takeCounts(page.counts);
  return { ...page, notifications: changes.over(page.notifications, askedAt) };
}

/** The user's changes to the entries. They are on screen already; a list that loads meanwhile must not undo them. */
const changes = createChanges<SystemNotification[]>({ read: () => [], show: () => undefined });

const reload = () => void readAnew(ownKey(INBOX));

async function markRead({ key, readAt }: SystemNotification): Promise<void> {
  if (readAt) return;
  const now = new Date().toISOString();
  const left = Math.max(0, useNotificationCounts.getState().unread - 1);
  await change(
    (list) => list.map((entry) => (entry.key === key ? { ...entry, readAt: now } : entry)),
    (counts) => ({ ...counts, unread: Math.min(counts.unread, left) }),
    () => markSystemNotificationRead(key),
  );
}

async function markAllRead(): Promise<void> {
  const now = new Date().toISOString();
  await change(
    (list) => list.map((entry) => ({ ...entry, readAt: entry.readAt ?? now })),
    (counts) => ({ ...counts, unread: 0 }),
    markAllSystemNotificationsRead,
  );
}

const hide = ({ key }: SystemNotification): Promise<void> =>
  change(
    (list) => list.filter((entry) => entry.key !== key),
    (counts) => counts,
    () => hideSystemNotification(key),
  );

/** Changes the inbox on screen and on the service. When the service refuses, the change stays on screen. */
async function change(
  entries: Change<SystemNotification[]>,
  counts: Change<typeof NO_NOTIFICATIONS>,
  tell: () => Promise<number>,
): Promise<void> {
  await show(entries);
  const takeCounts = countChanges.ask();
  const unread = await changes.make(entries, () => countChanges.make(counts, () => tell().catch(() => undefined)));
  if (unread === undefined) return;
  takeCounts({ ...countChanges.accepted(), unread });
  reload();
}

/** Deletes all entries. When the service refuses, the entries return and the call fails. */
async function deleteAll(): Promise<void> {
  const before = queryClient.getQueriesData<Pages>({ queryKey: ownKey(INBOX) });
  const toNothing = () => [];
  await show(toNothing);
  try {
    await changes.make(toNothing, () => countChanges.make(() => NO_NOTIFICATIONS, deleteAllSystemNotifications));
  } catch (error) {
    for (const [queryKey, pages] of before) queryClient.setQueryData(queryKey, pages);
    throw error;
  } finally {
    reload();
  }
}

/** Changes the list on screen. A page that is still loading would bring the others back, so its request is cancelled. */
async function show(update: Change<SystemNotification[]>): Promise<void> {
  const queryKey = ownKey(INBOX);
  await queryClient.cancelQueries({ queryKey });
  queryClient.setQueriesData<Pages>(
    { queryKey },
    (data) =>
      data && {
        ...data,
        pages: data.pages.map((page) => ({ ...page, notifications: update(page.notifications) })),
      },
  );
}

/** Reports the first entries as shown, once per opening of the inbox. */
function useShownReports(entries: readonly SystemNotification[]): void {
  const reported = useRef(new Set<string>());
  useEffect(() => {
    for (const { key } of entries.slice(0, REPORTED)) {
      if (reported.current.has(key)) continue;
      reported.current.add(key);
      void reportSystemNotificationAction(key, 'shown');
    }
  }, [entries]);
}
