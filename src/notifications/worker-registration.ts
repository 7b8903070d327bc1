import { isIosDevice, isNativeApp } from '../platform/app-kind';
import { WORKER_URL } from './worker-protocol';

/** Every page and every kind of push shares the one worker. */
export const registerPushWorker = (): Promise<ServiceWorkerRegistration> =>
  navigator.serviceWorker.register(WORKER_URL);

/** Installs the worker with the first visit, once the page has what it needs. On iPhones it waits for an own wish. */
export function registerWorkerAfterLoad(): () => void {
  if (isNativeApp() || !('serviceWorker' in navigator) || isIosDevice()) return () => {};
  const register = () => {
    registerPushWorker().catch(() => {
      // Private windows have no workers; all but pushes works without.
    });
  };
  if (document.readyState === 'complete') register();
  else window.addEventListener('load', register, { once: true });
  return () => window.removeEventListener('load', register);
}
