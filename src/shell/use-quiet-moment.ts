import { useEffect, useState } from 'react';

const TEXT_FIELDS = 'input, textarea, [contenteditable]';

/** Delays a question while the user is typing or busy. Once the question is shown, it stays. */
export function useQuietMoment(isWanted: boolean, isBusy = false): boolean {
  const [isQuiet, setQuiet] = useState(false);

  useEffect(() => {
    if (!isWanted || isBusy || isQuiet) return;
    const lookAt = (focused: EventTarget | null) => {
      if (!(focused instanceof Element && focused.matches(TEXT_FIELDS))) setQuiet(true);
    };
    const handleFocusOut = ({ relatedTarget }: FocusEvent) => lookAt(relatedTarget);
    lookAt(document.activeElement);
    document.addEventListener('focusout', handleFocusOut);
    return () => document.removeEventListener('focusout', handleFocusOut);
  }, [isWanted, isBusy, isQuiet]);

  return isWanted && isQuiet;
}
