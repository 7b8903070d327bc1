/** The permissions of the app, with the same names for phones and browsers. */

import { isNativeApp } from '../app-kind';
import { loadShellPlugins } from '../phone/shell';

export type PermissionKind = 'notifications' | 'microphone' | 'camera' | 'location' | 'files' | 'contacts';
export type PermissionState = 'granted' | 'denied' | 'prompt' | 'unavailable';

/** The phone has refused an action because of a missing permission. */
export class NativePermissionDeniedError extends Error {
  readonly permission: PermissionKind;

  constructor(permission: PermissionKind) {
    super(`Permission denied: ${permission}`);
    this.name = 'NativePermissionDeniedError';
    this.permission = permission;
  }
}

export function isNativePermissionDeniedError(error: unknown): error is NativePermissionDeniedError {
  return error instanceof NativePermissionDeniedError;
}

/** Returns "denied" if a microphone or camera failed because the user or the system refused it. */
export function mediaPermissionStateFromError(error: unknown): 'denied' | 'unavailable' {
  const refusals = ['NotAllowedError', 'PermissionDeniedError', 'SecurityError'];
  const isRefusal = isNativePermissionDeniedError(error) || refusals.includes((error as Error | null)?.name ?? '');
  return isRefusal ? 'denied' : 'unavailable';
}

const grantHandlers = new Set<(permission: PermissionKind) => void | Promise<void>>();

/** Calls the handler after each granted request, for work that has waited for the permission. */
export function onPermissionGranted(handler: (permission: PermissionKind) => void | Promise<void>): () => void {
  grantHandlers.add(handler);
  return () => void grantHandlers.delete(handler);
}

/** The state of a permission, without asking the user. */
export async function checkPermission(permission: PermissionKind): Promise<PermissionState> {
  return isNativeApp() ? checkInShell(permission) : checkInBrowser(permission);
}

/** Asks the user if that is still possible, and returns the result. */
export async function requestPermission(permission: PermissionKind): Promise<PermissionState> {
  const state = isNativeApp() ? await requestInShell(permission) : await requestInBrowser(permission);
  if (state === 'granted') announceGrant(permission);
  return state;
}

/** Opens the app's page in the phone's settings. Fails in a browser. */
export async function openAppPermissionSettings(): Promise<void> {
  if (!isNativeApp()) throw new Error('App settings unavailable');
  const { AppPermissions } = await loadShellPlugins();
  await AppPermissions.openSettings();
}

function announceGrant(permission: PermissionKind): void {
  for (const handler of grantHandlers) {
    void (async () => handler(permission))().catch((error: unknown) => {
      console.warn('[permissions] work after a grant failed', error);
    });
  }
}

async function checkInShell(permission: PermissionKind): Promise<PermissionState> {
  if (permission === 'notifications') {
    const { LocalNotifications } = await import('@capacitor/local-notifications');
    return toPermissionState((await LocalNotifications.checkPermissions()).display);
  }
  if (permission === 'location') {
    const { Geolocation } = await import('@capacitor/geolocation');
    return locationState(await Geolocation.checkPermissions());
  }
  const { AppPermissions } = await loadShellPlugins();
  return (await AppPermissions.check({ permission })).state;
}

async function requestInShell(permission: PermissionKind): Promise<PermissionState> {
  if (permission === 'notifications') {
    const { LocalNotifications } = await import('@capacitor/local-notifications');
    return toPermissionState((await LocalNotifications.requestPermissions()).display);
  }
  if (permission === 'location') {
    const { Geolocation } = await import('@capacitor/geolocation');
    return locationState(await Geolocation.requestPermissions());
  }
  const { AppPermissions } = await loadShellPlugins();
  return (await AppPermissions.request({ permission })).state;
}

/** The state as browsers and plugins name it. In any state except these two, the user can still be asked. */
export function toPermissionState(state: string): PermissionState {
  return state === 'granted' || state === 'denied' ? state : 'prompt';
}

/** A rough position counts as granted, because users may choose to share only that. */
function locationState(states: { location: string; coarseLocation: string }): PermissionState {
  const isRoughGranted = states.coarseLocation === 'granted';
  return isRoughGranted ? 'granted' : toPermissionState(states.location);
}

async function checkInBrowser(permission: PermissionKind): Promise<PermissionState> {
  switch (permission) {
    case 'notifications':
      if (typeof Notification === 'undefined') return 'unavailable';
      return toPermissionState(Notification.permission);
    case 'microphone':
    case 'camera':
      return navigator.mediaDevices ? queryBrowser(permission) : 'unavailable';
    case 'location':
      return navigator.geolocation ? queryBrowser('geolocation') : 'unavailable';
    case 'files':
      return 'granted'; // No permission is needed, because the user chooses each file.
    case 'contacts':
      return 'unavailable';
  }
}

async function queryBrowser(name: 'microphone' | 'camera' | 'geolocation'): Promise<PermissionState> {
  try {
    return (await navigator.permissions.query({ name: name as PermissionName })).state;
  } catch {
    return 'prompt'; // Some browsers reveal the state only when the permission is requested.
  }
}

async function requestInBrowser(permission: PermissionKind): Promise<PermissionState> {
  const state = await checkInBrowser(permission);
  if (state === 'granted' || state === 'unavailable') return state;
  switch (permission) {
    case 'notifications':
      return toPermissionState(await Notification.requestPermission());
    case 'microphone':
      return requestMedia({ audio: true });
    case 'camera':
      return requestMedia({ video: true });
    case 'location':
      return requestLocation();
    default:
      return state;
  }
}

async function requestMedia(constraints: MediaStreamConstraints): Promise<PermissionState> {
  try {
    const stream = await navigator.mediaDevices.getUserMedia(constraints);
    for (const track of stream.getTracks()) track.stop();
    return 'granted';
  } catch (error) {
    return mediaPermissionStateFromError(error);
  }
}

function requestLocation(): Promise<PermissionState> {
  return new Promise((resolve) => {
    navigator.geolocation.getCurrentPosition(
      () => resolve('granted'),
      // Without a refusal, the user has agreed, and only the position was not found.
      (error) => resolve(error.code === error.PERMISSION_DENIED ? 'denied' : 'granted'),
      { timeout: 10_000, maximumAge: Infinity },
    );
  });
}
