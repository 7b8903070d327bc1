import type { PluginListenerHandle } from '@capacitor/core';

/** The shell's own plugins. Load them only inside the shell: they include the bridge, which browsers do not need. */
export const loadShellPlugins = () => import('./shell-plugins');

/**
 * Plugins start and end a subscription asynchronously. This returns a plain function that ends it, even while the
 * plugin is still loading. A shell without the plugin sends no events.
 */
export function listenToShell(subscribe: () => Promise<PluginListenerHandle>): () => void {
  const subscription = subscribe().catch(() => null);
  return () => void subscription.then((handle) => handle?.remove());
}
