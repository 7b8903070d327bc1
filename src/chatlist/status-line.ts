/** The line under the title of the chat list: the state of the connection, and the number of chats. */

import { useState } from 'react';
import { listStoredAccounts } from '../core/account/stored-accounts';
import { useOnlineStatus } from '../core/api/reachability';
import { useAuthStore } from '../core/stores/auth-store';
import { useProxyStore } from '../core/stores/proxy-store';
import { useRealtimeStore } from '../core/stores/realtime-store';
import { useDelayedFlag } from '../ui/hooks/use-delayed-flag';
import { formatChatCount, formatNewCount } from './row/preview';

const SEPARATOR = ' · ';
const ONLINE = 'В сети';
const CONNECTING_AFTER_MS = 2500;

interface ListState {
  /** Whether the list is being loaded. */
  isLoading: boolean;
  /** How many chats are on screen. */
  chatCount: number;
  /** The number of unread messages in these chats. */
  unreadCount: number;
  showsCounts: boolean;
  /** Whose chats these are, where several accounts take turns. A pressed notification may have opened another one. */
  owner?: string;
}

interface Connection {
  /** Whether the device has a network. */
  isOnline: boolean;
  /** Whether the service has not answered for a while. */
  isConnecting: boolean;
  /** The proxy that all traffic goes through. */
  proxyHost?: string;
}

export function chatListStatusLine(connection: Connection, list: ListState): string {
  const parts = connection.proxyHost ? [`прокси ${connection.proxyHost}`] : [];
  return [describe(connection, list), ...parts].join(SEPARATOR);
}

export const isOnline = (line: string): boolean => line.startsWith(ONLINE);

/** The part of the line that fits into the header. The tooltip shows the rest. */
export const visibleStatus = (line: string): string =>
  isOnline(line) ? line.split(SEPARATOR).slice(0, 2).join(SEPARATOR) : line;

export function useStatusLine(list: ListState): string {
  const name = useAuthStore(({ user }) => user?.name);
  // Another account gets another page.
  const [isShared] = useState(() => listStoredAccounts().length > 1);
  const { online } = useOnlineStatus();
  const hasNetwork = useRealtimeStore((state) => state.hasNetwork);
  const isConnected = useRealtimeStore(({ connected }) => connected);
  const isReachable = useRealtimeStore(({ serverReachable }) => serverReachable);
  const isConnecting = useDelayedFlag(isConnected || isReachable ? null : 'lost', CONNECTING_AFTER_MS);
  const proxyHost = useProxyStore(({ proxies, connectedId }) => proxies.find(({ id }) => id === connectedId)?.host);
  const isThroughProxy = online && isConnected;
  return chatListStatusLine(
    { isOnline: hasNetwork, isConnecting, proxyHost: isThroughProxy ? proxyHost : undefined },
    { ...list, owner: isShared ? name : undefined },
  );
}

function describe({ isOnline, isConnecting }: Connection, list: ListState): string {
  const { isLoading, chatCount, unreadCount, showsCounts, owner } = list;
  const counts = showsCounts ? SEPARATOR + formatChatCount(chatCount) : '';
  // Without a separator, because the header shows one more part.
  const whose = owner ? ` (${owner})` : '';
  if (!isOnline) return `Нет сети${whose}`;
  if (isConnecting) return 'Подключаемся…';
  if (isLoading && chatCount === 0) return 'Загружаем список чатов…';
  if (isLoading) return `Обновляем чаты${counts || '…'}`;
  const news = showsCounts && unreadCount > 0 ? SEPARATOR + formatNewCount(unreadCount) : '';
  return ONLINE + whose + counts + news;
}
