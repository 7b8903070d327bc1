/** Requests the permissions of the app, in the order that phones require. */

import {
  openNativeEmergencyNotificationSettings,
  requestNativeAndroidPermissions,
  requestNativeBatteryOptimizationExemption,
  requestNativeFullScreenIntent,
  requestNativeNotificationPolicyAccess,
} from '../../platform/phone/android-access';
import { isAndroidApp, isNativeApp } from '../../platform/app-kind';
import { openAppPermissionSettings, type PermissionState, requestPermission } from '../../platform/browser/permissions';
import { tellUser } from '../../ui/layers/confirm-action';
import { BLOCKED_PROMPT } from '../../ui/layers/PermissionRequestModal';
import {
  ANDROID_REQUEST_ALL_PERMISSIONS,
  BACKGROUND_LOCATION_PERMISSIONS,
  LOCATION_PERMISSIONS,
  type PermissionRow,
} from './permission-rows';
import {
  checkSystemAccess,
  hasAnyAndroidPermission,
  type PermissionStates,
  type SystemAccessName,
  type SystemStates,
  visibleRows,
} from './permission-states';

/** Receives each answer as soon as it arrives. */
type OnAnswer = (key: string, state: PermissionState) => void;

/**
 * Requests one permission. A phone shows its question only once, so a second press during the same visit opens the
 * system's settings. `asked` holds the permissions that were requested during this visit.
 */
export async function requestPermissionFor(
  row: PermissionRow,
  state: PermissionState | undefined,
  asked: Set<string>,
  onAnswer: OnAnswer,
): Promise<void> {
  const { key, kind, android } = row;
  if (!isNativeApp()) {
    if (state === 'granted' || !kind) return;
    const answer = await requestPermission(kind);
    onAnswer(key, answer);
    // The browser has refused without asking the user.
    if (state === 'denied' && answer !== 'granted') await tellUser(BLOCKED_PROMPT.title, BLOCKED_PROMPT.text);
    return;
  }
  if (state === 'granted' || asked.has(key)) return openAppPermissionSettings();
  asked.add(key);
  if (kind && (!isAndroidApp() || kind === 'notifications' || kind === 'contacts')) {
    onAnswer(key, await requestPermission(kind));
    return;
  }
  const needsLocation = key === 'backgroundLocation' && !(await hasAnyAndroidPermission(LOCATION_PERMISSIONS));
  if (needsLocation) await requestNativeAndroidPermissions([...LOCATION_PERMISSIONS]);
  await requestNativeAndroidPermissions([...android]);
}

export async function requestAllPermissions(states: PermissionStates, onAnswer: OnAnswer): Promise<void> {
  if (isAndroidApp()) return requestAllOfAndroid();
  for (const { key, kind } of visibleRows(states)) {
    if (kind && states[key] !== 'granted') onAnswer(key, await requestPermission(kind));
  }
}

async function requestAllOfAndroid(): Promise<void> {
  await requestPermission('notifications').catch(() => 'denied');
  await requestNativeAndroidPermissions([...ANDROID_REQUEST_ALL_PERMISSIONS]);
  if (await hasAnyAndroidPermission(LOCATION_PERMISSIONS)) {
    await requestNativeAndroidPermissions([...BACKGROUND_LOCATION_PERMISSIONS]);
  }
  // Each of these requests leaves the app, so one press makes only one of them.
  for (const name of ['fullScreen', 'battery', 'doNotDisturb'] as const) {
    if (!(await checkSystemAccess(name))) return SYSTEM_REQUESTS[name]();
  }
  await openSettings();
}

/** Requests the next permission that full-screen alerts need. Each press makes one request. */
export async function requestEmergencyReadiness(
  states: PermissionStates,
  system: SystemStates,
  onAnswer: OnAnswer,
): Promise<void> {
  if (states.notifications !== 'granted') {
    const state = await requestPermission('notifications');
    onAnswer('notifications', state);
    if (state !== 'granted') return;
  }
  const missing = nextMissingAccess(system);
  if (missing) await requestSystemAccess(missing);
}

export const isReadyForEmergency = (states: PermissionStates, system: SystemStates): boolean =>
  states.notifications === 'granted' &&
  nextMissingAccess(system) === undefined &&
  (!isAndroidApp() || system.emergencyChannel === true);

function nextMissingAccess(system: SystemStates): SystemAccessName | undefined {
  if (!isAndroidApp()) return system.battery ? undefined : 'battery';
  if (system.emergencyChannel === false) return 'emergencyChannel';
  return (['fullScreen', 'battery', 'doNotDisturb'] as const).find((name) => !system[name]);
}

/** Requests a special permission. If the system has no dialog for it, its settings open. */
export const requestSystemAccess = (name: SystemAccessName): Promise<void> =>
  SYSTEM_REQUESTS[name]().catch(openSettings);

const SYSTEM_REQUESTS: Readonly<Record<SystemAccessName, () => Promise<void>>> = {
  emergencyChannel: openNativeEmergencyNotificationSettings,
  fullScreen: requestNativeFullScreenIntent,
  battery: requestNativeBatteryOptimizationExemption,
  doNotDisturb: requestNativeNotificationPolicyAccess,
};

export const openSettings = (): Promise<void> =>
  openAppPermissionSettings().catch(() => {
    // There is no other page to open.
  });
