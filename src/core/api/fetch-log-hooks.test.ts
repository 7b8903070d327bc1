/*
 * Wraps a mocked `fetch` with the journal's hooks and follows it through three states: journal not
 * yet on, on, and off again. The steps share the store and the hooks, so their order matters.
 * Entries come newest first.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { useFetchLog } from '../stores/fetch-log';
import { installFetchLogHooks } from './fetch-log-hooks';

const send = vi.fn<typeof fetch>();
const journaled = () => useFetchLog.getState().entries;

beforeEach(() => {
  vi.stubGlobal('location', new URL('https://chat.example/m'));
  vi.stubGlobal('XMLHttpRequest', class {});
  vi.stubGlobal('window', { fetch: send });
});

it('records calls to the service while the journal is on, then only failures, and changes none of them', async () => {
  send.mockImplementation(async (url) => {
    if (String(url).includes('down')) throw new TypeError('Failed to fetch');
    const status = String(url).includes('missing') ? 404 : 200;
    return new Response('{"token":"abc","id":1}', { status, headers: { 'Content-Type': 'application/json' } });
  });
  // Nothing is hooked while the journal is off, so even the 404 below leaves no entry.
  installFetchLogHooks();
  await window.fetch('/api/chat/missing');
  expect(journaled()).toEqual([]);

  useFetchLog.getState().setEnabled(true);
  await window.fetch('/assets/logo.svg');
  const reply = await window.fetch('/api/chat/me?token=abc&full=1', { method: 'post', body: '{"password":"qwerty"}' });
  // The caller still reads the whole body with its real token, because the journal reads a clone.
  expect(await reply.json()).toEqual({ token: 'abc', id: 1 });
  // The entry is pushed after the bodies are read, and `fetch` does not wait for that.
  await vi.waitFor(() => expect(journaled()).toHaveLength(1));
  expect(journaled()[0]).toMatchObject({
    transport: 'fetch',
    method: 'POST',
    url: '/api/chat/me?token=%5Bredacted%5D&full=1',
    status: 200,
    ok: true,
    requestBody: '{"password":"[redacted]"}',
    responseBody: '{"token":"[redacted]","id":1}',
  });

  // The hooks stay in place: the 200 in the list below is the earlier one, and the new 200 is not
  // kept.
  useFetchLog.getState().setEnabled(false);
  await window.fetch('/api/chat/me');
  await window.fetch('/api/chat/missing');
  await vi.waitFor(() => expect(journaled().map(({ status }) => status)).toEqual([404, 200]));
  await expect(window.fetch('/api/chat/down')).rejects.toThrow('Failed to fetch');
  await vi.waitFor(() => expect(journaled()[0]).toMatchObject({ status: null, error: 'Failed to fetch' }));
});
