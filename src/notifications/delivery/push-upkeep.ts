/**
 * Keeps this device registered for pushes. Tokens and subscriptions can change silently, and the service may drop them.
 */

import { emitAppEvent } from '../../core/events';
import { isRecent } from '../../core/is-recent';
import { onReturn } from '../../core/on-return';
import { useSettingsStore } from '../../core/stores/settings-store';
import { isSwitchOn } from '../../core/stores/switches';
import { isAndroidApp, isNativeApp } from '../../platform/app-kind';
import { readTabValue, storeTabValue } from '../../platform/browser/local-storage';
import { onPermissionGranted } from '../../platform/browser/permissions';
import { restoreNativePushRuntime } from './keep-alive';
import { forceReregisterNativePushToken, refreshNativePushToken, registerNativePushTokens } from './native-push';
import { ensureBackgroundDelivery } from './notification-permission';
import { registerWebPush } from './web-push';

const PROMPT_SHOWN_KEY = 'notif-prompt-shown';
const PROMPT_AFTER_MS = 2500;
const PHONE_PAUSE_MS = 30_000;
const PHONE_REFRESH_MS = 60_000;
const BROWSER_PAUSE_MS = 60_000;
const BROWSER_REFRESH_MS = 1_800_000;

/** Keeps the device registered while a user is signed in and wants pushes. Returns the function that stops this. */
export function startPushUpkeep(): () => void {
  let stop: (() => void) | null = null;
  const follow = () => {
    const isWanted = isSwitchOn(isNativeApp() ? 'mobileNotifications' : 'browserNotifications');
    if (isWanted) stop ??= isNativeApp() ? keepPhoneRegistered() : keepBrowserRegistered();
    else {
      stop?.();
      stop = null;
    }
  };
  const stopFollowing = useSettingsStore.subscribe(follow);
  const stopRuntime = isAndroidApp() ? followBackgroundWish() : undefined;
  const stopGrants = onPermissionGranted((permission) => (permission === 'notifications' ? renewPushes() : undefined));
  follow();
  return () => {
    stopFollowing();
    stopRuntime?.();
    stopGrants();
    stop?.();
  };
}

/** Registers again after the account has changed or the user has allowed notifications. */
async function renewPushes(): Promise<void> {
  if (isNativeApp()) await forceReregisterNativePushToken();
  else await registerWebPush();
}

function followBackgroundWish(): () => void {
  let known: boolean | undefined;
  const follow = () => {
    if (!useSettingsStore.getState().settings) return;
    const wish = isSwitchOn('backgroundMessageService');
    if (wish !== known) void restoreNativePushRuntime(wish);
    known = wish;
  };
  follow();
  return useSettingsStore.subscribe(follow);
}

function keepPhoneRegistered(): () => void {
  if (!isAndroidApp()) return () => {};
  const listening = registerNativePushTokens();
  let renewedAt = 0;
  const renew = () => {
    if (document.hidden || isRecent(renewedAt, PHONE_PAUSE_MS)) return;
    renewedAt = Date.now();
    void forceReregisterNativePushToken();
  };
  renew();
  const stopWaiting = onReturn(renew);
  const timer = setInterval(() => document.hidden || void refreshNativePushToken(), PHONE_REFRESH_MS);
  return () => {
    clearInterval(timer);
    stopWaiting();
    void listening.then((stop) => stop());
  };
}

function keepBrowserRegistered(): () => void {
  if (!('Notification' in window) || Notification.permission === 'denied') return () => {};
  return Notification.permission === 'granted' ? keepSubscribed() : offerNotifications();
}

let subscribedAt = 0;

function keepSubscribed(): () => void {
  const register = () => {
    subscribedAt = Date.now();
    void registerWebPush();
  };
  const registerQuietly = () => {
    if (!document.hidden && !isRecent(subscribedAt, BROWSER_PAUSE_MS)) register();
  };
  void ensureBackgroundDelivery();
  register();
  const stopWaiting = onReturn(registerQuietly);
  const timer = setInterval(registerQuietly, BROWSER_REFRESH_MS);
  window.addEventListener('pageshow', registerQuietly);
  navigator.serviceWorker?.addEventListener('controllerchange', register);
  return () => {
    stopWaiting();
    clearInterval(timer);
    window.removeEventListener('pageshow', registerQuietly);
    navigator.serviceWorker?.removeEventListener('controllerchange', register);
  };
}

/** Explains notifications before the browser asks for the permission, once per browser session. */
function offerNotifications(): () => void {
  if (readTabValue(PROMPT_SHOWN_KEY) === '1') return () => {};
  const timer = setTimeout(() => {
    if (Notification.permission !== 'default') return;
    storeTabValue(PROMPT_SHOWN_KEY, '1');
    emitAppEvent('chat-notification-permission-needed');
  }, PROMPT_AFTER_MS);
  return () => clearTimeout(timer);
}
