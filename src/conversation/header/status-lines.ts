/** What the header says below the name of a chat. */

import type { Chat } from '../../core/records/chat';
import { memberCountOf } from '../../core/records/chat-members';
import { pluralRu } from '../../core/text/plural';
import { userTimeLabel } from '../../core/stores/user-clock';
import { localFormat } from '../../core/stores/date-formats';

export interface StatusLine {
  text: string;
  /** "live" marks a person who is online. */
  tone?: 'accent' | 'live' | 'warning';
}

export interface StatusLineInput {
  chat: Chat;
  connected: boolean;
  effectiveOnline: boolean;
  /** Whether the connection has been missing long enough to say so. */
  showConnectingStatus: boolean;
  isLoading: boolean;
  isRefreshing: boolean;
  messageCount: number;
  showStatusCounts: boolean;
  publicPreviewOnly: boolean;
  /** What somebody is doing in the chat. Null when the user does not want to see this. */
  typingLabel: string | null;
  now: number;
}

/** The two status lines: one for the chat, one for what the app is doing. */
export function buildStatusLines(input: StatusLineInput): {
  baseStatusLine: StatusLine;
  actionStatusLine: StatusLine | null;
} {
  return { baseStatusLine: baseLine(input), actionStatusLine: actionLine(input) };
}

function baseLine({ chat, typingLabel, now }: StatusLineInput): StatusLine {
  const { kind, subscribers = 0 } = chat;
  if (kind === 'channel') {
    const count = Math.max(0, subscribers);
    return { text: `${count.toLocaleString('ru-RU')} ${pluralRu(count, 'подписчик', 'подписчика', 'подписчиков')}` };
  }
  if (kind === 'bot') return { text: 'бот · сервисный аккаунт' };
  if (typingLabel) return { text: typingLabel, tone: 'accent' };
  if (kind === 'group') {
    const count = memberCountOf(chat);
    return { text: `группа • ${count} ${pluralRu(count, 'участник', 'участника', 'участников')}` };
  }
  // The saved messages are the user's own chat, where this says nothing new.
  if (chat.saved) return { text: '' };
  return chat.online ? { text: 'в сети', tone: 'live' } : { text: formatLastSeen(chat.lastSeenAt, now) };
}

function actionLine(input: StatusLineInput): StatusLine | null {
  const { chat, messageCount, typingLabel } = input;
  if (!input.effectiveOnline) return { text: 'Нет сети', tone: 'warning' };
  if (!input.connected && input.showConnectingStatus) return { text: 'подключаемся…' };
  if (input.publicPreviewOnly) return { text: chat.kind === 'bot' ? 'бот не запущен' : 'вы еще не вступили' };
  if (input.isLoading && messageCount === 0) return { text: 'загружаем историю…' };
  if (!input.isRefreshing || typingLabel) return null;
  return { text: input.showStatusCounts ? `Обновление... · ${messageCount} сообщений` : 'Обновление...' };
}

const MINUTE_MS = 60_000;
const HOUR_MS = 60 * MINUTE_MS;

/** When somebody was last online, for example "был(а) вчера в 23:50". */
export function formatLastSeen(lastSeenAt: unknown, now: number): string {
  const time = readLastSeen(lastSeenAt, now);
  if (Number.isNaN(time)) return 'был(а) недавно';
  const passed = Math.max(0, now - time);
  if (passed < MINUTE_MS) return 'был(а) только что';
  if (passed < HOUR_MS) return `был(а) ${Math.floor(passed / MINUTE_MS)} мин назад`;

  const date = new Date(time);
  const today = new Date(now);
  const clock = userTimeLabel(date);
  if (isSameDay(date, today)) return `был(а) сегодня в ${clock}`;
  today.setDate(today.getDate() - 1);
  if (isSameDay(date, today)) return `был(а) вчера в ${clock}`;
  if (date.getFullYear() !== new Date(now).getFullYear()) return `был(а) ${DAY_AND_YEAR.format(date)}`;
  return `был(а) ${DAY.format(date)} в ${clock}`;
}

const DAY = localFormat({ day: 'numeric', month: 'short' });
const DAY_AND_YEAR = localFormat({ day: 'numeric', month: 'short', year: 'numeric' });

const isSameDay = (a: Date, b: Date): boolean => a.toDateString() === b.toDateString();

/** Some times come without a time zone. They can be local or UTC, and the reading closest to now is the likely one. */
function readLastSeen(value: unknown, now: number): number {
  if (value === null || value === undefined || value === '') return Number.NaN;
  if (typeof value !== 'string') return new Date(value as number | Date).getTime();
  const text = value.trim();
  const hasNoZone = /^\d{4}-\d{2}-\d{2}T/.test(text) && !/(?:Z|[+-]\d{2}:?\d{2})$/i.test(text);
  if (!hasNoZone) return Date.parse(text);
  const readings = [Date.parse(`${text}Z`), Date.parse(text)].filter((time) => !Number.isNaN(time));
  const past = readings.filter((time) => time <= now + MINUTE_MS);
  const [closest = Number.NaN] = (past.length > 0 ? past : readings).sort(
    (a, b) => Math.abs(now - a) - Math.abs(now - b),
  );
  return closest;
}
