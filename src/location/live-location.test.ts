import { beforeEach, expect, test, vi } from 'vitest';
import { ApiError } from '../core/api/api-errors';
import { useAuthStore } from '../core/stores/auth-store';
import { isAndroidApp } from '../platform/app-kind';
import {
  getCurrentLocation,
  type LocationFix,
  startNativeLiveLocationService,
  stopNativeLiveLocationService,
  watchBrowserLocation,
} from '../platform/browser/geolocation';
import { useInAppToasts } from '../ui/layers/in-app-toast';
import {
  createLiveLocationRefreshToken,
  noteEndedLiveLocation,
  resumeLiveLocations,
  startLiveLocation,
  startWaitingLiveLocation,
  stopAllLiveLocations,
  stopLiveLocation,
} from './live-location';
import { postLiveLocationFix, postLiveLocationStop } from './live-location-api';
import { keepShare, readShares, withRefreshToken } from './stored-shares';

vi.mock('../platform/app-kind', () => ({ isAndroidApp: vi.fn(), isNativeApp: () => false }));
vi.mock('../platform/browser/geolocation', () => ({
  getCurrentLocation: vi.fn(),
  watchBrowserLocation: vi.fn(),
  startNativeLiveLocationService: vi.fn(),
  stopNativeLiveLocationService: vi.fn(),
}));
vi.mock('./live-location-api', async (importOriginal) => ({
  ...(await importOriginal<typeof import('./live-location-api')>()),
  postLiveLocationFix: vi.fn(),
  postLiveLocationStop: vi.fn(),
}));

const TOKEN = 'k'.repeat(43);
const MINUTE = 60_000;
const sent = vi.mocked(postLiveLocationFix);
const stopped = vi.mocked(postLiveLocationStop);
const storage = new Map<string, string>();
const page = new EventTarget();
/** Reports a new position of the device. Undefined while no code watches the position. */
let move: ((fix: LocationFix) => void) | undefined;

const at = (lat: number): LocationFix => ({ lat, lng: 30, measuredAt: new Date().toISOString() });
const sentPlaces = () => sent.mock.calls.splice(0).map(([{ shareId }, { lat }]) => `${shareId} ${lat}`);
const later = (ms: number) => new Date(Date.now() + ms).toISOString();
const start = (shareId: string, ms = 60 * MINUTE) => startLiveLocation('7', shareId, later(ms), TOKEN);
const signIn = (id: string) => useAuthStore.setState({ user: { id, name: 'Пётр' } as never });
const settle = (ms = 0) => vi.advanceTimersByTimeAsync(ms);

beforeEach(() => {
  vi.useFakeTimers();
  storage.clear();
  useInAppToasts.setState({ toasts: [] });
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => storage.get(key) ?? null,
    setItem: (key: string, value: string) => storage.set(key, value),
    removeItem: (key: string) => storage.delete(key),
  });
  vi.stubGlobal('document', Object.assign(new EventTarget(), { visibilityState: 'visible' }));
  vi.stubGlobal('window', page);
  vi.mocked(isAndroidApp).mockReturnValue(false);
  vi.mocked(getCurrentLocation)
    .mockReset()
    .mockImplementation(async () => at(1));
  vi.mocked(watchBrowserLocation)
    .mockReset()
    .mockImplementation((onFix) => {
      move = onFix;
      return () => {
        move = undefined;
      };
    });
  vi.mocked(startNativeLiveLocationService).mockReset().mockResolvedValue();
  vi.mocked(stopNativeLiveLocationService).mockReset().mockResolvedValue();
  sent.mockReset().mockResolvedValue();
  stopped.mockReset().mockResolvedValue();
  signIn('1');
  return async () => {
    await stopAllLiveLocations();
    vi.useRealTimers();
  };
});

test('sends the first point at once, then one every 150 s at most, and sooner only after a failure', async () => {
  await start('a');
  move?.(at(2));
  await settle();
  expect(sentPlaces()).toEqual(['a 1']);

  await settle(149_000);
  move?.(at(3));
  await settle(1000);
  expect(sentPlaces()).toEqual(['a 1']);

  await settle(149_999);
  sent.mockRejectedValueOnce(new TypeError('Failed to fetch'));
  await settle(1);
  move?.(at(4));
  await settle(10_000);
  move?.(at(5));
  await settle();
  expect(sentPlaces()).toEqual(['a 1', 'a 5']);
});

test.each([
  ['its time is over', () => settle(60 * MINUTE)],
  ['the service has ended it', () => endByAnswer(new ApiError('live_location_http_410', 410, 'LIVE_LOCATION_ENDED'))],
  ['the service has forgotten it', () => endByAnswer(new ApiError('Live location not found', 404))],
  ['the user has ended it on another device', () => noteEndedLiveLocation('7', 'a')],
  ['somebody else signs in', async () => signIn('2')],
])('a live position ends and is forgotten when %s', async (_reason, end) => {
  await start('a', 59 * MINUTE);
  await settle();
  await end();
  expect(move).toBeUndefined();
  expect(storage.size).toBe(0);
  sentPlaces();
  await settle(10 * MINUTE);
  expect(sentPlaces()).toEqual([]);
});

async function endByAnswer(error: ApiError) {
  sent.mockRejectedValue(error);
  await settle(150_000);
}

test('a live position continues while the service does not answer', async () => {
  await start('a');
  await settle();
  await endByAnswer(new ApiError('live_location_http_404', 404));
  expect(move).toBeDefined();
});

test('after a reload, only the user’s own live positions that have not expired continue, and the user is told', async () => {
  const share = { chatId: '7', expiresAt: later(MINUTE), refreshToken: TOKEN, ownerId: '1' };
  const stored = [
    { ...share, shareId: 'own' },
    { ...share, shareId: 'ended' },
    { ...share, shareId: 'foreign', ownerId: '2' },
    { ...share, shareId: 'over', expiresAt: later(-1) },
    { ...share, shareId: 'unsent', isWaiting: true },
    'damaged',
  ];
  storage.set('chat:live-location-shares:v1', JSON.stringify(stored));
  sent.mockImplementation(async ({ shareId }) => {
    if (shareId === 'ended') throw new ApiError('live_location_http_410', 410, 'LIVE_LOCATION_ENDED');
  });
  await resumeLiveLocations();
  await resumeLiveLocations();
  await settle();
  expect(sentPlaces()).toEqual(['own 1', 'ended 1']);
  expect(readShares().map(({ shareId }) => shareId)).toEqual(['unsent', 'own']);
  expect(useInAppToasts.getState().toasts).toMatchObject([{ id: 'live-location-own', chatId: '7' }]);
  expect(await start('late', -1)).toBeTypeOf('function');
  expect(sentPlaces()).toEqual([]);
});

test('only the request that sends the card contains its key, and sharing starts with the card', async () => {
  expect(createLiveLocationRefreshToken()).toMatch(/^[\w-]{43}$/);
  const share = { shareId: 'a', expiresAt: later(MINUTE), refreshToken: TOKEN, ownerId: '1' };
  keepShare({ ...share, chatId: 'peer:9', isWaiting: true });
  const card = { kind: 'location', meta: { live: true, shareId: 'a' } };
  expect(withRefreshToken(card).meta).toEqual({ live: true, shareId: 'a', refreshToken: TOKEN });
  expect(withRefreshToken({ kind: 'location', meta: { lat: 1 } }).meta).toEqual({ lat: 1 });

  await startWaitingLiveLocation('7', 'a');
  await settle();
  expect(readShares()).toEqual([{ ...share, chatId: '7' }]);
  expect(sentPlaces()).toEqual(['a 1']);

  // A sign-out has ended this live position. So its card must be ended too.
  await expect(startWaitingLiveLocation('7', 'b')).rejects.toThrow();
  expect(stopped).toHaveBeenCalledExactlyOnceWith({ chatId: '7', shareId: 'b' });
});

test('on Android, a failure of one way to stop does not prevent the others', async () => {
  vi.mocked(isAndroidApp).mockReturnValue(true);
  await expect(startLiveLocation('7', 'a', later(MINUTE))).rejects.toThrow('заново отправить карточку');
  await Promise.all([start('a'), start('b')]);
  expect(startNativeLiveLocationService).toHaveBeenCalledTimes(2);
  expect(sent).not.toHaveBeenCalled();

  vi.mocked(stopNativeLiveLocationService).mockRejectedValue(new Error('service gone'));
  await expect(stopLiveLocation('7', 'a')).rejects.toThrow('service gone');
  stopped.mockRejectedValueOnce(new Error('offline'));
  await stopAllLiveLocations();
  expect(stopped.mock.calls.map(([{ shareId }]) => shareId)).toEqual(['a', 'b']);
  expect(readShares()).toEqual([]);
});

test('a user who could not sign out goes on sharing, and is told what the service has ended', async () => {
  await Promise.all([start('a'), start('b')]);
  keepShare({ chatId: 'peer:9', shareId: 'c', expiresAt: later(MINUTE), ownerId: '1', isWaiting: true });
  await settle();
  stopped.mockImplementation(async ({ shareId }) => {
    if (shareId === 'a') throw new TypeError('Failed to fetch');
  });
  const goOn = await stopAllLiveLocations();
  expect(readShares()).toEqual([]);
  sentPlaces();
  goOn();
  await settle();
  expect(sentPlaces()).toEqual(['a 1']);
  expect(readShares().map(({ shareId }) => shareId)).toEqual(['a', 'c']);
  expect(useInAppToasts.getState().toasts).toMatchObject([{ title: 'Передача геопозиции завершена' }]);
});
