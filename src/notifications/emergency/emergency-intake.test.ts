/*
 * Checks how the alerts held on the device are matched with the list of active alerts from the
 * service. The first test starts the watcher, answers its requests by hand and compares what is
 * left in the slot. The others hand a push to `raiseAlert` whose end has passed by the clock, so
 * that the service's answer decides. Parser and slot are real; the list, the socket and the
 * notifications are mocked.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { useAuthStore } from '../../core/stores/auth-store';
import type { User } from '../../core/records/user';
import { pause } from '../../platform/browser/pause';
import { clearAlerts, heldAlerts, showAlert } from './alert-slot';
import { parseEmergencyAlert } from './emergency-alert';
import { getPendingEmergencyAlerts } from './emergency-alerts-api';
import { watchEmergencyAlerts } from './emergency-intake';
import { raiseAlert } from './raise-alert';

vi.mock('../notifications-api', () => ({ recordNotificationAudit: async () => {} }));
vi.mock('../worker-notifications', () => ({ closeAlertNotification: async () => {} }));
vi.mock('../../core/realtime/realtime-sync', () => ({ addSocketHandlers: () => () => {} }));
vi.mock('./emergency-alerts-api', () => ({ dismissEmergencyAlert: vi.fn(), getPendingEmergencyAlerts: vi.fn() }));

const HOUR_MS = 3_600_000;
const recordOf = (id: string, more = {}) => {
  const at = Date.now();
  const times = { at, expiresAt: at + 1_800_000 };
  return { type: 'emergency_alert', id, title: id, content: 'Б', source: 'user', senderId: '3', ...times, ...more };
};
const come = (id: string, more = {}) => {
  const alert = parseEmergencyAlert(recordOf(id, more));
  if (alert) showAlert(alert);
};
const shownIds = () => heldAlerts().map(({ id }) => id);

beforeEach(() => {
  vi.stubGlobal('window', new EventTarget());
  // Nothing is remembered as closed, so the id `late` can be used in several tests.
  vi.stubGlobal('localStorage', { getItem: () => null, setItem: () => {} });
  useAuthStore.setState({ user: { id: '5' } as User });
  clearAlerts();
});

it('ends the alerts that the service no longer lists, but no alert that it may not know', async () => {
  const answers: ((alerts: object[]) => void)[] = [];
  // Each request stays open until the test takes its resolver from `answers`, oldest first. That
  // lets alerts arrive between a request and its answer.
  vi.mocked(getPendingEmergencyAlerts).mockImplementation(
    () => new Promise((resolve) => answers.push((alerts) => resolve(alerts as Record<string, unknown>[]))),
  );
  // A system alert may lack an end; the parser would refuse a person's alert without one.
  const system = { source: 'system', expiresAt: undefined };
  const stop = watchEmergencyAlerts();
  answers.shift()?.([recordOf('flood', system), recordOf('gone'), recordOf('active')]);
  await pause();
  come('pushed only', system);
  come('for another account', { recipientId: '6' });
  // `recordOf` uses the id as the title, so an empty id needs a title of its own to pass the
  // parser. The alert is then held with the id `undefined`.
  come('', { title: 'without an id' });
  come('withdrawn on screen');

  window.dispatchEvent(new Event('focus'));
  // This arrives after the request went out, so its absence from the answer proves nothing.
  come('new');
  answers.shift()?.([recordOf('emergency:active')]);
  await pause();
  // Gone are `flood` and `gone`, listed before but not now, and the person's alert for this
  // account that was held before the request. `pushed only` stays, since the service never listed
  // it.
  expect(shownIds()).toEqual(['new', undefined, 'for another account', 'pushed only', 'active']);

  // A failed request is not an empty list, so all five alerts stay.
  vi.mocked(getPendingEmergencyAlerts).mockRejectedValue(new Error('No network'));
  window.dispatchEvent(new Event('focus'));
  await pause();
  expect(shownIds()).toHaveLength(5);
  stop();
});

it.each([
  ['lists it', async () => [recordOf('late')], ['late']],
  ['does not list it', async () => [], []],
  ['does not answer', () => Promise.reject(new Error('No network')), ['late']],
])('shows a push that comes five hours late if the service %s', async (_, answer, expected) => {
  vi.mocked(getPendingEmergencyAlerts).mockImplementation(answer);
  const at = Date.now() - 5 * HOUR_MS;
  // By the clock this ended four hours ago, but the clock may be wrong. Without an answer the
  // alert is shown all the same.
  raiseAlert(recordOf('emergency:late', { at, expiresAt: at + HOUR_MS }));
  await pause();
  expect(shownIds()).toEqual(expected.map((id) => `emergency:${id}`));
});

it('shows a late push that comes before the page has let its user in', async () => {
  useAuthStore.setState({ user: null });
  // The user appears while the request is under way, so the account differs between the push and
  // the answer.
  vi.mocked(getPendingEmergencyAlerts).mockImplementation(async () => {
    useAuthStore.setState({ user: { id: '5' } as User });
    return [recordOf('late')];
  });
  const at = Date.now() - 5 * HOUR_MS;
  raiseAlert(recordOf('late', { at, expiresAt: at + HOUR_MS }));
  await pause();
  expect(shownIds()).toEqual(['late']);
});
