import { isNativeApp } from '../platform/app-kind';
import { onAppStateChange } from '../platform/app-state';
import { isNetworkConnected, onNetworkChange } from '../platform/network';

export interface LifecycleCallbacks {
  onResume?: () => void;
  onPause?: () => void;
  onOnline?: () => void;
  onOffline?: () => void;
}

/** Tells when the app comes to the front or leaves it, and when the network comes or goes. */
export function setupAppLifecycle(callbacks: LifecycleCallbacks): () => void {
  return isNativeApp() ? attachNativeLifecycle(callbacks) : listen(callbacks);
}

/** A phone tells only of changes, so the app asks once whether it has started without a network. */
function attachNativeLifecycle(callbacks: LifecycleCallbacks): () => void {
  let isAttached = true;
  const stop = listen(callbacks);
  void isNetworkConnected().then((isConnected) => {
    if (isAttached && !isConnected) callbacks.onOffline?.();
  });
  return () => {
    isAttached = false;
    stop();
  };
}

function listen({ onResume, onPause, onOnline, onOffline }: LifecycleCallbacks): () => void {
  const stops = [
    onAppStateChange((isActive) => (isActive ? onResume?.() : onPause?.())),
    onNetworkChange((isConnected) => (isConnected ? onOnline?.() : onOffline?.())),
  ];
  return () => {
    for (const stop of stops) stop();
  };
}
