import { useEffect, useRef, useState } from 'react';

const SHOWN_MS = 900;
const MOVES_EVERY_MS = 100;

/**
 * Whether the controls of a film are on screen: while it stands still, and for a moment after the user has done
 * something. Who has just gone to the full screen wants to see the film alone.
 */
export function useVideoControls(isPlaying: boolean, isFullScreen: boolean) {
  /** Changes with everything that keeps the controls on screen longer. */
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
    /** The film has stopped by itself. */
    show,
    /** The user has done something. */
    wake,
    wakeByMove: ({ timeStamp }: { timeStamp: number }) => {
      if (timeStamp - lastMove.current < MOVES_EVERY_MS) return;
      lastMove.current = timeStamp;
      wake();
    },
  };
}
