/*
 * Checks the texts of the two status lines and the formats of last seen times. A fixed present
 * moment is passed in, so the results do not depend on the day of the run. The clock test changes
 * the shared settings store and resets it in its last steps.
 */
import { expect, test } from 'vitest';
import type { Chat } from '../../core/records/chat';
import { useSettingsStore } from '../../core/stores/settings-store';
import { momentFormat } from '../../core/stores/date-formats';
import { buildStatusLines, formatLastSeen, type StatusLineInput } from './status-lines';

/**
 * Ten minutes past midnight on 12 March in local time, as months count from 0. Nine minutes ago is
 * therefore still the same day, while 22:50 is 80 minutes back: past the limit for minutes and
 * already yesterday.
 */
const NOW = new Date(2025, 2, 12, 0, 10).getTime();
/**
 * Negative seconds give a time in the future. ago(-30) is 30 seconds ahead, and formatLastSeen
 * raises the negative difference to 0.
 */
const ago = (seconds: number) => new Date(NOW - seconds * 1000).toISOString();

// The last two rows need the choice between two readings. In a zone three hours ahead of UTC, NOW
// is 21:10 UTC. The local text 00:08 read as UTC would lie almost three hours ahead and is
// dropped. The cut text 21:08 is two minutes old as UTC but over three hours old as local time, so
// the closer reading wins.
test.each([
  [null, 'был(а) недавно'],
  ['никогда', 'был(а) недавно'],
  [ago(-30), 'был(а) только что'],
  [ago(59), 'был(а) только что'],
  [ago(61), 'был(а) 1 мин назад'],
  [ago(9 * 60), 'был(а) 9 мин назад'],
  [new Date(2025, 2, 11, 22, 50).toISOString(), 'был(а) вчера в 22:50'],
  [new Date(2025, 1, 3, 9, 5).toISOString(), 'был(а) 3 февр. в 09:05'],
  [new Date(2024, 1, 3, 9, 5).toISOString(), 'был(а) 3 февр. 2024 г.'],
  // Times without a zone: the first is local, the second is UTC.
  ['2025-03-12T00:08:00', 'был(а) 2 мин назад'],
  [ago(120).slice(0, 19), 'был(а) 2 мин назад'],
])('last seen %s: %s', (time, text) => expect(formatLastSeen(time, NOW)).toBe(text));

test('the time of day follows the clock that the user has chosen', () => {
  useSettingsStore.getState().setSettings({ timeFormat: '12' });
  expect(formatLastSeen(new Date(2025, 2, 11, 21, 33).toISOString(), NOW)).toBe('был(а) вчера в 9:33 PM');
  const moment = momentFormat({ day: '2-digit', month: '2-digit', hour: '2-digit', minute: '2-digit' });
  expect(moment.format(new Date(2025, 2, 11, 9, 5))).toBe('11.03, 9:05 AM');
  const short = momentFormat({ dateStyle: 'short', timeStyle: 'medium' });
  expect(short.format(new Date(2025, 2, 1, 9, 5, 7))).toBe('01.03.2025, 9:05:07 AM');
  // The moment format was made under the 12 hour clock. The next line shows that a format follows
  // the setting at the time of formatting, not at its creation.
  useSettingsStore.getState().setSettings({});
  expect(moment.format(new Date(2025, 2, 11, 9, 5))).toBe('11.03, 09:05');
});

/**
 * The defaults are a connected dm with loaded messages, for which the action line is null. Each
 * test sets just the fields that it is about.
 */
const input = (chat: Partial<Chat>, fields: Partial<StatusLineInput> = {}): StatusLineInput => ({
  chat: { kind: 'dm', ...chat } as Chat,
  connected: true,
  effectiveOnline: true,
  showConnectingStatus: false,
  isLoading: false,
  isRefreshing: false,
  messageCount: 3,
  showStatusCounts: false,
  publicPreviewOnly: false,
  typingLabel: null,
  now: NOW,
  ...fields,
});

test.each([
  [{ kind: 'channel', subscribers: 21 }, '21 подписчик'],
  [{ kind: 'channel', subscribers: 12 }, '12 подписчиков'],
  [{ kind: 'channel', subscribers: 1234 }, '1\u00A0234 подписчика'],
  [{ kind: 'channel' }, '0 подписчиков'],
  [{ kind: 'group', members: [{}, {}] }, 'группа • 2 участника'],
  [{ kind: 'group' }, 'группа • 0 участников'],
  [{ kind: 'bot' }, 'бот · сервисный аккаунт'],
  [{ kind: 'secret', online: true }, 'в сети'],
  [{ kind: 'dm', saved: true }, ''],
] as const)('%j: %s', (chat, text) => {
  expect(buildStatusLines(input(chat as Partial<Chat>)).baseStatusLine.text).toBe(text);
});

test('the most important activity of the app is shown first', () => {
  const action = (fields: Partial<StatusLineInput>) => buildStatusLines(input({}, fields)).actionStatusLine?.text;
  // Three reasons for a line hold at once. Offline wins, and with the network back the missing
  // connection still wins over the preview, which fixes the order of the checks in actionLine.
  const all = { effectiveOnline: false, connected: false, showConnectingStatus: true, publicPreviewOnly: true };
  expect(action(all)).toBe('Нет сети');
  expect(action({ ...all, effectiveOnline: true })).toBe('подключаемся…');
  expect(action({ publicPreviewOnly: true })).toBe('вы еще не вступили');
  // The count of 0 is needed: with the default of 3 messages, loading gives no line.
  expect(action({ isLoading: true, messageCount: 0 })).toBe('загружаем историю…');
  expect(action({ isRefreshing: true })).toBe('Обновление...');
  expect(action({ isRefreshing: true, showStatusCounts: true })).toBe('Обновление... · 3 сообщений');
  // A typing label suppresses the refresh line. actionLine returns null, which the optional chain
  // turns into undefined.
  expect(action({ isRefreshing: true, typingLabel: 'печатает...' })).toBeUndefined();
});
