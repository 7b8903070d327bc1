/*
 * Checks how a page of media is read from a mocked reply, how overlapping pages are merged, and
 * how file sizes are worded.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { socketApiRequest } from '../../core/api/socket-request';
import { formatGallerySize } from './gallery-labels';
import { getChatMedia } from './media-gallery-api';
import { distinctPages } from './use-chat-media';

vi.mock('../../core/api/socket-request', () => ({ socketApiRequest: vi.fn() }));
afterEach(() => vi.mocked(socketApiRequest).mockReset());

test('entries of other chats are left out, and a repeated cursor ends the list', async () => {
  const items = [
    { id: 1, kind: 'photo', chatId: 12 },
    { id: 2, kind: 'photo', chatId: 13 },
    { id: 3, kind: 'photo' },
  ];
  // Both requests get cursor 40. The first sent none, so 40 leads on; the second sent 40 itself,
  // so the list ends.
  vi.mocked(socketApiRequest).mockResolvedValue({ items, nextCursor: '40' });
  const first = await getChatMedia('12', 'photo');
  expect(first.items.map(({ id }) => id)).toEqual(['1', '3']);
  expect(first.nextCursor).toBe(40);
  expect((await getChatMedia('12', 'photo', 40)).nextCursor).toBeUndefined();
});

test('pages that overlap show each entry once', () => {
  const entry = (kind: string, id: string) => ({ id, kind, url: '', duration: 0, text: '' });
  // The second photo 1 is dropped, but video 1 stays, because an entry is known by its kind and id
  // together.
  const pages = [{ items: [entry('photo', '1')] }, { items: [entry('photo', '1'), entry('video', '1')] }];
  expect(distinctPages({ pages, pageParams: [] }).map((page) => page.length)).toEqual([1, 1]);
});

// Sizes given as text and as numbers take different paths, hence 2048 in both forms.
test.each([
  [0, ''],
  [undefined, ''],
  ['2048', '2 КБ'],
  [String(3 * 1024 * 1024), '3,0 МБ'],
  [2048, '2 КБ'],
])('the size %s is told as "%s"', (size, label) => expect(formatGallerySize(size)).toBe(label));
