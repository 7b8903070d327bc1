import { type CameraFacing, listCameras } from '../platform/browser/camera';
import { cameraConstraintsFor, describeCallError, openCamera, stopMediaTracks } from './call-media';
import { liveSession, useCallStore } from './call-store';
import { currentCall, emitMediaState, type RunningCall } from './current-call';

/** Errors that mean that another camera or program is still using the device. */
const BUSY = ['NotReadableError', 'TrackStartError', 'AbortError'];

/** Switches the camera on or off. Fails with a message for the user if the camera is not free. */
export async function toggleCamera(): Promise<void> {
  const call = currentCall();
  if (!call?.localStream || liveSession()?.kind !== 'video') return;
  const cameraEnabled = !useCallStore.getState().cameraEnabled;
  const isOpen = call.localStream.getVideoTracks().some(({ readyState }) => readyState === 'live');
  try {
    if (cameraEnabled && !isOpen) {
      await showCamera(call, await call.during(openCamera(cameraConstraintsFor(call.facingMode)), stopMediaTracks));
    }
  } catch (error) {
    if (!call.isOver) throw new Error(describeCallError(error), { cause: error });
  }
  if (call.isOver) return;
  useCallStore.setState({ cameraEnabled });
  for (const track of call.localStream.getVideoTracks()) track.enabled = cameraEnabled;
  emitMediaState();
}

/** Switches to the next camera of this device. Fails with a message for the user. */
export async function switchCamera(): Promise<void> {
  const call = currentCall();
  const [old] = call?.localStream?.getVideoTracks() ?? [];
  if (!call || !old || liveSession()?.kind !== 'video') return;
  call.cameraOperation += 1;
  const operation = call.cameraOperation;
  const isCurrent = () => !call.isOver && call.cameraOperation === operation;
  const facing: CameraFacing = call.facingMode === 'user' ? 'environment' : 'user';
  old.onended = null; // Some phones end it when the next one opens.

  try {
    const stream = await openNextCamera(old, facing);
    if (!isCurrent()) return stopMediaTracks(stream);
    await showCamera(call, stream);
    call.facingMode = facing;
  } catch (error) {
    if (!isCurrent()) return;
    if (old.readyState === 'live') throw error;
    await returnToCamera(call);
    throw new Error('Не удалось переключить камеру. Проверьте, что она не занята другим приложением.', {
      cause: error,
    });
  }
}

async function openNextCamera(old: MediaStreamTrack, facing: CameraFacing): Promise<MediaStream> {
  const cameras = await listCameras().catch(() => []);
  const { deviceId } = old.getSettings();
  const next = cameras[(cameras.findIndex((camera) => camera.deviceId === deviceId) + 1) % cameras.length];
  const { deviceId: _chosen, ...wishes } = cameraConstraintsFor(facing);
  try {
    return await openCamera({
      ...wishes,
      ...(cameras.length > 1 && next?.deviceId && { deviceId: { exact: next.deviceId } }),
    });
  } catch (error) {
    if (!isBusy(error)) throw error;
    // Many phones can use only one camera at a time.
    old.stop();
    return openCamera({ facingMode: { ideal: facing } });
  }
}

async function showCamera(call: RunningCall, stream: MediaStream): Promise<void> {
  const [track] = stream.getVideoTracks();
  if (!track) throw new Error('Не удалось включить вторую камеру.');
  const applySwitch = () => {
    track.enabled = useCallStore.getState().cameraEnabled;
  };
  applySwitch();
  try {
    await call.replaceTrack(track);
    // The user may have switched the camera off meanwhile.
    applySwitch();
  } catch (error) {
    track.stop();
    throw error;
  }
}

/** After a failed switch, opens the previous camera again. */
async function returnToCamera(call: RunningCall): Promise<void> {
  try {
    await showCamera(call, await call.during(openCamera({ facingMode: { ideal: call.facingMode } }), stopMediaTracks));
  } catch {
    if (call.isOver) return;
    useCallStore.setState({ cameraEnabled: false });
    emitMediaState();
  }
}

const isBusy = (error: unknown): boolean => error instanceof Error && BUSY.includes(error.name);
