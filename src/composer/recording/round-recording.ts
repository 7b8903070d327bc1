/**
 * The present recording of a video note. Like a voice message, it belongs to a chat or its comments and not to the
 * component that shows it. The same is true of the preview, which is the source of the recorded video.
 */

import { create } from 'zustand';
import { onAppEvent } from '../../core/events';
import { isRecent } from '../../core/is-recent';
import { claimPlayback } from '../../message/audio/playback-registry';
import { type CameraFacing, trackFacingMode } from '../../platform/browser/camera';
import { hapticImpact } from '../../platform/browser/haptics';
import { pause } from '../../platform/browser/pause';
import { isNativePermissionDeniedError, mediaPermissionStateFromError } from '../../platform/browser/permissions';
import { NativePermissionDeniedError } from '../../platform/browser/permissions';
import { addRecording } from '../attaching/pending-attachments';
import { prepareIndexing } from './index-recording';
import { MICROPHONE_GONE, recordStream, stopTracks, type StreamRecording } from './record-stream';
import { changeCamera, openRoundCamera } from './round-camera';
import { cropToSquareStream, type SquareStream } from './square-stream';

export const MAX_ROUND_SECONDS = 60;
const FRAME_WAIT_MS = 5000;
const FRAME_CHECK_MS = 50;

interface RoundRecording {
  placeId: string;
  facing: CameraFacing;
  shape: string;
  isReady: boolean;
  /** Missing while nothing is being recorded. */
  startedAt?: number;
}

export const useRoundRecording = create<{ recording: RoundRecording | null }>()(() => ({ recording: null }));

/** The resources of one opened camera. Its steps stop when the camera is closed or opened again. */
interface Session {
  preview: HTMLVideoElement;
  camera?: MediaStream;
  square?: SquareStream;
  film?: StreamRecording & { addIndex: ReturnType<typeof prepareIndexing> };
  isBusy?: boolean;
  timer?: ReturnType<typeof setTimeout>;
  onEnd: (error?: Error) => void;
}

let session: Session | null = null;

/** The preview of the open camera. */
export const roundPreview = (): HTMLVideoElement | undefined => session?.preview;

/**
 * Opens the camera and microphone for a chat or its comments, unless they are already open there. `onEnd` is called
 * when the recording ends on its own, with an error if it has failed.
 */
export async function openRoundRecording(placeId: string, onEnd: Session['onEnd']): Promise<void> {
  if (session) {
    session.onEnd = onEnd;
    return;
  }
  const own: Session = { preview: createPreview(), onEnd };
  session = own;
  useRoundRecording.setState({ recording: { placeId, facing: 'user', shape: 'circle', isReady: false } });
  try {
    const camera = await openRoundCamera();
    if (session !== own) {
      stopTracks(camera);
      return;
    }
    own.camera = camera;
    showCamera(own, 'user');
    patchRecording({ isReady: true });
  } catch (error) {
    if (session !== own) return;
    release();
    throw describeOpening(error);
  }
}

/** Starts the recording. If this fails, the camera stays open. */
export async function startRoundRecording(): Promise<void> {
  const own = session;
  if (!own?.camera || own.film || own.isBusy) return;
  own.isBusy = true;
  claimPlayback('recording');
  try {
    await waitForFrame(own);
    const hasSound = own.camera.getAudioTracks().some(({ readyState, enabled }) => readyState === 'live' && enabled);
    if (session !== own) return;
    if (!hasSound) throw new Error('no_sound');
    own.square = cropToSquareStream(own.preview, own.camera);
    const film = await recordStream(own.square.stream, { ...FILM, onError: () => breakOff(own) });
    if (session !== own) {
      film.cancel();
      return;
    }
    own.film = { ...film, addIndex: prepareIndexing() };
    own.timer = setTimeout(() => void stopRoundRecording(), MAX_ROUND_SECONDS * 1000);
    // The film would go on without sound.
    const [microphone] = own.camera.getAudioTracks();
    if (microphone) microphone.onended = () => void stopRoundRecording(new Error(MICROPHONE_GONE));
    patchRecording({ startedAt: Date.now() });
  } catch (error) {
    if (session !== own) return;
    own.square?.stop();
    const text = 'Не удалось начать запись кружка. Проверьте камеру и микрофон и попробуйте ещё раз';
    throw new Error(text, { cause: error });
  } finally {
    own.isBusy = false;
  }
}

const FILM = {
  types: [
    'video/mp4;codecs=avc1.42E01E,mp4a.40.2',
    'video/mp4',
    'video/webm;codecs=vp9,opus',
    'video/webm;codecs=vp8,opus',
    'video/webm',
  ],
  fallbackType: 'video/webm',
  videoBitsPerSecond: 4_000_000,
  audioBitsPerSecond: 192_000,
};

/** Ends the recording, closes the camera and adds the video to the waiting files. The reason is told to the user. */
export async function stopRoundRecording(reason?: Error): Promise<void> {
  const own = session;
  const { recording } = useRoundRecording.getState();
  if (!own?.film || !recording) return;
  const { film, onEnd } = own;
  clearTimeout(own.timer);
  own.film = undefined;
  const finish = async () => {
    const recorded = await film.stop();
    if (session === own) release();
    onEnd(recorded.size > 0 ? reason : new Error('Кружок не записался. Попробуйте ещё раз'));
    if (recorded.size === 0) return null;
    const content = await film.addIndex(recorded);
    // Without the codecs: the storage refuses a type with a comma.
    const type = content.type.includes('mp4') ? 'video/mp4' : 'video/webm';
    const file = new File([content], `round-${Date.now()}.${type.slice(6)}`, { type });
    return { file, kind: 'round' as const, shape: recording.shape };
  };
  await addRecording(recording.placeId, finish());
}

/** Closes the camera and discards the recording. */
export function cancelRoundRecording(placeId: string): void {
  if (useRoundRecording.getState().recording?.placeId === placeId) release();
}

/** Switches to the other camera, even during a recording. */
export async function flipRoundCamera(): Promise<void> {
  const own = session;
  const { recording } = useRoundRecording.getState();
  if (!own?.camera || !recording || own.isBusy) return;
  if (own.film && !own.square?.isDrawn) {
    throw new Error('На этом устройстве камеру можно переключить до начала записи');
  }
  own.isBusy = true;
  const facing = recording.facing === 'user' ? 'environment' : 'user';
  try {
    await changeCamera(own.camera, facing, () => session === own);
    if (session !== own) return;
    showCamera(own, facing);
    hapticImpact('light');
  } catch (error) {
    if (session !== own) return;
    showCamera(own, recording.facing);
    const text = 'Не удалось переключить камеру. Проверьте доступность второй камеры.';
    throw new Error(text, { cause: error });
  } finally {
    own.isBusy = false;
  }
}

export const setRoundShape = (shape: string): void => patchRecording({ shape });

onAppEvent('chat-replaced', ({ placeholderId, chatId }) => {
  if (useRoundRecording.getState().recording?.placeId === placeholderId) patchRecording({ placeId: chatId });
});

function breakOff(own: Session): void {
  if (session !== own) return;
  release();
  own.onEnd(new Error('Ошибка записи кружка. Проверьте камеру и микрофон и попробуйте ещё раз'));
}

function release(): void {
  const own = session;
  session = null;
  useRoundRecording.setState({ recording: null });
  if (!own) return;
  clearTimeout(own.timer);
  own.film?.cancel();
  own.square?.stop();
  stopTracks(own.camera);
  own.preview.srcObject = null;
  own.preview.remove();
}

function createPreview(): HTMLVideoElement {
  const preview = document.createElement('video');
  preview.muted = true;
  preview.playsInline = true;
  return preview;
}

function showCamera({ preview, camera }: Session, wanted: CameraFacing): void {
  if (!camera) return;
  patchRecording({ facing: trackFacingMode(camera.getVideoTracks()[0], wanted) });
  preview.srcObject = camera;
  preview.play().catch(() => {
    // The start of the recording tries again, and reports a missing picture.
  });
}

async function waitForFrame(own: Session): Promise<void> {
  const { preview } = own;
  await preview.play().catch(() => {});
  const askedAt = Date.now();
  while (session === own) {
    if (preview.readyState >= HTMLMediaElement.HAVE_CURRENT_DATA && preview.videoWidth > 0) return;
    if (!isRecent(askedAt, FRAME_WAIT_MS)) throw new Error('no_picture');
    await pause(FRAME_CHECK_MS);
  }
}

function describeOpening(error: unknown): Error {
  if (isNativePermissionDeniedError(error)) return error;
  if (mediaPermissionStateFromError(error) === 'denied') return new NativePermissionDeniedError('camera');
  const text = 'Не удалось открыть камеру. Проверьте, что устройство подключено и не занято другим приложением.';
  return new Error(text, { cause: error });
}

function patchRecording(patch: Partial<RoundRecording>): void {
  const { recording } = useRoundRecording.getState();
  if (recording) useRoundRecording.setState({ recording: { ...recording, ...patch } });
}
