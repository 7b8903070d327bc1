/*
 * Checks how one position request moves from a precise to a rough measurement, and when it stops
 * early. A stubbed navigator hands out prepared results one by one, so their order in a test
 * decides which attempt gets which. The last test adds watches, whose latest position is shared
 * state in the module and must be cleared by stopping them.
 */
import { expect, test, vi } from 'vitest';
import { getCurrentLocation, watchBrowserLocation } from './geolocation';
import { isNativePermissionDeniedError } from './permissions';

const POSITION = { coords: { latitude: 55.75, longitude: 37.61, accuracy: 30 }, timestamp: Date.UTC(2026, 0, 2) };
const TIMEOUT = { code: 3, message: 'Timeout expired' };

/** A browser whose attempts to find the position have the given results, in this order. */
function stubBrowser(permission: string, ...outcomes: object[]) {
  // Once the results are used up, an attempt fails with an empty object, which counts neither as a
  // refusal nor as a timeout.
  const getCurrentPosition = vi.fn<Geolocation['getCurrentPosition']>((resolve, reject) => {
    const outcome = outcomes.shift() ?? {};
    if ('coords' in outcome) resolve(outcome as GeolocationPosition);
    else reject?.(outcome as GeolocationPositionError);
  });
  vi.stubGlobal('navigator', {
    geolocation: { getCurrentPosition },
    permissions: { query: async () => ({ state: permission }) },
  });
  return getCurrentPosition;
}

test('falls back to a rough position and keeps the time of the measurement', async () => {
  const measure = stubBrowser('granted', TIMEOUT, POSITION);
  expect(await getCurrentLocation({ maximumAgeMs: 1000 })).toEqual({
    lat: 55.75,
    lng: 37.61,
    accuracy: 30,
    measuredAt: '2026-01-02T00:00:00.000Z',
  });
  // The caller's 1000 replaces the maximum age of both attempts, while their own timeouts stay.
  expect(measure.mock.calls.map(([, , options]) => options)).toEqual([
    { enableHighAccuracy: true, timeout: 45_000, maximumAge: 1000 },
    { enableHighAccuracy: false, timeout: 30_000, maximumAge: 1000 },
  ]);
});

test('ends the search as soon as the user refuses', async () => {
  // The position behind the refusal would make a second attempt succeed, so a wrong retry cannot
  // go unnoticed.
  const measure = stubBrowser('prompt', { code: 1, message: 'User denied Geolocation' }, POSITION);
  await expect(getCurrentLocation()).rejects.toSatisfy(isNativePermissionDeniedError);
  expect(measure).toHaveBeenCalledTimes(1);
});

test('never asks the user if that is not allowed', async () => {
  const measure = stubBrowser('prompt', POSITION);
  await expect(getCurrentLocation({ requestPermission: false })).rejects.toSatisfy(isNativePermissionDeniedError);
  expect(measure).not.toHaveBeenCalled();
});

test('passes on the error when no position can be found', async () => {
  stubBrowser('granted', TIMEOUT, TIMEOUT);
  await expect(getCurrentLocation()).rejects.toBe(TIMEOUT);
  vi.stubGlobal('navigator', {});
  await expect(getCurrentLocation()).rejects.toThrow('geolocation_unavailable');
});

test('a device that is followed is where it was last, until nobody follows it any more', async () => {
  const measure = stubBrowser('granted', TIMEOUT, POSITION, TIMEOUT, TIMEOUT, TIMEOUT);
  const moves: PositionCallback[] = [];
  // `push` returns the new length, so the watches get the different ids 1 and 2. With equal ids,
  // stopping the first would already forget the position.
  const watchPosition = (move: PositionCallback) => moves.push(move);
  Object.assign(navigator.geolocation, { watchPosition, clearWatch: () => {} });
  const [first, second] = [vi.fn<() => void>(), vi.fn<() => void>()].map(watchBrowserLocation);
  moves[0]?.({ ...POSITION, coords: { latitude: 60, longitude: 30 } } as GeolocationPosition);
  const last = { lat: 60, lng: 30, measuredAt: '2026-01-02T00:00:00.000Z' };
  expect(await getCurrentLocation()).toEqual(last);
  expect(measure).toHaveBeenCalledTimes(1);
  expect(await getCurrentLocation()).toMatchObject({ lat: 55.75 });
  first?.();
  expect(await getCurrentLocation()).toEqual(last);
  // Without a followed position, the last two timeouts fail the precise and the rough attempt.
  second?.();
  await expect(getCurrentLocation()).rejects.toBe(TIMEOUT);
});
