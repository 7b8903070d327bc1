import { useShallow } from 'zustand/react/shallow';
import { formatMediaDuration } from '../../core/text/times';
import { trackSpeed, useAudioPlayerStore } from './audio-player';

/** The player's state for one recording. Changes of other recordings do not render its row again. */
export const useTrack = (id: string) =>
  useAudioPlayerStore(
    useShallow((player) => {
      const isCurrent = player.track?.id === id;
      return {
        isCurrent,
        isPlaying: isCurrent && player.playing,
        isLoading: isCurrent && player.loading,
        position: isCurrent ? player.currentTime : 0,
        /** The length from the player; 0 when another recording is loaded. */
        playedLength: isCurrent ? player.duration : 0,
        speed: trackSpeed(player, id),
      };
    }),
  );

/** The played share of a recording, from 0 to 1. */
export function shareOf(position: number, length: number): number {
  const share = position / length;
  return Number.isFinite(share) ? Math.max(0, Math.min(1, share)) : 0;
}

/** For screen readers, for example "0:12 из 1:30". */
export const positionInWords = (position: number, length: number): string =>
  `${formatMediaDuration(position)} из ${formatMediaDuration(length)}`;

/** The next speed in the list. A speed that is missing in the list counts as the first. */
export function nextRate(rates: readonly number[], rate: number): number {
  return rates[(Math.max(0, rates.indexOf(rate)) + 1) % rates.length] ?? 1;
}
