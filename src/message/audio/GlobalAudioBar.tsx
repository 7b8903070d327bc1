/*
 * Renders the controls of the page's shared audio player, or nothing while no track is loaded. The
 * parts subscribe separately to the fields they show, so the often changing position redraws the
 * time and slider but not the other buttons. Presses call actions of the store, and their effect
 * comes back through these subscriptions.
 */
import { useShallow } from 'zustand/react/shallow';
import { emitAppEvent } from '../../core/events';
import { formatMediaDuration } from '../../core/text/times';
import { IconBtn } from '../../ui/controls/IconBtn';
import { Spinner } from '../../ui/look/Spinner';
import { TCIcon } from '../../ui/look/TCIcon';
import { type AudioTrack, trackSpeed, useAudioPlayerStore } from './audio-player';
import styles from './GlobalAudioBar.module.css';
import { SeekSlider } from './SeekSlider';

/**
 * The order is the cycle of the speed button.
 */
const PLAYBACK_SPEEDS = [1, 1.5, 2];

/**
 * Reads the store at the moment of a press, without subscribing. In rendered output it would not
 * follow changes.
 */
const player = () => useAudioPlayerStore.getState();

/** Shows what the page's player has loaded. With a `chatId`, it shows only recordings of that chat. */
export function GlobalAudioBar({ chatId }: { chatId?: string }) {
  const track = useAudioPlayerStore((state) => state.track);
  // A bar for chat 2 stays hidden while a track of chat 1 is loaded. This hides the controls only;
  // the playback goes on.
  if (!track || (chatId && track.chatId !== chatId)) return null;
  return (
    <section aria-label="Аудиоплеер" data-kind={track.kind} className={styles.bar}>
      <PlayButton />
      <TrackButton track={track} />
      <SpeedButton trackId={track.id} />
      <Position />
      <IconBtn icon="close" aria-label="Закрыть плеер" size={18} onClick={() => player().stop()} />
    </section>
  );
}

function PlayButton() {
  // The selector builds a new array on each call. `useShallow` compares the items, so an unchanged
  // pair does not count as a new state.
  const [playing, loading] = useAudioPlayerStore(useShallow((state) => [state.playing, state.loading]));
  return (
    <button
      type="button"
      data-plays
      aria-label={playing ? 'Пауза' : 'Воспроизвести'}
      className={styles.play}
      onClick={() => player().toggle()}
    >
      {loading ? <Spinner /> : <TCIcon name={playing ? 'pause' : 'play'} size={16} />}
    </button>
  );
}

/** A press leads to the message of the recording. */
function TrackButton({ track }: { track: AudioTrack }) {
  const { chatId, messageId, kind } = track;
  const isLoading = useAudioPlayerStore((state) => state.loading);
  const kindText = kind === 'voice' ? 'Голосовое сообщение' : 'Аудиозапись';
  // A track without a chat or message has nowhere to lead. The button is then disabled and is
  // named by its own text.
  const canJump = Boolean(chatId && messageId);
  return (
    <button
      type="button"
      disabled={!canJump}
      aria-label={canJump ? 'Показать проигрываемое сообщение' : undefined}
      className={styles.track}
      onClick={() => chatId && emitAppEvent('chat-open-message', { chatId, messageId })}
    >
      <TCIcon name={kind === 'voice' ? 'mic' : 'music'} size={18} />
      <span>
        <b>{track.title}</b>
        <small>{isLoading ? 'Загрузка…' : track.subtitle || kindText}</small>
      </span>
    </button>
  );
}

function SpeedButton({ trackId }: { trackId: string }) {
  // With speed 2, the index 2 leads to (2 + 1) % 3 = 0, so 1 follows. An unlisted 1.25 has the
  // index -1, which also leads to 0.
  const speed = useAudioPlayerStore((state) => trackSpeed(state, trackId));
  // The speed may have been set elsewhere and be missing in this list. Then the first speed follows.
  const next = PLAYBACK_SPEEDS[(PLAYBACK_SPEEDS.indexOf(speed) + 1) % PLAYBACK_SPEEDS.length] ?? 1;
  return (
    <button type="button" title="Скорость" className={styles.speed} onClick={() => player().setSpeed(next, trackId)}>
      {`${speed}x`}
    </button>
  );
}

function Position() {
  const time = useAudioPlayerStore((state) => state.currentTime);
  const length = useAudioPlayerStore((state) => state.duration);
  return (
    <>
      <span className={styles.time}>{`${formatMediaDuration(time)} / ${formatMediaDuration(length)}`}</span>
      <SeekSlider
        label="Позиция воспроизведения"
        time={time}
        length={length}
        className={styles.slider}
        onSeek={(ratio) => player().seekRatio(ratio)}
      />
    </>
  );
}
