import { type RefObject, useEffect, useEffectEvent, useId } from 'react';
import { claimPlayback, registerPauser, unregisterPauser } from './playback-registry';

/** When this video or recording starts with sound, all others pause. It pauses when another one starts. */
export function usePlaybackTurns(
  media: RefObject<HTMLMediaElement | null>,
  pause = () => media.current?.pause(),
): void {
  const key = useId();
  const handleTurn = useEffectEvent(pause);
  useEffect(() => {
    const element = media.current;
    if (!element) return;
    const handleSound = () => {
      if (!element.paused && !element.muted) claimPlayback(key);
    };
    registerPauser(key, () => handleTurn());
    element.addEventListener('play', handleSound);
    element.addEventListener('volumechange', handleSound);
    return () => {
      unregisterPauser(key);
      element.removeEventListener('play', handleSound);
      element.removeEventListener('volumechange', handleSound);
    };
  }, [media, key]);
}
