/** The line under the title of the chat list: whether the app is in touch with the service, and how much is there. */

import { useOnlineStatus } from '../core/api/reachability';
import { useProxyStore } from '../core/stores/proxy-store';
import { useRealtimeStore } from '../core/stores/realtime-store';
import { useDelayedFlag } from '../ui/hooks/use-delayed-flag';
import { formatChatCount, formatNewCount } from './row/preview';

const SEPARATOR = ' · ';
const ONLINE = 'В сети';
const CONNECTING_AFTER_MS = 2500;

export interface ListState {
  /** The list is being loaded, for the first time or once more. */
  isLoading: boolean;
  /** How many chats are on screen. */
  chatCount: number;
  /** Unread messages in them. */
  unreadCount: number;
  showsCounts: boolean;
}

export interface Connection {
  /** The device has a network. */
  isOnline: boolean;
  /** The service has not answered for a while. */
  isConnecting: boolean;
  /** The proxy that all traffic goes through. */
  proxyHost?: string;
}

export function chatListStatusLine(connection: Connection, list: ListState): string {
  const parts = connection.proxyHost ? [`прокси ${connection.proxyHost}`] : [];
  return [describe(connection, list), ...parts].join(SEPARATOR);
}

/** The part of the line that there is room for; the rest stands in its tooltip. */
export const visibleStatus = (line: string): string =>
  line.startsWith(ONLINE) ? line.split(SEPARATOR).slice(0, 2).join(SEPARATOR) : line;

export function useStatusLine(list: ListState): string {
  const { online } = useOnlineStatus();
  const hasNetwork = useRealtimeStore((state) => state.hasNetwork);
  const isConnected = useRealtimeStore(({ connected }) => connected);
  const isReachable = useRealtimeStore(({ serverReachable }) => serverReachable);
  const isConnecting = useDelayedFlag(isConnected || isReachable ? null : 'lost', CONNECTING_AFTER_MS);
  const proxyHost = useProxyStore(({ proxies, connectedId }) => proxies.find(({ id }) => id === connectedId)?.host);
  const isThroughProxy = online && isConnected;
  return chatListStatusLine(
    { isOnline: hasNetwork, isConnecting, proxyHost: isThroughProxy ? proxyHost : undefined },
    list,
  );
}

function describe({ isOnline, isConnecting }: Connection, list: ListState): string {
  const { isLoading, chatCount, unreadCount, showsCounts } = list;
  const counts = showsCounts ? SEPARATOR + formatChatCount(chatCount) : '';
  if (!isOnline) return 'Нет сети';
  if (isConnecting) return 'Подключаемся…';
  if (isLoading && chatCount === 0) return 'Загружаем список чатов…';
  if (isLoading) return `Обновляем чаты${counts || '…'}`;
  const news = showsCounts && unreadCount > 0 ? SEPARATOR + formatNewCount(unreadCount) : '';
  return ONLINE + counts + news;
}
