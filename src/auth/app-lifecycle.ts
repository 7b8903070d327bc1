import { onAppStateChange } from '../platform/browser/app-state';
import { onNetworkChange } from '../platform/browser/network';

interface LifecycleCallbacks {
  onResume?: () => void;
  onPause?: () => void;
  onOnline?: () => void;
}

/** Calls back when the app comes to the front or leaves it, and when the network comes back. */
export function setupAppLifecycle({ onResume, onPause, onOnline }: LifecycleCallbacks): () => void {
  const stops = [
    onAppStateChange((isActive) => (isActive ? onResume?.() : onPause?.())),
    onNetworkChange((isConnected) => isConnected && onOnline?.()),
  ];
  return () => {
    for (const stop of stops) stop();
  };
}
