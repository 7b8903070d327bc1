/*
 * Pins down the texts of the profile panel: detail rows, badge pictures, links and cover styles.
 * Row cases go through a helper that lays overrides over a placeholder chat, so a case names only
 * what it changes. The expected lists are complete and ordered, so an additional row or another
 * order also fails a test.
 */
import { expect, test } from 'vitest';
import type { Chat } from '../core/records/chat';
import { createPeerPlaceholder } from '../core/records/peer-placeholder';
import { coverStyle } from './profile-cover';
import { profileInfoRows, profileSocialLinks } from './profile-facts';
import type { PeerProfile } from './read-peer-profile';
import { profileStatusIconUrl } from './status-badges';

const rowsOf = (chat: Partial<Chat>, peer: Partial<PeerProfile> = {}, shows = {}) =>
  profileInfoRows({
    chat: { ...createPeerPlaceholder('3', { name: 'Анна' }), ...chat },
    peer: { fields: {}, social: {}, ...peer },
    canOpenPeople: true,
    shows,
  }).map(({ label, value }) => `${label}: ${value}`);

// `phoneVerified` is missing in the first case, so the number itself counts as confirmed. A secret
// chat shows no phone rows, even with a number.
test.each<[string, Partial<Chat>, Partial<PeerProfile>, string[]]>([
  ['shown and confirmed', { phone: '+7900' }, {}, ['Номер телефона: +7900', 'Номер телефона: Подтверждённый']],
  ['hidden but confirmed', {}, { phoneVerified: true }, ['Номер телефона: Подтверждённый']],
  ['not confirmed', {}, { phoneVerified: false }, ['Номер телефона: Не подтверждён']],
  ['in a secret chat', { kind: 'secret', phone: '+7900' }, {}, []],
])('a phone number %s', (_case, chat, peer, expected) => expect(rowsOf(chat, peer)).toEqual(expected));

test.each([
  [21, 'Друзья: 21 друг'],
  [3, 'Друзья: 3 друга'],
  [11, 'Друзья: 11 друзей'],
])('%d friends', (friendCount, expected) => expect(rowsOf({}, { friendCount })).toEqual([expected]));

test('a person without a chat has no chat id', () => {
  const shows = { showChatId: true, showUserId: true };
  // The placeholder's own id is recognised as such and gives no row; a real one such as 12 does.
  expect(rowsOf({}, {}, shows)).toEqual(['User ID: 3']);
  expect(rowsOf({ id: '12' }, {}, shows)).toEqual(['Chat ID: 12', 'User ID: 3']);
});

test('only some statuses have a badge', () => {
  const pictures = ['founder', 'verified'].map((status) => profileStatusIconUrl(status).split('/').pop());
  expect(pictures).toEqual(['business-bag.svg', '']);
});

test('links work without "https://"', () => {
  // The result follows the order of the link table, not of this object, and the blank address
  // drops out.
  const urls = profileSocialLinks({ public_site: 'olha.example', public_email: 'a@b.ru', public_vk: ' ' });
  expect(urls.map(({ url }) => url)).toEqual(['mailto:a@b.ru', 'https://olha.example']);
});

test.each([
  ['color', '#ff0000', { background: '#ff0000' }],
  ['color', 'url(https://spy.example/a.png)', undefined],
  ['img', 'javascript:alert(1)', undefined],
  ['img', '//spy.example/a.png', undefined],
])('a cover of type %s with %s', (type, value, style) => expect(coverStyle({ type, value })).toEqual(style));
