import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { mediaRecoveryCandidates } from '../../core/cache/media-addresses';
import { getCachedMediaUrl, invalidateCachedMediaUrl } from '../../core/cache/media-cache';
import { onAppEvent } from '../../core/events';

/** Pauses before the tries that nobody asks for. */
const RETRY_DELAYS_MS = [1000, 3000];

/** Makes the address of every retry a new one, so that no failure is taken from a cache. */
let retryCount = 0;

/**
 * Finds other ways to a file that could not be loaded. `recover` answers whether there is one more; it then stands in
 * `recoveryUrl`. A file that `failed` is tried again by itself for a while, and whenever the connection returns.
 */
export function useMediaRecovery(address = '') {
  const [state, setState] = useState({ address, recoveryUrl: '', failed: false });
  const attempts = useRef({ address, tried: new Set<string>(), automatic: 0 });
  const { recoveryUrl, failed } = state.address === address ? state : { recoveryUrl: '', failed: false };

  const attemptsHere = () => {
    if (attempts.current.address !== address) attempts.current = { address, tried: new Set(), automatic: 0 };
    return attempts.current;
  };
  const tryAddress = (url: string) => {
    attemptsHere().tried.add(url);
    setState({ address, recoveryUrl: url, failed: false });
  };

  const recover = (failedUrl: string): boolean => {
    const { tried } = attemptsHere();
    tried.add(failedUrl.replace(/#t=.*$/, ''));
    // A copy that cannot be shown is of no use. One that was not asked for may be all there is without a network.
    if (failedUrl.startsWith('blob:')) void invalidateCachedMediaUrl(address);
    const next = mediaRecoveryCandidates(address, 'recovery').find((url) => !tried.has(url));
    if (next) tryAddress(next);
    else {
      setState({ address, recoveryUrl, failed: true });
      void showCopy();
    }
    return next !== undefined;
  };

  /** Without a network, what this device keeps of the file is better than nothing. */
  const showCopy = async () => {
    const copy = await getCachedMediaUrl(address);
    const { address: current, tried } = attempts.current;
    if (copy !== address && current === address && !tried.has(copy)) tryAddress(copy);
  };

  const retry = (resetAttempts = true) => {
    if (resetAttempts) attemptsHere().automatic = 0;
    attemptsHere().tried.clear();
    retryCount += 1;
    const stamp = `${Date.now()}-${retryCount}`;
    tryAddress(mediaRecoveryCandidates(address, stamp).at(-1) ?? address);
  };

  const handleReturn = useEffectEvent(() => {
    if (document.visibilityState === 'visible') retry();
  });
  const scheduleRetry = useEffectEvent(() => {
    const delay = RETRY_DELAYS_MS[attemptsHere().automatic];
    if (delay === undefined || !navigator.onLine) return undefined;
    attemptsHere().automatic += 1;
    return setTimeout(() => retry(false), delay);
  });

  useEffect(() => {
    if (!failed || !address) return;
    const timer = scheduleRetry();
    const handleEvent = () => handleReturn();
    const stops = [onAppEvent('chat-app-online', handleEvent), onAppEvent('chat-app-resume', handleEvent)];
    window.addEventListener('online', handleEvent);
    document.addEventListener('visibilitychange', handleEvent);
    return () => {
      clearTimeout(timer);
      for (const stop of stops) stop();
      window.removeEventListener('online', handleEvent);
      document.removeEventListener('visibilitychange', handleEvent);
    };
  }, [failed, address]);

  return { recoveryUrl, failed, recover, retry };
}
