/**
 * The present recording of a voice message. There is only one microphone, so there is only one recording. It belongs to
 * a chat or to the comments on a post, and not to the component that shows it: the first message gives a chat another
 * id and a new composer.
 */

import { create } from 'zustand';
import { onAppEvent } from '../../core/events';
import { useSettingsStore } from '../../core/stores/settings-store';
import { isSwitchOn } from '../../core/stores/switches';
import { claimPlayback } from '../../message/audio/playback-registry';
import { addRecording } from '../attaching/pending-attachments';
import { startLiveTranscript } from './live-transcript';
import { openVoiceCapture, type VoiceCapture } from './voice-capture';

interface VoiceRecording {
  placeId: string;
  /** Missing until the recording has started. */
  startedAt?: number;
  stream?: MediaStream | null;
  /** The transcript of the browser's speech recognition. */
  transcript: string;
}

export const useVoiceRecording = create<{ recording: VoiceRecording | null }>()(() => ({ recording: null }));

interface Run {
  capture?: VoiceCapture;
  endTranscript?: () => void;
}

let current: Run | null = null;
/**
 * The last opening of a recorder. A new one waits for it, so that cancelling the old recorder cannot stop the new one.
 */
let lastOpening: Promise<unknown> = Promise.resolve();

/**
 * Starts a recording for a chat or its comments, unless one is running there. Fails with a missing permission or a
 * message for the user.
 */
export async function startVoiceRecording(placeId: string, { isSecret }: { isSecret: boolean }): Promise<void> {
  if (current) return;
  const run: Run = {};
  current = run;
  claimPlayback('recording');
  useVoiceRecording.setState({ recording: { placeId, transcript: '' } });
  const opening = lastOpening.then(() => (current === run ? openVoiceCapture(readWishes()) : null));
  lastOpening = opening.then(
    (capture) => {
      if (current !== run) capture?.cancel();
    },
    () => {},
  );
  try {
    const capture = await opening;
    if (current !== run || !capture) return;
    run.capture = capture;
    patchRecording({ startedAt: Date.now(), stream: capture.stream });
    // Browsers may send the sound to another company for speech recognition. So secret chats have no transcript.
    if (capture.stream && !isSecret) {
      run.endTranscript = startLiveTranscript((transcript) => patchRecording({ transcript }));
    }
  } catch (error) {
    if (current !== run) return;
    end();
    throw error;
  }
}

/** Ends the recording at this place and adds it to the waiting files. Fails with a message for the user. */
export async function stopVoiceRecording(placeId: string): Promise<void> {
  if (useVoiceRecording.getState().recording?.placeId !== placeId) return;
  const capture = current?.capture;
  end();
  if (!capture) return;
  const finish = async () => {
    const recorded = await capture.stop();
    if (!recorded) throw new Error('Голосовое сообщение не записалось');
    return { ...recorded, kind: 'voice' as const };
  };
  await addRecording(placeId, finish());
}

/** Discards the recording at this place and releases the microphone. */
export function cancelVoiceRecording(placeId: string): void {
  if (useVoiceRecording.getState().recording?.placeId !== placeId) return;
  const capture = current?.capture;
  end();
  capture?.cancel();
}

onAppEvent('chat-replaced', ({ placeholderId, chatId }) => {
  if (useVoiceRecording.getState().recording?.placeId === placeholderId) patchRecording({ placeId: chatId });
});

function end(): void {
  current?.endTranscript?.();
  current = null;
  useVoiceRecording.setState({ recording: null });
}

function patchRecording(patch: Partial<VoiceRecording>): void {
  const { recording } = useVoiceRecording.getState();
  if (recording) useVoiceRecording.setState({ recording: { ...recording, ...patch } });
}

const readWishes = () => ({
  echoCancellation: isSwitchOn('echoSuppression'),
  noiseSuppression: isSwitchOn('noiseCancellation'),
  microphoneId: useSettingsStore.getState().settings?.extendedSettings?.microphoneDeviceId ?? '',
});
