import { type RefObject, useEffect, useLayoutEffect, useState } from 'react';

const FOCUSABLE =
  'a[href], button, input, select, textarea, [tabindex], [contenteditable=""], [contenteditable="true"], audio[controls], video[controls]';

/** Keeps the keyboard inside an open element, and gives the focus back to where it was before. */
export function useFocusInside(element: RefObject<HTMLElement | null>): void {
  useReturningFocus(element);
  useLayoutEffect(() => {
    const container = element.current;
    if (!container) return;
    if (!container.contains(document.activeElement)) container.focus({ preventScroll: true });
    return catchLostFocus(container);
  }, [element]);
  useTabLoop(element);
}

/** From where each element that gives the focus back was opened. */
const openers = new WeakMap<Element, Element | null>();

/** A dialog may take the place of the one that opened it: then what had opened that one gets the focus back. */
function lastingOpener(opener: Element | null): Element | null {
  let lasting = opener;
  while (lasting && !lasting.isConnected) {
    lasting = openers.has(lasting) ? (openers.get(lasting) ?? null) : lasting.parentElement;
  }
  return lasting;
}

/** The elements that keep the keyboard, the topmost last. */
const keepers: HTMLElement[] = [];

/** A button that its own press switches off loses the focus, from where Tab would lead to the page below. */
function catchLostFocus(container: HTMLElement): () => void {
  const handleKeyDown = (event: KeyboardEvent) => {
    const isLost = document.activeElement === document.body;
    if (event.key !== 'Tab' || !isLost || keepers.at(-1) !== container) return;
    container.focus({ preventScroll: true });
    keepTabInside(event, container);
  };
  keepers.push(container);
  document.addEventListener('keydown', handleKeyDown, true);
  return () => {
    keepers.splice(keepers.indexOf(container), 1);
    document.removeEventListener('keydown', handleKeyDown, true);
  };
}

/** Leads Tab from the last control of an element to its first one, and Shift+Tab back. */
export function useTabLoop(element: RefObject<HTMLElement | null>): void {
  useEffect(() => {
    const container = element.current;
    const handleKeyDown = (event: KeyboardEvent) => container && keepTabInside(event, container);
    container?.addEventListener('keydown', handleKeyDown);
    return () => container?.removeEventListener('keydown', handleKeyDown);
  }, [element]);
}

/** For what opens within a page: gives the focus back to where it was before. */
export function useReturningFocus(element: RefObject<HTMLElement | null>): void {
  // Asked for while rendering, since a field inside may take the focus as soon as it is drawn.
  const [opener] = useState(() => document.activeElement);
  useLayoutEffect(() => {
    const closing = element.current;
    if (closing) openers.set(closing, opener);
    return () => returnFocus(opener, closing);
  }, [element, opener]);
}

/** Puts the focus back when it is still inside what closes, or nowhere; somebody else may have taken it on purpose. */
export function returnFocus(opener: Element | null, closing: Element | null): void {
  const focused = document.activeElement;
  const isFree = !focused || focused === document.body || closing?.contains(focused) === true;
  const target = isFree && lastingOpener(opener);
  if (target instanceof HTMLElement) target.focus({ preventScroll: true });
}

function keepTabInside(event: KeyboardEvent, container: HTMLElement): void {
  if (event.key !== 'Tab' || event.defaultPrevented) return;
  const stops = [...container.querySelectorAll<HTMLElement>(FOCUSABLE)].filter(
    (stop) => stop.tabIndex >= 0 && !stop.matches(':disabled') && stop.getClientRects().length > 0,
  );
  const first = stops[0];
  const last = stops.at(-1);
  const isLeaving = event.shiftKey
    ? document.activeElement === first || document.activeElement === container
    : document.activeElement === last;
  if (first && last && !isLeaving) return;
  event.preventDefault();
  (event.shiftKey ? last : first)?.focus();
}
