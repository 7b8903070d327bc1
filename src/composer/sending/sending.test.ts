import { beforeEach, describe, expect, test, vi } from 'vitest';
import { ApiError } from '../../core/api/api-errors';
import { apiFetch } from '../../core/api/api-fetch';
import { type SocketRequestOptions, socketApiRequest } from '../../core/api/socket-request';
import { onAppEvent } from '../../core/events';
import type { Chat } from '../../core/records/chat';
import { transformMessage } from '../../core/records/transform-message';
import { encryptForPeer } from '../../core/secret/cipher';
import { useAuthStore } from '../../core/stores/auth-store';
import { findChat, useChatStore } from '../../core/stores/chat-store';
import { useSettingsStore } from '../../core/stores/settings-store';
import { stubLocalStorage } from '../../platform/testing/memory-local-storage';
import { showInAppToast } from '../../ui/layers/in-app-toast';
import { dropOutboxRecord, listOutbox, persistOutboxRecord } from './outbox';
import { restorePersistentOutbox, retryFailedOutboxMessages } from './outbox-retry';
import { sendConversationMessage } from './send-conversation-message';
import { discardOutboxMessage } from './withdrawals';

vi.mock('../../core/connection/socket', () => ({
  getSocket: () => ({ on: vi.fn(), off: vi.fn() }),
  isSocketConnected: () => false,
}));
vi.mock('../../core/api/socket-request', () => ({ socketApiRequest: vi.fn() }));
vi.mock('../../core/api/api-client', () => ({
  apiClient: { get: async () => ({ data: { chat: { id: 9, type: 'secret', peer: { id: 3 } } } }) },
}));
vi.mock('../../core/api/api-fetch', () => ({ apiFetch: vi.fn(async () => ({ logged: true })) }));
vi.mock('../../core/secret/cipher', async (importOriginal) => ({
  ...(await importOriginal<typeof import('../../core/secret/cipher')>()),
  encryptForPeer: vi.fn(async () => 'E2EE:sealed'),
}));
const uploadSecretChatPublicKey = vi.hoisted(() => vi.fn());
vi.mock('../../core/secret/device-keys', () => ({ ensureDeviceKeyPair: async () => {}, uploadSecretChatPublicKey }));
const database = vi.hoisted(() => new Map<string, { clientId: string }>());
vi.mock('./outbox-db', () => ({
  saveOutboxRecord: async (entry: { clientId: string }) => void database.set(entry.clientId, entry),
  deleteOutboxRecord: async (clientId: string) => void database.delete(clientId),
  readOutboxRecords: async () => [...database.values()],
}));
vi.mock('../../ui/layers/in-app-toast', () => ({ showInAppToast: vi.fn() }));

const ME = '1';
const request = vi.mocked(socketApiRequest);
const texts = (chatId = '7') => findChat(chatId)?.messages?.map(({ text }) => text);
const write = (text: string, options = {}) => sendConversationMessage('7', { text, options });
const toast = () => vi.mocked(showInAppToast).mock.lastCall?.[0].body;

/** The requests to store a message, in their order. */
const posted = () => request.mock.calls.map(([call]) => call).filter(({ method }) => method === 'POST');
const postedTexts = () => posted().map(({ body }) => body?.body);

let lastId = 100;
const store = ({ body, path }: SocketRequestOptions, fields = {}) => {
  lastId += 1;
  const chatId = Number(path.split('/')[2]);
  const createdAt = new Date().toISOString();
  return { message: { id: lastId, chatId, senderId: Number(ME), createdAt, status: 'sent', ...body, ...fields } };
};

beforeEach(() => {
  vi.stubGlobal('navigator', { onLine: true, userAgent: 'test' });
  vi.stubGlobal('window', new EventTarget());
  vi.mocked(showInAppToast).mockClear();
  request.mockReset().mockImplementation(async (call) => store(call));
  for (const { clientId } of listOutbox()) dropOutboxRecord(clientId);
  useAuthStore.setState({ user: { id: ME, name: 'Пётр' } as never });
  useSettingsStore.setState({ settings: {} });
  const chat = (id: string, fields: Partial<Chat>) => ({ id, name: 'Анна', preview: '', unread: 0, ...fields }) as Chat;
  useChatStore.setState({
    activeChatId: '7',
    chats: [chat('7', { kind: 'dm' }), chat('8', { kind: 'secret', peerId: '3' })],
  });
});

test('a message appears at once, and the service’s copy changes only its id', async () => {
  useChatStore.getState().addMessage('7', transformMessage({ id: 50, body: 'Идёшь?', sender: { name: 'Анна' } }, ME));
  const sending = sendConversationMessage('7', { text: ' Иду ', replyToId: '50', options: { replyQuote: 'Идёшь' } });
  const shown = findChat('7')?.messages?.at(-1);
  expect(shown).toMatchObject({ text: ' Иду ', pending: true, replyTo: { text: 'Идёшь?', author: 'Анна' } });

  expect(await sending).toBe(true);
  const sent = findChat('7')?.messages?.at(-1);
  expect(sent).toMatchObject({
    id: String(lastId),
    clientId: shown?.clientId,
    text: 'Иду',
    pending: false,
    kind: 'text',
  });
  expect(posted()[0]?.body).toMatchObject({ body: 'Иду', replyToId: 50, replyQuote: 'Идёшь', clientId: shown?.id });
  expect([listOutbox().length, database.size]).toEqual([0, 0]);
});

describe('with a bad connection', () => {
  beforeEach(() => {
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] });
    return () => vi.useRealTimers();
  });

  test('messages arrive in the order of writing, and other chats do not wait', async () => {
    request.mockRejectedValueOnce(new Error('timeout')).mockRejectedValueOnce(new ApiError('Занято', 503));
    const sends = [write('раз'), write('два'), sendConversationMessage('8', { text: '' }), write('три')];
    await vi.advanceTimersByTimeAsync(3500);
    await Promise.all(sends);
    expect(postedTexts()).toEqual(['раз', 'раз', 'раз', 'два', 'три']);
    expect(texts()).toEqual(['раз', 'два', 'три']);
  });

  test('a message that the service cannot store does not hold up the next one', async () => {
    request.mockImplementation(async (call) => {
      if (call.body?.body === 'раз') throw new ApiError('Ошибка', 500);
      return store(call);
    });
    const sends = [write('раз'), write('два')];
    await vi.advanceTimersByTimeAsync(3500);
    expect(await sends[1]).toBe(true);
    await vi.advanceTimersByTimeAsync(60_000);
    expect(await sends[0]).toBe(false);
  });

  test('without a network all waiting messages fail together, stay stored, and are sent in order later', async () => {
    vi.stubGlobal('navigator', { onLine: false });
    useSettingsStore.setState({ settings: { extendedSettings: { autoRetryFailedMessages: true } } });
    const sends = [write('раз'), write('два')];
    await vi.advanceTimersByTimeAsync(46_000);
    expect(await Promise.all(sends)).toEqual([false, false]);
    expect(request).not.toHaveBeenCalled();
    expect(findChat('7')?.messages).toMatchObject([{ failed: true }, { failed: true }]);
    expect(toast()).toContain('будет повторно отправлено');

    vi.stubGlobal('navigator', { onLine: true });
    await Promise.all([retryFailedOutboxMessages(), retryFailedOutboxMessages()]);
    expect(postedTexts()).toEqual(['раз', 'два']);
    expect(findChat('7')?.messages).toMatchObject([{ failed: false }, { failed: false }]);
  });
});

test.each([true, false])(
  'the next page sends what a closed page has left unsent, if the user wants this: %s',
  async (isWanted) => {
    useSettingsStore.setState({ settings: { extendedSettings: { autoRetryFailedMessages: isWanted } } });
    request.mockImplementationOnce(async (call) => {
      expect([...database.values()]).toMatchObject([{ text: 'из метро', autoRetry: isWanted }]);
      return store(call);
    });
    expect(await write('из метро')).toBe(true);
  },
);

test('a refused message is not repeated, shows the reason, and holds up no other', async () => {
  request.mockRejectedValueOnce(new ApiError('Вас заблокировали', 403));
  expect(await Promise.all([write('раз'), write('два')])).toEqual([false, true]);
  expect(findChat('7')?.messages).toMatchObject([{ text: 'раз', failed: true, status: 'failed' }, { text: 'два' }]);
  expect(toast()).toBe('Не отправлено: Вас заблокировали');
  expect(listOutbox()).toMatchObject([{ text: 'раз', autoRetry: false }]);
});

describe('a cancelled message', () => {
  let known: unknown[];
  let scheduled: unknown[];
  const cancel = () => discardOutboxMessage(findChat('7')?.messages?.[0]?.id ?? '');
  const deleted = () => request.mock.calls.flatMap(([{ method, path }]) => (method === 'DELETE' ? path : []));

  beforeEach(() => {
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] });
    [known, scheduled] = [[], []];
    vi.mocked(apiFetch).mockImplementation(async (path) => {
      if (!path.includes('/messages?')) return { logged: true };
      // The newest page holds only messages of other people.
      return path.includes('before=') ? { messages: known } : { messages: [{ id: 900 }], prevCursor: 'older' };
    });
    request.mockImplementation(async (call) => {
      if (call.path.endsWith('/scheduled')) return { messages: scheduled };
      if (call.method === 'DELETE') [known, scheduled] = [[], []];
      return call.method === 'POST' ? store(call) : {};
    });
    return () => vi.useRealTimers();
  });

  test.each([
    { when: 'while it is being sent', options: {} },
    { when: 'after its answer was lost', options: {} },
    { when: 'after its answer was lost', options: { scheduledAt: '2030-01-01T10:00:00.000Z' } },
  ])('is deleted on the service when the user cancels it $when: $options', async ({ when, options }) => {
    const isUnderWay = when.startsWith('while');
    request.mockImplementationOnce(async (call) => {
      const { message } = store(call, { id: 99 });
      (options.scheduledAt ? scheduled : known).push(message);
      if (!isUnderWay) throw new ApiError('Ответ потерян', 400);
      cancel();
      return { message };
    });
    expect(await write('ой', options)).toBe(false);
    if (!isUnderWay) cancel();
    await vi.advanceTimersByTimeAsync(100);
    expect(deleted()).toEqual(['/messages/99?scope=all']);
    expect([texts(), listOutbox()]).toEqual([[], []]);
  });

  test('stays away when it reaches the service later, until that can no longer happen', async () => {
    request.mockRejectedValueOnce(new ApiError('Ответ потерян', 400));
    await write('ой');
    const clientId = findChat('7')?.messages?.[0]?.id;
    cancel();
    await vi.advanceTimersByTimeAsync(5000);
    useChatStore.getState().addMessage('7', transformMessage({ id: 99, clientId, body: 'ой' }, ME));
    expect([texts(), deleted()]).toEqual([[], ['/messages/99?scope=all']]);
    await vi.advanceTimersByTimeAsync(90_000);
    vi.mocked(apiFetch).mockClear();
    await vi.advanceTimersByTimeAsync(90_000);
    expect(apiFetch).not.toHaveBeenCalled();
  });

  test('is not sent by a page that was away when another one deleted it', async () => {
    const stored = stubLocalStorage();
    request.mockRejectedValue(new Error('timeout'));
    const sending = write('ой');
    await vi.advanceTimersByTimeAsync(500);
    expect(stored.delete(`chat:outbox:${findChat('7')?.messages?.[0]?.id}`)).toBe(true);
    request.mockImplementation(async (call) => store(call));
    await vi.advanceTimersByTimeAsync(5000);
    expect([await sending, postedTexts(), texts(), listOutbox()]).toEqual([false, ['ой'], [], []]);
  });
});

test('a message that another device has deleted leaves the chat, although its answer was lost', async () => {
  request.mockRejectedValueOnce(new ApiError('Сообщение уже удалено', 410));
  expect(await write('уже удалено')).toBe(true);
  expect([texts(), listOutbox()]).toEqual([[], []]);
});

test('the event with a message may arrive before the answer to the sender', async () => {
  request.mockImplementationOnce(async (call) => {
    const reply = store(call);
    useChatStore.getState().addMessage('7', transformMessage({ ...reply.message, status: 'read' }, ME));
    return reply;
  });
  await write('один раз');
  expect(findChat('7')?.messages).toMatchObject([{ text: 'один раз', status: 'read', pending: false }]);
});

test.each([
  { change: 'edited', shown: ['Вторая редакция'] },
  { change: 'deleted', shown: [] },
])('a late answer does not undo that another device has $change the message', async ({ change, shown }) => {
  const { addMessage, replaceMessage, removeMessage } = useChatStore.getState();
  request.mockImplementationOnce(async (call) => {
    const reply = store(call);
    const sent = transformMessage(reply.message, ME);
    addMessage('7', sent);
    if (change === 'deleted') removeMessage('7', sent.id);
    else replaceMessage('7', sent.id, { ...sent, text: 'Вторая редакция', editedAt: new Date().toISOString() });
    return reply;
  });
  await write('Первая редакция');
  expect([texts(), listOutbox()]).toEqual([shown, []]);
});

test('the chat in a late answer does not undo what has happened to it since the message was sent', async () => {
  const { markRead, muteChat, removeChat, upsertChat } = useChatStore.getState();
  upsertChat({ ...findChat('7'), unread: 3 } as Chat);
  const lateAnswer = (happen: () => void) =>
    request.mockImplementationOnce(async (call) => {
      const reply = store(call);
      await Promise.resolve();
      happen();
      return { ...reply, chat: { id: 7, title: 'Анна П.', unreadCount: 3, lastMessage: reply.message } };
    });
  lateAnswer(() => {
    markRead('7');
    muteChat('7');
  });
  await write('Иду');
  expect(findChat('7')).toMatchObject({ name: 'Анна П.', unread: 0, muted: true });

  lateAnswer(() => useChatStore.getState().removeMessage('7', String(lastId)));
  await write('Ой');
  expect(findChat('7')?.lastMessageId).toBe(String(lastId - 1));
  lateAnswer(() => removeChat('7'));
  await write('Прощай');
  expect(findChat('7')).toBeUndefined();
});

test('a scheduled message leaves the chat until its time, and one moved to another chat opens that chat', async () => {
  await write('потом', { scheduledAt: '2030-01-01T10:00:00.000Z' });
  expect(texts()).toEqual([]);
  request.mockImplementationOnce(async (call) => store(call, { chatId: 8 }));
  const opened = vi.fn();
  onAppEvent('chat-open-id', opened);
  await write('в другой чат');
  expect([texts('7'), texts('8')]).toEqual([[], ['в другой чат']]);
  expect(opened.mock.lastCall?.[0]).toEqual({ chatId: '8' });
});

describe('in a secret chat', () => {
  const writeSecretly = () => sendConversationMessage('8', { text: 'код 4711', options: { replyQuote: 'какой код' } });
  const answerWithKey = (publicKey?: string) =>
    request.mockImplementation(async (call) => (call.path === '/users/3' ? { user: { publicKey } } : store(call)));

  test('the service gets neither text nor quote, and the chat shows what was written', async () => {
    answerWithKey('key');
    expect(await writeSecretly()).toBe(true);
    expect(posted()[0]?.body).toMatchObject({ body: 'E2EE:sealed', replyQuote: 'E2EE:sealed' });
    expect(texts('8')).toEqual(['код 4711']);
  });

  test('a text waits until the others can learn the key of this device', async () => {
    answerWithKey('key');
    uploadSecretChatPublicKey.mockRejectedValueOnce(new ApiError('Перегружен', 503));
    const sending = writeSecretly();
    await vi.waitFor(() => expect(uploadSecretChatPublicKey).toHaveBeenCalled());
    expect(posted()).toEqual([]);
    expect(await sending).toBe(true);
  });

  test('without a key nothing is sent, and the user sees why', async () => {
    answerWithKey();
    expect(await writeSecretly()).toBe(false);
    expect(posted()).toEqual([]);
    expect(encryptForPeer).not.toHaveBeenCalledWith('код 4711', undefined);
    expect(toast()).toMatch(/^Секретный чат: не получен ключ/);
    expect(listOutbox()).toMatchObject([{ autoRetry: false }]);
  });

  test('the service is asked about an unknown chat before its message is sent', async () => {
    const lost = {
      clientId: 'pending-1',
      chatId: '9',
      text: 'код',
      attachments: [],
      useGroup: true,
      myId: ME,
      autoRetry: true,
    };
    await persistOutboxRecord(lost);
    useSettingsStore.setState({ settings: { extendedSettings: { autoRetryFailedMessages: true } } });
    answerWithKey('key');
    await retryFailedOutboxMessages();
    expect(postedTexts()).toEqual(['E2EE:sealed']);
  });
});

test('after a restart each unsent message of this user appears once as failed, unless the service has it', async () => {
  const entry = { chatId: '7', attachments: [], useGroup: true, myId: ME };
  await persistOutboxRecord({ ...entry, clientId: 'pending-1', text: 'не ушло' });
  await persistOutboxRecord({ ...entry, clientId: 'pending-2', text: 'ушло' });
  await persistOutboxRecord({ ...entry, clientId: 'pending-3', text: 'чужое', myId: '2' });
  useChatStore.getState().addMessage('7', transformMessage({ id: 60, clientId: 'pending-2', body: 'ушло' }, ME));
  await restorePersistentOutbox();
  await restorePersistentOutbox();
  expect(texts()).toEqual(['ушло', 'не ушло']);
  expect(findChat('7')?.messages?.at(-1)).toMatchObject({ failed: true, status: 'failed' });
  expect(listOutbox().map(({ text }) => text)).toEqual(['не ушло', 'чужое']);
});

describe('with the first message to a person', () => {
  const write = (text: string) => sendConversationMessage('peer:5', { text });
  let createChat: (reply: unknown) => void;
  const replaced = vi.fn();

  beforeEach(() => {
    useChatStore.getState().upsertChat({ ...findChat('7'), id: 'peer:5', peerId: '5' } as Chat);
    replaced.mockClear();
    onAppEvent('chat-replaced', replaced);
    const created = new Promise((resolve) => {
      createChat = resolve;
    });
    request.mockImplementation(async (call) => (call.path === '/chats/private' ? created : store(call)));
  });

  test('the new chat replaces the placeholder and gets all messages written meanwhile', async () => {
    const sends = [write('Привет'), write('Это Глеб')];
    expect(texts('peer:5')).toEqual(['Привет', 'Это Глеб']);
    createChat({ chat: { id: 11, type: 'private', title: 'Глеб' } });
    expect(await Promise.all(sends)).toEqual([true, true]);
    expect([findChat('peer:5'), texts('11')]).toEqual([undefined, ['Привет', 'Это Глеб']]);
    expect(replaced.mock.calls.map(([change]) => change)).toEqual([{ placeholderId: 'peer:5', chatId: '11' }]);
  });

  test('it goes out at once when the other person writes first, so that no later one overtakes it', async () => {
    const send = write('Привет');
    useChatStore.getState().upsertChat({ ...findChat('7'), id: '11', peerId: '5', messages: [] } as Chat);
    expect(await send).toBe(true);
    expect([findChat('peer:5'), texts('11')]).toEqual([undefined, ['Привет']]);
  });

  test('cancelling the message meanwhile leaves the placeholder as it was', async () => {
    const send = write('Ой');
    discardOutboxMessage(findChat('peer:5')?.messages?.[0]?.id ?? '');
    createChat({ chat: { id: 11, type: 'private', title: 'Глеб' } });
    await send;
    expect(postedTexts()).not.toContain('Ой');
    expect(replaced).not.toHaveBeenCalled();
  });

  test('no message is lost when the chat cannot be created, and the next attempt finds a chat created meanwhile', async () => {
    request.mockRejectedValue(new ApiError('Пишут только друзья', 403));
    expect(await write('Привет')).toBe(false);
    expect(findChat('peer:5')?.messages).toMatchObject([{ text: 'Привет', failed: true }]);

    useChatStore.getState().removeChat('peer:5');
    useChatStore.getState().upsertChat({ ...findChat('7'), id: '11', peerId: '5', messages: [] } as Chat);
    await restorePersistentOutbox();
    expect(findChat('11')?.messages).toMatchObject([{ text: 'Привет', failed: true }]);
    expect(listOutbox()).toMatchObject([{ text: 'Привет', chatId: '11' }]);
  });
});
