import { useEffect, useState } from 'react';
import { hasBackHandler } from '../platform/browser/back-handlers';

const TEXT_FIELDS = 'input, textarea, [contenteditable]';
const LOOK_AGAIN_MS = 1000;

/** Delays a question while the user is typing, has a dialog or menu open, or is busy. Once it is shown, it stays. */
export function useQuietMoment(isWanted: boolean, isBusy = false): boolean {
  const [isQuiet, setQuiet] = useState(false);

  useEffect(() => {
    if (!isWanted || isBusy || isQuiet) return;
    const look = () => {
      if (!document.activeElement?.matches(TEXT_FIELDS) && !hasBackHandler()) setQuiet(true);
    };
    look();
    const timer = setInterval(look, LOOK_AGAIN_MS);
    return () => clearInterval(timer);
  }, [isWanted, isBusy, isQuiet]);

  return isWanted && isQuiet;
}
