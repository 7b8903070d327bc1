/** The position of this device: once, continuously, or from Android's background service. */

import { isAndroidApp, isNativeApp } from '../app-kind';
import { checkPermission, NativePermissionDeniedError, requestPermission } from './permissions';
import { loadShellPlugins } from '../phone/shell';

export interface LocationFix {
  lat: number;
  lng: number;
  /** In metres. */
  accuracy?: number;
  /** The time of the measurement, in ISO format. */
  measuredAt: string;
}

interface LocationRequest {
  /** With false, the user is never asked, and the call fails without the permission. */
  requestPermission?: boolean;
  timeoutMs?: number;
  maximumAgeMs?: number;
}

/** The data that Android's service needs to send positions without the page. */
export interface LiveLocationService {
  chatId: string;
  shareId: string;
  expiresAt: string;
  refreshToken: string;
  ownerId: string;
}

interface MeasuredPosition {
  coords: { latitude: number; longitude: number; accuracy?: number };
  timestamp: number;
}

/** The browsers' code for a search that took too long. */
const TIMEOUT = 3;
const PRECISE = { enableHighAccuracy: true, timeout: 45_000, maximumAge: 15_000 };
const ROUGH = { enableHighAccuracy: false, timeout: 30_000, maximumAge: 120_000 };

/**
 * Measures the position once: precisely, or roughly if that fails. Fails with `NativePermissionDeniedError` or with the
 * message "geolocation_unavailable".
 */
export async function getCurrentLocation(request: LocationRequest = {}): Promise<LocationFix> {
  await ensureLocationPermission(request.requestPermission ?? true);
  const measure = isNativeApp() ? measureInShell : measureInBrowser;
  const wishes = {
    ...(request.timeoutMs !== undefined && { timeout: request.timeoutMs }),
    ...(request.maximumAgeMs !== undefined && { maximumAge: request.maximumAgeMs }),
  };
  try {
    return toFix(await measure({ ...PRECISE, ...wishes }));
  } catch (error) {
    if (isDenial(error)) throw new NativePermissionDeniedError('location');
  }
  try {
    return toFix(await measure({ ...ROUGH, ...wishes }));
  } catch (error) {
    throw isDenial(error) ? new NativePermissionDeniedError('location') : error;
  }
}

const watches = new Set<number>();
/** The last position of the watches that are running. */
let followed: MeasuredPosition | null = null;

/** Follows the position through the browser. Returns a function that stops this. */
export function watchBrowserLocation(onFix: (fix: LocationFix) => void): () => void {
  if (typeof navigator.geolocation?.watchPosition !== 'function') return () => {};
  const watch = navigator.geolocation.watchPosition(
    (position) => {
      followed = position;
      onFix(toFix(position));
    },
    () => {}, // After an error, the watch continues with the next position.
    { enableHighAccuracy: true, maximumAge: 0, timeout: 20_000 },
  );
  watches.add(watch);
  return () => {
    navigator.geolocation.clearWatch(watch);
    watches.delete(watch);
    if (watches.size === 0) followed = null;
  };
}

/** Asks for the permissions that Android needs for positions in the background. Fails if the user refuses. */
export async function prepareNativeLiveLocationAccess(): Promise<void> {
  if (!isAndroidApp()) return;
  const { LiveLocation } = await loadShellPlugins();
  await LiveLocation.prepareAccess();
}

export async function startNativeLiveLocationService(share: LiveLocationService): Promise<void> {
  const { LiveLocation } = await loadLiveLocation();
  await LiveLocation.start(share);
}

/** Sends a new position at once. `registered` is false if this phone does not send this share. */
export async function refreshNativeLiveLocationService(
  ownerId: string,
  chatId: string,
  shareId: string,
): Promise<{ registered: boolean }> {
  const { LiveLocation } = await loadLiveLocation();
  return LiveLocation.refresh({ ownerId, chatId, shareId });
}

/** Stops one share, or all shares without ids. */
export async function stopNativeLiveLocationService(chatId?: string, shareId?: string): Promise<void> {
  if (!isAndroidApp()) return;
  const { LiveLocation } = await loadShellPlugins();
  await LiveLocation.stop({ chatId, shareId });
}

/** Continues the user's shares that the service still knows. */
export async function resumeNativeLiveLocationService(ownerId: string): Promise<void> {
  if (!isAndroidApp()) return;
  const { LiveLocation } = await loadShellPlugins();
  await LiveLocation.resume({ ownerId });
}

async function loadLiveLocation() {
  if (!isAndroidApp()) throw new Error('Background location unavailable');
  return loadShellPlugins();
}

async function ensureLocationPermission(mayAsk: boolean): Promise<void> {
  if (!isNativeApp() && !navigator.geolocation) throw new Error('geolocation_unavailable');
  // A browser asks the user by itself during the measurement.
  if (!isNativeApp() && mayAsk) return;
  const state = mayAsk ? await requestPermission('location') : await checkPermission('location');
  if (state === 'unavailable') throw new Error('geolocation_unavailable');
  if (state === 'denied' || (!mayAsk && state !== 'granted')) throw new NativePermissionDeniedError('location');
}

async function measureInShell(options: PositionOptions): Promise<MeasuredPosition> {
  const { Geolocation } = await import('@capacitor/geolocation');
  return Geolocation.getCurrentPosition(options);
}

/**
 * While the page follows the position, browsers answer only when the device has moved. Otherwise, it is where it was last. That
 * position keeps its own time.
 */
function measureInBrowser(options: PositionOptions): Promise<MeasuredPosition> {
  return new Promise((resolve, reject) => {
    const fail = (error: GeolocationPositionError) =>
      followed && error.code === TIMEOUT ? resolve(followed) : reject(error);
    navigator.geolocation.getCurrentPosition(resolve, fail, options);
  });
}

/** Browsers report a refusal with the code 1, the phone with a message. */
function isDenial(error: unknown): boolean {
  const { code, message } = (error ?? {}) as { code?: unknown; message?: string };
  return code === 1 || /denied/i.test(message ?? '');
}

function toFix({ coords, timestamp }: MeasuredPosition): LocationFix {
  return {
    lat: coords.latitude,
    lng: coords.longitude,
    accuracy: coords.accuracy,
    measuredAt: new Date(timestamp).toISOString(),
  };
}
