import { useEffect, useEffectEvent, useLayoutEffect, useRef } from 'react';
import { onCallTaken } from '../../calls/call-store';
import { messageOf } from '../../core/api/api-errors';
import { isChatOpen } from '../../core/stores/chat-store';
import { formatMediaDuration } from '../../core/text/times';
import { IconBtn } from '../../ui/controls/IconBtn';
import { nameHeir } from '../../ui/focus/lost-focus';
import { useCover } from '../../ui/layers/covers';
import { useDismissKeys } from '../../ui/layers/use-dismiss-keys';
import type { ComposerTools } from '../attachments';
import { writingPlaceOf } from '../writing-place';
import { MICROPHONE_GONE } from './record-stream';
import { RecordingWaveform } from './RecordingWaveform';
import { useSecondsSince } from './use-seconds-since';
import { cancelVoiceRecording, startVoiceRecording, stopVoiceRecording, useVoiceRecording } from './voice-recording';
import styles from './VoiceRecorder.module.css';

const SHOWN_WORDS = 40;

/**
 * Replaces the text while a voice message is recorded. The recording lasts as long as this component. Only its own buttons and
 * leaving the chat discard it. Otherwise it waits beside the text.
 */
export function VoiceRecorder({ chat, sendContext, notices, setMode, setError, fail }: ComposerTools) {
  const placeId = writingPlaceOf(chat.id, sendContext);
  const recording = useVoiceRecording((state) => state.recording);
  const { startedAt, stream, transcript = '' } = recording ?? {};
  const seconds = useSecondsSince(startedAt);

  const start = useEffectEvent(async () => {
    setError('');
    try {
      await startVoiceRecording(placeId, { isSecret: chat.kind === 'secret' });
    } catch (error) {
      fail(error, (error as Error).message);
      setMode('text');
    }
  });
  const keep = () =>
    stopVoiceRecording(placeId).catch((error: unknown) =>
      setError(messageOf(error, 'Голосовое сообщение не записалось')),
    );
  const drop = () => cancelVoiceRecording(placeId);
  // In an open chat, something else has taken the recorder's place, such as selected messages.
  const leave = useEffectEvent(() => (isChatOpen(chat.id) ? void keep() : drop()));
  useEffect(() => {
    void start();
    return () => leave();
  }, [placeId]);

  const isRunning = startedAt !== undefined;
  const done = useRef<HTMLButtonElement>(null);
  // The button that has started the recording has disappeared. The next press of a key can end the recording.
  useLayoutEffect(() => nameHeir(() => done.current), []);
  useEffect(() => {
    if (!isRunning) return;
    notices.setRecordingActivity(true);
    notices.emitRecordingStatus('recording_voice');
    return () => {
      notices.setRecordingActivity(false);
      notices.emitRecordingStatus(null);
    };
  }, [isRunning, notices]);

  const handleCancel = () => {
    drop();
    setMode('text');
  };
  useDismissKeys(handleCancel);

  const handleStop = () => {
    setMode('text');
    void keep();
  };
  // A call must not be recorded. It ends the recording, and the part recorded before waits beside the text.
  const handleCall = useEffectEvent(handleStop);
  useEffect(() => onCallTaken(() => handleCall()), []);
  // So does a microphone that is disconnected, as with a headset. The user may be speaking on without looking.
  const handleDisconnected = useEffectEvent(() => {
    handleStop();
    setError(MICROPHONE_GONE);
  });
  useEffect(() => {
    const microphone = stream?.getAudioTracks()[0];
    if (!microphone) return undefined;
    microphone.onended = () => handleDisconnected();
    // A call that ends the recording may take the microphone away before the last words are stored.
    return () => {
      microphone.onended = null;
    };
  }, [stream]);
  // A notification or a link from outside may open another chat, and does the same.
  useCover(null, handleStop, { enabled: isRunning });

  return (
    <div className={styles.row}>
      <IconBtn icon="trash" size={22} title="Отмена" aria-label="Отменить запись" onClick={handleCancel} />
      <span className={styles.time} data-is-running={isRunning || undefined}>
        {formatMediaDuration(seconds)}
      </span>
      {transcript ? (
        <span className={styles.words} title={transcript}>
          <span>{transcript.slice(-SHOWN_WORDS)}</span>
        </span>
      ) : (
        <span className={styles.level}>{stream && <RecordingWaveform stream={stream} />}</span>
      )}
      <IconBtn
        ref={done}
        data-guarded
        icon="check"
        title="Отправить голосовое"
        className={styles.done}
        disabled={!isRunning}
        onClick={handleStop}
      />
    </div>
  );
}
