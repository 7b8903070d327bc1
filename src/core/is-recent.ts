/**
 * Whether a time is less than `forMs` ago. A device may correct its clock while the app runs, so a time slightly in the
 * future counts as recent. A time far in the future does not.
 */
export const isRecent = (at: number, forMs: number): boolean => Math.abs(Date.now() - at) < forMs;
