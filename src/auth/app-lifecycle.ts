import { onAppStateChange } from '../platform/app-state';
import { onNetworkChange } from '../platform/network';

export interface LifecycleCallbacks {
  onResume?: () => void;
  onPause?: () => void;
  onOnline?: () => void;
  onOffline?: () => void;
}

/** Tells when the app comes to the front or leaves it, and when the network comes or goes. */
export function setupAppLifecycle({ onResume, onPause, onOnline, onOffline }: LifecycleCallbacks): () => void {
  const stops = [
    onAppStateChange((isActive) => (isActive ? onResume?.() : onPause?.())),
    onNetworkChange((isConnected) => (isConnected ? onOnline?.() : onOffline?.())),
  ];
  return () => {
    for (const stop of stops) stop();
  };
}
