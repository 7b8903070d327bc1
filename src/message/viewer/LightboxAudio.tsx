/*
 * Plays a recording from its cached address, and on an error of the element turns to
 * `useMediaRecovery` for another address or a failure message with a retry.
 */
import { useRef } from 'react';
import { usePlaybackTurns } from '../audio/use-playback-turns';
import { MediaLoadError } from '../media/MediaLoadError';
import { useCachedMediaUrl } from '../media/media-urls';
import { useMediaRecovery } from '../media/use-media-recovery';
import type { LightboxItem } from './lightbox-store';
import { addressOf } from './viewed-item';

/** A recording in the viewer, with the browser's own controls. */
export function LightboxAudio({ item }: { item: LightboxItem }) {
  const audio = useRef<HTMLAudioElement>(null);
  const address = addressOf(item);
  const cachedUrl = useCachedMediaUrl(address);
  const { recoveryUrl, failed, recover, retry } = useMediaRecovery(address);
  // A recovery address takes precedence once there is one. `onError` hands this same value back,
  // so `recover` learns which address has failed.
  const url = recoveryUrl || cachedUrl;
  usePlaybackTurns(audio);
  return (
    <>
      {/* oxlint-disable-next-line jsx-a11y/media-has-caption -- Recordings of people have no captions. */}
      <audio ref={audio} src={url} controls autoPlay onError={() => recover(url)} />
      <MediaLoadError failed={failed} onRetry={retry} />
    </>
  );
}
