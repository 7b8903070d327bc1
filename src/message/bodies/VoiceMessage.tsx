/*
 * Draws the row of a voice recording: play button, waveform, length or position, and a transcript
 * on request. Playback lives in the shared audio player store; the row reads the state of its
 * track through `useTrack` and sends commands back through the store. The recording's address
 * passes a nearness check before the hooks for the cached copy, the length and the bars receive
 * it. While an upload runs, playing and seeking are disabled, the transcript button is hidden, and
 * the progress takes the place of the size.
 */
import { useRef } from 'react';
import { usableMediaSrc } from '../../core/cache/media-addresses';
import { formatUploadBytesProgress } from '../../core/text/bytes';
import { formatMediaDuration } from '../../core/text/times';
import { Spinner } from '../../ui/look/Spinner';
import { TCIcon } from '../../ui/look/TCIcon';
import { Words } from '../../ui/look/Words';
import { shielded } from '../../ui/second-press';
import { cancelUpload } from '../../upload/upload-queue';
import { buildAudioTrack, useAudioPlayerStore } from '../audio/audio-player';
import { useAudioDuration } from '../audio/use-audio-duration';
import { useTrack } from '../audio/use-track';
import { useVoiceTranscript } from '../audio/use-voice-transcript';
import { DEFAULT_WAVEFORM_BARS, useWaveform } from '../audio/waveform';
import { mediaSizeLabel } from '../media/media-labels';
import { useCachedMediaUrl } from '../media/media-urls';
import { onlyFile } from '../media/only-file';
import { useNearViewport } from '../media/use-near-viewport';
import { useRunningUpload } from '../media/use-running-upload';
import { useShowMediaSizeBadges } from '../media/use-size-badges';
import type { MessageContentProps } from './MessageContent';
import { PlayButton, SpeedButton } from './PlayerButtons';
import { UploadLine } from './UploadLine';
import { named } from '../../ui/controls/named';
import styles from './VoiceMessage.module.css';
import { WaveformSlider } from './WaveformSlider';

const VOICE_PLAYBACK_RATES = [1, 1.5, 2];

/**
 * Reads the store at the moment of the call and does not subscribe, so the handlers see the newest
 * track and not the one of the last rendering.
 */
const player = () => useAudioPlayerStore.getState();

/** A voice message with its waveform. The user can play it and ask for its transcript. */
export function VoiceMessage({ msg, chatId, mediaSizeBadges }: MessageContentProps) {
  const root = useRef<HTMLDivElement>(null);
  const file = onlyFile(msg);
  const showSize = useShowMediaSizeBadges(mediaSizeBadges);
  const upload = useRunningUpload(file.uploadId);
  const track = useTrack(msg.id);
  // The current track counts as near even when its row is scrolled away, so the media hooks keep
  // its address during playback.
  const isNear = useNearViewport(root) || track.isCurrent;
  const sourceUrl = usableMediaSrc(msg.mediaUrl || file.url);
  // The hooks below get the address only while the row is near. Playing does not depend on this,
  // because `start` uses `sourceUrl`.
  const nearUrl = isNear ? sourceUrl : '';
  const url = useCachedMediaUrl(nearUrl);
  const foundLength = useAudioDuration(nearUrl, msg.durationSec);
  // A `playedLength` of 0 falls back to the length that was found for the row.
  const length = track.playedLength || foundLength;
  // The default bars serve twice: their count is the number of bars requested, and they are drawn
  // themselves until the hook returns others.
  const bars = useWaveform(nearUrl, DEFAULT_WAVEFORM_BARS.length, length) ?? DEFAULT_WAVEFORM_BARS;
  const words = useVoiceTranscript(msg, chatId);
  const size = showSize && mediaSizeLabel(file.size);

  // The play button passes no ratio. A seek on a recording that is not the player's track passes
  // one, so that playback is asked to start at that share.
  const start = (ratio?: number) => {
    // Without a usable address there is nothing to play, and the press has no effect.
    if (!sourceUrl) return;
    // The recording keeps the source address, while the `url` given beside it prefers the cached
    // copy.
    const recording = { ...file, kind: 'voice' as const, url: sourceUrl };
    // The user may press before the message has learnt that it is on screen.
    player().play(buildAudioTrack(msg, recording, { url: url || sourceUrl, chatId, durationHint: length }), ratio);
  };
  /** Asks the player for its track, because another message may have started playing since the last rendering. */
  const seek = (ratio: number) => (player().track?.id === msg.id ? player().seekRatio(ratio) : start(ratio));

  return (
    <div ref={root} className={styles.voice}>
      <PlayButton
        isPlaying={track.isPlaying}
        isLoading={track.isLoading}
        disabled={upload !== undefined}
        onPress={() => (track.isCurrent ? player().toggle() : start())}
      />
      <div>
        <WaveformSlider
          bars={bars}
          time={track.position}
          length={length}
          disabled={upload !== undefined}
          onSeek={seek}
        />
        <div className={styles.details}>
          <span>{formatMediaDuration(track.isCurrent ? track.position : length)}</span>
          {track.isCurrent && <SpeedButton rates={VOICE_PLAYBACK_RATES} speed={track.speed} trackId={msg.id} />}
          <Words>
            {upload ? formatUploadBytesProgress(upload.uploadedBytes, upload.totalBytes || file.size) : size}
          </Words>
          {!upload && <TranscriptButton {...words} />}
        </div>
        {words.isOpen && (words.transcript || words.error || words.isRecognising) && (
          <div
            className={styles.transcript}
            data-selectable-text
            data-error={!words.transcript && words.error !== ''}
            aria-live="polite"
          >
            {words.transcript || words.error || 'Распознаём…'}
          </div>
        )}
      </div>
      {upload && file.uploadId && <CancelButton uploadId={file.uploadId} />}
      {upload && <UploadLine progress={upload.progress} />}
    </div>
  );
}

/**
 * The caller spreads the whole result of `useVoiceTranscript` into this button, so renaming a
 * property of the hook changes these props too. The title follows `isOpen`, but the spinner
 * depends on `isRecognising` alone and stays when the text is hidden during recognition.
 */
function TranscriptButton({ isOpen, isRecognising, toggle }: ReturnType<typeof useVoiceTranscript>) {
  const title = isOpen ? 'Скрыть текст' : 'Распознать речь';
  return (
    <button
      type="button"
      {...named(title)}
      className={styles.transcriptButton}
      onClick={(event) => {
        // Keeps the click from reaching the handlers of the message around the button.
        event.stopPropagation();
        toggle();
      }}
    >
      {isRecognising ? <Spinner size={12} /> : <TCIcon name={isOpen ? 'close' : 'transcript'} size={14} />}
    </button>
  );
}

/**
 * Rendered only while an upload runs and the file has an `uploadId`, so the id here is never
 * missing.
 */
const CancelButton = ({ uploadId }: { uploadId: string }) => (
  <button
    type="button"
    data-guarded
    {...named('Отменить загрузку')}
    className={styles.cancel}
    onClick={shielded((event) => {
      event.preventDefault();
      event.stopPropagation();
      cancelUpload(uploadId);
    })}
  >
    <TCIcon name="close" size={18} />
  </button>
);
