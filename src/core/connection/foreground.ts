let isAppActive = true;

/** The phone shell reports here when the app goes to the background and returns. */
export function setAppActive(active: boolean): void {
  isAppActive = active;
}

/** Whether the user is looking at the app: the app is in front, visible and focused. */
export function isPageForeground(): boolean {
  return isAppActive && document.visibilityState === 'visible' && document.hasFocus();
}
