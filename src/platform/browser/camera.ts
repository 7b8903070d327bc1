/** Chooses a camera, switches its light, and takes photos with the shell's own camera. */

import { isNativeApp } from '../app-kind';
import { readNativeFile } from '../phone/files';
import { NativePermissionDeniedError, requestPermission } from './permissions';

export type CameraFacing = 'user' | 'environment';

/**
 * The video constraints that choose a camera. If the previous camera does not report its side, the next camera of the
 * device is chosen. Fails with "single_camera" if there is no other one.
 */
export async function cameraConstraints(
  facing: CameraFacing,
  previous?: MediaTrackSettings,
): Promise<MediaTrackConstraints> {
  if (!previous?.deviceId || previous.facingMode) return { facingMode: { ideal: facing } };
  const cameras = await listCameras();
  const nextIndex = (cameras.findIndex(({ deviceId }) => deviceId === previous.deviceId) + 1) % cameras.length;
  const next = cameras[nextIndex];
  if (!next || cameras.length < 2) throw new Error('single_camera');
  return { deviceId: { exact: next.deviceId } };
}

export function trackFacingMode(track: MediaStreamTrack | undefined, fallback: CameraFacing): CameraFacing {
  const facing = track?.getSettings().facingMode;
  return facing === 'user' || facing === 'environment' ? facing : fallback;
}

export async function listCameras(): Promise<MediaDeviceInfo[]> {
  const devices = (await navigator.mediaDevices?.enumerateDevices()) ?? [];
  return devices.filter(({ kind }) => kind === 'videoinput');
}

/** Switches the light beside the camera. Fails if the camera has none. */
export async function setTorch(track: MediaStreamTrack, on: boolean): Promise<void> {
  const torch: MediaTrackConstraintSet & { torch: boolean } = { torch: on };
  await track.applyConstraints({ advanced: [torch] });
}

/**
 * Lets the user take a photo with the phone's camera app. Null if the app returns no photo. Fails with
 * `NativePermissionDeniedError`, or with a message that contains "cancel" if the user cancels.
 */
export async function takeNativePhoto(): Promise<File | null> {
  if (!isNativeApp()) throw new Error('Native camera unavailable');
  if ((await requestPermission('camera')) !== 'granted') throw new NativePermissionDeniedError('camera');
  const { Camera } = await import('@capacitor/camera');
  const photo = await Camera.takePhoto({ quality: 100, correctOrientation: true, includeMetadata: true });
  const address = photo.webPath ?? photo.uri;
  if (!address) return null;
  const format = photo.metadata?.format || 'jpeg';
  const file = await readNativeFile(address, `photo-${Date.now()}.${format}`);
  return file.type.startsWith('image/') ? file : new File([file], file.name, { type: `image/${format}` });
}
