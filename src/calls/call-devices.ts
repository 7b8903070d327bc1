/** Changes the microphone and loudspeaker during a call. */

import { guardAgainstFeedback } from './call-connection';
import { openMicrophone, SPEECH, stopMediaTracks } from './call-media';
import { type CallAudioDevice, selectPlatformCallAudioDevice, setPlatformSpeaker } from './call-platform';
import { useCallStore } from './call-store';
import { currentCall, emitMediaState, type RunningCall } from './current-call';

export function toggleMicrophone(): void {
  const call = currentCall();
  if (!call?.localStream) return;
  useCallStore.setState(({ microphoneEnabled }) => ({ microphoneEnabled: !microphoneEnabled }));
  call.applyMicrophone();
  emitMediaState();
}

export const toggleSpeaker = (): Promise<void> =>
  changeAudio((call) => changeRoute(call, () => setPlatformSpeaker(!useCallStore.getState().speakerEnabled)));

/** Changes the audio device. If this fails, the present one stays. */
export const selectAudioDevice = (device: CallAudioDevice): Promise<void> =>
  changeAudio((call) =>
    device.kind === 'microphone'
      ? changeMicrophone(call, device.id)
      : changeRoute(call, () => selectPlatformCallAudioDevice(device.id)),
  );

/**
 * Changes the phone's audio route. `change` resolves with whether the loudspeaker is on. The microphone is off
 * meanwhile, because the change makes noise.
 */
async function changeRoute(call: RunningCall, change: () => Promise<boolean>): Promise<void> {
  const tracks = call.localStream?.getAudioTracks() ?? [];
  for (const track of tracks) track.enabled = false;
  const speakerEnabled = await call.during(change());
  // Some phones reset these settings when the route changes.
  await Promise.allSettled(tracks.map((track) => track.applyConstraints(SPEECH)));
  if (!call.isOver) useCallStore.setState({ speakerEnabled });
}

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

/** Runs one change at a time. Others are ignored until it ends. */
async function changeAudio(change: (call: RunningCall) => Promise<void>): Promise<void> {
  const call = currentCall();
  if (!call?.localStream || call.isChangingAudio) return;
  call.isChangingAudio = true;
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
