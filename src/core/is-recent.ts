/**
 * Whether a moment is less than so long ago. Devices set their clocks right while the app runs: a moment that lies far
 * in the future would else count as recent until then. One that lies just ahead is as recent as one just gone.
 */
export const isRecent = (at: number, forMs: number): boolean => Math.abs(Date.now() - at) < forMs;
