/*
 * Checks how alerts take turns on screen and how they end: by time, by the user or by a
 * withdrawal. The slot, the record of closed alerts and the siren's control run for real, while
 * requests, notifications and sound are mocked. Results are read from the state of `useAlertSlot`
 * and from the calls that reached the mocks. The slot outlives a single test, so the setup has to
 * empty it.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { onAppEvent } from '../../core/events';
import { recordNotificationAudit } from '../notifications-api';
import {
  cancelAlert,
  clearAlerts,
  dismissActiveEmergencyAlert,
  queueAlerts,
  showAlert,
  useAlertSlot,
} from './alert-slot';
import { startBrowserSiren } from './browser-siren';
import type { EmergencyAlert } from './emergency-alert';
import { dismissEmergencyAlert } from './emergency-alerts-api';
import { startEmergencySiren } from './emergency-siren';

vi.mock('../notifications-api', () => ({ recordNotificationAudit: vi.fn(async () => {}) }));
vi.mock('../worker-notifications', () => ({ closeAlertNotification: async () => {} }));
// This has to return a promise, because `dismissActiveEmergencyAlert` chains `.catch` onto the
// result.
vi.mock('./emergency-alerts-api', () => ({ dismissEmergencyAlert: vi.fn(async () => {}) }));
vi.mock('./browser-siren', () => ({ startBrowserSiren: vi.fn() }));

const stopSiren = vi.fn();
const reports = () =>
  vi.mocked(recordNotificationAudit).mock.calls.map(([{ alertId, action }]) => `${action} ${alertId}`);

beforeEach(() => {
  // A new map per test forgets the closed alerts. Otherwise an id closed in one test would stay
  // marked for 30 days, and `showNext` would skip it while it waits.
  const stored = new Map<string, string>();
  vi.stubGlobal('window', new EventTarget());
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, value: string) => void stored.set(key, value),
  });
  vi.useFakeTimers();
  vi.clearAllMocks();
  vi.mocked(startBrowserSiren).mockReturnValue(stopSiren);
  clearAlerts();
});

const alertOf = (more: Partial<EmergencyAlert> = {}): EmergencyAlert => ({
  id: 'user:7',
  title: 'А',
  content: 'Б',
  color: 'red',
  source: 'user',
  ...more,
});

function raise(more: Partial<EmergencyAlert> = {}): () => void {
  const alert = alertOf(more);
  showAlert(alert);
  return startEmergencySiren(alert);
}

it('dismisses an alert when its time is over, even months ahead, and tells when it was raised', () => {
  const told: number[] = [];
  onAppEvent('chat-alert-closed', (closed) => void told.push(closed.at));
  // 60 days are 5,184,000,000 ms, more than the 2,147,483,647 ms that one `setTimeout` can hold. A
  // single timer of that length would fire at once.
  const monthsMs = 60 * 86_400_000;
  const at = Date.now();
  raise({ at: new Date(at).toISOString(), expiresAt: at + monthsMs });
  vi.advanceTimersByTime(monthsMs - 1);
  expect(useAlertSlot.getState().alert).not.toBeNull();
  vi.advanceTimersByTime(1);
  expect(useAlertSlot.getState().alert).toBeNull();
  expect(stopSiren).toHaveBeenCalled();
  expect(dismissEmergencyAlert).toHaveBeenCalledWith('user:7', undefined);
  expect(reports()).toEqual(['shown user:7', 'dismiss user:7']);
  expect(told).toEqual([at]);
});

it('reports an alert that comes twice only once, and starts the siren again', () => {
  raise({ id: '1' })();
  // The prefix does not make it another alert: both ids come down to `1`, so no second "shown" is
  // reported.
  raise({ id: 'emergency:1' });
  expect(reports()).toEqual(['shown 1']);
  expect(startBrowserSiren).toHaveBeenCalledTimes(2);
});

it('does not prolong an alert when a copy of it comes later', () => {
  const expiresAt = Date.now() + 1_800_000;
  showAlert(alertOf({ expiresAt }));
  showAlert(alertOf({ id: 'emergency:user:7', expiresAt: expiresAt + 60_000 }));
  expect(useAlertSlot.getState().alert?.expiresAt).toBe(expiresAt);
});

// Without an id, the withdrawal hits whatever is on screen, and the report takes the id from
// there. With id 8, `cancelAlert` marks 8 as closed and returns before `showNext`.
it.each([
  ['its own id', { alertId: 'emergency:user:7' }, true],
  ['no id', {}, true],
  ['another id', { id: '8' }, false],
])('ends by a withdrawal with %s: %j, %s', (_, record, isOver) => {
  raise();
  cancelAlert(record);
  expect(useAlertSlot.getState().alert === null).toBe(isOver);
  expect(reports().includes('cancelled user:7')).toBe(isOver);
});

it('sends no dismissal for an alert that the service itself raised', () => {
  raise({ id: '9', source: 'system' });
  dismissActiveEmergencyAlert();
  expect(dismissEmergencyAlert).not.toHaveBeenCalled();
});

it('returns to each alert that is still active when the one over it is closed', () => {
  const shownId = () => useAlertSlot.getState().alert?.id;
  const soon = Date.now() + 60_000;
  queueAlerts([alertOf({ id: '1' }), alertOf({ id: '2' })]);
  for (const id of ['3', 'withdrawn', 'over', '4'])
    showAlert(alertOf({ id, expiresAt: id === 'over' ? soon : undefined }));
  // The same alerts come again: from the service, and by push.
  queueAlerts([alertOf({ id: '1' }), alertOf({ id: '4' })]);
  // The copy replaces alert 4 on screen and does not join the queue, which stays over, withdrawn,
  // 3, 1, 2.
  showAlert(alertOf({ id: 'emergency:4' }));
  cancelAlert({ id: 'withdrawn' });
  // This moves the clock without running timers, so `showNext` itself has to skip the alert that
  // ends at this moment.
  vi.setSystemTime(soon);

  const seen: unknown[] = [];
  while (shownId()) {
    seen.push(shownId());
    dismissActiveEmergencyAlert();
  }
  expect(seen).toEqual(['emergency:4', '3', '1', '2']);
});
