/** The app as the device sees it: how it was opened, whether it is in front, its keyboard and its end. */

import { isNativeApp } from '../app-kind';
import { watchKeyboard } from './keyboard';
import { listenToShell } from '../phone/shell';

const RELOAD_AFTER_CLOSE_MS = 250;

/** The link that started the app, or null. */
export async function getLaunchUrl(): Promise<string | null> {
  if (!isNativeApp()) return null;
  const { App } = await import('@capacitor/app');
  return (await App.getLaunchUrl())?.url ?? null;
}

/** Calls the listener with links that the phone opens in the running app. Returns a function that stops it. */
export function onUrlOpen(listener: (url: string) => void): () => void {
  if (!isNativeApp()) return () => {};
  return listenToShell(async () => {
    const { App } = await import('@capacitor/app');
    return App.addListener('appUrlOpen', ({ url }) => listener(url));
  });
}

/** Calls the listener when the app comes to the front or leaves it. Returns a function that stops it. */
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

/** Prepares the page for a phone: the layout and "chat-keyboard" follow the on-screen keyboard from now on. */
export function initializeMobileUx(): void {
  if (isMobileUxReady) return;
  isMobileUxReady = true;
  watchKeyboard();
}

/** Hides the phone's keyboard and keeps the focus. Does nothing in a browser. */
export function hideNativeKeyboard(): void {
  if (!isNativeApp()) return;
  void import('@capacitor/keyboard').then(({ Keyboard }) => Keyboard.hide()).catch(ignoreRefusal);
}

/** Shows the phone's keyboard for the focused field. Does nothing in a browser, where the focus already shows it. */
export function showNativeKeyboard(): void {
  if (!isNativeApp()) return;
  void import('@capacitor/keyboard').then(({ Keyboard }) => Keyboard.show()).catch(ignoreRefusal);
}

function ignoreRefusal() {
  // Without a focused field, there is no keyboard to show or hide.
}

/**
 * Closes the app. Returns true if the phone did so. A browser closes only windows that a script has opened; with
 * `reloadFallback`, the page reloads instead.
 */
export async function exitApp({ reloadFallback = false } = {}): Promise<boolean> {
  if (isNativeApp()) {
    try {
      const { App } = await import('@capacitor/app');
      await App.exitApp();
      return true;
    } catch {
      // An iPhone does not let apps close themselves.
    }
  }
  window.close();
  if (reloadFallback) setTimeout(() => location.reload(), RELOAD_AFTER_CLOSE_MS);
  return false;
}
