/** Opens the camera and microphone for a video note. */

import { ensureCallPermissions } from '../../calls/call-platform';
import { type CameraFacing, cameraConstraints } from '../../platform/browser/camera';
import { NativePermissionDeniedError } from '../../platform/browser/permissions';
import { isSwitchOn } from '../../core/stores/switches';
import { stopTracks } from './record-stream';

/** Almost square, so that little of the picture is cut off. */
const PICTURE: MediaTrackConstraints = {
  width: { ideal: 720, max: 1280 },
  height: { ideal: 720, max: 1280 },
  aspectRatio: { ideal: 1 },
  frameRate: { ideal: 30, max: 30 },
};

export async function openRoundCamera(): Promise<MediaStream> {
  if (!(await ensureCallPermissions(true))) throw new NativePermissionDeniedError('camera');
  return navigator.mediaDevices.getUserMedia({
    video: { ...PICTURE, facingMode: { ideal: 'user' } },
    audio: {
      echoCancellation: isSwitchOn('echoSuppression'),
      noiseSuppression: isSwitchOn('noiseCancellation'),
      autoGainControl: false,
      channelCount: { exact: 1 },
      sampleRate: { ideal: 48_000 },
      sampleSize: { ideal: 16 },
    },
  });
}

/**
 * Replaces the camera of a stream. Many phones can use only one camera at a time, so the old one is stopped first. If
 * the new one fails, the old one is opened again.
 */
export async function changeCamera(stream: MediaStream, facing: CameraFacing, isWanted: () => boolean): Promise<void> {
  const [old] = stream.getVideoTracks();
  const before = old?.getSettings() ?? {};
  const choice = await cameraConstraints(facing, before);
  if (!isWanted()) return;
  old?.stop();
  try {
    await addPicture(stream, choice, isWanted);
  } catch (error) {
    const same = before.deviceId ? { deviceId: { exact: before.deviceId } } : { facingMode: before.facingMode };
    if (isWanted()) await addPicture(stream, same, isWanted);
    throw error;
  } finally {
    if (old) stream.removeTrack(old);
  }
}

async function addPicture(stream: MediaStream, choice: MediaTrackConstraints, isWanted: () => boolean): Promise<void> {
  const opened = await navigator.mediaDevices.getUserMedia({ video: { ...PICTURE, ...choice } });
  if (isWanted()) opened.getVideoTracks().forEach((track) => stream.addTrack(track));
  else stopTracks(opened);
}
