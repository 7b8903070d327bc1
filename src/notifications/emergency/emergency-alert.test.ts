/*
 * Checks which incoming values become an alert, which are refused, and how long a closed alert
 * stays hidden. The parser runs together with the real record of closed alerts, over a
 * `localStorage` made from a map. The clock stands at 1,000,000 ms, so that ends can be tested to
 * the millisecond. Tests that need another time move the clock themselves.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { markEmergencyDismissed } from './dismissed-alerts';
import { parseEmergencyAlert } from './emergency-alert';

const STORAGE_KEY = 'chat-emergency-dismissed';
const stored = new Map<string, string>();

beforeEach(() => {
  stored.clear();
  vi.useFakeTimers({ now: 1_000_000 });
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, value: string) => void stored.set(key, value),
  });
});

const SYSTEM = { type: 'emergency_alert', id: '7', title: 'Пожар', content: 'Выходите по лестнице' };
/**
 * The end is one millisecond ahead of the clock and comes as text, so the alert is just still
 * active and the parser has to return a number.
 */
const PERSON = { ...SYSTEM, source: 'user', senderId: 3, at: 1_000_000, expiresAt: '1000001' };

it.each([
  ['a record of the service', SYSTEM, { id: '7', source: 'system', color: 'red' }],
  ['its text', JSON.stringify(SYSTEM), { title: 'Пожар' }],
  ['plain words', 'Горим', { title: 'Emergency alert', content: 'Горим' }],
  ['a push with flag and other names', { emergency: 'true', alertId: 'a', heading: 'А', text: 'Б' }, { id: 'a' }],
  ['a colour in any spelling', { ...SYSTEM, color: 'Gray' }, { color: 'grey' }],
  ['a colour that nobody knows', { ...SYSTEM, color: 'purple' }, { color: 'red' }],
  ['an empty text before the real one', { ...SYSTEM, noticeTitle: ' ' }, { title: 'Пожар' }],
  ['a person in need', PERSON, { source: 'user', senderId: '3', expiresAt: 1_000_001 }],
])('reads %s', (_, value, expected) => {
  expect(parseEmergencyAlert(value)).toMatchObject(expected);
});

// The alert that is over lasts 1 ms. Received at 999,999, it ends at 1,000,000, and an end equal
// to the present counts as over.
it.each([
  ['another kind of record', { ...SYSTEM, type: 'message' }],
  ['a number', 7],
  ['an alert without words', { ...SYSTEM, content: '' }],
  ['a person’s alert that is over', { ...PERSON, receivedAt: 999_999 }],
  ['a person’s alert without an end', { ...PERSON, expiresAt: undefined }],
  ['a person’s alert from nobody', { ...PERSON, senderId: null }],
])('refuses %s', (_, value) => {
  expect(parseEmergencyAlert(value)).toBeNull();
});

it('keeps a location share only if it is complete', () => {
  const share = { chatId: 5, messageId: '6', shareId: 'emergency:1', expiresAt: '9999-12-31T23:59:59.999Z' };
  const read = (locationShare: unknown) => parseEmergencyAlert({ ...PERSON, locationShare })?.locationShare;
  expect(read(JSON.stringify(share))).toEqual({ ...share, chatId: '5' });
  // A faulty share is dropped alone; it is no reason for the parser to refuse the alert.
  expect(read({ ...share, shareId: '1' })).toBeUndefined();
  expect(read({ ...share, expiresAt: 'soon' })).toBeUndefined();
  expect(parseEmergencyAlert({ ...SYSTEM, locationShare: share })?.locationShare).toBeUndefined();
});

it('for 30 days, hides an alert that was closed on this device', () => {
  markEmergencyDismissed('emergency:7');
  expect(parseEmergencyAlert(SYSTEM)).toBeNull();
  expect(parseEmergencyAlert({ ...SYSTEM, id: '8' })).not.toBeNull();
  // The mark holds until 1,000,000 + 2,592,000,000 ms. `isAhead` compares strictly, so the alert
  // is back at exactly that moment.
  vi.setSystemTime(1_000_000 + 30 * 86_400_000);
  expect(parseEmergencyAlert(SYSTEM)).not.toBeNull();
});

it('drops the oldest closed alerts, and replaces a broken store', () => {
  // The letter in the keys matters: objects list keys that look like whole numbers in numeric
  // order, not in the order of insertion, which decides here what is oldest.
  const many = Array.from({ length: 600 }, (_, index) => [`a${index}`, index < 10 ? 1 : 2_000_000]);
  stored.set(STORAGE_KEY, JSON.stringify(Object.fromEntries(many)));
  markEmergencyDismissed('last');
  const kept = Object.keys(JSON.parse(stored.get(STORAGE_KEY) ?? ''));
  // Ten of the 600 marks have run out. Of the other 590 the last 500 stay, a100 to a599, and the
  // new one is added after the cut, which makes 501.
  expect([kept.length, kept[0], kept.at(-1)]).toEqual([501, 'a100', 'last']);

  stored.set(STORAGE_KEY, '{');
  markEmergencyDismissed('next');
  expect(parseEmergencyAlert({ ...SYSTEM, id: 'next' })).toBeNull();
});

it.each([
  ['hours ahead', 5 * 3_600_000],
  ['hours behind', -5 * 3_600_000],
])('shows an alert for its full time on a device whose clock is %s', (_, offMs) => {
  const raisedAt = Date.parse('2026-12-23T12:00:00Z');
  vi.setSystemTime(raisedAt + offMs);
  const endOf = (times: object) => parseEmergencyAlert({ ...PERSON, ...times })?.expiresAt;
  const expiresAt = raisedAt + 600_000;
  // The length, 600,000 ms, is counted from this device's present. Compared directly, the end
  // would already be past on the fast clock and over five hours away on the slow one.
  expect(endOf({ at: new Date(raisedAt).toISOString(), expiresAt })).toBe(Date.now() + 600_000);
  // Without the time of raising the length is unknown, so the alert gets 30 minutes. The explicit
  // `undefined` is needed to override the `at` of `PERSON`.
  expect(endOf({ at: undefined, expiresAt })).toBe(Date.now() + 1_800_000);
});
