/*
 * Drives one watcher through both of its sources and compares the complete list of shares that it
 * passes on. The poll is mocked so that the test can fire it by hand, and `waiting` is what the
 * phone then hands over.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { watchSharedContent } from './shared-content';

let poll = async () => {};
let waiting: unknown = null;

vi.mock('../../core/burst-poll', () => ({
  startBurstPoll: (ask: () => Promise<void>) => {
    poll = ask;
    return () => {};
  },
}));
vi.mock('../../platform/phone/pending-items', () => ({ consumeNativePendingShare: async () => waiting }));

beforeEach(() => void vi.stubGlobal('window', new EventTarget()));

const share = (detail: unknown) => window.dispatchEvent(new CustomEvent('chatShareReceived', { detail }));

test('each shared item arrives once, whichever way it comes', async () => {
  const shares: unknown[] = [];
  const stop = watchSharedContent((content) => shares.push(content));
  const photo = { path: '/a.jpg', name: 'a.jpg', size: 7 };
  share({ text: ' Адрес ', files: [photo] });
  // The same photo now comes from the poll, as JSON and with an extra `mimeType`. The key covers
  // only path, name and size of a file, so it equals the last one and nothing is passed on.
  waiting = JSON.stringify({ text: 'Адрес', files: [{ ...photo, mimeType: 'image/jpeg' }] });
  await poll();
  share('просто текст');
  share('2026');
  for (const empty of [null, '', { text: ' ' }, { files: 'none' }]) share(empty);
  stop();
  share('потом');
  expect(shares).toEqual([
    { text: 'Адрес', files: [photo] },
    { text: 'просто текст', files: [] },
    { text: '2026', files: [] },
  ]);
});
