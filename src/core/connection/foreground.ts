let isAppActive = true;

/** The phone shell reports here when the app goes to the background and returns. */
export function setAppActive(active: boolean): void {
  isAppActive = active;
}

/** Whether the app is in front and visible. On a computer, the user may be working in another window. */
export const isAppShown = (): boolean => isAppActive && document.visibilityState === 'visible';

/** Whether the user is looking at the app: it is shown and focused. */
export const isPageForeground = (): boolean => isAppShown() && document.hasFocus();
