import { useEffect, useEffectEvent, useRef } from 'react';

const STORY_MS = 6500;
/** Limits one step of the clock, so that a story continues where it stopped when the page was hidden. */
const MAX_STEP_MS = 250;

interface StoryClock {
  storyId: string;
  isRunning: boolean;
  onProgress: (share: number) => void;
  onEnd: () => void;
}

/** Counts the time of a story. The clock stops while the story is paused. */
export function useStoryClock({ storyId, isRunning, onProgress, onEnd }: StoryClock): void {
  const passed = useRef({ storyId, ms: 0 });
  const step = useEffectEvent((ms: number): boolean => {
    if (passed.current.storyId !== storyId) passed.current = { storyId, ms: 0 };
    passed.current.ms += Math.min(ms, MAX_STEP_MS);
    const share = Math.min(1, passed.current.ms / STORY_MS);
    onProgress(share);
    if (share === 1) onEnd();
    return share < 1;
  });

  useEffect(() => {
    if (!isRunning) return;
    let last = performance.now();
    const tick = (now: number) => {
      const goesOn = step(Math.max(0, now - last));
      last = now;
      if (goesOn) frame = requestAnimationFrame(tick);
    };
    let frame = requestAnimationFrame(tick);
    return () => cancelAnimationFrame(frame);
  }, [storyId, isRunning]);
}
