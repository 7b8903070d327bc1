/** The background service of the phone shell. It lets pushes arrive while the app is closed. */

import { emitAppEvent } from '../../core/events';
import {
  getNativePushKeepAliveState,
  startNativePushKeepAlive,
  stopNativePushKeepAlive,
} from '../../platform/phone/push';
import { isAndroidApp } from '../../platform/app-kind';

let wishes = 0;
/** Starting and stopping take time, so they run one after the other. Only the user's last choice is carried out. */
let lastWork: Promise<void> = Promise.resolve();

/** Starts or stops the background service. `undefined` changes nothing. */
export function prepareNativePushRuntime({ backgroundService }: { backgroundService?: boolean }): Promise<void> {
  if (!isAndroidApp() || backgroundService === undefined) return Promise.resolve();
  wishes += 1;
  const wish = wishes;
  return enqueue(async () => {
    if (wish !== wishes) return;
    try {
      await (backgroundService ? startNativePushKeepAlive() : stopNativePushKeepAlive());
    } finally {
      emitAppEvent('chat-background-mode-change');
    }
  });
}

/** Starts the background service if the settings ask for it and this phone has no choice of its own yet. */
export function restoreNativePushRuntime(backgroundService: boolean): Promise<void> {
  if (!isAndroidApp()) return Promise.resolve();
  const wish = wishes;
  return enqueue(async () => {
    const { configured } = await getNativePushKeepAliveState();
    if (wish === wishes && !configured && backgroundService) await startNativePushKeepAlive();
  });
}

function enqueue(work: () => Promise<void>): Promise<void> {
  lastWork = lastWork.then(work).catch((error: unknown) => {
    console.warn('[push] the background service did not follow', error);
  });
  return lastWork;
}
