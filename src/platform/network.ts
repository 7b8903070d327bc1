import { isNativeApp } from './app-kind';
import { listenToShell } from './shell';

interface NetworkInformation {
  effectiveType?: string;
  saveData?: boolean;
}

/** Whether the device has a network; says nothing about the service behind it. */
export async function isNetworkConnected(): Promise<boolean> {
  if (typeof navigator === 'undefined' || navigator.onLine === false) return false;
  if (!isNativeApp()) return true;
  try {
    const { Network } = await import('@capacitor/network');
    return (await Network.getStatus()).connected;
  } catch {
    return true; // An unreadable status must not keep the app from trying.
  }
}

/** Tells of every gain and loss of the network; returns the function that stops it. */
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

/** Whether the user asked the browser to spare data. */
export function isDataSaverOn(): boolean {
  return networkInformation()?.saveData === true;
}

/** How fast the network is, in the browser's words ("slow-2g", "2g", "3g", "4g"); empty where it does not tell. */
export function getEffectiveConnectionType(): string {
  return networkInformation()?.effectiveType ?? '';
}

const networkInformation = () =>
  typeof navigator === 'undefined' ? undefined : (navigator as { connection?: NetworkInformation }).connection;
