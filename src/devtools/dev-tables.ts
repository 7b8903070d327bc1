import type { FetchLogEntry } from '../core/stores/fetch-log';
import { isFailedRequest } from '../core/stores/fetch-log';
import type { ProxyStatus } from '../core/stores/proxy-store';
import type { WsLogEntry } from '../core/stores/ws-log';

/** Details that developers may want to see all over the app. */
export const DEV_FLAGS = [
  { key: 'showUserId', label: 'User ID', note: 'Показывать id пользователей в профилях' },
  { key: 'showChatId', label: 'Chat ID', note: 'Показывать id чатов в шапке переписки' },
  { key: 'showMessageId', label: 'Message ID', note: 'Показывать id сообщений в пузырьках' },
  {
    key: 'showMediaSizeBadges',
    label: 'Media size',
    note: 'Показывать размер фото, видео и аудио прямо в сообщениях',
  },
] as const;

/** Colours of states, each a class of the page's styles. */
export type Tone = 'blue' | 'green' | 'violet' | 'red' | 'amber' | 'muted';

export const WS_LOG_DIRECTION_COLORS: Readonly<Record<WsLogEntry['dir'], Tone>> = {
  '↑ out': 'blue',
  '↓ in': 'green',
  '✓ ack': 'violet',
  '✗ err': 'red',
};

export function toneOfRequest(entry: FetchLogEntry): Tone {
  const { status, ok } = entry;
  if (isFailedRequest(entry)) return 'red';
  if (status !== null && status >= 300) return 'amber';
  return ok ? 'green' : 'muted';
}

type ShownProxyStatus = ProxyStatus | 'unknown';

export const PROXY_STATUS_LABELS: Readonly<Record<ShownProxyStatus, string>> = {
  unknown: 'Не проверен',
  checking: 'Проверка…',
  available: 'Доступен',
  unavailable: 'Недоступен',
  unsupported: 'Не поддерживается',
};

export const PROXY_STATUS_COLORS: Readonly<Record<ShownProxyStatus, Tone>> = {
  unknown: 'muted',
  checking: 'amber',
  available: 'green',
  unavailable: 'red',
  unsupported: 'muted',
};
