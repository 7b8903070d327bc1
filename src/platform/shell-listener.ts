import type { PluginListenerHandle } from '@capacitor/core';

/**
 * Turns a plugin's subscription, which starts and ends asynchronously, into a plain function that ends it,
 * also when the plugin is still being loaded. A shell without that plugin sends no events.
 */
export function listenToShell(subscribe: () => Promise<PluginListenerHandle>): () => void {
  const subscription = subscribe().catch(() => null);
  return () => void subscription.then((handle) => handle?.remove());
}
