import { onAppEvent } from '../core/events';
import { keepTrying } from '../core/on-return';
import { onSessionStart, onSignOut } from '../core/session';
import { isNativeApp } from '../platform/app-kind';
import { runWhenIdle } from '../platform/idle';
import { onPermissionGranted } from '../platform/permissions';

const loadWorkerEvents = () => keepTrying(() => import('./worker-events'));

/** Follows what the push worker tells this page, from its first moment on, and takes the worker from whoever leaves. */
export function registerNotifications(): void {
  onAppEvent('chat-account-switched', () => void renewPushes());
  onPermissionGranted((permission) => (permission === 'notifications' ? renewPushes() : undefined));
  onSessionStart(duringSession(async () => (await import('./push-upkeep')).startPushUpkeep));
  onSessionStart(duringSession(async () => (await import('./message-notices')).watchMessageNotices));
  if (isNativeApp() || !('serviceWorker' in navigator)) return;
  navigator.serviceWorker.addEventListener('message', ({ data }) => {
    void loadWorkerEvents().then(({ handleWorkerMessage }) => handleWorkerMessage(data));
  });
  onSessionStart(() => void loadWorkerEvents().then(({ runPressedAction }) => runPressedAction()));
  onSignOut(async () => (await import('./web-push')).endWebPush());
}

/** Pushes follow the user: to another account, and from the moment on at which they are allowed. */
async function renewPushes(): Promise<void> {
  if (isNativeApp()) await (await keepTrying(() => import('./native-push'))).forceReregisterNativePushToken();
  else await (await keepTrying(() => import('./web-push'))).registerWebPush();
}

/** Loads something that works for as long as the session lasts, once the page has time for it. */
function duringSession(load: () => Promise<() => () => void>): () => () => void {
  return () => {
    let stop: (() => void) | undefined;
    let isOver = false;
    runWhenIdle(async () => {
      const start = await keepTrying(load);
      if (!isOver) stop = start();
    });
    return () => {
      isOver = true;
      stop?.();
    };
  };
}
