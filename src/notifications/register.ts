import { keepTrying } from '../core/on-return';
import { onSessionStart, onSignOut } from '../core/session';
import { isNativeApp } from '../platform/app-kind';

const loadWorkerEvents = () => keepTrying(() => import('./worker-events'));

/** Follows what the push worker tells this page, from its first moment on, and takes the worker from whoever leaves. */
export function registerNotifications(): void {
  if (isNativeApp() || !('serviceWorker' in navigator)) return;
  navigator.serviceWorker.addEventListener('message', ({ data }) => {
    void loadWorkerEvents().then(({ handleWorkerMessage }) => handleWorkerMessage(data));
  });
  onSessionStart(() => void loadWorkerEvents().then(({ runPressedAction }) => runPressedAction()));
  onSignOut(async () => (await import('./web-push')).endWebPush());
}
