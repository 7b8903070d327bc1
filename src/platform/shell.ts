import type { PluginListenerHandle } from '@capacitor/core';

/** The shell's own plugins. Ask only inside the shell: they bring the bridge along, which no browser needs. */
export const loadShellPlugins = () => import('./shell-plugins');

/**
 * Turns a plugin's subscription, which starts and ends asynchronously, into a plain function that ends it,
 * also when the plugin is still being loaded. A shell without that plugin sends no events.
 */
export function listenToShell(subscribe: () => Promise<PluginListenerHandle>): () => void {
  const subscription = subscribe().catch(() => null);
  return () => void subscription.then((handle) => handle?.remove());
}
