/*
 * Checks how interactive notifications are kept in the history and how their buttons, answers and
 * clicks are run. The parser, the history store and the toasts are the real ones. Only the socket
 * request, the event emitter and the page change are replaced, so the tests look at what would
 * leave the page. The history is cleared before each test because all tests share its store.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { useInAppToasts } from '../../ui/layers/in-app-toast';
import { useNotifHistory } from '../notif-history';
import { parseInteractiveNotificationFromData } from '../push-content/interactive-block';
import {
  handleInteractiveNotificationAction,
  keepInteractivePush,
  runInteractivePush,
} from './interactive-notifications';

/**
 * Vitest lifts `vi.mock` above the imports, so the mocks have to be created by `vi.hoisted` to
 * exist when the factories use them.
 */
const calls = vi.hoisted(() => ({ request: vi.fn(), emit: vi.fn(), goTo: vi.fn() }));
vi.mock('../../core/api/socket-request', () => ({ socketApiRequest: calls.request }));
vi.mock('../../core/events', async (load) => ({ ...(await load<object>()), emitAppEvent: calls.emit }));
vi.mock('../../core/page-address', () => ({ goToPage: calls.goTo }));

beforeEach(() => {
  // Opening a target reads `pathname` to choose the way and `origin` to resolve a relative path.
  vi.stubGlobal('location', { origin: 'https://chat.example', pathname: '/m' });
  vi.clearAllMocks();
  useNotifHistory.getState().clear();
});

const blockOf = (fields: object) => {
  const block = parseInteractiveNotificationFromData({
    type: 'interactive_notification',
    notification_id: 'n',
    ...fields,
  });
  if (!block) throw new Error('no block');
  return block;
};

test('a button sends its request, and an answer is sent in its field', async () => {
  const block = blockOf({
    buttons: [{ id: 'yes', endpoint: '/bots/answer', method: 'PUT' }],
    input: { endpoint: '/bots/reply', submit_action: 'comment', field_name: 'body' },
    extra: { order: 7 },
  });
  // The button names no action, yet a request is sent only for 'api_request'. So this also relies
  // on the parser to fill that in.
  await handleInteractiveNotificationAction(block, block.buttons[0]);
  await handleInteractiveNotificationAction(block, { action: 'comment' }, 'Беру');
  expect(calls.request.mock.calls.map(([call]) => call)).toEqual([
    { method: 'PUT', path: '/bots/answer', body: { order: '7', notificationId: 'n', buttonId: 'yes' } },
    { method: 'POST', path: '/bots/reply', body: { order: '7', notificationId: 'n', body: 'Беру' } },
  ]);
});

test('whoever answers in a notification learns that it has failed, and finds the buttons again', async () => {
  calls.request.mockRejectedValueOnce(new Error('offline'));
  const buttons = [{ id: 'yes', title: 'Успею', endpoint: '/bots/answer' }];
  // This returns before the request has failed, so the test has to wait for the toast.
  runInteractivePush({ type: 'interactive_notification', buttons }, { title: 'Успеваете к двум?' }, 'yes');
  const failure = () => useInAppToasts.getState().toasts.find(({ tone }) => tone === 'error');
  await vi.waitFor(() => expect(failure()?.title).toBe('Успеваете к двум?'));
  failure()?.onPress?.();
  await vi.waitFor(() => expect(calls.emit).toHaveBeenCalledWith('chat-open-section', { section: 'notif' }));
  // The entry is stored before the action runs, which is why the failure cannot lose the buttons.
  expect(useNotifHistory.getState().entries).toMatchObject([{ interactive: { buttons } }]);
});

test('a click without an action sends no empty answer', async () => {
  // Without a second argument `block.click` runs. Neither it nor the input names an action, and
  // two missing names must not count as a match, or an empty answer would be posted.
  await handleInteractiveNotificationAction(
    blockOf({ click: { title: 'Открыть' }, input: { endpoint: '/bots/reply' } }),
  );
  expect(calls.request).not.toHaveBeenCalled();
});

// The section is the third piece of the split route: '/settings/privacy' gives '', 'settings',
// 'privacy'. Without a route there is no third piece, so the settings open with no section.
test.each([
  [{ deeplink: 'tavo://chat/42' }, 'chat-notif-click', { chatId: '42' }],
  [{ route: '/chats/7%3A1' }, 'chat-notif-click', { chatId: '7:1' }],
  [{ route: '/settings/privacy' }, 'chat-open-section', { section: 'privacy' }],
  [{ screen: 'settings' }, 'chat-open-section', { section: undefined }],
])('%o opens its place in the app', async (click, event, detail) => {
  await handleInteractiveNotificationAction(blockOf({ click }));
  expect(calls.emit).toHaveBeenCalledExactlyOnceWith(event, expect.objectContaining(detail));
});

test('only pages of the app are opened, and a bare id opens nothing', async () => {
  // A browser reads '//' as the start of another host, so a leading slash alone does not make a
  // path one of the app.
  await handleInteractiveNotificationAction(blockOf({ click: { route: '//evil.example' }, extra: { chat_id: 42 } }));
  expect([calls.goTo, calls.emit].map((call) => call.mock.calls.length)).toEqual([0, 0]);
  await handleInteractiveNotificationAction(blockOf({ click: { route: '/u/anna' } }));
  expect(calls.goTo).toHaveBeenCalledWith('/u/anna');
});

test('a push with buttons is kept in the history, with its chat and message', () => {
  const block = {
    type: 'interactive_notification',
    image: '[фото](https://a.example/1.png)',
    extra: { chat_id: '5', message_id: 9 },
  };
  expect(keepInteractivePush({ data_json: JSON.stringify(block) }, { title: 'Опрос' })).not.toBeNull();
  expect(keepInteractivePush({ chatId: '5' }, {})).toBeNull();
  // The text stands in the payload and in the shown notification, and the stored entry contains
  // the block as well, so it must be removed from both.
  keepInteractivePush({ payload: { ...block, body: 'Код рябина' }, chatKind: 'secret' }, { body: 'Код рябина' });
  expect(JSON.stringify(useNotifHistory.getState().entries)).not.toContain('рябина');
  // The newest entry comes first. The plain push above has left none, and the label in `image`
  // does not serve as the body.
  expect(useNotifHistory.getState().entries).toMatchObject([
    { body: 'Новое сообщение' },
    { chatName: 'Опрос', body: 'Интерактивное уведомление', chatId: '5', messageId: 9 },
  ]);
});
