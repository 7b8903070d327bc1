/** The shell's own service, which lets pushes arrive while the app is closed. */

import { emitAppEvent } from '../core/events';
import { getNativePushKeepAliveState, startNativePushKeepAlive, stopNativePushKeepAlive } from '../platform/push';
import { isAndroidApp } from '../platform/app-kind';

let wishes = 0;
/** Starting and stopping take their time: one after the other, and only the last wish counts. */
let lastWork: Promise<void> = Promise.resolve();

/** Starts or stops the service as the user wishes; without a wish nothing changes. */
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

/** Starts the service on a phone where nobody has chosen yet, if the user's settings want it. */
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
