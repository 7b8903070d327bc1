import { useEffect, useRef, useState } from 'react';

const SHOWN_MS = 900;
const MOVES_EVERY_MS = 100;

/**
 * Whether the controls of a video are visible: while it is paused, and for a moment after each action of the user.
 * After the change to full screen they stay hidden until the next action.
 */
export function useVideoControls(isPlaying: boolean, isFullScreen: boolean) {
  /** Changes with every event that shows the controls again. */
  const [shownSince, setShownSince] = useState(0);
  const [hiddenSince, setHiddenSince] = useState(-1);
  const [usedInFullScreen, setUsedInFullScreen] = useState(isFullScreen);
  const lastMove = useRef(0);

  useEffect(() => {
    if (!isPlaying) return;
    const timer = setTimeout(() => setHiddenSince(shownSince), SHOWN_MS);
    return () => clearTimeout(timer);
  }, [isPlaying, shownSince]);

  const show = () => setShownSince((count) => count + 1);
  const wake = () => {
    setUsedInFullScreen(isFullScreen);
    show();
  };
  return {
    areHidden: (isPlaying && hiddenSince === shownSince) || (isFullScreen && !usedInFullScreen),
    /** Called when the video has stopped by itself. */
    show,
    /** Called when the user has done something. */
    wake,
    wakeByMove: ({ timeStamp }: { timeStamp: number }) => {
      if (timeStamp - lastMove.current < MOVES_EVERY_MS) return;
      lastMove.current = timeStamp;
      wake();
    },
  };
}
