/*
 * Shows a video note while it is made: the live picture in its shape, the choice of shapes before
 * the recording, the progress during it, and the buttons. The camera, the film and their state
 * live outside the component, in round-recording, under the id of the writing place. Mounting
 * opens the camera, the buttons start, flip, stop or cancel, and unmounting settles what is left.
 * An end that comes from the recording itself arrives through the callback given at opening, which
 * returns the composer to the text.
 */
import { useEffect, useEffectEvent } from 'react';
import { onCallTaken } from '../../calls/call-store';
import { isChatOpen } from '../../core/stores/chat-store';
import { formatMediaDuration } from '../../core/text/times';
import { RoundShapeClipPaths, roundShapeClipPath } from '../../message/media/round-shapes';
import { IconBtn } from '../../ui/controls/IconBtn';
import { named } from '../../ui/controls/named';
import { EmojiPicture } from '../../ui/look/EmojiPicture';
import { useCover } from '../../ui/layers/covers';
import { useDismissKeys } from '../../ui/layers/use-dismiss-keys';
import type { ComposerTools } from '../attachments';
import { pendingAttachments } from '../attaching/trays';
import { writingPlaceOf } from '../writing-place';
import {
  cancelRoundRecording,
  flipRoundCamera,
  MAX_ROUND_SECONDS,
  openRoundRecording,
  roundPreview,
  setRoundShape,
  startRoundRecording,
  stopRoundRecording,
  useRoundRecording,
} from './round-recording';
import { useSecondsSince } from './use-seconds-since';
import styles from './RoundRecorder.module.css';

/**
 * The key is stored as the recording's shape, selects the clip path and goes along with the
 * finished file. The choice disappears once the recording runs.
 */
const ROUND_SHAPES = [
  { key: 'circle', emoji: '⚪', label: 'Круг' },
  { key: 'square', emoji: '⬜', label: 'Квадрат' },
  { key: 'heart', emoji: '❤️', label: 'Сердце' },
  { key: 'star', emoji: '⭐', label: 'Звезда' },
  { key: 'pentagon', emoji: '🛡️', label: 'Щит' },
  { key: 'flower', emoji: '🌸', label: 'Цветок' },
];

/** Records a video note above the dimmed chat. The buttons replace the text. */
export function RoundRecorder({ chat, sendContext, trayId, notices, setMode, setError, fail }: ComposerTools) {
  const placeId = writingPlaceOf(chat.id, sendContext);
  const recording = useRoundRecording((state) => state.recording);
  // Without a recording in the store, as before opening or after the end, these defaults show a
  // circle that isn't ready.
  const { isReady = false, shape = 'circle', facing, startedAt } = recording ?? {};
  // Keeps the display at the limit if the timer that stops the recording fires late.
  const seconds = Math.min(MAX_ROUND_SECONDS, useSecondsSince(startedAt));
  const close = () => setMode('text');
  const cancel = () => {
    setError('');
    // Releases the camera only if the recording belongs to this place. The end callback isn't
    // called on this path, so the recorder is closed here.
    cancelRoundRecording(placeId);
    close();
  };
  useDismissKeys(cancel);

  // The recording keeps this callback and may call it much later. As an effect event, it then uses
  // the setters of the latest render.
  const handleEnd = useEffectEvent((error?: Error) => {
    if (error) setError(error.message);
    close();
  });
  const open = useEffectEvent(async () => {
    setError('');
    // Checked before opening, so that the camera isn't requested in vain.
    if (pendingAttachments(trayId).length > 0) {
      handleEnd(new Error('Видеосообщение отправляется отдельно — сначала отправьте или уберите другие вложения'));
      return;
    }
    try {
      await openRoundRecording(placeId, (error) => handleEnd(error));
    } catch (error) {
      // The camera is already released when opening fails, so only the message and the mode
      // remain.
      fail(error, (error as Error).message);
      close();
    }
  });
  // The start time is set once the film is running. An open camera alone doesn't count.
  const isRecording = startedAt !== undefined;
  // As with voice messages, only its own buttons and leaving the chat discard it.
  const leave = useEffectEvent(() =>
    isRecording && isChatOpen(chat.id) ? void stopRoundRecording() : cancelRoundRecording(placeId),
  );
  // The cleanup must settle the recording, which would otherwise outlive the component with the
  // camera on.
  useEffect(() => {
    void open();
    return () => leave();
  }, [placeId]);

  useEffect(() => {
    if (!isRecording) return;
    notices.setRecordingActivity(true);
    notices.emitRecordingStatus('recording_round');
    return () => {
      notices.setRecordingActivity(false);
      notices.emitRecordingStatus(null);
    };
  }, [isRecording, notices]);
  // Stopping calls the end callback, which closes the recorder. Without a film there is nothing to
  // keep, and the cleanup on unmounting releases the camera.
  const keep = () => (isRecording ? void stopRoundRecording() : close());
  const handleCall = useEffectEvent(keep);
  useEffect(() => onCallTaken(() => handleCall()), []);
  useCover(null, keep);

  // A failed start leaves the camera open, so the error is shown and the recorder stays for
  // another try.
  const run = (action: () => Promise<void>) => {
    setError('');
    action().catch((error: unknown) => setError((error as Error).message));
  };

  // The picture's frame appears only when the camera is ready. Its ref function is declared
  // outside the component and so stays the same, which keeps later renders from moving the video
  // again. The progress bar is a share of the limit: 15 of 60 seconds fill 25%.
  return (
    <>
      <div className={styles.layer}>
        <RoundShapeClipPaths />
        <div className={styles.view} style={{ clipPath: roundShapeClipPath(shape) }}>
          {isReady && <div ref={showPreview} className={styles.picture} />}
          {!isRecording && <span className={styles.note}>{isReady ? 'Нажмите ●' : 'Подключаем камеру…'}</span>}
        </div>
        {isRecording ? (
          <div className={styles.progress}>
            <span>{formatMediaDuration(seconds)}</span>
            <span className={styles.track}>
              <i style={{ width: `${Math.min(100, (seconds / MAX_ROUND_SECONDS) * 100)}%` }} />
            </span>
          </div>
        ) : (
          <div className={styles.shapes} role="group" aria-label="Форма кружка">
            {ROUND_SHAPES.map(({ key, emoji, label }) => (
              <button
                key={key}
                type="button"
                {...named(label)}
                aria-pressed={key === shape}
                onClick={() => setRoundShape(key)}
              >
                <EmojiPicture emoji={emoji} size={26} />
              </button>
            ))}
          </div>
        )}
      </div>
      <div className={styles.row}>
        <IconBtn icon="trash" size={22} title="Отмена" onClick={cancel} />
        <IconBtn
          icon="refresh"
          size={22}
          title={facing === 'environment' ? 'Включить фронтальную камеру' : 'Включить заднюю камеру'}
          aria-label="Переключить фронтальную и заднюю камеру"
          className={styles.flip}
          disabled={!isReady}
          onClick={() => run(flipRoundCamera)}
        />
        {isRecording ? (
          <IconBtn
            data-guarded
            icon="check"
            title="Готово — прикрепить"
            className={styles.done}
            onClick={() => run(stopRoundRecording)}
          />
        ) : (
          <button
            type="button"
            {...named('Начать запись')}
            className={styles.record}
            disabled={!isReady}
            onClick={() => run(startRoundRecording)}
          />
        )}
      </div>
    </>
  );
}

/** Shows the preview, which belongs to the recording and not to this component. */
function showPreview(frame: HTMLDivElement | null): void {
  // React also calls this with null when the frame goes away, and there is no preview after a
  // release.
  const preview = roundPreview();
  if (!frame || !preview) return;
  frame.append(preview);
  // The video has stopped because its element was moved in the page.
  preview.play().catch(() => {});
}
