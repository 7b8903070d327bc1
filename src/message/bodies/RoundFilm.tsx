import { type MouseEvent, type SyntheticEvent, useRef, useState } from 'react';
import { cn } from '../../ui/cn';
import { Spinner } from '../../ui/look/Spinner';
import { TCIcon } from '../../ui/look/TCIcon';
import { usePlaybackTurns } from '../audio/use-playback-turns';
import styles from './RoundPlayer.module.css';

interface RoundFilmProps {
  url: string;
  /** Plays in a loop without sound until the user turns the sound on. */
  autoplay: boolean;
  onError: () => void;
}

/** The video of a video note. Use a new component for another address or another way of playing. */
export function RoundFilm({ url, autoplay, onError }: RoundFilmProps) {
  const film = useRef<HTMLVideoElement>(null);
  const [isPlaying, setIsPlaying] = useState(false);
  const [isMuted, setIsMuted] = useState(autoplay);
  const [isReady, setIsReady] = useState(false);
  /** Whether the next part of the video has not arrived yet. */
  const [isDry, setIsDry] = useState(false);
  /** Whether the video can be moved to another position. Without an index, that would break it. */
  const [isMovable, setIsMovable] = useState(true);
  const isHeard = isPlaying && !isMuted;
  const isLooping = autoplay && isMuted;

  usePlaybackTurns(film);

  const handleProgress = ({ currentTarget: video }: SyntheticEvent<HTMLVideoElement>) => {
    if (video.readyState >= video.HAVE_CURRENT_DATA) setIsReady(true);
    // Some phones show no frame of a video before its position changes. A recording without an index has no known
    // duration, and moving it would fail.
    const isAtStart = isMovable && video.currentTime === 0 && Number.isFinite(video.duration);
    if (!autoplay && video.paused && isAtStart) video.currentTime = 0.01;
  };

  const handlePress = (event: MouseEvent) => {
    event.stopPropagation();
    const video = film.current;
    if (!video) return;
    if (isHeard) {
      video.pause();
      return;
    }
    if (video.muted || video.ended) video.load();
    video.muted = false;
    video.volume = 1;
    setIsMuted(false);
    video.play().catch(() => setIsPlaying(false)); // The browser may refuse to play before the user presses again.
  };

  return (
    <>
      {/* oxlint-disable-next-line jsx-a11y/media-has-caption -- Recordings of people have no captions. */}
      <video
        ref={film}
        src={url}
        autoPlay={autoplay}
        muted={isMuted}
        loop={isLooping && isMovable}
        playsInline
        preload="auto"
        className={cn(styles.film, isReady && styles.ready)}
        onLoadedMetadata={handleProgress}
        onLoadedData={handleProgress}
        onCanPlay={handleProgress}
        onSeeked={handleProgress}
        onPlay={() => setIsPlaying(true)}
        onWaiting={() => setIsDry(true)}
        onPlaying={() => setIsDry(false)}
        onPause={() => setIsPlaying(false)}
        onEnded={({ currentTarget: video }) => {
          if (isLooping) video.load();
          else setIsPlaying(false);
        }}
        onError={({ currentTarget: video }) => {
          if (!isMovable || !video.seeking) return onError();
          setIsMovable(false);
          video.load();
        }}
      />
      <button
        type="button"
        data-plays
        aria-label={pressLabel(isPlaying, isMuted)}
        className={styles.press}
        onClick={handlePress}
      >
        {(!isHeard || isDry) && (
          <span className={styles.play}>
            {isHeard ? <Spinner size={24} label="Загрузка видео" /> : <TCIcon name="play" size={24} />}
          </span>
        )}
      </button>
    </>
  );
}

function pressLabel(isPlaying: boolean, isMuted: boolean): string {
  if (!isPlaying) return 'Воспроизвести';
  return isMuted ? 'Включить звук' : 'Пауза';
}
