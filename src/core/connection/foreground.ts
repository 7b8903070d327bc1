let isAppActive = true;

/** The phone shell tells here when the app goes to the back and returns. */
export function setAppActive(active: boolean): void {
  isAppActive = active;
}

/** Whether the user is looking at the app: it is in front, visible and has the focus. */
export function isPageForeground(): boolean {
  if (!isAppActive || typeof document === 'undefined') return isAppActive;
  return document.visibilityState === 'visible' && (document.hasFocus?.() ?? true);
}
