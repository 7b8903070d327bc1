/** Everything that can be heard pauses for whatever starts after it. */

const pausers = new Map<string, () => void>();

/** Says how to pause a player; another one with the same key takes its place. */
export const registerPauser = (key: string, pause: () => void): void => void pausers.set(key, pause);

export const unregisterPauser = (key: string): void => void pausers.delete(key);

/** Pauses all players but the one that starts now. */
export function claimPlayback(key: string): void {
  for (const [other, pause] of pausers) {
    if (other === key) continue;
    try {
      pause();
    } catch {
      // One that cannot be paused keeps none of the others playing.
    }
  }
}
