/*
 * Checks how sessions get their device names, locations and merged entries. The functions under
 * test are pure, so plain objects are enough and nothing is mocked.
 */
import { expect, it } from 'vitest';
import {
  dedupeSessions,
  extractGeoLocation,
  sessionAddressText,
  sessionDeviceName,
  type SessionInfo,
} from './session-texts';

/**
 * Sessions built with the defaults count as the same device. A test separates them by overriding
 * the platform, device name, IP or location.
 */
const session = (fields: Partial<SessionInfo>): SessionInfo => ({
  id: 1,
  deviceName: 'Chrome · Windows',
  platform: 'Windows',
  ip: '203.0.113.5',
  city: '',
  country: '',
  location: '',
  lastActiveAt: '',
  current: false,
  duplicateIds: [],
  ...fields,
});

const WEBKIT = 'AppleWebKit/537.36 (KHTML, like Gecko)';

// The samples overlap on purpose: the Android one also contains "Linux", and the Edge one also
// contains "Chrome" and "Safari", so a changed pattern order fails here.
it.each([
  [`Mozilla/5.0 (Linux; Android 14) ${WEBKIT} Chrome/140.0 Mobile Safari/537.36`, 'Chrome · Android'],
  [`Mozilla/5.0 (Windows NT 10.0; Win64) ${WEBKIT} Chrome/140.0 Safari/537.36 Edg/140.0`, 'Edge · Windows'],
  [`Mozilla/5.0 (iPhone; CPU iPhone OS 18_0 like Mac OS X) Version/18.0 Safari/604.1`, 'Safari · iOS'],
  [`Mozilla/5.0 (Macintosh; Intel Mac OS X 10.15; rv:140.0) Firefox/140.0`, 'Firefox · macOS'],
  ['curl/8.0', 'Браузер · Web'],
  ['', 'Телефон Анны'],
])('names the device of %j', (userAgent, name) => {
  expect(sessionDeviceName(userAgent, 'Телефон Анны')).toBe(name);
});

it('finds the location in every form of the answer', () => {
  const place = { city: 'Приозерск', country: 'Россия' };
  // The blank city must not hide the filled cityName in `geo`.
  expect(extractGeoLocation({ city: ' ', geo: { cityName: 'Приозерск' }, location: { country: 'Россия' } })).toEqual(
    place,
  );
  expect(extractGeoLocation({ data: { city: 'Приозерск', countryName: 'Россия' } })).toEqual(place);
  expect(extractGeoLocation(null)).toEqual({ city: '', country: '' });
  expect(sessionAddressText(session(place))).toBe('203.0.113.5 · Приозерск, Россия');
});

it('shows one entry for a device, its current or latest session, and this device first', () => {
  const sessions = [
    session({ id: 1, lastActiveAt: '2025-05-01T10:00:00Z' }),
    session({ id: 2, lastActiveAt: '2025-05-03T10:00:00Z' }),
    session({ id: 3, ip: '', location: 'Приозерск', lastActiveAt: '2025-05-04T10:00:00Z' }),
    session({ id: 4, deviceName: 'Safari · iOS', lastActiveAt: '2025-05-05T10:00:00Z' }),
    session({ id: 5, deviceName: 'Safari · iOS', current: true }),
  ];
  // Session 5 beats 4 because it is current, even without a time. Session 3 has no IP, so its
  // location sets it apart from 1 and 2.
  expect(dedupeSessions(sessions).map(({ id, duplicateIds }) => [id, duplicateIds])).toEqual([
    [5, [4]],
    [3, []],
    [2, [1]],
  ]);
});
