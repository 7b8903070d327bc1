import { type InfiniteData, useInfiniteQuery } from '@tanstack/react-query';
import { useEffect, useRef } from 'react';
import { ownKey, queryClient, readAnew } from '../core/api/query-client';
import { addSocketHandlers } from '../core/realtime/realtime-sync';
import { REMOVED } from '../core/stores/chat-changes';
import { createRecordChanges } from '../core/stores/record-changes';
import { useNotificationCounts } from './notification-counts';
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
        connect: reload, // Notifications that came while the socket was disconnected were not announced.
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
  const page = await listSystemNotifications({ cursor, unreadOnly: tab === 'unread', signal });
  useNotificationCounts.setState(page.counts);
  return { ...page, notifications: page.notifications.flatMap((entry) => changes.over(entry.key, entry) ?? []) };
}

/** Remembers the changes under way. A list that loads meanwhile must not undo them. */
const changes = createRecordChanges<SystemNotification>(() => ({ read: () => undefined, show: () => undefined }));

const reload = () => void readAnew(ownKey(INBOX));

async function markRead({ key, readAt }: SystemNotification): Promise<void> {
  if (readAt) return;
  const now = new Date().toISOString();
  await change((list) => list.map((entry) => (entry.key === key ? { ...entry, readAt: now } : entry)));
  setUnread(Math.max(0, useNotificationCounts.getState().unread - 1));
  const marked = { change: (entry?: SystemNotification) => entry && { ...entry, readAt: now } };
  await settle(() => changes.make([key], marked, () => markSystemNotificationRead(key)));
}

async function markAllRead(): Promise<void> {
  const now = new Date().toISOString();
  await change((list) => list.map((entry) => ({ ...entry, readAt: entry.readAt ?? now })));
  setUnread(0);
  await settle(markAllSystemNotificationsRead);
}

async function hide({ key }: SystemNotification): Promise<void> {
  await change((list) => list.filter((entry) => entry.key !== key));
  await settle(() => changes.make([key], REMOVED, () => hideSystemNotification(key)));
}

/** Deletes all entries. When the service refuses, the entries return and the call fails. */
async function deleteAll(): Promise<void> {
  const before = queryClient.getQueriesData<Pages>({ queryKey: ownKey(INBOX) });
  const counts = useNotificationCounts.getState();
  await change(() => []);
  useNotificationCounts.setState({ unread: 0, total: 0 });
  try {
    await deleteAllSystemNotifications();
  } catch (error) {
    for (const [queryKey, pages] of before) queryClient.setQueryData(queryKey, pages);
    useNotificationCounts.setState(counts);
    throw error;
  } finally {
    reload();
  }
}

/** Changes the list on screen. A list that is still loading would undo the change, so its request is cancelled. */
async function change(update: (list: SystemNotification[]) => SystemNotification[]): Promise<void> {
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

const setUnread = (unread: number) => useNotificationCounts.setState({ unread });

/** Tells the service about a change that is already on screen. */
async function settle(tell: () => Promise<number | undefined>): Promise<void> {
  try {
    const unread = await tell();
    if (unread !== undefined) setUnread(unread);
    reload();
  } catch {
    // The change stays on screen.
  }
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
