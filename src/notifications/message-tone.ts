import { sharedAudioContext } from '../platform/audio-context';

const FREQUENCY = 880;
const SECONDS = 0.18;
const [LOUD, SILENT] = [0.18, 0.001];

/** A short tone for a new message. Where sound is not allowed yet, none comes, and none comes late. */
export function playMessageTone(): void {
  const context = sharedAudioContext();
  if (context?.state !== 'running') return;
  const [tone, level] = [context.createOscillator(), context.createGain()];
  const start = context.currentTime;
  tone.frequency.value = FREQUENCY;
  level.gain.setValueAtTime(LOUD, start);
  level.gain.exponentialRampToValueAtTime(SILENT, start + SECONDS);
  tone.connect(level).connect(context.destination);
  tone.start(start);
  tone.stop(start + SECONDS);
}
