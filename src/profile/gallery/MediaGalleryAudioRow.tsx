/*
 * Shows a song or voice message as a button that plays or pauses it. The row holds no playback
 * state itself: it derives a track id from the item, follows that track through useTrack, and
 * sends presses to the shared player store.
 */
import { useRef } from 'react';
import { audioTrackId, buildAudioTrack, useAudioPlayerStore } from '../../message/audio/audio-player';
import { useAudioDuration } from '../../message/audio/use-audio-duration';
import { useTrack } from '../../message/audio/use-track';
import { FileNameEllipsis } from '../../message/media/FileNameEllipsis';
import { useNearViewport } from '../../message/media/use-near-viewport';
import { TCIcon } from '../../ui/look/TCIcon';
import styles from './ChatMediaGallery.module.css';
import { formatGalleryDuration, formatGallerySize } from './gallery-labels';
import type { ChatMediaItem } from './media-gallery-api';

/** A song or voice message. It uses the same player as the chat, so playback continues where it was started. */
export function MediaGalleryAudioRow({ chatId, item }: { chatId: string; item: ChatMediaItem }) {
  const row = useRef<HTMLButtonElement>(null);
  const isNear = useNearViewport(row);
  const isVoice = item.kind === 'voice';
  // The same message and file go into audioTrackId and buildAudioTrack, so that the row follows
  // the very track it starts.
  const message = { id: item.messageId ?? '', from: 'them' as const, author: '' };
  const file = { kind: isVoice ? ('voice' as const) : ('music' as const), url: item.url, name: item.name };
  const track = useTrack(audioTrackId(message, file));
  // The address is passed only when the row is near the viewport or its track is the current one.
  // Other rows pass an empty text.
  const found = useAudioDuration(isNear || track.isCurrent ? item.url : '', item.duration);
  const length = track.playedLength || found;
  const title = item.name || (isVoice ? 'Голосовое сообщение' : 'Аудио');

  const handlePress = () => {
    const { play, toggle } = useAudioPlayerStore.getState();
    if (track.isCurrent) return toggle();
    play({ ...buildAudioTrack(message, file, { url: item.url, chatId, durationHint: length }), title });
  };
  const total = formatGalleryDuration(length);
  // At 65 of 185 seconds this reads "1:05 / 3:05". Before playback it is the total alone, and if
  // that is unknown too, the row shows the file size instead.
  const note = track.position > 0 ? `${formatGalleryDuration(track.position) || '0:00'} / ${total}` : total;
  return (
    <button
      ref={row}
      type="button"
      aria-label={`${track.isPlaying ? 'Пауза' : 'Воспроизвести'}: ${title}`}
      className={styles.row}
      onClick={handlePress}
    >
      <span className={styles.play}>
        <TCIcon name={track.isPlaying ? 'pause' : 'play'} size={16} />
      </span>
      <span className={styles.text}>
        <FileNameEllipsis name={title} />
        <small>{note || formatGallerySize(item.size)}</small>
      </span>
    </button>
  );
}
