import { isIosDevice, isNativeApp } from '../../platform/app-kind';
import { WORKER_URL } from '../push-content/worker-protocol';

/** Every page and every kind of push uses the same worker. */
export const registerPushWorker = (): Promise<ServiceWorkerRegistration> =>
  navigator.serviceWorker.register(WORKER_URL);

/**
 * Installs the worker after the first page has loaded. On iPhones the worker waits until the user turns notifications
 * on.
 */
export function registerWorkerAfterLoad(): () => void {
  if (isNativeApp() || !('serviceWorker' in navigator) || isIosDevice()) return () => {};
  const register = () => {
    registerPushWorker().catch(() => {
      // Private windows allow no workers. Without one, everything but pushes works.
    });
  };
  if (document.readyState === 'complete') register();
  else window.addEventListener('load', register, { once: true });
  return () => window.removeEventListener('load', register);
}
