/** Records the microphone with the phone's own recorder, or else with the browser's. */

import {
  canUseNativeVoiceRecorder,
  nativeCancelRecording,
  nativeStartRecording,
  nativeStopRecording,
} from '../../platform/phone/recorder';
import { mediaPermissionStateFromError, NativePermissionDeniedError } from '../../platform/browser/permissions';
import { prepareIndexing } from './index-recording';
import { recordStream, stopTracks } from './record-stream';

/**
 * A running recording. Both recorders give the same shape, so the caller needs to know only that
 * `stream` may be null.
 */
export interface VoiceCapture {
  /** Needed to show the volume. Null for the phone's recorder. */
  stream: MediaStream | null;
  /** Returns null when no sound was recorded. */
  stop: () => Promise<{ file: File; durationSec: number } | null>;
  /**
   * Returns nothing to wait for: the phone's recorder may still be stopping afterwards, and its
   * failure is not reported.
   */
  cancel: () => void;
}

interface MicrophoneWishes {
  echoCancellation: boolean;
  noiseSuppression: boolean;
  /** Empty for the system's default microphone. */
  microphoneId: string;
}

const NO_SPACE = 'Недостаточно свободного места на устройстве для записи голосового. Освободите память и повторите.';
const NOT_OPENED = 'Не удалось открыть микрофон. Проверьте, что устройство подключено и не занято другим приложением.';
const NOT_RECORDED = 'Голосовое сообщение не записалось';

/** Resolves when the recording has started. Fails with a missing permission, or with a message for the user. */
export async function openVoiceCapture(wishes: MicrophoneWishes): Promise<VoiceCapture> {
  if (canUseNativeVoiceRecorder()) {
    // Stands outside the `try` below, so that a missing permission or a full device reaches the
    // caller as it is and is not replaced by `NOT_OPENED`. Only null leads on to the browser's
    // recorder.
    const native = await openNativeRecorder();
    if (native) return native;
  }
  try {
    return await openBrowserRecorder(wishes);
  } catch (error) {
    // Turns the browser's refusal into the same error that the phone's recorder gives, so callers
    // handle one type.
    if (mediaPermissionStateFromError(error) === 'denied') throw new NativePermissionDeniedError('microphone');
    throw new Error(NOT_OPENED, { cause: error });
  }
}

/** Null when the phone's recorder does not work. Then the browser's recorder is used. */
async function openNativeRecorder(): Promise<VoiceCapture | null> {
  try {
    await nativeStartRecording();
  } catch (error) {
    const { message } = error as Error;
    // The message serves as a code here and must match exactly. With an unknown one, the function
    // returns null.
    if (message === 'microphone_permission_denied') throw new NativePermissionDeniedError('microphone');
    if (message === 'device_storage_full') throw new Error(NO_SPACE, { cause: error });
    return null;
  }
  return {
    stream: null,
    stop: async () => {
      try {
        const recorded = await nativeStopRecording();
        // An empty result passes through `&&` unchanged, and only a real one is reshaped.
        return recorded && { file: recorded.file, durationSec: recorded.duration };
      } catch (error) {
        const isFull = (error as Error).message === 'device_storage_full';
        throw new Error(isFull ? NO_SPACE : NOT_RECORDED, { cause: error });
      }
    },
    cancel: () => {
      nativeCancelRecording().catch(() => {
        // The recording is discarded anyway.
      });
    },
  };
}

async function openBrowserRecorder(wishes: MicrophoneWishes): Promise<VoiceCapture> {
  const stream = await openMicrophone(wishes);
  try {
    const recording = await recordStream(stream, {
      types: ['audio/webm;codecs=opus', 'audio/ogg;codecs=opus', 'audio/webm'],
      fallbackType: 'audio/webm',
      audioBitsPerSecond: 192_000,
    });
    const startedAt = Date.now();
    const addIndex = prepareIndexing();
    return {
      stream,
      stop: async () => {
        // Measured before waiting for the recorder, so that its finishing work does not count. 2.6
        // seconds become 3, and 0.3 seconds become 1 and not 0.
        const durationSec = Math.max(1, Math.round((Date.now() - startedAt) / 1000));
        const recorded = await recording.stop();
        stopTracks(stream);
        const sound = await addIndex(recorded);
        // The name and type follow the sound that `addIndex` returns, not the one that was
        // recorded.
        const file = new File([sound], `voice-${Date.now()}.${extensionOf(sound.type)}`, { type: sound.type });
        return file.size > 0 ? { file, durationSec } : null;
      },
      cancel: () => {
        recording.cancel();
        stopTracks(stream);
      },
    };
  } catch (error) {
    // Until the capture is returned, nobody else can close the stream. Without this, the
    // microphone would stay open when the recorder fails to start.
    stopTracks(stream);
    throw error;
  }
}

async function openMicrophone({ microphoneId, ...filters }: MicrophoneWishes): Promise<MediaStream> {
  // `ideal` values are only preferences, so a microphone that cannot meet them still opens.
  const sound = { ...filters, autoGainControl: true, channelCount: { ideal: 1 }, sampleRate: { ideal: 48_000 } };
  // Spreading an empty `microphoneId` adds nothing, so no device is demanded then. With an id,
  // `exact` makes the request fail if that device is absent.
  const exact = { ...sound, sampleSize: { ideal: 16 }, ...(microphoneId && { deviceId: { exact: microphoneId } }) };
  try {
    return await navigator.mediaDevices.getUserMedia({ audio: exact });
  } catch (error) {
    // The chosen microphone may be disconnected.
    if (!microphoneId || mediaPermissionStateFromError(error) === 'denied') throw error;
    // The second try names no device, so the browser may take another microphone. It is skipped
    // after a refusal, and when no device was chosen.
    return navigator.mediaDevices.getUserMedia({ audio: sound });
  }
}

/**
 * 'audio/ogg;codecs=opus' gives 'ogg' and 'audio/mp4' gives 'm4a'. An unknown or empty type counts
 * as 'webm'.
 */
function extensionOf(type: string): string {
  if (type.includes('ogg')) return 'ogg';
  return /mp4|m4a/.test(type) ? 'm4a' : 'webm';
}
