/** Scrolls a strip sideways until one of its buttons is in the middle, if possible. */
export function scrollToMiddle(button: HTMLElement | null | undefined): void {
  if (!button) return;
  // The observer calls back after the next layout. Reading the position now would cause a layout of its own.
  const observer = new IntersectionObserver(() => {
    observer.disconnect();
    const strip = button.offsetParent;
    const middle = button.offsetLeft + button.offsetWidth / 2;
    strip?.scrollTo({ left: middle - strip.clientWidth / 2, behavior: 'smooth' });
  });
  observer.observe(button);
}
