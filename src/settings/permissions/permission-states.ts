/** Reads the current permissions of the app. */

import {
  checkFullScreenIntentWithRetry,
  checkNativeAndroidPermission,
  checkNativeBatteryOptimization,
  checkNativeEmergencyNotificationAccess,
  checkNativeNotificationPolicyAccess,
} from '../../platform/phone/android-access';
import { isAndroidApp, isNativeApp } from '../../platform/app-kind';
import { checkPermission, type PermissionState } from '../../platform/browser/permissions';
import { PERMISSION_ROWS, type PermissionRow } from './permission-rows';

export type PermissionStates = Readonly<Record<string, PermissionState | undefined>>;

/** Special permissions of the phone's system. Those that are not known yet are missing. */
export interface SystemStates {
  battery?: boolean;
  fullScreen?: boolean;
  doNotDisturb?: boolean;
  emergencyChannel?: boolean;
}

export type SystemAccessName = keyof SystemStates;

const SYSTEM_CHECKS: Readonly<Record<SystemAccessName, () => Promise<boolean>>> = {
  battery: checkNativeBatteryOptimization,
  fullScreen: checkFullScreenIntentWithRetry,
  doNotDisturb: checkNativeNotificationPolicyAccess,
  emergencyChannel: checkNativeEmergencyNotificationAccess,
};

export const checkSystemAccess = (name: SystemAccessName): Promise<boolean> => SYSTEM_CHECKS[name]();

export async function readPermissionStates(): Promise<PermissionStates> {
  const states = await Promise.all(PERMISSION_ROWS.map(async (row) => [row.key, await readState(row)] as const));
  return Object.fromEntries(states);
}

/** Checks one permission after another and reports each result. Android needs a moment to notice a change. */
export async function readSystemStates(onRead: (states: SystemStates) => void): Promise<void> {
  if (!isNativeApp()) return;
  const names: SystemAccessName[] = isAndroidApp()
    ? ['battery', 'fullScreen', 'doNotDisturb', 'emergencyChannel']
    : ['battery'];
  for (const name of names) onRead({ [name]: await checkSystemAccess(name) });
}

/**
 * The permissions that exist on this device. In a browser, all possible ones are shown until it has reported which it
 * lacks.
 */
export function visibleRows(states: PermissionStates): readonly PermissionRow[] {
  if (isAndroidApp()) return PERMISSION_ROWS;
  if (isNativeApp()) return PERMISSION_ROWS.filter(({ key }) => key !== 'backgroundLocation' && key !== 'audio');
  return PERMISSION_ROWS.filter(
    ({ key, kind }) => kind && kind !== 'files' && kind !== 'contacts' && states[key] !== 'unavailable',
  );
}

export async function hasAnyAndroidPermission(names: readonly string[]): Promise<boolean> {
  return (await Promise.all(names.map(checkNativeAndroidPermission))).includes(true);
}

async function readState({ key, kind, android }: PermissionRow): Promise<PermissionState> {
  if (!isAndroidApp()) return kind ? checkPermission(kind) : 'unavailable';
  const isGranted =
    key === 'notifications'
      ? (await checkPermission('notifications')) === 'granted'
      : await hasAnyAndroidPermission(android);
  return isGranted ? 'granted' : 'denied';
}
