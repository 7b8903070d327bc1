/** Items that reached the app before the page was ready. Each item is returned once; null means that there is none. */

import { isNativeApp } from '../app-kind';
import { loadShellPlugins } from './shell';

/** The link that started or resumed the app. */
export async function consumeNativePendingDeepLink(): Promise<{ url: string } | null> {
  if (!isNativeApp()) return null;
  const { PendingItems } = await loadShellPlugins();
  const { url } = await PendingItems.takeLink();
  return url ? { url } : null;
}

/** Content shared from another app: an object with text and files, or one of them as text. */
export async function consumeNativePendingShare(): Promise<unknown> {
  if (!isNativeApp()) return null;
  const { PendingItems } = await loadShellPlugins();
  return (await PendingItems.takeShare()).share ?? null;
}

/** The data of an emergency alert that came as a push. */
export async function consumeNativePendingEmergencyAlert(): Promise<unknown> {
  if (!isNativeApp()) return null;
  const { PendingItems } = await loadShellPlugins();
  return (await PendingItems.takeEmergencyAlert()).alert ?? null;
}
