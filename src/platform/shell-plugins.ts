/**
 * The shell's own plugins, as the page calls them. Load this file with `await import` and only inside the shell:
 * it brings the bridge along, which no browser needs.
 */

import { registerPlugin } from '@capacitor/core';
import type { PermissionKind, PermissionState } from './permissions';

interface SecureStorePlugin {
  get(options: { key: string }): Promise<{ value: string | null }>;
  set(options: { key: string; value: string }): Promise<void>;
  remove(options: { key: string }): Promise<void>;
}
/** Texts in the phone's key store. */
export const SecureStore = registerPlugin<SecureStorePlugin>('SecureStore');

interface AppPermissionsPlugin {
  check(options: { permission: PermissionKind }): Promise<{ state: PermissionState }>;
  request(options: { permission: PermissionKind }): Promise<{ state: PermissionState }>;
  openSettings(): Promise<void>;
}
export const AppPermissions = registerPlugin<AppPermissionsPlugin>('AppPermissions');

interface OutsideAppsPlugin {
  openUrl(options: { url: string }): Promise<void>;
  /** `opened` is false when no map application is installed. */
  openMap(options: { lat: number; lng: number; title: string }): Promise<{ opened: boolean }>;
}
/** Hands addresses to the phone's browser, dialler, mail and map applications. */
export const OutsideApps = registerPlugin<OutsideAppsPlugin>('OutsideApps');
