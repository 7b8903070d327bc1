import { onBackgroundSync } from '../core/realtime/background-sync';
import { runWhenIdle } from '../platform/browser/idle';

const IDLE_LIMIT_MS = 1800;

/** Updates the stickers of this device after the app has synchronised everything else. */
export function registerStickers(): void {
  onBackgroundSync(() => runWhenIdle(() => void preload(), IDLE_LIMIT_MS));
}

async function preload(): Promise<void> {
  try {
    const { preloadStartupAssets } = await import('./preload-assets');
    preloadStartupAssets();
  } catch {
    // The next synchronisation tries again.
  }
}
