/** For buttons that disappear when they are pressed. The message around them takes the focus. */
export const focusMessageOf = (button: Element): void =>
  button.closest<HTMLElement>('[data-msg-id]')?.focus({ preventScroll: true });
