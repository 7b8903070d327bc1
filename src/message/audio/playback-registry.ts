/** When one player starts, or a recording or call, all others pause. */

const pausers = new Map<string, () => void>();

/** Registers how to pause a player. A later player with the same key replaces it. */
export const registerPauser = (key: string, pause: () => void): void => void pausers.set(key, pause);

export const unregisterPauser = (key: string): void => void pausers.delete(key);

/** Pauses all players except the one that is starting. */
export function claimPlayback(key: string): void {
  for (const [other, pause] of pausers) {
    if (other === key) continue;
    try {
      pause();
    } catch {
      // A player that fails to pause must not keep the others playing.
    }
  }
}
