/*
 * Checks how two records of one person, one from the chat API and one from the public page, become
 * one profile. The cases cover which record wins, what a missing value means, and how phone
 * numbers and opening hours are written. `PERSON` and `PAGE` are the common base that cases
 * extend.
 */
import { expect, test } from 'vitest';
import { readPeerProfile } from './read-peer-profile';

const PERSON = { id: 3, username: 'Анна', login: 'anna', phone: '+7900', about: 'Озёра', hasPhone: true, online: true };
const PAGE = { social: { public_phone: '+7901' }, personalization: { type: 'IMG', value: ' /lake.webp ' } };

test('the record of the chat API wins, except for the look and the links', () => {
  const person = { ...PERSON, statuses: ['founder'], personalization: { value: '#fff' }, lastSeenAt: '2026-01-01' };
  const profile = readPeerProfile(person, { ...PAGE, login: 'old', friend_count: 21, statuses: ['tester'] });
  expect(profile).toMatchObject({
    name: 'Анна',
    initials: 'АН',
    friendCount: 21,
    cover: { type: 'img', value: '/lake.webp' },
    publicPhone: '+7901',
  });
  expect(profile.fields).toMatchObject({ login: 'anna', bio: 'Озёра', projectOfficial: true, lastSeenAt: undefined });
  // Statuses are joined, not replaced, with those of the page first.
  expect(profile.fields.statuses).toEqual(['tester', 'founder']);
});

test('a public number keeps its extension', () => {
  const page = { social: { public_phone: '123-45-67 доб. 203' } };
  expect(readPeerProfile(PERSON, page).publicPhone).toBe('123-45-67 доб. 203');
});

test('details that a person has hidden are deleted, but only if the service has answered', () => {
  const hidden = readPeerProfile({ id: 3, username: 'Анна', login: 'anna', hasPhone: true }, null);
  // The keys must exist even with `undefined`, because only then does spreading these fields over
  // older ones clear them.
  expect(Object.keys(hidden.fields)).toEqual(
    expect.arrayContaining(['phone', 'bio', 'avatar', 'online', 'lastSeenAt']),
  );
  expect(hidden.fields).toMatchObject({ phone: undefined, bio: undefined, avatar: undefined, online: false });
  expect(hidden.phoneVerified).toBe(true);
  // Without the chat record even `online`, which would read as false, is left out.
  const unanswered = readPeerProfile(null, { statuses: ['tester'] });
  expect(unanswered.fields).not.toHaveProperty('phone');
  expect(unanswered.fields).not.toHaveProperty('online');
});

test('a business shows its open days in the order of the week', () => {
  // The key 0 stands for Sunday and comes first in the object, yet last in the text. Tuesday is
  // closed and Wednesday has no end, so both drop out.
  const workHours = {
    0: { open: true, from: '10:00', to: '14:00' },
    mon: { closed: false, start: '09:00', end: '18:00' },
    tue: { open: false, start: '09:00', end: '18:00' },
    wed: { open: true, start: '09:00' },
  };
  const business = { profile: { email: 'no address', website: 'olha.example', workHours } };
  expect(readPeerProfile({ ...PERSON, business }, null).business).toMatchObject({
    email: undefined,
    website: 'olha.example',
    hours: 'Пн: 09:00–18:00\nВс: 10:00–14:00',
  });
  expect(readPeerProfile(PERSON, PAGE).business).toBeUndefined();
});
