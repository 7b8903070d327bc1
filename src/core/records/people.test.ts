/*
 * Checks how loosely shaped records of people become user and profile data, and how birth dates,
 * relationships and statuses are shown. The inputs mix key spellings, nesting and invalid values,
 * so the expected results also fix which source wins and what a rejected value turns into.
 */
import { expect, test } from 'vitest';
import {
  formatBirthDateWithAge,
  formatRelationship,
  normalizeBirthDate,
  readPublicProfileDetails,
} from './profile-details';
import { isProjectStaffStatus, normalizeProfileStatuses } from './profile-statuses';
import { transformUser } from './transform-user';

test('the signed-in user, with or without an envelope', () => {
  const record = { id: 5, login: 'anna', contactEmail: 'a@b', email: 'anna@mail.ru', social: { public_tg: 'anna' } };
  const user = transformUser({ user: record });
  expect(user).toEqual(transformUser(record));
  expect(user).toMatchObject({
    name: 'anna',
    username: 'anna',
    email: undefined,
    social: { telegram: 'anna', vk: '' },
  });
  // Without a name or login the id supplies the name, and empty settings are filled with defaults.
  expect(transformUser({ id: 5, permissions: {}, personalization: { value: '' } })).toMatchObject({
    name: 'Пользователь 5',
    profilePermissions: { visible: 'all' },
    personalization: { type: 'color', value: '#c9d1dc' },
  });
  expect(() => transformUser({ error: 'x' })).toThrow('Invalid user response');
});

test('birth dates', () => {
  const dates = ['5.3.1990', '1990-03-05T10:00:00Z', '1990-02-30', '31.04.2001', 'вчера', null];
  expect(dates.map(normalizeBirthDate)).toEqual(['1990-03-05', '1990-03-05', '', '', '', '']);
  // Months count from 0 here, so this is 5 March 2025. A birthday on that day already counts (21),
  // one on the next day does not (20), and a birth year in the future shows no age.
  const now = new Date(2025, 2, 5);
  const shown = ['05.03.2004', '06.03.2004', '01.01.2003', '01.01.2030'].map((date) =>
    formatBirthDateWithAge(date, now),
  );
  expect(shown).toEqual([
    '5 марта 2004 г. · 21 год',
    '6 марта 2004 г. · 20 лет',
    '1 января 2003 г. · 22 года',
    '1 января 2030 г.',
  ]);
});

test('a partner is read and shown only with a status that allows one', () => {
  // The number 42 is taken as the partner's id. As a name, '42' is refused for being all digits,
  // so the search goes on to `profile` and finds 'Ян'.
  const details = {
    relationshipStatus: 'Встречается',
    relationship_partner: 42,
    partner: '42',
    profile: { partner: 'Ян' },
  };
  expect(readPublicProfileDetails(details)).toMatchObject({
    relationshipPartnerUserId: '42',
    relationshipPartner: 'Ян',
  });
  expect(
    readPublicProfileDetails({ ...details, relationshipStatus: 'Всё сложно' }).relationshipPartner,
  ).toBeUndefined();
  expect(formatRelationship('Женат / замужем', ' Ян ')).toBe('Женат / замужем: Ян');
  expect([formatRelationship('Всё сложно', 'Ян'), formatRelationship('?')]).toEqual(['Всё сложно', 'Не выбрано']);
});

test('statuses in every shape', () => {
  // The text is split at the comma and each part keeps its first word, so 'Verified user' gives
  // 'verified'. The second 'admin' is dropped as a duplicate.
  const statuses = normalizeProfileStatuses(['Admin, Verified user', { name: 'owner', code: 'admin' }, null]);
  expect(statuses).toEqual(['admin', 'verified', 'owner']);
  expect([isProjectStaffStatus([{ status: ['founder'] }]), isProjectStaffStatus('developer')]).toEqual([true, false]);
});
