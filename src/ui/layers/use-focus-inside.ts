import { type RefObject, useEffect, useLayoutEffect, useState } from 'react';
import { isFocusLost } from '../hooks/use-page-focus';

const FOCUSABLE =
  'a[href], button, input, select, textarea, [tabindex], [contenteditable=""], [contenteditable="true"], audio[controls], video[controls]';

/** Keeps the keyboard focus inside an open element, and returns the focus when the element closes. */
export function useFocusInside(element: RefObject<HTMLElement | null>): void {
  useReturningFocus(element);
  useKeptFocus(element);
}

/** Does not return the focus. For elements that keep it only at times. */
export function useKeptFocus(element: RefObject<HTMLElement | null>): void {
  useLayoutEffect(() => {
    const container = element.current;
    if (!container) return;
    if (!container.contains(document.activeElement)) container.focus({ preventScroll: true });
    return catchLostFocus(container);
  }, [element]);
  useTabLoop(element);
}

/** The element that was focused before each of these elements opened. */
const openers = new WeakMap<Element, Element | null>();

/** A dialog may have replaced the dialog that opened it. The focus then returns to the opener of the first dialog. */
function lastingOpener(opener: Element | null): Element | null {
  // Two elements that take each other for their opener would freeze the page.
  const seen = new Set<Element>();
  let lasting = opener;
  while (lasting && !lasting.isConnected && !seen.has(lasting)) {
    seen.add(lasting);
    lasting = openers.has(lasting) ? (openers.get(lasting) ?? null) : lasting.parentElement;
  }
  return lasting;
}

/** The elements that keep the focus inside, with the top one last. */
const keepers: HTMLElement[] = [];

/** A button that becomes disabled loses the focus. Without this handler, Tab would then move to the page below. */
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

/** Moves the focus from the last control to the first one with Tab, and back with Shift+Tab. */
export function useTabLoop(element: RefObject<HTMLElement | null>): void {
  useEffect(() => {
    const container = element.current;
    const handleKeyDown = (event: KeyboardEvent) => container && keepTabInside(event, container);
    container?.addEventListener('keydown', handleKeyDown);
    return () => container?.removeEventListener('keydown', handleKeyDown);
  }, [element]);
}

/** For elements that open within a page. Returns the focus when the element closes. */
export function useReturningFocus(element: RefObject<HTMLElement | null>): void {
  // Read during rendering, because a field inside may take the focus immediately afterwards.
  const [opener] = useState(() => document.activeElement);
  // Not a layout effect: React hears no focus events while it removes the element.
  useEffect(() => {
    const closing = element.current;
    if (closing) openers.set(closing, opener);
    return () => returnFocus(opener, closing);
  }, [element, opener]);
}

/** A dialog that appeared behind the lock is still open when the lock closes. */
function findOpenedFrom(closing: Element | null): Element | undefined {
  return keepers.findLast((keeper) => closing?.contains(openers.get(keeper) ?? null));
}

/** Returns the focus, unless another element outside the closing one has it already. */
export function returnFocus(opener: Element | null, closing: Element | null): void {
  const focused = document.activeElement;
  const isFree = !focused || isFocusLost() || closing?.contains(focused) === true;
  const target = isFree && (findOpenedFrom(closing) ?? lastingOpener(opener));
  if (target instanceof HTMLElement) target.focus({ preventScroll: true });
}

/** The elements at which the Tab key stops. */
export const tabStopsIn = (container: Element): HTMLElement[] =>
  [...container.querySelectorAll<HTMLElement>(FOCUSABLE)].filter(
    (stop) => stop.tabIndex >= 0 && !stop.matches(':disabled') && stop.getClientRects().length > 0,
  );

function keepTabInside(event: KeyboardEvent, container: HTMLElement): void {
  if (event.key !== 'Tab' || event.defaultPrevented) return;
  const stops = tabStopsIn(container);
  const first = stops[0];
  const last = stops.at(-1);
  const isLeaving = event.shiftKey
    ? document.activeElement === first || document.activeElement === container
    : document.activeElement === last;
  if (first && last && !isLeaving) return;
  event.preventDefault();
  (event.shiftKey ? last : first)?.focus();
}
