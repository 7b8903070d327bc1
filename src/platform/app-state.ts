/** The app among others on the device: how it was opened, whether it is in front, its keyboard, and how it ends. */

import { isNativeApp } from './app-kind';
import { watchKeyboard } from './keyboard';
import { listenToShell } from './shell';

const RELOAD_AFTER_CLOSE_MS = 250;

/** The address with which the phone started the app, if it did so by a link. */
export async function getLaunchUrl(): Promise<string | null> {
  if (!isNativeApp()) return null;
  const { App } = await import('@capacitor/app');
  return (await App.getLaunchUrl())?.url ?? null;
}

/** Tells of links that the phone hands to the running app; returns the function that stops it. */
export function onUrlOpen(listener: (url: string) => void): () => void {
  if (!isNativeApp()) return () => {};
  return listenToShell(async () => {
    const { App } = await import('@capacitor/app');
    return App.addListener('appUrlOpen', ({ url }) => listener(url));
  });
}

/** Tells whenever the app comes to the front or leaves it; returns the function that stops it. */
export function onAppStateChange(listener: (isActive: boolean) => void): () => void {
  if (isNativeApp()) {
    return listenToShell(async () => {
      const { App } = await import('@capacitor/app');
      return App.addListener('appStateChange', ({ isActive }) => listener(isActive));
    });
  }
  const handleVisibility = () => listener(document.visibilityState === 'visible');
  document.addEventListener('visibilitychange', handleVisibility);
  return () => document.removeEventListener('visibilitychange', handleVisibility);
}

let isMobileUxReady = false;

/** Prepares the page for a phone: from then on the layout and "chat-keyboard" follow the on-screen keyboard. */
export function initializeMobileUx(): void {
  if (isMobileUxReady) return;
  isMobileUxReady = true;
  watchKeyboard();
}

/** Hides the phone's keyboard and leaves the focus where it is; nothing in a browser. */
export function hideNativeKeyboard(): void {
  if (!isNativeApp()) return;
  void import('@capacitor/keyboard').then(({ Keyboard }) => Keyboard.hide()).catch(ignoreRefusal);
}

/** Brings the phone's keyboard up for the focused field; nothing in a browser, where the focus does. */
export function showNativeKeyboard(): void {
  if (!isNativeApp()) return;
  void import('@capacitor/keyboard').then(({ Keyboard }) => Keyboard.show()).catch(ignoreRefusal);
}

function ignoreRefusal() {
  // Without a focused field there is no keyboard to speak of.
}

/**
 * Closes the app; true when the phone did. A browser closes only windows that a script opened, so that with
 * `reloadFallback` the page starts afresh instead.
 */
export async function exitApp({ reloadFallback = false } = {}): Promise<boolean> {
  if (isNativeApp()) {
    try {
      const { App } = await import('@capacitor/app');
      await App.exitApp();
      return true;
    } catch {
      // An iPhone lets no app end itself.
    }
  }
  window.close();
  if (reloadFallback) setTimeout(() => location.reload(), RELOAD_AFTER_CLOSE_MS);
  return false;
}
