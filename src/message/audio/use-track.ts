import { useShallow } from 'zustand/react/shallow';
import { trackSpeed, useAudioPlayerStore } from './audio-player';

/** What the page's player does with one recording, for the row that shows it. Other recordings do not draw it anew. */
export const useTrack = (id: string) =>
  useAudioPlayerStore(
    useShallow((player) => {
      const isCurrent = player.track?.id === id;
      return {
        isCurrent,
        isPlaying: isCurrent && player.playing,
        isLoading: isCurrent && player.loading,
        position: isCurrent ? player.currentTime : 0,
        /** As the player knows it; 0 before that. */
        playedLength: isCurrent ? player.duration : 0,
        speed: trackSpeed(player, id),
      };
    }),
  );

/** Which share of a recording has been played, from 0 to 1. */
export function shareOf(position: number, length: number): number {
  const share = position / length;
  return Number.isFinite(share) ? Math.max(0, Math.min(1, share)) : 0;
}

/** The speed after this one; a speed that is not in the list counts as the first. */
export function nextRate(rates: readonly number[], rate: number): number {
  return rates[(Math.max(0, rates.indexOf(rate)) + 1) % rates.length] ?? 1;
}
