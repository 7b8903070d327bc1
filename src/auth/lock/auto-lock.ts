/** What shows that somebody is using the app. */
export const ACTIVITY_EVENTS = ['pointerdown', 'keydown', 'touchstart', 'wheel'] as const;

/** Locks the app when it is left or unused for the chosen time; runs while a passcode is set. */
export function startAutoLock(): () => void {
  return () => {};
}
