/*
 * Checks how an invite address is derived from the service's differing replies, and how a freshly
 * loaded list is merged with the links already known.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { withKnownAddresses } from './invite-links';
import { type ChatInviteLink, inviteLinkFromReply } from './invite-links-api';

beforeEach(() => vi.stubGlobal('location', { origin: 'https://chat.example' }));

// A filled `url` wins over a token, an empty one falls through to `link`, and of `link` only the
// last part is kept: '/join/abc' becomes '/invite/abc' on the page's origin.
it.each([
  [{ url: 'https://other.example/invite/a', token: 'b' }, 'https://other.example/invite/a'],
  [{ url: 'HTTP://other.example/a' }, 'HTTP://other.example/a'],
  [{ link: '/join/abc' }, 'https://chat.example/invite/abc'],
  [{ url: '', link: 'invite/abc' }, 'https://chat.example/invite/abc'],
  [{ token: 'xyz' }, 'https://chat.example/invite/xyz'],
  [{}, undefined],
])('makes an address of %o', (invite, address) => {
  expect(inviteLinkFromReply(invite)).toBe(address);
});

it('keeps an address that the service sends only once, and drops deleted links', () => {
  const link = (id: string, more: Partial<ChatInviteLink> = {}): ChatInviteLink => ({ id, usesCount: 0, ...more });
  const known = [link('1', { url: 'https://chat.example/invite/a' }), link('2', { token: 'b' }), link('3')];
  // The order follows the loaded list. `toEqual` ignores keys that are undefined, such as the
  // missing token of link 1.
  expect(withKnownAddresses([link('2', { usesCount: 4 }), link('1')], known)).toEqual([
    link('2', { usesCount: 4, token: 'b' }),
    link('1', { url: 'https://chat.example/invite/a' }),
  ]);
});
