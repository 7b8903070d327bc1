import { useEffect, useState } from 'react';
import { copyTextToClipboard } from '../../platform/browser/clipboard';

/** Copies texts. `hasCopied` is true for a while afterwards, so that a button can show the success. */
export function useCopying(shownMs: number): [hasCopied: boolean, copy: (text: string) => void] {
  const [copies, setCopies] = useState(0);

  useEffect(() => {
    if (copies === 0) return;
    const timer = setTimeout(() => setCopies(0), shownMs);
    return () => clearTimeout(timer);
  }, [copies, shownMs]);

  const copy = (text: string) => {
    void copyTextToClipboard(text).then((hasCopied) => hasCopied && setCopies((count) => count + 1));
  };
  return [copies > 0, copy];
}
