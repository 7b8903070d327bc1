/** The camera of a scanner. Shows its picture in a video element and looks for codes. */

import { isNativeApp } from '../../platform/app-kind';
import { type CameraFacing, cameraConstraints } from '../../platform/browser/camera';
import { canReadCanvas } from '../../platform/browser/canvas';
import { NativePermissionDeniedError, requestPermission } from '../../platform/browser/permissions';
import { type LiveScan, startLiveBarcodeScan } from './barcode-reader';

const PLAY_LIMIT_MS = 8000;

interface ScannerCamera extends LiveScan {
  facing: CameraFacing;
  /** The settings of the previous camera, when another one is wanted. */
  previous?: MediaTrackSettings;
}

/** Opens the camera until the signal aborts. Fails if the device fails or the user refuses. */
export async function startScannerCamera({ facing, previous, ...scan }: ScannerCamera): Promise<MediaStreamTrack> {
  const { video, signal } = scan;
  if (!navigator.mediaDevices || !canReadCanvas()) throw new Error('No camera access');
  if (isNativeApp() && (await requestPermission('camera')) !== 'granted') {
    throw new NativePermissionDeniedError('camera');
  }
  signal.throwIfAborted();
  const stream = await navigator.mediaDevices.getUserMedia({
    audio: false,
    video: { ...(await cameraConstraints(facing, previous)), width: { ideal: 1280 }, height: { ideal: 720 } },
  });
  const release = () => {
    for (const track of stream.getTracks()) track.stop();
    if (video.srcObject === stream) video.srcObject = null;
  };
  try {
    signal.throwIfAborted();
    signal.addEventListener('abort', release);
    video.srcObject = stream;
    await playWithin(video, PLAY_LIMIT_MS);
    await startLiveBarcodeScan(scan);
  } catch (error) {
    release();
    throw error;
  }
  const [track] = stream.getVideoTracks();
  if (!track) throw new Error('No video');
  return track;
}

/** Switches to the other camera without a new track. Fails if the device cannot do that. */
export async function flipScannerCamera(track: MediaStreamTrack, facing: CameraFacing): Promise<void> {
  await track.applyConstraints({ facingMode: { exact: facing } });
}

async function playWithin(video: HTMLVideoElement, limitMs: number): Promise<void> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const limit = new Promise<never>((_resolve, reject) => {
    timer = setTimeout(() => reject(new Error('The camera sends no picture')), limitMs);
  });
  try {
    // If the browser refuses to play, the element starts by itself as soon as the browser allows it.
    await Promise.race([video.play().catch(() => undefined), limit]);
  } finally {
    clearTimeout(timer);
  }
}
