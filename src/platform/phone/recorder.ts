/** The phone's own voice recorder. It continues while the web view is busy. */

import { isNativeApp } from '../app-kind';
import { blobFromBase64 } from './files';
import { loadShellPlugins } from './shell';

const DEFAULT_TYPE = 'audio/aac';
const STORAGE_FULL = /ENOSPC|no space left on device|not enough space/i;
const EXTENSIONS: [RegExp, string][] = [
  [/aac|mp4|m4a/, 'm4a'],
  [/mpeg|mp3/, 'mp3'],
  [/ogg/, 'ogg'],
  [/wav/, 'wav'],
];

export function canUseNativeVoiceRecorder(): boolean {
  return isNativeApp();
}

/**
 * Fails with "device_cannot_record", "microphone_permission_denied", "native_record_start_failed" or
 * "device_storage_full", or with the recorder's own error.
 */
export async function nativeStartRecording(): Promise<void> {
  const { VoiceRecorder } = await loadShellPlugins();
  if (!(await answersYes(VoiceRecorder.canRecord().then(({ value }) => value)))) {
    throw new Error('device_cannot_record');
  }
  const mayRecord =
    (await answersYes(VoiceRecorder.checkPermission().then(({ granted }) => granted))) ||
    (await answersYes(VoiceRecorder.requestPermission().then(({ granted }) => granted)));
  if (!mayRecord) throw new Error('microphone_permission_denied');

  const { started } = await VoiceRecorder.start().catch(throwRecorderError);
  if (!started) throw new Error('native_record_start_failed');
}

/** The recording and its length in seconds, at least 1. Null if there was no sound. */
export async function nativeStopRecording(): Promise<{ file: File; duration: number } | null> {
  const { VoiceRecorder } = await loadShellPlugins();
  const recording = await VoiceRecorder.stop().catch(throwRecorderError);
  if (!recording.data) return null;
  const type = recording.mimeType || DEFAULT_TYPE;
  const blob = blobFromBase64(recording.data, type);
  if (blob.size === 0) return null;
  const extension = EXTENSIONS.find(([pattern]) => pattern.test(type))?.[1] ?? 'm4a';
  return {
    file: new File([blob], `voice-${Date.now()}.${extension}`, { type }),
    duration: Math.max(1, Math.round((recording.durationMs ?? 0) / 1000)),
  };
}

/** Stops recording and deletes the sound. */
export async function nativeCancelRecording(): Promise<void> {
  const { VoiceRecorder } = await loadShellPlugins();
  await VoiceRecorder.stop().catch(throwRecorderError);
}

/** A failed question counts as a "no". */
const answersYes = (answer: Promise<boolean>) => answer.catch(() => false);

function throwRecorderError(error: unknown): never {
  const message = (error as Error | null)?.message;
  if (!message) throw new Error('native_recorder_failed');
  throw STORAGE_FULL.test(message) ? new Error('device_storage_full') : error;
}
