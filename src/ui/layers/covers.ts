/** Dialogs, menus and viewers above the panes. They must not hide what a notification or a link from outside opens. */

import { type RefObject, useContext, useEffect, useEffectEvent } from 'react';
import { create } from 'zustand';
import { LayerContext } from '../hooks/layer-context';

interface Cover {
  close: () => void;
  /** Whether nothing of the open chat can be seen. */
  isWhole: boolean;
  /** Whether the user has written something in it. */
  isWritten: boolean;
}

/** From the lowest to the highest. */
const useCovers = create<{ covers: readonly Cover[] }>()(() => ({ covers: [] }));

const addCover = (cover: Cover) => {
  useCovers.setState(({ covers }) => ({ covers: [...covers, cover] }));
  return () => useCovers.setState(({ covers }) => ({ covers: covers.filter((other) => other !== cover) }));
};

const isHidden = ({ covers }: { covers: readonly Cover[] }): boolean => covers.some(({ isWhole }) => isWhole);

const hasCovers = ({ covers }: { covers: readonly Cover[] }): boolean => covers.length > 0;

/** Whether anything lies above the panes, or goes on there that would be lost. */
export const isCovered = (): boolean => hasCovers(useCovers.getState());

/** The same for components. The component updates with that. */
export const useIsCovered = (): boolean => useCovers(hasCovers);

export const isPageHidden = (): boolean => isHidden(useCovers.getState());

/** Calls the listener when the panes disappear below something or come back. Returns a function that stops it. */
export const onPageHidden = (listener: () => void): (() => void) =>
  useCovers.subscribe((now, before) => {
    if (isHidden(now) !== isHidden(before)) listener();
  });

/**
 * Makes a dialog, menu or viewer close when something from outside the app opens below it. What the user has written in
 * `form` would be lost then.
 */
export function useCover(
  form: RefObject<HTMLElement | null> | null,
  onClose: () => void,
  { isWhole = false, enabled = true } = {},
): void {
  const layer = useContext(LayerContext);
  // The lock and alerts stay.
  const isOfApp = layer === undefined || layer === 'call';
  const close = useEffectEvent(onClose);
  useEffect(() => {
    if (!isOfApp || !enabled) return;
    const element = form?.current;
    const cover: Cover = { close: () => close(), isWhole, isWritten: false };
    const noteText = ({ target }: Event) => {
      cover.isWritten ||= !(target instanceof HTMLInputElement && target.inputMode === 'search');
    };
    element?.addEventListener('input', noteText);
    const removeCover = addCover(cover);
    return () => {
      element?.removeEventListener('input', noteText);
      removeCover();
    };
  }, [form, isOfApp, isWhole, enabled]);
}

/** Whether something was written that would be lost with its page or dialog. */
export const hasUnsavedWords = (): boolean => useCovers.getState().covers.some(({ isWritten }) => isWritten);

/**
 * Makes the app ask before a page with an unsaved form closes, or something from outside takes its place. Only the form
 * itself knows what is saved. What is being saved needs no question: if that fails, the user is told anywhere.
 */
export function useUnsavedForm(isUnsaved: boolean): void {
  useEffect(() => {
    if (!isUnsaved) return;
    return addCover({ close: () => {}, isWhole: false, isWritten: true });
  }, [isUnsaved]);
}

/** Closes them from above, down to one with a text that would be lost. Returns whether none is left. */
export function closeCovers({ withTexts = false } = {}): boolean {
  const { covers } = useCovers.getState();
  const written = withTexts ? -1 : covers.findLastIndex(({ isWritten }) => isWritten);
  for (const { close } of covers.slice(written + 1).toReversed()) close();
  return written === -1;
}
