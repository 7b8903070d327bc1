/** Scrolls a strip sideways until one of its buttons is in the middle, if possible. */
export function scrollToMiddle(button: HTMLElement | null | undefined): void {
  const strip = button?.offsetParent;
  if (!button || !strip) return;
  const middle = button.offsetLeft + button.offsetWidth / 2;
  strip.scrollTo({ left: middle - strip.clientWidth / 2, behavior: 'smooth' });
}
