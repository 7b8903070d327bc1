/*
 * Shows one video in the viewer, with play buttons, a seek slider and an error notice.
 * useVideoPlayer holds the ref and the playing state: the element's events feed that state, and
 * the state decides what is rendered. The other hooks work on the same ref or call the player's
 * methods. The address comes from the cache until the recovery hook gives another one; a failed
 * load and a long silence both ask for that with recover(url). A new address starts by itself
 * unless the video was paused before.
 */
import { type CSSProperties, useEffect, useEffectEvent, useState } from 'react';
import { usableMediaSrc } from '../../core/cache/media-addresses';
import { formatMediaDuration } from '../../core/text/times';
import { cn } from '../../ui/cn';
import { IconBtn } from '../../ui/controls/IconBtn';
import { TCIcon } from '../../ui/look/TCIcon';
import { SeekSlider } from '../audio/SeekSlider';
import { usePlaybackTurns } from '../audio/use-playback-turns';
import { isRoundAttachment } from '../media/attachment-kinds';
import { attachmentDimensions, type MediaSize } from '../media/media-geometry';
import { MediaLoadError } from '../media/MediaLoadError';
import { useCachedMediaUrl } from '../media/media-urls';
import { useMediaRecovery } from '../media/use-media-recovery';
import { useNativePictureInPicture } from '../media/use-native-picture-in-picture';
import type { LightboxItem } from './lightbox-store';
import styles from './LightboxVideo.module.css';
import { useSwipeSeek } from './use-swipe-seek';
import { useVideoControls } from './use-video-controls';
import { useVideoPlayer } from './use-video-player';
import { addressOf } from './viewed-item';
import { ViewedFrame } from './ViewedFrame';
import frameStyles from './ViewedFrame.module.css';
import type { ViewerLie } from './viewer-view';

const STALL_MS = 10_000;

interface LightboxVideoProps {
  item: LightboxItem;
  lie: ViewerLie;
  style: CSSProperties;
  isFullScreen?: boolean;
  /** With neighbours, a quick swipe leads to another item. */
  hasNeighbours: boolean;
}

/** The viewer's player for videos and video notes. Use a new component for another item. */
export function LightboxVideo({ item, lie, style, isFullScreen = false, hasNeighbours }: LightboxVideoProps) {
  const address = addressOf(item);
  const cachedUrl = useCachedMediaUrl(address);
  const { recoveryUrl, failed, recover, retry } = useMediaRecovery(address);
  // The player gets address as well as url: the position is stored under address, which stays the
  // same while url changes after a failure.
  const url = recoveryUrl || cachedUrl;
  const [ownSize, setOwnSize] = useState<MediaSize | null>(null);
  const { video, isPlaying, isReady, isWaiting, time, length, events, ...player } = useVideoPlayer({
    address,
    url,
    knownLength: item.durationSec,
  });
  const controls = useVideoControls(isPlaying, isFullScreen);
  const swipe = useSwipeSeek(player.seekBy, { isOff: lie.zoom > 1, hasNeighbours });
  useNativePictureInPicture(video);
  // player.pause also clears the wish to play, so a video that is still loading does not start
  // when its next address arrives.
  usePlaybackTurns(video, player.pause);
  useStallGuard(video, url, failed, recover);

  const isRound = isRoundAttachment(item);
  const toggleLabel = isPlaying ? 'Пауза' : 'Воспроизвести';
  const toggle = () => {
    controls.wake();
    player.toggle();
  };

  return (
    // oxlint-disable-next-line jsx-a11y/no-static-element-interactions -- Its controls are inside.
    <div
      className={cn(styles.player, isRound && styles.round)}
      onPointerDown={(event) => {
        swipe.start(event);
        if (event.pointerType === 'touch') controls.wake();
      }}
      onPointerMove={controls.wakeByMove}
      onPointerUp={(event) => {
        if (swipe.end(event)) controls.wake();
      }}
    >
      <ViewedFrame
        size={isRound ? SQUARE : (ownSize ?? attachmentDimensions(item))}
        lie={lie}
        isFilm
        waitingFor={isWaiting && !failed && 'Загрузка видео'}
      >
        {/* oxlint-disable-next-line jsx-a11y/media-has-caption, jsx-a11y/click-events-have-key-events -- Videos of people have no captions, and the keyboard uses the button below. */}
        <video
          {...events}
          ref={video}
          src={url}
          poster={usableMediaSrc(item.previewUrl) || undefined}
          playsInline
          preload="metadata"
          data-viewed
          className={styles.film}
          style={style}
          onLoadedMetadata={({ currentTarget: { videoWidth: width, videoHeight: height } }) => {
            // A file without a picture reports 0 by 0, and the ratio of such a frame would be NaN.
            if (width > 0 && height > 0) setOwnSize({ width, height });
            // This handler replaces the one from the spread events, so it has to call it.
            // Otherwise the player would never become ready.
            events.onLoadedMetadata();
          }}
          onWaiting={() => {
            events.onWaiting();
            // show, not wake: waiting is no action of the user, so controls hidden by the change
            // to full screen stay hidden.
            controls.show();
          }}
          onStalled={controls.show}
          onClick={toggle}
          onError={() => {
            if (!recover(url)) player.giveUp();
          }}
        />
        {isReady && !isPlaying && !failed && (
          <button type="button" aria-label="Воспроизвести" className={frameStyles.middle} onClick={toggle}>
            <TCIcon name="play" size={30} />
          </button>
        )}
        <MediaLoadError
          failed={failed}
          onRetry={() => {
            // After a pause the next address would load without starting. This call sets the wish
            // to play again for the new attempt.
            player.play();
            retry();
          }}
        />
        <div className={cn(styles.bar, controls.areHidden && styles.hidden)} data-own-gestures>
          <IconBtn icon={isPlaying ? 'pause' : 'play'} aria-label={toggleLabel} onClick={toggle} />
          <span>{formatMediaDuration(time)}</span>
          <SeekSlider
            label="Позиция видео"
            time={time}
            length={length}
            onSeek={(ratio) => {
              controls.wake();
              // The slider gives a share of the length: 0.25 of 80 seconds seeks to 20.
              player.seek(ratio * length);
            }}
          />
          <span>{formatMediaDuration(length)}</span>
        </div>
      </ViewedFrame>
    </div>
  );
}

const SQUARE: MediaSize = { width: 1, height: 1 };

/** Tries another address when nothing of a video arrives, not even its metadata. */
function useStallGuard(
  video: { current: HTMLVideoElement | null },
  url: string,
  failed: boolean,
  recover: (url: string) => boolean,
) {
  // An effect event reads the latest recover and url without being a dependency. As a dependency,
  // a new recover function in a render would restart the wait.
  const handleStall = useEffectEvent(() => {
    const hasMetadata = (video.current?.readyState ?? 0) > 0;
    if (!hasMetadata) recover(url);
  });
  useEffect(() => {
    if (failed) return;
    const film = video.current;
    let timer: ReturnType<typeof setTimeout> | undefined;
    const listen = () => {
      clearTimeout(timer);
      timer = setTimeout(() => handleStall(), STALL_MS);
    };
    // The wait has to begin at once, because a dead address may never send a progress event. After
    // that each event moves the check: with progress at 4 and 12 seconds, it comes at 22.
    listen();
    // On a slow line, the next address would only begin anew.
    film?.addEventListener('progress', listen);
    // Without the cleanup, a timer started for the old address could reject the new one.
    return () => {
      clearTimeout(timer);
      film?.removeEventListener('progress', listen);
    };
  }, [url, failed, video]);
}
