/**
 * The voice message that is being recorded. There is one microphone, so there is one recording; it belongs to the
 * place where it is made, a chat or the comments on a post, and not to the component that shows it, since a chat gets
 * another id with its first message.
 */

import { create } from 'zustand';
import { onAppEvent } from '../../core/events';
import { useSettingsStore } from '../../core/stores/settings-store';
import { addRecording } from '../attaching/pending-attachments';
import { startLiveTranscript } from './live-transcript';
import { openVoiceCapture, type VoiceCapture } from './voice-capture';

interface VoiceRecording {
  placeId: string;
  /** Missing until sound is being recorded. */
  startedAt?: number;
  stream?: MediaStream | null;
  /** What was said, as far as the browser understood it. */
  transcript: string;
}

export const useVoiceRecording = create<{ recording: VoiceRecording | null }>()(() => ({ recording: null }));

interface Run {
  capture?: VoiceCapture;
  endTranscript?: () => void;
}

let current: Run | null = null;
/** Starts come one after the other: a recorder that is no longer wanted must not take the next one with it. */
let lastOpening: Promise<unknown> = Promise.resolve();

/** Opens the microphone for a place, unless it records there already. Fails with a missing permission or a text. */
export async function startVoiceRecording(placeId: string, { isSecret }: { isSecret: boolean }): Promise<void> {
  if (current) return;
  const run: Run = {};
  current = run;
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
    // Browsers let others listen to recognise speech.
    if (capture.stream && !isSecret) {
      run.endTranscript = startLiveTranscript((transcript) => patchRecording({ transcript }));
    }
  } catch (error) {
    if (current !== run) return;
    end();
    throw error;
  }
}

/** Puts what was recorded beside the text of its place; fails with what to tell the user. */
export async function stopVoiceRecording(): Promise<void> {
  const capture = current?.capture;
  const placeId = useVoiceRecording.getState().recording?.placeId;
  end();
  if (!capture || !placeId) return;
  const recorded = await capture.stop();
  if (!recorded) throw new Error('Голосовое сообщение не записалось');
  addRecording(placeId, recorded.file, { kind: 'voice', durationSec: recorded.durationSec });
}

/** Drops what is being recorded at a place, and releases the microphone. */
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

function readWishes() {
  const { echoSuppression, noiseCancellation, microphoneDeviceId } =
    useSettingsStore.getState().settings?.extendedSettings ?? {};
  return {
    echoCancellation: echoSuppression !== false,
    noiseSuppression: noiseCancellation !== false,
    microphoneId: microphoneDeviceId ?? '',
  };
}
