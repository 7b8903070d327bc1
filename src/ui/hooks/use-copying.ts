import { copyTextToClipboard } from '../../platform/browser/clipboard';
import { useDoneMark } from './use-done-mark';

/** Copies texts. `hasCopied` is true for a while afterwards, so that a button can show the success. */
export function useCopying(shownMs: number): [hasCopied: boolean, copy: (text: string) => void] {
  const [done, setDone] = useDoneMark<'copied'>(shownMs);
  const copy = (text: string) => {
    void copyTextToClipboard(text).then((hasCopied) => hasCopied && setDone('copied'));
  };
  return [done !== null, copy];
}
