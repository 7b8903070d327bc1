import { type InfiniteData, useInfiniteQuery } from '@tanstack/react-query';
import { useEffect, useRef } from 'react';
import { ownKey, queryClient, readAnew } from '../core/api/query-client';
import { addSocketHandlers } from '../core/realtime/realtime-sync';
import { watchSignedInUser } from '../core/stores/signed-in-user';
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

/** The entries of a tab, with what can be done to them; each change shows at once. */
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
        connect: reload, // What came meanwhile was told to nobody.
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
  const isSameUser = watchSignedInUser();
  const page = await listSystemNotifications({ cursor, unreadOnly: tab === 'unread', signal });
  if (isSameUser()) useNotificationCounts.setState(page.counts);
  return page;
}

const reload = () => void readAnew(ownKey(INBOX));

async function markRead({ key, readAt }: SystemNotification): Promise<void> {
  if (readAt) return;
  const now = new Date().toISOString();
  await change((list) => list.map((entry) => (entry.key === key ? { ...entry, readAt: now } : entry)));
  setUnread(Math.max(0, useNotificationCounts.getState().unread - 1));
  await settle(() => markSystemNotificationRead(key));
}

async function markAllRead(): Promise<void> {
  const now = new Date().toISOString();
  await change((list) => list.map((entry) => ({ ...entry, readAt: entry.readAt ?? now })));
  setUnread(0);
  await settle(markAllSystemNotificationsRead);
}

async function hide({ key }: SystemNotification): Promise<void> {
  await change((list) => list.filter((entry) => entry.key !== key));
  await settle(() => hideSystemNotification(key));
}

/** Fails when the service refuses; the entries are there again then. */
async function deleteAll(): Promise<void> {
  const isSameUser = watchSignedInUser();
  const before = queryClient.getQueriesData<Pages>({ queryKey: ownKey(INBOX) });
  const counts = useNotificationCounts.getState();
  await change(() => []);
  useNotificationCounts.setState({ unread: 0, total: 0 });
  try {
    await deleteAllSystemNotifications();
  } catch (error) {
    if (isSameUser()) {
      for (const [queryKey, pages] of before) queryClient.setQueryData(queryKey, pages);
      useNotificationCounts.setState(counts);
    }
    throw error;
  } finally {
    if (isSameUser()) reload();
  }
}

/** Changes the list on screen. A list on its way does not know of it, and is asked for again later. */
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

/** What the user did stays on screen also where the service has not heard of it. */
async function settle(tell: () => Promise<number>): Promise<void> {
  const isSameUser = watchSignedInUser();
  try {
    const unread = await tell();
    if (!isSameUser()) return;
    setUnread(unread);
    reload();
  } catch {
    // See above.
  }
}

/** The service wants to know which entries were seen: the first ones, once for each opening of the list. */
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
