/*
 * Runs direct uploads, and their fallback to the form upload, against a simulated service and
 * storage. The apiFetch mock answers as the service and hands out part numbers as addresses, and
 * StorageRequest answers the PUT requests to them. A test sets the answers, starts an upload,
 * moves the simulated clock and then compares the result with the recorded requests. The setup
 * before each test resets the answers and records, but not the state inside the upload modules,
 * such as the mark for a silent storage. Some tests therefore depend on what an earlier upload
 * left behind.
 */
import { EventEmitter } from 'node:events';
import { beforeEach, expect, test, vi } from 'vitest';
import { ApiError } from '../core/api/api-errors';
import { apiFetch, type ApiFetchOptions } from '../core/api/api-fetch';
import { isAppOnline, setAppOnline } from '../core/api/online';
import { uploadDirectMultipart } from './multipart-upload';
import { uploadMedia } from './upload-media';

vi.mock('../core/api/api-fetch', () => ({ apiFetch: vi.fn() }));
// The check reports the app's online state. When only the check is blocked, it first sets the app
// offline, and the next request to the service sets it online again.
vi.mock('../core/api/reachability', () => ({
  checkServerReachable: async () => {
    if (isOnlyCheckBlocked) setAppOnline(false);
    return isAppOnline();
  },
}));
vi.mock('../core/connection/socket', () => ({ getSocket: () => new EventEmitter(), isSocketConnected: () => false }));
// The address shows which way a file took: "/by-form" came through the form, "/stored" through the
// storage.
vi.mock('./form-upload-api', () => ({ uploadFilesViaApi: vi.fn(async () => [{ kind: 'file', url: '/by-form' }]) }));

const PART_SIZE = 10;
/**
 * All tests share one target, because the session module adds its window listeners only once. A
 * new target for each test would never get them.
 */
const page = new EventTarget();
const call = vi.mocked(apiFetch);
const bodyOf = ({ body }: ApiFetchOptions = {}) => JSON.parse(String(body ?? '{}')) as Record<string, never>;
/** The requests to the service, in their order. */
const asked = () => call.mock.calls.map(([path, { method } = {}]) => `${method} ${path}`);

/** The storage's answers for each part. Without one, the answer is 200. "pending" never answers. */
let answers: Record<number, (number | 'nothing' | 'pending')[]>;
let sent: { part: number; size: number }[];
/** Whether the service answers although the check of the connection fails. */
let isOnlyCheckBlocked: boolean;

class StorageRequest extends EventTarget {
  upload = new EventTarget();
  status = 0;
  private part = 0;

  /**
   * The simulated service uses the part number as the address, so the part can be read back from
   * it.
   */
  open(_method: string, url: string) {
    this.part = Number(url);
  }

  send(body: Blob) {
    sent.push({ part: this.part, size: body.size });
    // Each attempt takes one answer, so [503, 'nothing'] fails twice and the third attempt gets
    // 200.
    const answer = answers[this.part]?.shift() ?? 200;
    if (answer === 'pending') return;
    // The answer comes after send has returned, when the time limit of the part is already
    // running. Microtasks are not simulated, so no clock has to move for it.
    queueMicrotask(() => {
      // Progress comes even before a failure. Only "pending" therefore looks like a storage that
      // has taken no byte.
      this.upload.dispatchEvent(Object.assign(new Event('progress'), { loaded: body.size }));
      this.status = Number(answer) || 0;
      // A refusal such as 403 arrives as "load" with its status, as in a real request. Only a
      // broken connection is an "error".
      this.dispatchEvent(new Event(answer === 'nothing' ? 'error' : 'load'));
    });
  }

  abort() {
    this.dispatchEvent(new Event('abort'));
  }
}

beforeEach(() => {
  answers = {};
  sent = [];
  isOnlyCheckBlocked = false;
  vi.stubGlobal('window', page);
  vi.stubGlobal('XMLHttpRequest', StorageRequest);
  vi.spyOn(console, 'info').mockImplementation(() => {});
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  call.mockReset().mockImplementation(async (path, options) => {
    const { size = 0, partNumbers = [] } = bodyOf(options) as { size?: number; partNumbers?: number[] };
    if (isOnlyCheckBlocked) setAppOnline(true);
    // The connection breaks after the start of the upload.
    else if (!isAppOnline() && partNumbers.length === 1) throw new TypeError('Failed to fetch');
    if (path.endsWith('/init')) {
      return { sessionId: 's', sessionToken: 't', totalParts: Math.ceil(size / PART_SIZE), partSize: PART_SIZE };
    }
    if (path.endsWith('/parts')) {
      return { parts: partNumbers.map((partNumber) => ({ partNumber, url: String(partNumber) })) };
    }
    return path.endsWith('/complete') ? { attachment: { kind: 'file', url: '/stored' } } : {};
  });
  return () => vi.useRealTimers();
});

const onProgress = vi.fn();
const fileOf = (size: number) => new Blob([new Uint8Array(size)]);
/**
 * By default, each call makes a new Blob. A test that continues an upload must pass the same one,
 * because kept parts are matched by the identity of the file.
 */
async function upload(size: number, signal?: AbortSignal, uploadId?: string, file = fileOf(size)) {
  const request = {
    file,
    size,
    mime: 'text/plain',
    fileName: 'a',
    preserveOriginal: true,
    uploadId,
    signal,
    onProgress,
  };
  // The error becomes the result. So it is already handled when it occurs while the clock moves,
  // and tests can compare it like a value.
  const result = uploadDirectMultipart(request).catch((error: unknown) => error);
  await vi.advanceTimersByTimeAsync(5 * 60_000);
  return result;
}

test('a file is sent in parts, and their addresses are requested when they are needed', async () => {
  expect(await upload(165)).toMatchObject({ url: '/stored' });
  const numbers = call.mock.calls.filter(([path]) => path.endsWith('/parts')).map(([, o]) => bodyOf(o).partNumbers);
  // 165 bytes make 17 parts: 16 addresses come with the first request, and the last one with a
  // second.
  expect(numbers).toEqual([Array.from({ length: 16 }, (_, index) => index + 1), [17]]);
  expect(sent.at(-1)).toEqual({ part: 17, size: 5 });
  expect(onProgress.mock.lastCall).toEqual([100, { loadedBytes: 165, totalBytes: 165, progress: 100, phase: 'done' }]);
});

test('an empty file has no parts', async () => {
  expect(await upload(0)).toMatchObject({ url: '/stored' });
  expect(asked()).toEqual(['POST /upload/multipart/init', 'POST /upload/multipart/s/complete']);
  expect(onProgress.mock.lastCall?.[0]).toBe(0);
});

test.each([
  { given: [503, 'nothing'] as const, tries: 3, failure: undefined },
  { given: [403] as const, tries: 2, failure: undefined },
  { given: [403, 403] as const, tries: 2, failure: 403 },
  { given: [404] as const, tries: 1, failure: 404 },
  { given: [429, 429, 429] as const, tries: 3, failure: 429 },
])(
  'a part with the answers $given is sent $tries times, and the other parts only once',
  async ({ given, tries, failure }) => {
    // Copied, because send removes the answers it uses.
    answers = { 2: [...given] };
    const result = await upload(25);
    expect(sent.filter(({ part }) => part === 2)).toHaveLength(tries);
    if (failure) expect(result).toMatchObject({ status: failure, uploadStage: 'upload' });
    else expect(sent).toHaveLength(tries + 2);
    // After a failure the service must be told to delete the parts. After a success, that would be
    // wrong.
    expect(asked().includes('DELETE /upload/multipart/s')).toBe(failure !== undefined);
  },
);

test('after a broken connection, a large file keeps its finished parts', async () => {
  answers = { 2: ['nothing', 'nothing', 'nothing'] };
  setAppOnline(false);
  setTimeout(() => setAppOnline(true), 5000);
  expect(await upload(25)).toMatchObject({ url: '/stored' });
  // Part 2 is sent four times although the limit is three. The first failure happens offline and
  // resets the count once the connection is back. Then two more fail, and the third succeeds.
  expect(sent.map(({ part }) => part).sort()).toEqual([1, 2, 2, 2, 2, 3]);
});

test('the next attempt sends only what the storage lacks, unless its parts are gone or of another file', async () => {
  const film = fileOf(25);
  const breakOff = async () => {
    // The app stays offline for the whole five minutes, so the upload gives up, and its finished
    // parts 1 and 3 are kept.
    answers = { 2: ['nothing'] };
    setAppOnline(false);
    expect(await upload(25, undefined, 'upload-1', film)).toMatchObject({ uploadStage: 'upload' });
    setAppOnline(true);
    sent = [];
    call.mockClear();
  };
  await breakOff();
  expect(await upload(25, undefined, 'upload-1', film)).toMatchObject({ url: '/stored' });
  expect(sent.map(({ part }) => part)).toEqual([2]);
  expect(asked()).toEqual(['POST /upload/multipart/s/parts', 'POST /upload/multipart/s/complete']);

  await breakOff();
  // The first request of the continued upload asks for addresses. Its 404 means that the session
  // is gone, so all three parts are sent again.
  call.mockRejectedValueOnce(new ApiError('Загрузка не найдена', 404));
  expect(await upload(25, undefined, 'upload-1', film)).toMatchObject({ url: '/stored' });
  expect(sent.map(({ part }) => part).sort()).toEqual([1, 2, 3]);

  await breakOff();
  // This file has the same size but is another Blob, so the old parts are deleted and nothing is
  // continued.
  expect(await upload(25, undefined, 'upload-1')).toMatchObject({ url: '/stored' });
  expect(sent.map(({ part }) => part).sort()).toEqual([1, 2, 3]);
  expect(asked()).toContain('DELETE /upload/multipart/s');
});

test('a part without progress is cancelled, and the storage deletes the other parts', async () => {
  answers = { 1: ['pending'] };
  expect(await upload(5)).toMatchObject({ code: 'UPLOAD_PART_TIMEOUT', uploadStage: 'upload' });
  // A timeout is not repeated, unlike a broken connection.
  expect(sent).toHaveLength(1);
  expect(asked().at(-1)).toBe('DELETE /upload/multipart/s');
});

test('a storage that was silent gets less time, until it gives a sign of life', async () => {
  const waitsFor = async (ms: number) => {
    answers = { 1: ['pending'] };
    const uploaded = uploadMedia([new File(['12345'], 'a')]);
    await vi.advanceTimersByTimeAsync(ms - 1);
    // The deletion of the session shows when the upload gives up: not one millisecond before the
    // limit.
    expect(asked()).not.toContain('DELETE /upload/multipart/s');
    await vi.advanceTimersByTimeAsync(1);
    expect(await uploaded).toMatchObject([{ url: '/by-form' }]);
    call.mockClear();
  };
  // The test before this one leaves the storage marked as silent. A part that makes progress
  // removes the mark, so the first wait below is the full 30 seconds.
  expect(await upload(5)).toMatchObject({ url: '/stored' });
  call.mockClear();
  await waitsFor(30_000);
  await waitsFor(5000);
  expect(await upload(5)).toMatchObject({ url: '/stored' });
  call.mockClear();
  await waitsFor(30_000);
});

test('only the user cancels an upload; closing the page only interrupts it', async () => {
  answers = { 1: ['pending', 'pending'] };
  const cancelled = new AbortController();
  setTimeout(() => cancelled.abort(), 100);
  expect(await upload(5, cancelled.signal)).toMatchObject({ name: 'AbortError', message: 'Upload cancelled' });
  setTimeout(() => page.dispatchEvent(new Event('pagehide')), 100);
  expect(await upload(5)).toMatchObject({ name: 'UploadInterruptedError' });
});

test('the service is asked until it has processed the file', async () => {
  const states = [
    { processing: true, retryAfterMs: 20_000 },
    new ApiError('Занято', 503),
    { attachment: { url: '/done' } },
  ];
  const usual = call.getMockImplementation();
  call.mockImplementation(async (path, options) => {
    // The token in the reply makes the upload ask for the state. Neither the wait of 20 seconds
    // nor the 503 may end it with "/raw".
    if (path.endsWith('/complete')) return { attachment: { url: '/raw', meta: { processingToken: 'p' } } };
    if (path !== '/upload/processing') return usual?.(path, options);
    const state = states.shift();
    if (state instanceof Error) throw state;
    return state;
  });
  expect(await upload(5)).toMatchObject({ url: '/done' });
});

test('a file that the storage refuses is sent through the service, and a failure leaves nothing behind', async () => {
  const files = ['a', 'b', 'c'].map((name) => new File(['12345'], name));
  const usual = call.getMockImplementation();
  const refuse = (fileName: string, status: number) =>
    call.mockImplementation(async (path, options) => {
      // Of the requests for a direct upload, only init names the file, so it fails before a part
      // is sent.
      if (bodyOf(options).fileName === fileName) throw new ApiError('Нет', status);
      const reply = await usual?.(path, options);
      return path.endsWith('/complete') ? { attachment: { kind: 'file', id: 4, url: '/media/attachments/4' } } : reply;
    });

  refuse('b', 503);
  expect((await uploadMedia(files)).map(({ url }) => url)).toEqual([
    '/media/attachments/4',
    '/by-form',
    '/media/attachments/4',
  ]);
  // A 401 does not lead to the form. The whole call fails, and what was already stored is deleted
  // by its id.
  refuse('c', 401);
  await expect(uploadMedia(files)).rejects.toMatchObject({ status: 401 });
  expect(asked().at(-1)).toBe('DELETE /media/attachments/4');
});

test('a file is sent through the service when the network blocks all other addresses', async () => {
  isOnlyCheckBlocked = true;
  answers = { 1: Array.from({ length: 30 }, () => 'nothing') };
  const uploaded = uploadMedia([new File(['12345'], 'a')]);
  await vi.advanceTimersByTimeAsync(10_000);
  // The check fails, but the request for an address is answered, so the count is not reset. The
  // pauses of 350 and 700 ms fit into the ten seconds.
  expect(sent).toHaveLength(3);
  expect(await uploaded).toMatchObject([{ url: '/by-form' }]);
});
