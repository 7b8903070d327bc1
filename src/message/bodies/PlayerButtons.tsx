/*
 * Draws the play and speed buttons of a player; both keep their click from reaching the elements
 * around them.
 */
import { Spinner } from '../../ui/look/Spinner';
import { TCIcon } from '../../ui/look/TCIcon';
import { useAudioPlayerStore } from '../audio/audio-player';
import { nextRate } from '../audio/use-track';
import styles from './PlayerButtons.module.css';

interface PlayButtonProps {
  isPlaying: boolean;
  isLoading: boolean;
  disabled: boolean;
  onPress: () => void;
}

/**
 * While loading, the spinner replaces only the icon: the label still follows `isPlaying`, and the
 * button can be pressed unless `disabled` is set.
 */
export const PlayButton = ({ isPlaying, isLoading, disabled, onPress }: PlayButtonProps) => (
  <button
    type="button"
    data-plays
    aria-label={isPlaying ? 'Пауза' : 'Воспроизвести'}
    disabled={disabled}
    className={styles.play}
    onClick={(event) => {
      event.stopPropagation();
      onPress();
    }}
  >
    {isLoading ? <Spinner /> : <TCIcon name={isPlaying ? 'pause' : 'play'} size={18} />}
  </button>
);

interface SpeedButtonProps {
  rates: readonly number[];
  speed: number;
  trackId: string;
}

/** Each press sets the next higher speed. After the highest one comes the normal speed. */
export const SpeedButton = ({ rates, speed, trackId }: SpeedButtonProps) => (
  <button
    type="button"
    title="Скорость"
    className={styles.small}
    onClick={(event) => {
      event.stopPropagation();
      // The store is read at the moment of the press, so the button does not subscribe to it. The
      // shown speed changes only when the parent passes a new `speed`.
      useAudioPlayerStore.getState().setSpeed(nextRate(rates, speed), trackId);
    }}
  >
    {`${speed}x`}
  </button>
);
