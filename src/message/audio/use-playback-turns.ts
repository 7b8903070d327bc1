import { type RefObject, useEffect, useId } from 'react';
import { claimPlayback, registerPauser, unregisterPauser } from './playback-registry';

/** Lets a film or sound pause all others when it starts, and be paused by those that start later. */
export function usePlaybackTurns(media: RefObject<HTMLMediaElement | null>): void {
  const key = useId();
  useEffect(() => {
    const element = media.current;
    if (!element) return;
    const handlePlay = () => {
      if (!element.muted) claimPlayback(key);
    };
    registerPauser(key, () => element.pause());
    element.addEventListener('play', handlePlay);
    return () => {
      unregisterPauser(key);
      element.removeEventListener('play', handlePlay);
    };
  }, [media, key]);
}
