import { sharedAudioContext } from '../../platform/browser/audio-context';

const FREQUENCY = 880;
const SECONDS = 0.18;
const [LOUD, SILENT] = [0.18, 0.001];

/** Some browsers need a moment to start the sound of a page. After this time the tone would be too late. */
const PATIENCE_MS = 300;

/**
 * Plays a short tone for a new message. A page that may not play sound stays silent, and does not play the tone later.
 */
export async function playMessageTone(): Promise<void> {
  const context = sharedAudioContext();
  const askedAt = Date.now();
  if (context?.state === 'suspended') await context.resume().catch(() => {});
  if (context?.state === 'running' && Date.now() - askedAt < PATIENCE_MS) play(context);
}

function play(context: AudioContext): void {
  const [tone, level] = [context.createOscillator(), context.createGain()];
  const start = context.currentTime;
  tone.frequency.value = FREQUENCY;
  level.gain.setValueAtTime(LOUD, start);
  level.gain.exponentialRampToValueAtTime(SILENT, start + SECONDS);
  tone.connect(level).connect(context.destination);
  tone.start(start);
  tone.stop(start + SECONDS);
}
