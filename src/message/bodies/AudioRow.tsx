/*
 * Draws a row for a song or voice recording and steers the shared player from it. The row keeps no
 * playback state of its own: `useTrack` tells it, by track id, whether its recording is the
 * current one and how far it has come. A press on the button or the bar goes to the player's
 * store, which starts, pauses or moves the recording, and the row redraws from the track. While
 * the file is uploading, both controls are disabled and the byte count replaces the times.
 */
import { type CSSProperties, type MouseEvent, useRef } from 'react';
import { usableMediaSrc } from '../../core/cache/media-addresses';
import type { Attachment, Message } from '../../core/records/message';
import { formatUploadBytesProgress } from '../../core/text/bytes';
import { formatMediaDuration } from '../../core/text/times';
import { audioTrackId, buildAudioTrack, useAudioPlayerStore } from '../audio/audio-player';
import { useAudioDuration } from '../audio/use-audio-duration';
import { shareOf, useTrack } from '../audio/use-track';
import { DownloadButton } from '../media/DownloadButton';
import { FileNameEllipsis } from '../media/FileNameEllipsis';
import { knownDuration, mediaSizeLabel } from '../media/media-labels';
import { useCachedMediaUrl } from '../media/media-urls';
import { useNearViewport } from '../media/use-near-viewport';
import { useRunningUpload } from '../media/use-running-upload';
import styles from './AudioRow.module.css';
import { PlayButton, SpeedButton } from './PlayerButtons';
import { UploadLine } from './UploadLine';

/**
 * Reads the store at the moment of a press. Calling the store's hook here instead would redraw the
 * row on changes it does not show.
 */
const player = () => useAudioPlayerStore.getState();

const AUDIO_PLAYBACK_RATES = [1, 1.25, 1.5, 2];

interface AudioRowProps {
  msg: Message;
  chatId?: string;
  file: Attachment;
  showSize: boolean;
}

/** A song or voice recording. The page's only player plays it. */
export function AudioRow({ msg, chatId, file, showSize }: AudioRowProps) {
  const row = useRef<HTMLDivElement>(null);
  const isNear = useNearViewport(row);
  const trackId = audioTrackId(msg, file);
  const track = useTrack(trackId);
  const source = file.downloadUrl || file.url;
  // The address is asked for when the row is near the screen, and kept for the current track, so
  // that scrolling away does not take it from a recording in use.
  const address = useCachedMediaUrl(isNear || track.isCurrent ? source : undefined);
  const foundLength = useAudioDuration(address, knownDuration(file));
  // The length learnt from playing wins. Until then it is 0 or missing, and `||` falls back to the
  // length found from the file.
  const length = track.playedLength || foundLength;
  const progress = shareOf(track.position, length);
  const upload = useRunningUpload(file.uploadId);
  const size = showSize && mediaSizeLabel(file.size);

  const start = () => {
    // The user may press before the row has learnt that it is on screen.
    const url = address || usableMediaSrc(source);
    // With no usable address the press does nothing.
    if (url) player().play(buildAudioTrack(msg, file, { url, chatId, durationHint: length }));
  };
  const handleBarClick = (event: MouseEvent<HTMLElement>) => {
    event.stopPropagation();
    const { left, width } = event.currentTarget.getBoundingClientRect();
    // A press on the bar of another recording starts it and ignores the place pressed. For the
    // current one the place becomes a share of the width: a bar that begins at 100 and is 200
    // wide, pressed at 150, gives 0.25. The width check prevents a division by zero.
    if (!track.isCurrent) start();
    else if (width > 0) player().seekRatio((event.clientX - left) / width);
  };

  return (
    <div ref={row} className={styles.row}>
      <PlayButton
        isPlaying={track.isPlaying}
        isLoading={track.isLoading}
        disabled={upload !== undefined}
        onPress={() => (track.isCurrent ? player().toggle() : start())}
      />
      <span className={styles.lines}>
        <FileNameEllipsis name={file.kind === 'voice' ? 'Голосовое сообщение' : file.name || 'Аудио'} />
        <button
          type="button"
          aria-label="Позиция воспроизведения"
          tabIndex={-1}
          disabled={upload !== undefined}
          className={styles.track}
          style={{ '--progress': progress } as CSSProperties}
          onClick={handleBarClick}
        />
        <span className={styles.details}>
          {upload ? (
            formatUploadBytesProgress(upload.uploadedBytes, upload.totalBytes || file.size)
          ) : (
            <>
              <span>
                {`${formatMediaDuration(track.position)} / ${formatMediaDuration(length)}${size ? ` · ${size}` : ''}`}
              </span>
              <SpeedButton rates={AUDIO_PLAYBACK_RATES} speed={track.speed} trackId={trackId} />
            </>
          )}
        </span>
      </span>
      <DownloadButton file={file} />
      {upload && <UploadLine progress={upload.progress} />}
    </div>
  );
}
