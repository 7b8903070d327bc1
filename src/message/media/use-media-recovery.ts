import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { isBrowserOnline } from '../../core/api/online';
import { mediaRecoveryCandidates } from '../../core/cache/media-addresses';
import { getCachedMediaUrl, invalidateCachedMediaUrl } from '../../core/cache/media-cache';
import { onAppEvent } from '../../core/events';

/** The pauses before the automatic retries. */
const RETRY_DELAYS_MS = [1000, 3000];

/** Gives every retry a new address, so that a cached failure is not used again. */
let retryCount = 0;

/**
 * Finds another address for a file that could not be loaded. `recover` returns whether there is one, and puts it into
 * `recoveryUrl`. When `failed` is true, the file is retried automatically: a few times after pauses, and whenever the
 * connection returns.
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
    // Removes a broken copy. Other copies stay, since without a network nothing else can be shown.
    if (failedUrl.startsWith('blob:')) void invalidateCachedMediaUrl(address);
    const next = mediaRecoveryCandidates(address, 'recovery').find((url) => !tried.has(url));
    if (next) tryAddress(next);
    else {
      setState({ address, recoveryUrl, failed: true });
      void showCopy();
    }
    return next !== undefined;
  };

  /** Shows this device's copy when every address has failed, for example without a network. */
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
    if (delay === undefined || !isBrowserOnline()) return undefined;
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
