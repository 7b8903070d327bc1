import { onAppEvent } from './events';
import { hearWithin } from './hear-within';

/**
 * Calls the listener when the user may have returned to the page, or the network to the device. Several calls may come
 * together. Returns a function that stops it.
 */
export function onReturn(listener: () => void): () => void {
  const stops = [onAppEvent('chat-app-resume', listener), onAppEvent('chat-app-online', listener)];
  window.addEventListener('focus', listener);
  window.addEventListener('online', listener);
  document.addEventListener('visibilitychange', listener);
  return () => {
    for (const stop of stops) stop();
    window.removeEventListener('focus', listener);
    window.removeEventListener('online', listener);
    document.removeEventListener('visibilitychange', listener);
  };
}

/**
 * For loads that the user has not asked for. After a failure, tries again whenever the user or the network may be back.
 */
export async function keepTrying<T>(load: () => Promise<T>): Promise<T> {
  for (;;) {
    const isBack = nextReturn();
    try {
      return await load();
    } catch {
      await isBack;
    }
  }
}

const RETRY_MS = 5000;

/**
 * For loads that the user waits for. A service that was in trouble gives no sign when it is back, so this also resolves
 * after some seconds.
 */
export const nextChance = (afterMs = RETRY_MS): Promise<boolean> => hearWithin(afterMs, onReturn);

/** The pause after so many failures in a row. A service in trouble is asked less and less. */
export const retryDelay = (failures: number, firstMs = 2000, longestMs = 30_000): number =>
  Math.min(firstMs * 2 ** (failures - 1), longestMs);

/**
 * Resolves when the user or the network may be back. Whoever would then try again must ask before the first attempt,
 * because what was sent without a network may fail only when the network is back. All share one listener.
 */
export const nextReturn = createNext(onReturn);

/** Resolves when the service answers again. For what may not exist: it is not worth an attempt at each return of the user. */
export const nextConnection = createNext((listener) => onAppEvent('chat-app-online', listener));

function createNext(listen: (listener: () => void) => () => void): () => Promise<void> {
  let next: Promise<void> | undefined;
  return () => {
    next ??= new Promise((resolve) => {
      const stop = listen(() => {
        stop();
        next = undefined;
        resolve();
      });
    });
    return next;
  };
}
