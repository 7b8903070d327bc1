/*
 * Presses addresses through `openChatLink` and checks which way each one takes: an event inside
 * the app, a page load on the same host, or the external opener. All three ways are mocked, so a
 * test can also prove that the other ways stayed unused.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { emitAppEvent } from '../../core/events';
import { openExternalUrl } from '../../platform/browser/external-links';
import { channelPostPath } from './link-builder';
import { parseHandleLink, toShareableUrl } from './links';
import { openChatLink } from './open-link';

// Vitest moves these mocks above the imports. That matters because `links.ts` derives its service
// domain from the base address while it loads: "chat.tavo.example" gives "tavo.example".
vi.mock('../../config', () => ({ CHAT_WEB_BASE: 'https://chat.tavo.example' }));
vi.mock('../../core/events', () => ({ emitAppEvent: vi.fn() }));
vi.mock('../../platform/browser/external-links', () => ({ openExternalUrl: vi.fn() }));

const assign = vi.fn();
beforeEach(() => {
  vi.clearAllMocks();
  // The link code compares origins with `location.origin`, and page loads are observed through
  // `assign`.
  vi.stubGlobal('location', { origin: 'https://chat.tavo.example', assign });
});

const press = (address: string) => openChatLink(address, { preventDefault: vi.fn(), stopPropagation: vi.fn() });
const WEB = 'https://chat.tavo.example';

// The rest parameter collects the event's name and, if there is one, its payload. Comparing the
// whole list of calls therefore also proves that exactly one event was sent.
test.each([
  [WEB, 'chat-open-home'],
  [`${WEB}/chats/`, 'chat-open-home'],
  [`${WEB}/m/12`, 'chat-open-id', { chatId: '12' }],
  [`${WEB}/m/12?message=34`, 'chat-open-message', { chatId: '12', messageId: '34' }],
  ['/chats/12?messageId=34', 'chat-open-message', { chatId: '12', messageId: '34' }],
  ['http://localhost:5173/m/12/?message=34', 'chat-open-message', { chatId: '12', messageId: '34' }],
  [`${WEB}/c/news/15`, 'chat-open-channel-link', { url: `${WEB}/c/news/15` }],
  ['http://127.0.0.1:80/c/news/15', 'chat-open-channel-link', { url: `${WEB}/c/news/15` }],
  [`${WEB}/c/news`, 'chat-open-handle', { handle: 'news', kind: 'chat' }],
  ['https://tavo.example/u/%D0%B0%D0%BD%D0%BD%D0%B0/', 'chat-open-handle', { handle: 'анна', kind: 'user' }],
])('%s opens in the app', async (address, ...event) => {
  await press(address);
  expect(vi.mocked(emitAppEvent).mock.calls).toEqual([event]);
  expect(assign).not.toHaveBeenCalled();
  expect(openExternalUrl).not.toHaveBeenCalled();
});

// "last" is not a numeric message id and "intro" not a numeric post id, so no event fits. In the
// last case the full address must be passed on: its path alone, "//evil.example/u", would lead to
// another host.
test.each([
  [`${WEB}/m/12?message=last`, `${WEB}/m/12?message=last`],
  [`${WEB}/c/news/intro#a`, `${WEB}/c/news/intro#a`],
  [`${WEB}//evil.example/u`, `${WEB}//evil.example/u`],
])('%s opens a page of the same host', async (address, target) => {
  await press(address);
  expect(assign.mock.calls).toEqual([[target]]);
});

// These hosts only resemble the app's own. The first lacks the dot before the service domain, the
// second has the domain at the wrong end, a backslash counts as a slash in web addresses, and
// everything before "@" is a user name.
test.each([
  'https://eviltavo.example/u/anna',
  'https://tavo.example.evil.example/c/news',
  '//evil.example/u/anna',
  '/\\evil.example/u/anna',
  'https://chat.tavo.example@evil.example/c/news/15',
  'mailto:anna@tavo.example',
])('%s opens outside the app', async (address) => {
  await press(address);
  expect(emitAppEvent).not.toHaveBeenCalled();
  expect(assign).not.toHaveBeenCalled();
  expect(openExternalUrl).toHaveBeenCalledOnce();
});

test('an invalid address does nothing and stays unchanged', async () => {
  await press('https://');
  expect(openExternalUrl).not.toHaveBeenCalled();
  expect(toShareableUrl('https://')).toBe('https://');
  expect([parseHandleLink('https://'), parseHandleLink('/u/%E0%A4%A'), channelPostPath('https://')]).toEqual([
    null,
    null,
    '',
  ]);
});
