import { sharedAudioContext } from '../../platform/browser/audio-context';

const LIMIT_MS = 60_000;
const SWING_MS = 420;
const SHAKE_MS = 2800;
const SHAKES = [700, 180, 700, 180, 1100];
const [START_HZ, HIGH_HZ, LOW_HZ] = [760, 1180, 720];
const [SILENT, LOUD] = [0.001, 0.18];

/**
 * Plays a loud tone of two heights, and vibrates where the device can. The siren ends after a minute or when the page
 * is hidden, and then calls `onEnd`. Returns the function that stops the siren, or null when the page is already
 * hidden.
 */
export function startBrowserSiren(onEnd: () => void): (() => void) | null {
  if (document.hidden) return null;
  const stops = [startTone(), startShaking()];
  let isStopped = false;

  const stop = () => {
    if (isStopped) return;
    isStopped = true;
    clearTimeout(limit);
    document.removeEventListener('visibilitychange', endWhenHidden);
    for (const stopPart of stops) stopPart();
  };
  const end = () => {
    stop();
    onEnd();
  };
  const endWhenHidden = () => {
    if (document.hidden) end();
  };
  const limit = setTimeout(end, LIMIT_MS);
  document.addEventListener('visibilitychange', endWhenHidden);
  return stop;
}

function startTone(): () => void {
  const context = sharedAudioContext();
  if (!context) return () => {};
  const tone = new OscillatorNode(context, { type: 'sawtooth', frequency: START_HZ });
  const volume = new GainNode(context, { gain: SILENT });
  volume.gain.setValueAtTime(SILENT, context.currentTime);
  volume.gain.exponentialRampToValueAtTime(LOUD, context.currentTime + 0.08);
  tone.connect(volume).connect(context.destination);
  tone.start();

  let isHigh = false;
  const timer = setInterval(() => {
    isHigh = !isHigh;
    tone.frequency.setTargetAtTime(isHigh ? HIGH_HZ : LOW_HZ, context.currentTime, 0.035);
  }, SWING_MS);
  return () => {
    clearInterval(timer);
    volume.gain.cancelScheduledValues(context.currentTime);
    volume.gain.setTargetAtTime(SILENT, context.currentTime, 0.03);
    tone.stop(context.currentTime + 0.08);
    // Before the first touch the audio context is suspended. Without this step it would play the end of the tone later.
    setTimeout(() => volume.disconnect(), 120);
  };
}

function startShaking(): () => void {
  const shake = (pattern: number | number[]) => {
    // Before the first touch of the page, browsers refuse to vibrate and write a warning to the console.
    if (navigator.userActivation?.hasBeenActive) navigator.vibrate?.(pattern);
  };
  shake(SHAKES);
  const timer = setInterval(() => shake(SHAKES), SHAKE_MS);
  return () => {
    clearInterval(timer);
    shake(0);
  };
}
