import { isNativeApp } from '../app-kind';
import { listenToShell } from '../phone/shell';

interface NetworkInformation {
  effectiveType?: string;
  saveData?: boolean;
}

/** Whether the phone has a network, according to its shell. Always true in a browser. */
export async function isNetworkConnected(): Promise<boolean> {
  if (!isNativeApp()) return true;
  try {
    const { Network } = await import('@capacitor/network');
    return (await Network.getStatus()).connected;
  } catch {
    return true; // If the status cannot be read, the app should still try.
  }
}

/** Calls the listener when the network is lost or comes back. Returns a function that stops it. */
export function onNetworkChange(listener: (connected: boolean) => void): () => void {
  if (isNativeApp()) {
    return listenToShell(async () => {
      const { Network } = await import('@capacitor/network');
      return Network.addListener('networkStatusChange', ({ connected }) => listener(connected));
    });
  }
  const handleOnline = () => listener(true);
  const handleOffline = () => listener(false);
  window.addEventListener('online', handleOnline);
  window.addEventListener('offline', handleOffline);
  return () => {
    window.removeEventListener('online', handleOnline);
    window.removeEventListener('offline', handleOffline);
  };
}

/** Whether the user has asked the browser to save data. */
export function isDataSaverOn(): boolean {
  return networkInformation()?.saveData === true;
}

/** The speed of the network: "slow-2g", "2g", "3g" or "4g". Empty if the browser does not report it. */
export function getEffectiveConnectionType(): string {
  return networkInformation()?.effectiveType ?? '';
}

const networkInformation = () => (navigator as { connection?: NetworkInformation }).connection;
