/*
 * Checks where `downloadMedia` saves a file and what it tells the user, in a browser, on Android
 * and on other phones. The mocks of `isNativeApp` and `isAndroidApp` choose the path, and each
 * test starts as a browser. There, `stubPicker` plays both the save dialog and the server. On
 * phones, the mocked file and transfer functions record what they are asked to do. The toasts come
 * from the real store, which is emptied before each test.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { isAndroidApp, isNativeApp } from '../../platform/app-kind';
import { downloadToFile, statFile } from '../../platform/phone/files';
import { downloadToAndroidDownloads } from '../../platform/phone/transfer';
import { useInAppToasts } from '../../ui/layers/in-app-toast';
import { downloadMedia } from './download';

// The API and file hosts differ on purpose, so that a test can tell which of the user's own
// origins receives the session.
vi.mock('../../config', async (actual) => ({
  ...(await actual<object>()),
  DIRECT_API: 'https://api.example',
  CHAT_WEB_BASE: 'https://web.example',
  OWN_ORIGINS: ['https://web.example', 'https://api.example', 'https://files.example'],
}));
vi.mock('../../core/account/auth-token', () => ({ getAuthToken: async () => 'secret' }));
vi.mock('../../platform/app-kind', () => ({ isNativeApp: vi.fn(), isAndroidApp: vi.fn() }));
vi.mock('../../platform/phone/files', async (actual) => ({
  ...(await actual<object>()),
  createFolder: vi.fn(async () => {}),
  downloadToFile: vi.fn(),
  statFile: vi.fn(),
}));
vi.mock('../../platform/phone/transfer', () => ({ downloadToAndroidDownloads: vi.fn() }));

const lastToast = () => useInAppToasts.getState().toasts.at(-1)?.body;

beforeEach(() => {
  // A URL object can stand in for the location, because it has the `href` against which relative
  // addresses are resolved.
  vi.stubGlobal('location', new URL('https://web.example/m'));
  useInAppToasts.setState({ toasts: [] });
  vi.mocked(isNativeApp).mockReturnValue(false);
  vi.mocked(isAndroidApp).mockReturnValue(false);
});

afterEach(() => vi.unstubAllGlobals());

/** Simulates a browser that asks where to save a file, and records what it saves. */
function stubPicker(reply: () => Promise<Response>) {
  const written: string[] = [];
  const names: string[] = [];
  const abort = vi.fn(async () => {});
  const target = new WritableStream({ write: (chunk) => void written.push(new TextDecoder().decode(chunk)) });
  // This `abort` hides the stream's own method. It counts the explicit call in `writeInto`, as the
  // pipe itself is told not to abort the target.
  const createWritable = async () => Object.assign(target, { abort });
  vi.stubGlobal('showSaveFilePicker', async ({ suggestedName }: { suggestedName: string }) => {
    names.push(suggestedName);
    return { createWritable };
  });
  const fetched = vi.fn(reply);
  vi.stubGlobal('fetch', fetched);
  return { written, names, abort, fetched };
}

test('a browser saves a file where the user chooses, under a name that is valid on every system', async () => {
  const { written, names, fetched } = stubPicker(async () => new Response('содержимое'));
  await downloadMedia('/v2/media/1/a.txt', 'a/b:c?.txt');
  // Without a name, the last part of the address is decoded and used. The first download has
  // closed the shared stream, so this one fails, but only the suggested name matters here.
  await downloadMedia('/v2/media/1/%D0%A1%D0%BC%D0%B5%D1%82%D0%B0.pdf').catch(() => {});
  // The slash, the colon and the question mark each become an underscore.
  expect(names).toEqual(['a_b_c_.txt', 'Смета.pdf']);
  expect(written).toEqual(['содержимое']);
  const query = new URL(String(fetched.mock.calls.at(0)?.at(0)), 'https://web.example').searchParams;
  expect(Object.fromEntries(query)).toEqual({
    url: 'https://api.example/v2/media/1/a.txt',
    name: 'a_b_c_.txt',
    disposition: 'attachment',
  });
});

test('a refused download leaves no partial file, and the user is told', async () => {
  // The reply has a body, so it is the status that stops the download before anything is written.
  const { abort } = stubPicker(async () => new Response('нет', { status: 404 }));
  await expect(downloadMedia('/a.txt')).rejects.toThrow('Не удалось скачать файл: HTTP 404');
  expect(abort).toHaveBeenCalledOnce();
  expect(lastToast()).toBe('Не удалось скачать файл.');
});

test('a download ends when nothing arrives any more, but not while a large file keeps coming', async () => {
  vi.useFakeTimers();
  let source: ReadableStreamDefaultController<Uint8Array> | undefined;
  const { abort, written } = stubPicker(async () => new Response());
  // Replaces the fetch of `stubPicker`. The body stays open until the signal aborts it, as with a
  // real connection that has gone silent.
  vi.stubGlobal('fetch', async (_address: string, { signal }: RequestInit) => {
    const body = new ReadableStream<Uint8Array>({ start: (controller) => void (source = controller) });
    signal?.addEventListener('abort', () => source?.error(signal.reason));
    return new Response(body);
  });
  // The error is caught right away, since it arrives while the timers are being advanced, before
  // `saving` is awaited.
  const saving = downloadMedia('/film.mp4').catch((error: Error) => error.name);
  // Five parts, 20 seconds apart, take 100 seconds in all. That is far more than the allowed
  // silence of 30 seconds, so each part must start the wait anew.
  for (let part = 0; part < 5; part += 1) {
    await vi.advanceTimersByTimeAsync(20_000);
    source?.enqueue(new TextEncoder().encode(String(part)));
  }
  await vi.advanceTimersByTimeAsync(29_000);
  expect(written).toEqual(['0', '1', '2', '3', '4']);
  expect(abort).not.toHaveBeenCalled();
  // 29 seconds of silence were still accepted. This second makes it 30 and ends the download.
  await vi.advanceTimersByTimeAsync(1000);
  expect(await saving).toBe('AbortError');
  expect(abort).toHaveBeenCalledOnce();
  expect(lastToast()).toBe('Не удалось скачать файл.');
  vi.useRealTimers();
});

test('no message appears when the user cancels the choice of a place', async () => {
  const { fetched } = stubPicker(async () => new Response());
  // Browsers reject with an `AbortError` when the user closes the dialog. The download then
  // returns before it fetches anything.
  vi.stubGlobal('showSaveFilePicker', () => Promise.reject(new DOMException('', 'AbortError')));
  await downloadMedia('/a.txt');
  expect(fetched).not.toHaveBeenCalled();
  expect(lastToast()).toBeUndefined();
});

test('on Android only the API host gets the user’s session', async () => {
  vi.mocked(isNativeApp).mockReturnValue(true);
  vi.mocked(isAndroidApp).mockReturnValue(true);
  await downloadMedia('https://api.example/clip', 'clip.MOV');
  // This host is among the user's own origins but is not the API host, so its headers stay empty.
  await downloadMedia('https://files.example/notes.txt');
  expect(vi.mocked(downloadToAndroidDownloads).mock.calls.map(([request]) => request)).toEqual([
    {
      url: 'https://api.example/clip',
      name: 'clip.MOV',
      mime: 'video/quicktime',
      headers: { Authorization: 'Bearer secret' },
    },
    { url: 'https://files.example/notes.txt', name: 'notes.txt', mime: undefined, headers: {} },
  ]);
});

test('other phones keep both of two files with the same name, and report a failure', async () => {
  vi.mocked(isNativeApp).mockReturnValue(true);
  // Only `image.jpg` exists. A rejected `statFile` means that a name is free, so the search tries
  // `image.jpg`, then `image (2).jpg`, and stops there.
  vi.mocked(statFile).mockImplementation(async (_folder, path) => {
    if (path !== 'Таво.Чат/image.jpg') throw new Error('missing');
    return { size: 1, uri: '' };
  });
  await downloadMedia('/image.jpg');
  expect(vi.mocked(downloadToFile).mock.lastCall?.[2]).toBe('Таво.Чат/image (2).jpg');
  expect(lastToast()).toBe('Файл сохранён в папку «Таво.Чат».');

  vi.mocked(downloadToFile).mockRejectedValueOnce(new Error('offline'));
  // The user is told by a toast, and the caller still receives the error.
  await expect(downloadMedia('/image.jpg')).rejects.toThrow('offline');
  expect(lastToast()).toBe('Не удалось скачать файл.');
});
