/*
 * Runs `apiFetch` and `apiClient` against a fake `fetch` and compares what callers get: the value,
 * the error text, a forced logout or a changed connection state. `beforeEach` clears the fakes and
 * declares the service reachable, because the stores and the online flag outlive a test. A test
 * then sets the answer of `send`, mostly through `answer`, calls a client and reads the outcome or
 * the stores.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { awaitOwner } from '../connection/connection-owner';
import { onAppEvent } from '../events';
import { useAuthStore } from '../stores/auth-store';
import { useRealtimeStore } from '../stores/realtime-store';
import { apiClient } from './api-client';
import { retryAfterMs } from './api-errors';
import { apiFetch } from './api-fetch';
import { isAppOnline, setAppOnline } from './online';
import { checkServerReachable } from './reachability';
import { notesApiRequest, profileRequest } from './service-client';

const { forceLogout } = vi.hoisted(() => ({ forceLogout: vi.fn() }));
vi.mock('../connection/force-logout', () => ({ forceLogout }));

const send = vi.fn<typeof fetch>();

beforeEach(() => {
  forceLogout.mockClear();
  send.mockReset();
  vi.stubGlobal('window', new EventTarget());
  vi.stubGlobal('navigator', { onLine: true });
  vi.stubGlobal('fetch', send);
  setAppOnline(true);
  useRealtimeStore.setState({ serverReachable: true });
});

function answer(status: number, body: unknown, type = 'application/json'): void {
  const text = typeof body === 'string' ? body : JSON.stringify(body);
  // A body can be read only once, so every call gets a `Response` of its own. One shared object
  // would fail the second client in `refusals`.
  send.mockImplementation(async () => new Response(text, { status, headers: { 'Content-Type': type } }));
}

/** The error texts of both HTTP clients for the same refusal. */
async function refusals(): Promise<string[]> {
  const calls = [apiFetch('/x'), apiClient.get('/x')];
  return Promise.all(
    calls.map((call) =>
      call.then(
        () => 'no failure',
        (error: Error) => error.message,
      ),
    ),
  );
}

describe('results', () => {
  it.each([
    ['an envelope', { data: { id: 1 }, status: 200 }, { id: 1 }],
    ['a record that has "data" itself', { data: 5 }, { data: 5 }],
    ['a list', [1, 2], [1, 2]],
  ])('reads %s', async (_case, body, expected) => {
    answer(200, body);
    expect(await apiFetch('/x')).toEqual(expected);
    expect((await apiClient.get('/x')).data).toEqual(expected);
  });

  // For a read, the body is the result, so an empty or cut one is a failure. After a change, the
  // 200 already tells that it was accepted, and an error would invite the user to repeat it.
  it.each(['', '{"chats": ['])('fails to read "%s", but accepts it as the answer to a change', async (text) => {
    answer(200, text);
    await expect(apiFetch('/x')).rejects.toThrow();
    await expect(apiClient.get('/x')).rejects.toThrow('Ошибка сети');
    expect(await apiFetch('/x', { method: 'POST', as: 'nobody' })).toEqual({});
    expect((await apiClient.post('/x', {}, { as: 'nobody' })).data).toBe(text);
  });

  it('accepts answers without JSON', async () => {
    answer(200, 'OK', 'text/plain');
    expect(await apiFetch('/x')).toEqual({});
    expect((await apiClient.get('/x')).data).toBe('OK');
    // `answer` cannot make this one: `Response` refuses a 204 with a text body, even an empty one.
    send.mockImplementation(async () => new Response(null, { status: 204 }));
    expect(await apiFetch('/x')).toEqual({});
    expect((await apiClient.get('/x')).data).toBe('');
  });

  it('unwraps the answers of the smaller services', async () => {
    answer(200, { data: { result: { data: 'friend' } } });
    // The value is wrapped twice here, in `data` and then in `result.data`, and the profile
    // request takes off both layers. The notes request takes off only the outer `data`, so the
    // same body yields `{ result: { data: 'friend' } }`.
    expect(await profileRequest('GET', '/friends')).toBe('friend');
    expect(await notesApiRequest('GET', '/notes')).toEqual({ result: { data: 'friend' } });
  });
});

describe('refusals', () => {
  const noReason = 'Ошибка сервера (502). Сервер не передал описание причины.';
  // The two texts are those of `apiFetch` and `apiClient`, which look in different places. In the
  // first row both pass over the blank `message` and take `error`, but only `apiClient` trims it.
  // `apiFetch` also finds `data.message`, and `apiClient` finds `reason`; the client that finds
  // nothing falls back to its general text.
  it.each<[number, unknown, string, string]>([
    [409, { message: ' ', error: 'Занято ' }, 'Занято ', 'Занято'],
    [400, { data: { message: 'Внутри' } }, 'Внутри', 'Сервер отклонил запрос'],
    [400, { reason: 'Причина' }, 'HTTP 400', 'Причина'],
    [400, 'Просто текст', 'Просто текст', 'Просто текст'],
    [502, '<html>Bad gateway</html>', noReason, noReason],
    [404, '', 'HTTP 404', 'Сервер отклонил запрос'],
    [413, { message: 'Файл велик' }, 'Файл велик', 'Файл велик'],
  ])('tells %i %j', async (status, body, overFetch, overClient) => {
    answer(status, body, typeof body === 'string' ? 'text/html' : undefined);
    expect(await refusals()).toEqual([overFetch, overClient]);
  });

  it('explains files that a proxy has refused', async () => {
    answer(413, '<h1>413 Request Entity Too Large</h1><hr>nginx', 'text/html');
    const [overFetch, overClient] = await refusals();
    expect(overFetch).toMatch(/^Не удалось прикрепить файлы:\n\n• .+\n.+ до 17G и повторите отправку\.$/);
    expect(overClient).toContain('до 35G');
  });

  // Both clients report under their own prefix, hence two reasons for one status. A 423 with
  // `blocked`, at the top or inside `data`, ends no session, and neither does a 403.
  it.each([
    [401, {}, ['fetch_401', 'http_401']],
    [423, {}, ['fetch_423', 'http_423']],
    [423, { data: { blocked: true } }, []],
    [423, { blocked: true }, []],
    [403, {}, []],
  ])('ends the session after %i %j: %j', async (status, body, reasons) => {
    answer(status, body);
    await refusals();
    // `flat` turns the argument lists into one list of reasons. It is sorted because the two
    // clients run side by side and may report in either order.
    expect(forceLogout.mock.calls.flat().sort()).toEqual(reasons);
  });

  it('keeps the session when a device that signs in by QR code is refused', async () => {
    answer(401, { message: 'Нет' });
    await expect(apiFetch('/auth/qr/status/', { method: 'POST' })).rejects.toMatchObject({ status: 401 });
    expect(forceLogout).not.toHaveBeenCalled();
    expect(String(send.mock.calls[0]?.[0])).toMatch(/^http.+\/v2\/chat\/auth\/qr\/status\/$/);
  });
});

describe('the state of the connection', () => {
  const isReachable = () => useRealtimeStore.getState().serverReachable;
  /** A service that never answers. */
  const hang = () =>
    send.mockImplementation(
      (_url, init) =>
        new Promise((_, reject) => init?.signal?.addEventListener('abort', () => reject(init.signal?.reason))),
    );

  it('follows failures and answers, and is announced once', async () => {
    const seen: string[] = [];
    onAppEvent('chat-app-offline', () => seen.push('offline'));
    onAppEvent('chat-app-online', () => seen.push('online'));
    send.mockRejectedValue(new TypeError('Failed to fetch'));
    await expect(apiFetch('/x')).rejects.toThrow('Failed to fetch');
    await expect(apiFetch('/x')).rejects.toThrow('Failed to fetch');
    expect(isReachable()).toBe(false);
    // Even a 500 proves that the service answers, so it ends the offline state. Its two answers,
    // like the two failures before, may announce the change only once.
    answer(500, {});
    await refusals();
    expect(isReachable()).toBe(true);
    expect(seen).toEqual(['offline', 'online']);
  });

  it('is not lost with one request while the service answers others', async () => {
    send.mockImplementation(async (url) => {
      if (String(url).endsWith('/health')) return new Response('{}');
      throw new TypeError('Failed to fetch');
    });
    const seen: boolean[] = [];
    onAppEvent('chat-app-offline', () => seen.push(false));
    await Promise.allSettled([apiFetch('/x'), apiClient.get('/x')]);
    await checkServerReachable(true);
    expect([seen, isReachable(), isAppOnline()]).toEqual([[], true, true]);
  });

  it.each([
    ['a proxy', 502, 'Bad gateway'],
    ['a service that is being restarted', 503, '{}'],
    ['a slow gateway', 504, ''],
    ["a Wi-Fi's sign-in page", 200, '<!doctype html><title>Wi-Fi</title>'],
    ['a firewall', 403, '\n<html>Forbidden</html>'],
  ])('is asked for when %s answers in place of the service', async (_who, status, body) => {
    answer(status, body, 'text/html');
    for (const call of [apiFetch, apiClient.get]) {
      // The first client has left `false` behind, which would hide whether the second one notices
      // the trouble itself.
      useRealtimeStore.setState({ serverReachable: true });
      await expect(call('/x')).rejects.toThrow();
      await checkServerReachable();
      expect([isReachable(), isAppOnline()]).toEqual([false, false]);
    }
    // One question per client. If the failed call and the explicit check each sent their own,
    // there would be four.
    expect(send.mock.calls.filter(([url]) => String(url).endsWith('/health'))).toHaveLength(2);
  });

  it('is neither found nor doubted because of an overloaded service', async () => {
    answer(429, {});
    for (const call of [apiFetch, apiClient.get]) {
      for (const known of [false, true]) {
        useRealtimeStore.setState({ serverReachable: known });
        await expect(call('/x')).rejects.toThrow();
        expect(isReachable()).toBe(known);
      }
    }
    expect(send).toHaveBeenCalledTimes(4);
  });

  it('is lost after 30 s without an answer, unless the call had a limit of its own', async () => {
    vi.useFakeTimers();
    hang();
    // The expectation is attached before the clock moves, so that the rejection finds a handler
    // when it comes.
    const slow = expect(apiFetch('/transcribe', { timeoutMs: 60_000 })).rejects.toThrow();
    await vi.advanceTimersByTimeAsync(60_000);
    await slow;
    expect(isAppOnline()).toBe(true);

    const call = expect(apiFetch('/x')).rejects.toThrow();
    await vi.advanceTimersByTimeAsync(30_000);
    await call;
    // This also covers the slow call above: had its timeout started a check, the 5 s of that check
    // would have run out within these 30 s, and the app would be offline by now.
    expect(isAppOnline()).toBe(true);
    await vi.advanceTimersByTimeAsync(5000); // The time limit of the check whether the service answers.
    expect(isAppOnline()).toBe(false);
    vi.useRealTimers();
  });

  it('is not judged by calls that the caller has cancelled', async () => {
    hang();
    const controller = new AbortController();
    const { signal } = controller;
    const calls = Promise.allSettled([apiFetch('/x', { signal }), apiClient.get('/x', { signal })]);
    setTimeout(() => controller.abort());
    const names = (await calls).map((outcome) => outcome.status === 'rejected' && outcome.reason.name);
    expect(names).toEqual(['AbortError', 'AbortError']);
    expect([isReachable(), isAppOnline()]).toEqual([true, true]);
  });
});

it.each([
  ['a second', '1', 1000, 'done'],
  ['a minute', '60', 0, 'refused'],
])('a request to an overloaded service that wants %s of rest is %s', async (_rest, header, afterMs, outcome) => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  send.mockImplementationOnce(async () => new Response('{}', { status: 429, headers: { 'Retry-After': header } }));
  send.mockImplementation(async () => Response.json({}));
  const call = apiClient.get('/x', { as: 'nobody' }).then(
    () => 'done',
    (error: unknown) => (retryAfterMs(error) === 60_000 ? 'refused' : error),
  );
  // For one second, the clock stops at 999 ms with one request sent, and the next millisecond
  // brings the second one. For a minute, `Math.max` turns -1 into 0: the call is refused at once,
  // with 60,000 ms as the rest.
  await vi.advanceTimersByTimeAsync(Math.max(afterMs - 1, 0));
  expect(send).toHaveBeenCalledTimes(1);
  await vi.advanceTimersByTimeAsync(1);
  expect(await call).toBe(outcome);
  vi.useRealTimers();
});

it('sends queries, JSON and forms as each is read', async () => {
  answer(200, {});
  useAuthStore.setState({ user: { id: '1' } as never });
  awaitOwner()('1');
  await apiClient.delete('/chats/5?a=1', { params: { cleanupMedia: 1, none: undefined }, data: { all: true } });
  const [url, request] = send.mock.lastCall ?? [];
  // The path already has a query, so `cleanupMedia` joins it with `&`, and the undefined `none` is
  // left out.
  expect(url).toBe('/api/chat/chats/5?a=1&cleanupMedia=1');
  expect(request).toMatchObject({ method: 'DELETE', body: '{"all":true}', credentials: 'include' });

  const headers = { 'Content-Type': 'multipart/form-data' };
  await apiClient.post('/upload', new FormData(), { headers });
  // Only the browser knows the boundary between the parts of a form, and it writes it into this
  // header itself. A header given by the caller would lack it, so it is dropped.
  expect(new Headers(send.mock.lastCall?.[1]?.headers).has('Content-Type')).toBe(false);
});
