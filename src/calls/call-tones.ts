/** The sounds of a ringing call. In the phone shell, the phone itself rings. */

import { loadSettings } from '../core/api/save-settings';
import { useSettingsStore } from '../core/stores/settings-store';
import { isSwitchOn } from '../core/stores/switches';
import { isNativeApp } from '../platform/app-kind';
import { sharedAudioContext } from '../platform/browser/audio-context';
import { runWhenIdle } from '../platform/browser/idle';
import { liveSession, useCallStore } from './call-store';

interface Tone {
  everyMs: number;
  /** Vibrations and pauses in turn, in milliseconds. */
  vibration?: number[];
  notes: { frequency: number; at: number; seconds: number }[];
}

const TONES: Record<'incoming' | 'outgoing', Tone> = {
  incoming: {
    everyMs: 2400,
    vibration: [0, 220, 120, 320],
    notes: [
      { frequency: 523.25, at: 0, seconds: 0.18 },
      { frequency: 659.25, at: 0.24, seconds: 0.22 },
    ],
  },
  outgoing: { everyMs: 3500, notes: [{ frequency: 425, at: 0, seconds: 0.8 }] },
};
const LEVEL = 0.045;
const GESTURES = ['pointerdown', 'keydown'] as const;

/** Plays the sounds that the call and the settings ask for. Browsers allow sound only after the user's first press. */
export function watchCallTones(): () => void {
  if (isNativeApp()) return () => {};
  let context: AudioContext | null = null;
  let sounding: { tone: Tone; stop: () => void } | null = null;
  let isOver = false;

  const sync = () => {
    const tone = context?.state === 'running' ? wantedTone() : null;
    if (tone === (sounding?.tone ?? null)) return;
    sounding?.stop();
    sounding = tone && context ? { tone, stop: repeatTone(context, tone) } : null;
  };
  const stopWaiting = () => {
    for (const gesture of GESTURES) window.removeEventListener(gesture, unlock, true);
  };
  const unlock = () => {
    stopWaiting();
    // Opening the audio takes a tenth of a second and would delay the response to the first press.
    runWhenIdle(() => {
      if (isOver) return;
      context = sharedAudioContext();
      context?.addEventListener('statechange', sync);
      sync();
    });
  };

  // The first press may have come before this code was loaded. Firefox 115 does not tell, but stays silent until then.
  if (navigator.userActivation?.hasBeenActive ?? true) unlock();
  else for (const gesture of GESTURES) window.addEventListener(gesture, unlock, true);
  const stops = [
    useCallStore.subscribe(sync),
    useCallStore.subscribe(({ session }, { session: before }) => {
      if (session?.phase === 'incoming' && session.id !== before?.id) lookForSilence();
    }),
    useSettingsStore.subscribe(sync),
    stopWaiting,
  ];
  return () => {
    isOver = true;
    for (const stop of stops) stop();
    context?.removeEventListener('statechange', sync);
    sounding?.stop();
  };
}

/** The user may have asked for silence on another page or device, of which this page hears only when it is in front. */
const lookForSilence = () =>
  void loadSettings().catch(() => {
    // The known settings stay.
  });

function wantedTone(): Tone | null {
  const phase = liveSession()?.phase;
  if (!isSwitchOn('notificationSound')) return null;
  if (phase === 'outgoing') return TONES.outgoing;
  const { doNotDisturbUntil } = useSettingsStore.getState().settings?.extendedSettings ?? {};
  const isDisturbing = Boolean(doNotDisturbUntil) && Date.parse(doNotDisturbUntil ?? '') > Date.now();
  return phase === 'incoming' && !isDisturbing ? TONES.incoming : null;
}

function repeatTone(context: AudioContext, { everyMs, vibration, notes }: Tone): () => void {
  let playing: OscillatorNode[] = [];
  const play = () => {
    if (vibration) navigator.vibrate?.(vibration);
    playing = notes.map((note) => playNote(context, note));
  };
  const timer = setInterval(play, everyMs);
  play();
  return () => {
    clearInterval(timer);
    if (vibration) navigator.vibrate?.(0);
    for (const note of playing) note.disconnect();
  };
}

function playNote(context: AudioContext, { frequency, at, seconds }: Tone['notes'][number]): OscillatorNode {
  const note = new OscillatorNode(context, { frequency });
  const volume = new GainNode(context, { gain: 0 });
  const begin = context.currentTime + at;
  const end = begin + seconds;
  volume.gain.setValueAtTime(0, begin);
  volume.gain.linearRampToValueAtTime(LEVEL, begin + 0.02);
  volume.gain.setValueAtTime(LEVEL, end - 0.035);
  volume.gain.linearRampToValueAtTime(0, end);
  note.connect(volume).connect(context.destination);
  note.start(begin);
  note.stop(end + 0.02);
  note.onended = () => volume.disconnect();
  return note;
}
