import { onAppEvent } from './events';

/**
 * Tells when the user may have come back to the page, or the network to the device; returns the function that stops
 * it. Several of these events can come together.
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
 * For what loads without anybody asking for it: a failure is met by trying again whenever the user or the network may
 * be back, until it succeeds.
 */
export async function keepTrying<T>(load: () => Promise<T>): Promise<T> {
  for (;;) {
    try {
      return await load();
    } catch {
      await nextReturn();
    }
  }
}

export const nextReturn = (): Promise<void> =>
  new Promise((resolve) => {
    const stop = onReturn(() => {
      stop();
      resolve();
    });
  });
