/** Microphone, camera and loudspeaker in the middle of a call. */

import { guardAgainstFeedback } from './call-connection';
import { openMicrophone, SPEECH, stopMediaTracks } from './call-media';
import { type CallAudioDevice, selectPlatformCallAudioDevice, setPlatformSpeaker } from './call-platform';
import { liveSession, useCallStore } from './call-store';
import { currentCall, emitMediaState, type RunningCall } from './current-call';

export function toggleMicrophone(): void {
  const call = currentCall();
  if (!call?.localStream) return;
  useCallStore.setState(({ microphoneEnabled }) => ({ microphoneEnabled: !microphoneEnabled }));
  call.applyMicrophone();
  emitMediaState();
}

export function toggleCamera(): void {
  const call = currentCall();
  if (!call?.localStream || liveSession()?.kind !== 'video') return;
  const cameraEnabled = !useCallStore.getState().cameraEnabled;
  useCallStore.setState({ cameraEnabled });
  for (const track of call.localStream.getVideoTracks()) track.enabled = cameraEnabled;
  emitMediaState();
}

export const toggleSpeaker = (): Promise<void> =>
  changeAudio(async (call) => {
    const speakerEnabled = await call.during(setPlatformSpeaker(!useCallStore.getState().speakerEnabled));
    await keepSpeechClean(call);
    useCallStore.setState({ speakerEnabled });
  });

/** Speaks and hears by another device; when that fails, the present one stays. */
export const selectAudioDevice = (device: CallAudioDevice): Promise<void> =>
  changeAudio(async (call) => {
    if (device.kind === 'microphone') return changeMicrophone(call, device.id);
    const { speaker } = await call.during(selectPlatformCallAudioDevice(device.id));
    await keepSpeechClean(call);
    useCallStore.setState({ speakerEnabled: speaker });
  });

async function changeMicrophone(call: RunningCall, deviceId: string): Promise<void> {
  const stream = await call.during(openMicrophone(deviceId), stopMediaTracks);
  const [track] = stream.getAudioTracks();
  if (!track) throw new Error('Выбранный микрофон недоступен.');
  track.enabled = useCallStore.getState().microphoneEnabled && !call.feedback.isHolding;
  try {
    await call.replaceTrack(track);
  } catch (error) {
    track.stop();
    throw error;
  }
  guardAgainstFeedback(call);
}

/** One change at a time. A phone's route clicks and hums while it changes: nobody has to hear that. */
async function changeAudio(change: (call: RunningCall) => Promise<void>): Promise<void> {
  const call = currentCall();
  if (!call?.localStream || call.isChangingAudio) return;
  call.isChangingAudio = true;
  for (const track of call.localStream.getAudioTracks()) track.enabled = false;
  try {
    await change(call);
    emitMediaState();
  } catch (error) {
    if (!call.isOver) throw error;
  } finally {
    call.isChangingAudio = false;
    call.applyMicrophone();
  }
}

/** Some phones forget it with the route. */
async function keepSpeechClean({ localStream }: RunningCall): Promise<void> {
  const tracks = localStream?.getAudioTracks() ?? [];
  await Promise.allSettled(tracks.map((track) => track.applyConstraints(SPEECH)));
}
