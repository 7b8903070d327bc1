import { EventEmitter } from 'node:events';
import { beforeEach, expect, test, vi } from 'vitest';
import type { OutboxEntry } from '../composer/sending/outbox';
import { persistAndSendMessage } from '../composer/sending/send-outbox-message';
import { cleanupUploadedMedia } from '../core/api/media-cleanup';
import { setAppOnline } from '../core/api/online';
import { sealText, unsealText } from '../core/cache/device-seal';
import type { Chat } from '../core/records/chat';
import type { Attachment } from '../core/records/message';
import { runAccountResetHandlers } from '../core/session';
import { useAuthStore } from '../core/stores/auth-store';
import { findChat, useChatStore } from '../core/stores/chat-store';
import { useSettingsStore } from '../core/stores/settings-store';
import { showInAppToast } from '../ui/layers/in-app-toast';
import { registerUploads } from './register';
import { uploadMedia } from './upload-media';
import { uploadQueue } from './upload-queue';
import { useUploadStore } from './upload-store';

vi.mock('../core/cache/device-seal', () => ({
  sealText: vi.fn(async (text: string) => encodeURIComponent(text)),
  unsealText: vi.fn(async (sealed: string) => decodeURIComponent(sealed)),
  sealContent: () => Promise.reject(new Error('No storage keeps files in these tests')),
}));
vi.mock('./upload-media', () => ({ uploadMedia: vi.fn(), uploadNativePickedMedia: vi.fn() }));
vi.mock('../ui/layers/in-app-toast', () => ({ showInAppToast: vi.fn() }));
vi.mock('../core/api/media-cleanup', () => ({ cleanupUploadedMedia: vi.fn(async () => {}) }));
vi.mock('../core/api/api-fetch', () => ({ apiFetch: vi.fn(async () => ({ logged: true })) }));
vi.mock('../core/connection/socket', () => ({ getSocket: () => new EventEmitter(), isSocketConnected: () => false }));
vi.mock('../composer/sending/send-outbox-message', async (importOriginal) => ({
  ...(await importOriginal<typeof import('../composer/sending/send-outbox-message')>()),
  persistAndSendMessage: vi.fn(),
}));

registerUploads();

const transfer = vi.mocked(uploadMedia);
const handedOver = () => vi.mocked(persistAndSendMessage).mock.calls.map(([entry]) => entry);
const shown = () => findChat('7')?.messages?.at(-1);
const uploads = () => Object.values(useUploadStore.getState().items);
const stored = (name: string): Attachment => ({ kind: 'file', url: `/media/${name}`, name });
const storage = new Map<string, string>();
const page = new EventTarget();

const pick = (name: string) => {
  const file = new File(['12345'], name);
  return { id: name, file, name, size: 5, mime: 'text/plain', url: '', kind: 'file' as const };
};
const send = (...names: string[]) =>
  uploadQueue.queueMessage({ chatId: '7', text: 'Вот', attachments: names.map(pick), mediaLayout: 'grid' });
const signIn = (id: string) => useAuthStore.setState({ user: { id, name: 'Пётр' } as never });
const settle = (ms = 0) => vi.advanceTimersByTimeAsync(ms);

beforeEach(async () => {
  vi.useFakeTimers();
  storage.clear();
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => storage.get(key) ?? null,
    setItem: (key: string, value: string) => storage.set(key, value),
    removeItem: (key: string) => storage.delete(key),
  });
  vi.stubGlobal('navigator', { onLine: true, userAgent: 'test' });
  vi.stubGlobal('document', Object.assign(new EventTarget(), { visibilityState: 'hidden' }));
  vi.stubGlobal('window', page);
  setAppOnline(true);
  signIn('1');
  useSettingsStore.setState({ settings: {} });
  const chat = { id: '7', kind: 'dm', name: 'Анна', preview: '', unread: 0, messages: [] } as unknown as Chat;
  useChatStore.setState({ chats: [chat] });
  transfer.mockReset().mockImplementation(async ([file]) => [stored(file?.name ?? '')]);
  vi.mocked(persistAndSendMessage).mockReset();
  vi.mocked(persistAndSendMessage).mockImplementation(async (_entry: OutboxEntry, onQueued?: () => void) => {
    onQueued?.();
    return true;
  });
  return async () => {
    await runAccountResetHandlers('1');
    vi.useRealTimers();
  };
});

test('an album appears at once, uploads two files at a time, and is sent when all are uploaded', async () => {
  const ends: (() => void)[] = [];
  transfer.mockImplementation(
    ([file]) => new Promise((resolve) => ends.push(() => resolve([stored(file?.name ?? '')]))),
  );
  await send('a', 'b', 'c');
  expect(shown()).toMatchObject({ kind: 'media-group', count: 3, text: 'Вот', pending: true });
  expect(shown()?.mediaGroupId).toBe(`grid:${shown()?.id}`);
  await settle();
  expect(ends).toHaveLength(2);
  ends[1]?.();
  await settle();
  ends[0]?.();
  await settle();
  expect(handedOver()).toEqual([]);
  ends[2]?.();
  await settle();
  expect(handedOver()).toMatchObject([
    {
      clientId: shown()?.id,
      text: 'Вот',
      attachments: [{ url: '/media/a' }, { url: '/media/b' }, { url: '/media/c' }],
    },
  ]);
  expect([uploads(), storage.has('chat:upload-queue:v1')]).toEqual([[], false]);
});

test('a file from a Mac can be found by its name', async () => {
  transfer.mockImplementation(async ([file]) => [stored(file?.name ?? '')]);
  await send('Счёт за май.pdf'.normalize('NFD'));
  await settle();
  expect(handedOver()).toMatchObject([{ attachments: [{ name: 'Счёт за май.pdf' }] }]);
});

test('a file is retried with growing pauses, and a failed file holds back its message', async () => {
  transfer.mockRejectedValueOnce(new Error('обрыв')).mockRejectedValueOnce(new Error('обрыв'));
  await send('a');
  await settle(450);
  expect(transfer).toHaveBeenCalledTimes(2);
  await settle(899);
  expect(transfer).toHaveBeenCalledTimes(2);
  await settle(1);
  expect(handedOver()).toHaveLength(1);

  // The outbox is replaced in this test. It would have removed the message.
  useChatStore.getState().removeMessage('7', shown()?.id ?? '');

  transfer.mockResolvedValue([{ kind: 'file', url: '' }]);
  await send('b');
  await settle(60_000);
  expect(transfer).toHaveBeenCalledTimes(13);
  expect(uploads()).toMatchObject([{ status: 'failed', error: 'Сервер не вернул вложение' }]);
  expect(shown()).toMatchObject({ text: 'Вот', failed: true, pending: false });
  expect(vi.mocked(showInAppToast).mock.lastCall?.[0].body).toBe(
    'Не удалось загрузить файл (5 Б): Сервер не вернул вложение',
  );

  transfer.mockResolvedValue([stored('b')]);
  uploadQueue.retry(shown()?.id ?? '');
  await settle();
  expect(handedOver()).toHaveLength(2);
});

test('without a network an upload is paused, and continues on its own only if the user wants this', async () => {
  transfer.mockImplementationOnce(async () => {
    setAppOnline(false);
    throw new TypeError('Failed to fetch');
  });
  await send('a');
  await settle(19_000);
  expect(uploads()).toMatchObject([{ status: 'queued' }]);
  await settle(1000);
  expect(uploads()).toMatchObject([{ status: 'paused', error: expect.stringContaining('Нажмите «Повторить»') }]);
  setAppOnline(true);
  await settle(10_000);
  expect(handedOver()).toEqual([]);
  useSettingsStore.setState({ settings: { extendedSettings: { autoRetryFailedMessages: true } } });
  setAppOnline(false);
  setAppOnline(true);
  await settle();
  expect(handedOver()).toHaveLength(1);
});

test('a file survives a short break of the connection', async () => {
  transfer.mockImplementationOnce(async () => {
    setAppOnline(false);
    throw new TypeError('Failed to fetch');
  });
  await send('a');
  await settle(10_000);
  setAppOnline(true);
  await settle(1000);
  expect(handedOver()).toHaveLength(1);
});

test('a removed file is deleted on the service, and the message is sent with the others', async () => {
  transfer.mockImplementation(async ([file], _onProgress, { signal } = {}) => {
    if (file?.name === 'a') return [stored('a')];
    return new Promise((_resolve, reject) => signal?.addEventListener('abort', () => reject(signal.reason)));
  });
  await send('a', 'b');
  await settle();
  const [a, b] = uploads();
  uploadQueue.cancel(b?.uploadId ?? '');
  await settle();
  expect(handedOver()).toMatchObject([{ attachments: [{ url: '/media/a' }] }]);
  expect(a?.status).toBe('sent');

  await send('a', 'b');
  await settle();
  uploadQueue.cancel(shown()?.id ?? '');
  await settle();
  expect(vi.mocked(cleanupUploadedMedia).mock.lastCall?.[0]).toMatchObject([{ url: '/media/a' }]);
  expect([handedOver().length, uploads()]).toEqual([1, []]);
});

const neverEnd: typeof uploadMedia = (_files, _onProgress, { signal } = {}) =>
  new Promise((_resolve, reject) => signal?.addEventListener('abort', () => reject(signal.reason)));

test('a message can be cancelled before the queue has restored it', async () => {
  transfer.mockImplementation(neverEnd);
  await send('a');
  await settle();
  const id = shown()?.id ?? '';
  await runAccountResetHandlers('1');
  expect([uploads(), uploadQueue.holds(id)]).toEqual([[], true]);
  uploadQueue.cancel(id);
  await settle(1000);
  expect([uploads(), uploadQueue.holds(id)]).toEqual([[], false]);
});

test('uploads wait unreadable for their owner when another user signs in', async () => {
  transfer.mockImplementation(neverEnd);
  await send('a');
  await settle();
  signIn('2');
  await runAccountResetHandlers('1');
  uploadQueue.start();
  await settle(1000);
  expect(uploads()).toEqual([]);
  expect(storage.get('chat:upload-queue:v1')).not.toMatch(/Вот|"a"/);

  signIn('1');
  uploadQueue.start();
  await settle(1000);
  expect(uploads()).toMatchObject([{ fileName: 'a', status: 'failed', error: expect.stringContaining('повторно') }]);
  expect(handedOver()).toEqual([]);
});

test('whether a stopped file needs the user is told only when the settings say so', async () => {
  transfer.mockImplementation(neverEnd);
  await send('a');
  await settle();
  await runAccountResetHandlers('1');
  vi.mocked(showInAppToast).mockClear();
  useSettingsStore.setState({ settings: null });
  uploadQueue.start();
  await settle(1000);
  expect(showInAppToast).not.toHaveBeenCalled();

  useSettingsStore.setState({ settings: { extendedSettings: { autoRetryFailedMessages: true } } });
  uploadQueue.start();
  uploadQueue.start();
  await settle(1000);
  // This device no longer has the file.
  expect(vi.mocked(showInAppToast).mock.calls).toMatchObject([[{ body: expect.stringContaining('повторно') }]]);
});

test('a message that cannot be sealed at the sign-out is not lost', async () => {
  transfer.mockImplementation(neverEnd);
  await send('a');
  await settle();
  vi.mocked(sealText).mockRejectedValueOnce(new DOMException('', 'QuotaExceededError'));
  signIn('2');
  await runAccountResetHandlers('1');
  signIn('1');
  uploadQueue.start();
  await settle(1000);
  expect(uploads()).toMatchObject([{ fileName: 'a' }]);
});

test('a message whose user leaves while the queue restores it keeps waiting', async () => {
  transfer.mockImplementation(neverEnd);
  await send('a');
  await settle();
  signIn('2');
  await runAccountResetHandlers('1');

  signIn('1');
  vi.mocked(unsealText).mockImplementationOnce(async (sealed) => {
    signIn('2');
    return decodeURIComponent(sealed);
  });
  uploadQueue.start();
  await settle(1000);
  await send('b');
  await settle(1000);
  await runAccountResetHandlers('1');

  signIn('1');
  uploadQueue.start();
  await settle(1000);
  expect(uploads()).toMatchObject([{ fileName: 'a' }]);
});
