import { keepTrying } from '../core/on-return';
import { onAccountReset, onSessionStart, onSignOut } from '../core/session';
import { duringSession } from '../core/session-work';
import { isNativeApp } from '../platform/app-kind';
import { setAppBadge } from '../platform/browser/badge';
import { runWhenIdle } from '../platform/browser/idle';
import { postCurrentUserToWorker } from './worker-messages';

const loadWorkerEvents = () => keepTrying(() => import('./received/worker-events'));
const loadUpkeep = () => import('./delivery/push-upkeep');

/** Listens to the push worker from the start of the page, and ends the pushes when the user signs out. */
export function registerNotifications(): void {
  duringSession(async () => (await loadUpkeep()).startPushUpkeep);
  duringSession(async () => (await import('./messages/message-notices')).watchMessageNotices);
  duringSession(async () => (await import('./messages/missed-rings')).watchMissedRings);
  onAccountReset(() => setAppBadge(0));
  if (isNativeApp()) {
    duringSession(async () => (await import('./received/phone-notifications')).watchPhoneNotifications);
    return;
  }
  if (!('serviceWorker' in navigator)) return;
  navigator.serviceWorker.addEventListener('message', ({ data }) => {
    void loadWorkerEvents().then(({ handleWorkerMessage }) => handleWorkerMessage(data));
  });
  onSessionStart(() => postCurrentUserToWorker());
  onSessionStart(() => runWhenIdle(() => void loadWorkerEvents().then(({ runPressedAction }) => runPressedAction())));
  onSignOut(async () => (await import('./delivery/web-push')).endWebPush());
  // A session can also end while no page is open, and then nobody has signed out.
  onAccountReset(async (leftUserId) => {
    if (leftUserId) await (await import('./worker-notifications')).closeNotificationsOf(leftUserId);
  });
}
