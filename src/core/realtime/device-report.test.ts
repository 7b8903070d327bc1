/*
 * Runs the loop of device reports under fake timers, with the socket, the API client, the
 * permission and the position mocked. A test calls `start`, moves the clock and compares what
 * `reports` returns. Since `reports` also empties the record of posts, the next call shows only
 * later ones.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { getCurrentLocation } from '../../platform/browser/geolocation';
import { checkPermission } from '../../platform/browser/permissions';
import { apiClient } from '../api/api-client';
import { useAuthStore } from '../stores/auth-store';
import { reportClientDevice, startDeviceReports } from './device-report';

/**
 * Hoisted because vitest moves `vi.mock` calls above the imports, so their factories can't rely on
 * ordinary constants of the module.
 */
const socket = vi.hoisted(() => ({ on: vi.fn(), off: vi.fn() }));
vi.mock('../connection/socket', () => ({ getSocket: () => socket, getSocketDeviceId: () => 'device' }));
vi.mock('../api/api-client', () => ({ apiClient: { post: vi.fn(async () => ({})) } }));
vi.mock('../../platform/browser/permissions', () => ({ checkPermission: vi.fn() }));
vi.mock('../../platform/browser/geolocation', () => ({ getCurrentLocation: vi.fn() }));

const fix = { lat: 59.9, lng: 30.3, accuracy: 20, measuredAt: '2025-03-01T09:30:00.000Z' };
let stop: () => void;

/** The permission and position of each report since the last call. */
function reports() {
  const calls = vi.mocked(apiClient.post).mock.calls.splice(0);
  return calls
    .map(([, body]) => body as { permission: string; location?: unknown })
    .map((body) => [body.permission, body.location]);
}

async function start(permission: 'granted' | 'denied') {
  vi.mocked(checkPermission).mockResolvedValue(permission);
  stop = startDeviceReports('1');
  // Advancing by zero lets the promises of the first report finish without reaching the one-minute
  // interval.
  await vi.advanceTimersByTimeAsync(0);
}

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal('window', new EventTarget());
  vi.mocked(getCurrentLocation).mockReset().mockResolvedValue(fix);
  useAuthStore.setState({ user: { id: '1' } as never });
});
afterEach(() => {
  stop();
  // Drops the posts a test left unread, so that they don't count in the next test.
  reports();
  vi.useRealTimers();
});

test('a position is sent at most every ten minutes, unless the service asks for one', async () => {
  await start('granted');
  expect(vi.mocked(apiClient.post).mock.calls[0]).toMatchObject([
    '/client/device',
    { accountId: '1', deviceId: 'device', platform: 'web', permission: 'granted', location: undefined },
  ]);
  expect(reports()).toEqual([
    ['granted', undefined],
    ['granted', fix],
  ]);
  // The position is now one minute old, under the limit of ten, so only the permission goes out.
  await vi.advanceTimersByTimeAsync(60_000);
  expect(reports()).toEqual([['granted', undefined]]);

  const answerRequest = socket.on.mock.calls.find(([event]) => event === 'client:location-request')?.[1];
  // The first request has already expired and is ignored; the second forces a new position
  // although the last one is recent.
  answerRequest({ expiresAt: Date.now() - 1 });
  answerRequest({ expiresAt: Date.now() + 1000 });
  await vi.advanceTimersByTimeAsync(0);
  expect(reports()).toEqual([
    ['granted', undefined],
    ['granted', fix],
  ]);
  // Ten more reports follow, 60 to 600 seconds after the forced position. Only the last finds it
  // too old.
  await vi.advanceTimersByTimeAsync(600_000);
  expect(reports().filter(([, location]) => location)).toHaveLength(1);
});

test('without the permission there is no position, and a new permission sends one at once', async () => {
  await start('denied');
  expect(reports()).toEqual([['denied', undefined]]);
  expect(getCurrentLocation).not.toHaveBeenCalled();
  vi.mocked(checkPermission).mockResolvedValue('granted');
  await vi.advanceTimersByTimeAsync(60_000);
  expect(reports()).toEqual([
    ['granted', undefined],
    ['granted', fix],
  ]);
});

test('a position is not sent if the permission was taken back during the search for it', async () => {
  // The permission changes while the position is being found, so the second check sees "denied"
  // and the position is dropped.
  vi.mocked(getCurrentLocation).mockImplementation(async () => {
    vi.mocked(checkPermission).mockResolvedValue('denied');
    return fix;
  });
  await start('granted');
  expect(reports()).toEqual([
    ['granted', undefined],
    ['denied', undefined],
  ]);
});

test('a request during a report is answered right after it', async () => {
  await start('granted');
  reports();
  void reportClientDevice();
  // The first report is still running, so this call only notes that a position is due. The running
  // report starts another when it ends, hence two posts with the permission before the position.
  void reportClientDevice(true);
  await vi.advanceTimersByTimeAsync(0);
  expect(reports()).toEqual([
    ['granted', undefined],
    ['granted', undefined],
    ['granted', fix],
  ]);
});
