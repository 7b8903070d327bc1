/*
 * Checks six read functions against a faked `fetch`, so nothing reaches a network. Each one must
 * accept an answer in which its field is present, even if the value is empty or null, and must
 * reject an answer without that field. The accepted read comes first and also shows that the
 * request bypasses the browser's cache.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { getBotCommands } from '../bots/bots-api';
import { getBusinessSettings } from '../business/business-api';
import { getChat } from '../core/api/chats-api';
import { loadSettings } from '../core/api/save-settings';
import { awaitOwner } from '../core/connection/connection-owner';
import { useAuthStore } from '../core/stores/auth-store';
import { getFeedInterests } from '../feed/feed-api';
import { fetchNotes } from '../notes/saving/notes-api';

const send = vi.fn<typeof fetch>();

// Every case starts with the same signed-in user, '1', and a browser that reports being online.
beforeEach(() => {
  vi.stubGlobal('window', new EventTarget());
  vi.stubGlobal('navigator', { onLine: true });
  vi.stubGlobal('fetch', send);
  useAuthStore.setState({ user: { id: '1' } as never });
  awaitOwner()('1');
});

/**
 * Functions rather than finished responses, because the body of a `Response` can be read only
 * once.
 */
const EMPTY_ANSWERS = {
  'no content': () => new Response(null, { status: 204 }),
  'no body': () => new Response('', { headers: { 'Content-Type': 'application/json' } }),
  'an empty record': () => Response.json({}),
  'half a record': () => new Response('{"business": {"profile"', { headers: { 'Content-Type': 'application/json' } }),
};

/** These change what they have read and send it back, so that an empty record would delete everything. */
it.each([
  ['settings', loadSettings, { settings: {} }],
  ['business settings', getBusinessSettings, { business: null }],
  ['commands of a bot', () => getBotCommands('weather'), { commands: null }],
  ['interests', getFeedInterests, { topics: null }],
  ['notes', () => fetchNotes(['5']), { notes: null }],
  ['a chat with its draft', () => getChat('5'), { chat: null }],
])('%s are read only from an answer that names them', async (_what, read, nothingStored) => {
  send.mockImplementation(async () => Response.json(nothingStored));
  await read();
  // The browser's cache may have an older record.
  expect(send.mock.lastCall?.[1]?.cache).toBe('no-store');
  // `{}` is valid JSON and still has to fail, because the field is missing. The name in `expect`
  // shows which answer was let through.
  for (const [name, answer] of Object.entries(EMPTY_ANSWERS)) {
    send.mockImplementation(async () => answer());
    await expect(read(), name).rejects.toThrow();
  }
});
