const FOCUSABLE =
  'a[href], button, input, select, textarea, [tabindex], [contenteditable=""], [contenteditable="true"], audio[controls], video[controls]';

/** The elements at which the Tab key stops. */
export const tabStopsIn = (container: Element): HTMLElement[] =>
  [...container.querySelectorAll<HTMLElement>(FOCUSABLE)].filter(
    (stop) => stop.tabIndex >= 0 && !stop.matches(':disabled') && stop.getClientRects().length > 0,
  );

/** For a press of Tab: leads from the last control to the first one, and with Shift back. */
export function keepTabInside(event: KeyboardEvent, container: HTMLElement): void {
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
