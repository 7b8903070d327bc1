/** What reached the app before its page could take it. Each item is handed out once; null when none waits. */

import { isNativeApp } from './app-kind';
import { loadShellPlugins } from './shell';

/** The link that started or resumed the app. */
export async function consumeNativePendingDeepLink(): Promise<{ url: string } | null> {
  if (!isNativeApp()) return null;
  const { PendingItems } = await loadShellPlugins();
  const { url } = await PendingItems.takeLink();
  return url ? { url } : null;
}

/** Content that another app shared: an object with text and files, or either as text. */
export async function consumeNativePendingShare(): Promise<unknown> {
  if (!isNativeApp()) return null;
  const { PendingItems } = await loadShellPlugins();
  return (await PendingItems.takeShare()).share ?? null;
}

/** The data of an emergency alert that came by push. */
export async function consumeNativePendingEmergencyAlert(): Promise<unknown> {
  if (!isNativeApp()) return null;
  const { PendingItems } = await loadShellPlugins();
  return (await PendingItems.takeEmergencyAlert()).alert ?? null;
}
