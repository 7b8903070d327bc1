import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { usePlaybackTurns } from '../../message/audio/use-playback-turns';
import { MediaFrame } from '../../message/media/MediaFrame';
import { MediaLoadError } from '../../message/media/MediaLoadError';
import { useCachedMediaUrl } from '../../message/media/media-urls';
import { useMediaRecovery } from '../../message/media/use-media-recovery';
import { cn } from '../../ui/cn';
import { Spinner } from '../../ui/look/Spinner';
import type { Story } from './stories-api';
import styles from './StoryViewer.module.css';

/** "lost" means that the media could not be loaded. */
export type StoryMediaState = 'loading' | 'ready' | 'lost';

/** A file that sends nothing for this long is given up. */
const SILENCE_MS = 15_000;

interface StoryMediaProps {
  story: Story;
  /** Neighbouring stories are loaded invisibly, so that they are ready when their turn comes. */
  isShown: boolean;
  isPlaying: boolean;
  onState: (state: StoryMediaState) => void;
  onProgress: (share: number) => void;
  onEnd: () => void;
}

/** The photo or video of a story. */
export function StoryMedia({ story, isShown, isPlaying, onState, onProgress, onEnd }: StoryMediaProps) {
  const { kind, mediaUrl, caption } = story;
  const cachedUrl = useCachedMediaUrl(mediaUrl ?? undefined);
  const { recoveryUrl, failed: isRefused, recover, retry } = useMediaRecovery(mediaUrl ?? undefined);
  const source = recoveryUrl || cachedUrl;
  const [isWaiting, setWaiting] = useState(true);
  const photo = useRef<HTMLImageElement>(null);
  // A photo tells nothing of its progress. Once its size is known it is on its way, however slow the line is.
  const silence = useSilence(isShown && isWaiting && !isRefused, () => (photo.current?.naturalWidth ?? 0) > 0);
  const failed = isRefused || silence.isOver;
  const handleLoad = () => {
    setWaiting(false);
    onState('ready');
  };
  const handleFailure = () => void recover(source);

  const tell = useEffectEvent(onState);
  useEffect(() => {
    if (!failed) return;
    tell('lost');
    // Another attempt begins, perhaps on its own. The story must not pass by meanwhile.
    return () => tell('loading');
  }, [failed]);
  const tryAgain = () => {
    silence.restart();
    setWaiting(true);
    retry();
  };

  return (
    <div className={cn(styles.media, !isShown && styles.ahead)} aria-hidden={!isShown}>
      <MediaFrame source={source} isMoving={kind === 'video'}>
        {!failed && kind === 'video' && (
          <StoryFilm
            source={source}
            isShown={isShown}
            isPlaying={isPlaying}
            onLoad={handleLoad}
            onWait={() => setWaiting(true)}
            onData={silence.restart}
            onProgress={onProgress}
            onEnd={onEnd}
            onError={handleFailure}
          />
        )}
        {!failed && kind === 'photo' && (
          <img
            ref={photo}
            src={source}
            alt={caption || 'История'}
            draggable={false}
            onLoad={handleLoad}
            onError={handleFailure}
          />
        )}
      </MediaFrame>
      {isWaiting && !failed && (
        <span className={styles.waiting}>
          <Spinner size={32} label="Загрузка истории" />
        </span>
      )}
      <MediaLoadError failed={failed} onRetry={tryAgain} />
    </div>
  );
}

/** Notices when a file has sent nothing for a while. `restart` is for news from the file, and for another attempt. */
function useSilence(isListening: boolean, isArriving: () => boolean) {
  const [round, setRound] = useState(0);
  const [isOver, setOver] = useState(false);
  const restart = () => {
    setOver(false);
    setRound((known) => known + 1);
  };
  const check = useEffectEvent(() => (isArriving() ? restart() : setOver(true)));
  useEffect(() => {
    if (!isListening) return;
    const timer = setTimeout(() => check(), SILENCE_MS);
    return () => clearTimeout(timer);
  }, [isListening, round]);
  return { isOver, restart };
}

interface StoryFilmProps extends Omit<StoryMediaProps, 'story' | 'onState'> {
  source: string;
  onLoad: () => void;
  /** The video has stopped, because its next part is missing. */
  onWait: () => void;
  /** A part of the video has arrived. */
  onData: () => void;
  onError: () => void;
}

function StoryFilm({ source, isShown, isPlaying, onLoad, onWait, onData, onProgress, onEnd, onError }: StoryFilmProps) {
  const video = useRef<HTMLVideoElement>(null);
  usePlaybackTurns(video);

  useEffect(() => {
    if (isShown && video.current) video.current.currentTime = 0;
  }, [isShown]);
  useEffect(() => {
    const element = video.current;
    if (!element) return;
    if (isPlaying) void playAloud(element);
    else element.pause();
  }, [isPlaying, source]);

  return (
    // oxlint-disable-next-line jsx-a11y/media-has-caption -- nobody writes subtitles for a day
    <video
      ref={video}
      src={source}
      playsInline
      preload="auto"
      onLoadedData={onLoad}
      onCanPlay={onLoad}
      onPlaying={onLoad}
      onWaiting={onWait}
      onProgress={onData}
      onTimeUpdate={({ currentTarget: { currentTime, duration } }) => {
        if (isShown && duration > 0) onProgress(currentTime / duration);
      }}
      onEnded={onEnd}
      onError={onError}
    />
  );
}

/** Some browsers do not let a page play sound by itself. The video then plays without sound. */
async function playAloud(video: HTMLVideoElement): Promise<void> {
  video.muted = false;
  try {
    await video.play();
  } catch (error) {
    if ((error as Error).name !== 'NotAllowedError') return; // The video was paused again or cannot be played.
    video.muted = true;
    await video.play().catch(() => {
      // The user can still go to the next story.
    });
  }
}
