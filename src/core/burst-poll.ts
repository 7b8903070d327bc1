import { onAppStateChange } from '../platform/browser/app-state';
import { onAppEvent } from './events';

const BURST_MS = [0, 250, 900, 1800];

/**
 * Polls several times in a row, now and whenever the app returns to the front. The phone may hand over shared content
 * or an emergency alert shortly after the page is shown. Only one poll runs at a time.
 */
export function startBurstPoll(poll: () => Promise<void>): () => void {
  const timers = new Set<ReturnType<typeof setTimeout>>();
  let isAsking = false;

  const ask = async () => {
    if (isAsking) return;
    isAsking = true;
    try {
      await poll();
    } catch {
      // The next poll tries again.
    } finally {
      isAsking = false;
    }
  };
  const startBurst = () => {
    for (const delayMs of BURST_MS) {
      const timer = setTimeout(() => {
        timers.delete(timer);
        void ask();
      }, delayMs);
      timers.add(timer);
    }
  };

  const stopListening = [
    onAppEvent('chat-app-resume', startBurst),
    onAppStateChange((isActive) => isActive && startBurst()),
  ];
  window.addEventListener('focus', startBurst);
  startBurst();
  return () => {
    for (const stop of stopListening) stop();
    window.removeEventListener('focus', startBurst);
    for (const timer of timers) clearTimeout(timer);
  };
}
