/** The phone's push service: its token, its messages, and the accounts that the shell registers. */

import type { ActionPerformed, PushNotificationSchema } from '@capacitor/push-notifications';
import { isAndroidApp, isNativeApp } from '../app-kind';
import { createMessageChannel } from './local-notifications';
import { readLocalValue, storeLocalValue } from '../browser/local-storage';
import { toPermissionState, type PermissionState } from '../browser/permissions';
import { RECIPIENT_FIELDS } from '../push-recipient';
import { readPreference, storePreference } from './preferences';
import { loadShellPlugins } from './shell';

const DEVICE_ID_KEY = 'chat-push-device-id';

type NativePush = PushNotificationSchema;
export type NativePushTap = ActionPerformed;

export interface PushRegistration {
  deviceId: string;
  token: string;
  accounts: { accountId: string; token: string; active: boolean }[];
}

export interface PushListeners {
  onToken?: (token: string) => void;
  onTokenError?: (message: string) => void;
  onReceived?: (push: NativePush) => void;
  onTapped?: (tap: NativePushTap) => void;
}

/** Resolves when all listeners are active. The result is a function that removes them. */
export async function listenToNativePush(listeners: PushListeners): Promise<() => void> {
  if (!isNativeApp()) return () => {};
  const { PushNotifications } = await loadPlugin();
  const { onToken, onTokenError, onReceived, onTapped } = listeners;
  const handles = await Promise.all([
    onToken && PushNotifications.addListener('registration', ({ value }) => onToken(value)),
    onTokenError && PushNotifications.addListener('registrationError', ({ error }) => onTokenError(error)),
    onReceived && PushNotifications.addListener('pushNotificationReceived', onReceived),
    onTapped && PushNotifications.addListener('pushNotificationActionPerformed', onTapped),
  ]);
  return () => {
    for (const handle of handles) void handle?.remove();
  };
}

/** Requests a token from the push service. `onToken` receives it. */
export async function requestNativePushToken(): Promise<void> {
  if (!isNativeApp()) return;
  const { PushNotifications } = await loadPlugin();
  await createMessageChannel();
  await PushNotifications.register();
}

export async function checkNativePushPermission(): Promise<PermissionState> {
  if (!isNativeApp()) return 'unavailable';
  const { PushNotifications } = await loadPlugin();
  return toPermissionState((await PushNotifications.checkPermissions()).receive);
}

export async function askPhoneForPushPermission(): Promise<PermissionState> {
  if (!isNativeApp()) return 'unavailable';
  const { PushNotifications } = await loadPlugin();
  return toPermissionState((await PushNotifications.requestPermissions()).receive);
}

/** The pushes that the phone is still showing. */
export async function getDeliveredNativePushes(): Promise<NativePush[]> {
  if (!isNativeApp()) return [];
  const { PushNotifications } = await loadPlugin();
  return (await PushNotifications.getDeliveredNotifications()).notifications;
}

export async function removeDeliveredNativePushes(notifications: NativePush[]): Promise<void> {
  if (!isNativeApp()) return;
  const { PushNotifications } = await loadPlugin();
  await PushNotifications.removeDeliveredNotifications({ notifications });
}

/**
 * Lets the shell register the token for every account, even while no page is open. Returns whether this worked at once,
 * or null if the page must do it.
 */
export async function configureNativePushRegistration(
  registration: PushRegistration,
): Promise<{ registered: boolean } | null> {
  if (!isAndroidApp()) return null;
  const { PushService } = await loadShellPlugins();
  return (await PushService.configure(registration)) ?? null;
}

/**
 * Ends the pushes of one account, or of all without an id, and removes its notifications from the screen. Those that name
 * no account go too, because they could be its own. So it is with all that the app itself has shown.
 */
export async function removeNativePushAccount(accountId?: string): Promise<void> {
  if (!isNativeApp()) return;
  if (isAndroidApp()) {
    const { PushService } = await loadShellPlugins();
    await PushService.removeAccount({ accountId });
  }
  const shown = await getDeliveredNativePushes();
  const left = shown.filter(({ data }) => {
    const recipientId: unknown = RECIPIENT_FIELDS.map((field) => data?.[field]).find(Boolean);
    return !accountId || !recipientId || String(recipientId) === accountId;
  });
  if (left.length > 0) await removeDeliveredNativePushes(left);
}

/** Starts a service that checks the registration while the app is closed. */
export async function startNativePushKeepAlive(): Promise<void> {
  if (!isAndroidApp()) return;
  const { PushService } = await loadShellPlugins();
  await PushService.startKeepAlive();
}

export async function stopNativePushKeepAlive(): Promise<void> {
  if (!isAndroidApp()) return;
  const { PushService } = await loadShellPlugins();
  await PushService.stopKeepAlive();
}

/** `configured` is true if the user has ever made this choice on this phone. */
export async function getNativePushKeepAliveState(): Promise<{ configured: boolean; enabled: boolean }> {
  if (!isAndroidApp()) return { configured: false, enabled: false };
  const { PushService } = await loadShellPlugins();
  return PushService.getKeepAliveState();
}

let deviceId: Promise<string> | undefined;

/**
 * The id of this installation for the push service. `makeId` creates it at the first start. It is stored in two places,
 * so that the loss of one does not matter.
 */
export function getNativePushDeviceId(makeId: () => string): Promise<string> {
  deviceId ??= findDeviceId(makeId);
  return deviceId;
}

async function findDeviceId(makeId: () => string): Promise<string> {
  const preferred = await readPreference(DEVICE_ID_KEY).catch(() => null);
  const id = preferred || readLocalValue(DEVICE_ID_KEY) || makeId();
  storeLocalValue(DEVICE_ID_KEY, id);
  await storePreference(DEVICE_ID_KEY, id).catch((error: unknown) => {
    console.warn('[push] the device id is kept in the page only', error);
  });
  return id;
}

const loadPlugin = () => import('@capacitor/push-notifications');
