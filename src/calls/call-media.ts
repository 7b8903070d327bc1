/** Opens the microphone and camera for a call. */

import { useSettingsStore } from '../core/stores/settings-store';
import { entryOf, toTrimmedString } from '../core/text/values';
import { isNativeApp } from '../platform/app-kind';
import type { CameraFacing } from '../platform/browser/camera';
import { pause } from '../platform/browser/pause';
import type { CallKind } from './call-store';

const NO_CALLS_HERE = 'Звонки не поддерживаются этим браузером.';
const NATIVE_RETRY_MS = 250;

/** The echo of the loudspeaker is removed. The volume is not adjusted, so the user decides how loud to speak. */
export const SPEECH: MediaTrackConstraints = {
  echoCancellation: true,
  noiseSuppression: true,
  autoGainControl: false,
};

/** Fails with a message for the user if calls cannot work here. Some people switch off what calls need. */
export function requireCallSupport(): void {
  if (typeof RTCPeerConnection === 'undefined' || !navigator.mediaDevices?.getUserMedia) {
    throw new Error(NO_CALLS_HERE);
  }
}

const REFUSALS = ['NotAllowedError', 'PermissionDeniedError'];
export const isCaptureRefusal = (error: unknown): boolean => REFUSALS.includes(nameOf(error));

const FAILURES: Record<string, string> = {
  NotAllowedError: 'Разрешите доступ к микрофону и камере в настройках приложения.',
  PermissionDeniedError: 'Разрешите доступ к микрофону и камере в настройках приложения.',
  NotFoundError: 'Микрофон или камера не найдены.',
  DevicesNotFoundError: 'Микрофон или камера не найдены.',
  NotReadableError: 'Микрофон или камера уже используются другим приложением.',
  TrackStartError: 'Микрофон или камера уже используются другим приложением.',
  OverconstrainedError: 'Выбранное устройство сейчас недоступно.',
};

/** The message for the user after a failed call. */
export function describeCallError(error: unknown): string {
  const said = error instanceof Error ? error.message : toTrimmedString(error);
  return entryOf(FAILURES, nameOf(error)) ?? (said || 'Не удалось установить звонок.');
}

/**
 * Opens the microphone and, for a video call, the camera. If the camera is missing or another program uses it, the
 * stream has no video, and the user can switch the camera on later.
 */
export async function openCallMedia(kind: CallKind, facing: CameraFacing): Promise<MediaStream> {
  try {
    return await openDevices(kind, facing);
  } catch (error) {
    if (kind === 'audio' || isCaptureRefusal(error)) throw error;
    return openDevices('audio', facing);
  }
}

async function openDevices(kind: CallKind, facing: CameraFacing): Promise<MediaStream> {
  const plain = { audio: { ...SPEECH, channelCount: 1 }, video: kind === 'video' && { facingMode: facing } };
  try {
    return await capture(buildCallMediaConstraints(kind, facing));
  } catch (error) {
    if (isCaptureRefusal(error) && isNativeApp()) {
      // On a phone, a new permission can take effect a moment later.
      await pause(NATIVE_RETRY_MS);
      return capture(plain).catch(() => Promise.reject(error));
    }
    if (nameOf(error) === 'OverconstrainedError') return capture(plain);
    throw error;
  }
}

function buildCallMediaConstraints(kind: CallKind, facing: CameraFacing): MediaStreamConstraints {
  return { audio: microphoneConstraints(), video: kind === 'video' && cameraConstraintsFor(facing) };
}

/** The microphone that the user has chosen, or the given one. */
function microphoneConstraints(exactId?: string): MediaTrackConstraints {
  const chosen = chosenDevice('microphoneDeviceId');
  return {
    ...SPEECH,
    channelCount: { ideal: 1 },
    sampleRate: { ideal: 48_000 },
    sampleSize: { ideal: 16 },
    ...(chosen && { deviceId: { ideal: chosen } }),
    ...(exactId && { deviceId: { exact: exactId } }),
  };
}

export function cameraConstraintsFor(facing: CameraFacing): MediaTrackConstraints {
  const chosen = chosenDevice('cameraDeviceId');
  return {
    width: { ideal: 1280, max: 1920 },
    height: { ideal: 720, max: 1080 },
    frameRate: { ideal: 30, max: 30 },
    facingMode: { ideal: facing },
    ...(chosen && { deviceId: { ideal: chosen } }),
  };
}

const chosenDevice = (key: 'microphoneDeviceId' | 'cameraDeviceId'): string =>
  toTrimmedString(useSettingsStore.getState().settings?.extendedSettings?.[key]);

/** Opens exactly this microphone. Fails when it is missing. */
export const openMicrophone = (deviceId: string): Promise<MediaStream> =>
  capture({ audio: microphoneConstraints(deviceId) });

export const openCamera = (video: MediaTrackConstraints): Promise<MediaStream> => capture({ video });

export function stopMediaTracks(stream: MediaStream | null): void {
  for (const track of stream?.getTracks() ?? []) track.stop();
}

async function capture(constraints: MediaStreamConstraints): Promise<MediaStream> {
  requireCallSupport();
  const stream = await navigator.mediaDevices.getUserMedia(constraints);
  for (const track of stream.getTracks()) track.contentHint = track.kind === 'audio' ? 'speech' : 'motion';
  return stream;
}

/** Browsers use different error classes, but the same error names. */
const nameOf = (error: unknown): string => (error instanceof Error ? error.name : '');
