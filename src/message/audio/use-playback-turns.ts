import { type RefObject, useEffect, useId } from 'react';
import { claimPlayback, registerPauser, unregisterPauser } from './playback-registry';

/** When this video or recording starts with sound, all others pause. It pauses when another one starts. */
export function usePlaybackTurns(media: RefObject<HTMLMediaElement | null>): void {
  const key = useId();
  useEffect(() => {
    const element = media.current;
    if (!element) return;
    const handleSound = () => {
      if (!element.paused && !element.muted) claimPlayback(key);
    };
    registerPauser(key, () => element.pause());
    element.addEventListener('play', handleSound);
    element.addEventListener('volumechange', handleSound);
    return () => {
      unregisterPauser(key);
      element.removeEventListener('play', handleSound);
      element.removeEventListener('volumechange', handleSound);
    };
  }, [media, key]);
}
