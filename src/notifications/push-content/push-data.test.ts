/*
 * Pins the rules that turn raw push data into a kind, a text, a title, a key, a tag, an address or
 * a block of buttons. The cases hand plain records and addresses straight to the functions and
 * share no state, so they can run in any order. The last test follows one block from JSON text
 * through parsing to the pressed action and its chat.
 */
import { expect, it } from 'vitest';
import { chatApiPath } from './chat-api-path';
import { parseInteractiveNotificationFromData, pressedAction } from './interactive-block';
import { interactiveChatId } from './interactive-links';
import { noticeTarget, notificationChatUrl, notificationCommentPostId } from './notification-links';
import { type PushData, pushKindOf, shownPushText, titleWithAccount } from './push-data';
import { pushKeyOf, pushTagOf } from './push-keys';

// The order of the checks decides: an emergency flag wins over a chat id, and a reminder field
// counts even when empty. A cancellation must match in exact case, so "Emergency_Cancel" falls
// through to a notice.
it.each<[PushData, string]>([
  [{ type: 'emergency_cancel', alertId: '1' }, 'emergency-cancel'],
  [{ type: 'Emergency_Cancel' }, 'notice'],
  [{ event: 'live_location_refresh', chatId: '5' }, 'location-request'],
  [{ type: 'EMERGENCY_ALERT', chatId: '5' }, 'emergency-alert'],
  [{ chatId: '5', emergency: 1 }, 'emergency-alert'],
  [{ type: 'Reminder' }, 'reminder'],
  [{ reminder_id: '' }, 'reminder'],
  [{ type: 'security' }, 'notice'],
  [{ type: 'call_missed' }, 'message'],
  [{ chat_id: 5, type: 'message' }, 'message'],
])('tells what %j is about', (data, kind) => {
  expect(pushKindOf(data, false)).toBe(kind);
});

it('takes the first field name with a value', () => {
  expect(notificationChatUrl('a b', { parentMessageId: '', parent_message_id: 77 })).toBe('/m/a%20b?comments=77');
  expect(notificationChatUrl('', { parentMessageId: 77 })).toBe('/m');
  // An id must be digits without a leading zero, because it goes into the address as a post id.
  for (const id of [0, '012', -5, '12a', null]) expect(notificationCommentPostId({ parentMessageId: id })).toBeNull();
});

it('hides secret texts', () => {
  const hidden: PushData[] = [{ chatKind: 'Secret' }, { chat_kind: 'secret' }, { encrypted: '1' }, { e2ee: true }];
  for (const data of hidden) expect(shownPushText(data, 'Привет')).toBe('Новое сообщение');
  expect(shownPushText({}, 'E2EE:abc')).toBe('Новое сообщение');
  // "false" is a non-empty string, so a plain truthiness check would hide this text.
  expect(shownPushText({ secure: 'false' }, 'Привет')).toBe('Привет');
});

it('adds the account name once, on devices with several accounts', () => {
  const data = { multiAccount: '1', accountLabel: ' Работа ', senderName: 'Игорь' };
  // The label is trimmed first, and the sender's name takes the place of the title.
  expect(titleWithAccount(data, 'Чат')).toBe('Работа -> от Игорь');
  expect(titleWithAccount(data, 'Чат (Работа)')).toBe('Чат (Работа)');
  expect(titleWithAccount({ ...data, senderName: '' }, 'Чат')).toBe('Работа -> от Чат');
  expect(titleWithAccount({ ...data, multiAccount: 'false' }, 'Чат')).toBe('Чат');
});

it('recognises repeated pushes', () => {
  const push = (data: PushData) => pushKeyOf({ data, notification: {} }, 'Чат', 'Привет')?.key;
  expect(push({ notification_id: 'n1', messageId: 7 })).toBe('message:n1');
  expect(push({ messageId: 7 })).toBe('message:7');
  // The empty part between the two colons is the missing notification tag.
  expect(push({ chatId: 5, senderId: 2 })).toBe('fallback:5:2::Чат:Привет');
  expect(push({})).toBeUndefined();
  const alertTag = (data: PushData) => pushTagOf(data, 'emergency-alert', 'Тревога', 'Все 🔥');
  // The id is trimmed but keeps its "emergency:" prefix in the tag.
  expect(alertTag({ recipientUserId: 3, id: ' emergency:9 ' })).toBe('emergency-3-emergency:9');
  // Without any id, a hash of recipient, title and text stands in, so equal alerts still share a
  // tag.
  expect(alertTag({})).toMatch(/^emergency-account-legacy-[1-9a-f][0-9a-f]*$/);
});

it.each([
  ['/settings?tab=1', '/settings?tab=1'],
  ['//evil.example', null],
  ['/\\evil.example', null],
  ['http://site.example/', null],
  ['https://me@site.example/', null],
  [' https://site.example/a ', 'https://site.example/a'],
  ['javascript:alert(1)', null],
  ['', null],
])('lets a notice lead from %j to %j', (address, target) => {
  expect(noticeTarget(address)).toBe(target);
});

// The host of a full address is dropped. Dot segments, also as "%2e%2e" or before a backslash, are
// resolved before the check, so "/../profile/delete" ends outside the base path and gives
// undefined.
it.each([
  ['https://api.example/api/v2/chat/bots/answer?a=1', '/bots/answer?a=1'],
  ['/v3/chat/x', '/x'],
  ['API/x', '/x'],
  ['/apix', '/apix'],
  ['bots/answer', '/bots/answer'],
  ['/../profile/delete', undefined],
  ['/%2e%2e/profile', undefined],
  ['/..\\profile', undefined],
  ['https://[', undefined],
  [undefined, undefined],
])('takes the endpoint %j for %j', (endpoint, path) => {
  expect(chatApiPath(endpoint)).toBe(path);
});

it('finds the interactive block in any place, and the action of a press', () => {
  const block = {
    type: 'interactive_notification',
    image: '[фото](https://site.example/a.png)',
    click: JSON.stringify({ route: '/m/42' }),
    buttons: [{ id: 1, endpoint: '/bots/answer', method: 'put', destructive: 'YES' }, 'broken'],
    input: { enabled: 'false' },
    extra: { chat_id: 42, empty: '', list: [] },
  };
  // The outer record has another type, so the search moves on to data_json.
  const parsed = parseInteractiveNotificationFromData({ type: 'message', data_json: JSON.stringify(block) });
  expect(parsed).toMatchObject({
    image: { url: 'https://site.example/a.png' },
    buttons: [{ id: '1', action: 'api_request', method: 'PUT', destructive: true }],
    extra: { chat_id: '42' },
  });
  expect(parsed?.input).toBeUndefined();
  expect(parsed && pressedAction(parsed, '1')?.endpoint).toBe('/bots/answer');
  expect(parsed && interactiveChatId(parsed, pressedAction(parsed, ''))).toBe('42');
  // The bare "42" in extra is no address; the chat above came from the click route "/m/42".
  expect(parsed && interactiveChatId(parsed, undefined)).toBeNull();
  // Broken JSON stays a string, which is not a record, so nothing is thrown.
  expect(parseInteractiveNotificationFromData({ payload: '{"type": "interactive_notification"' })).toBeNull();
});
