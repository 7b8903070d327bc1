/** Detects acoustic feedback between loudspeaker and microphone, and mutes the microphone for a moment. */

import { isRecent } from '../core/is-recent';
import { sharedAudioContext } from '../platform/browser/audio-context';

export interface AudioSpectrumSnapshot {
  /** The level of the loudest frequency (0 to 255), and its position. */
  peak: number;
  peakBin: number;
  mean: number;
  /** The volume of the wave, and the share of it that is overdriven. */
  rms?: number;
  clippedFraction?: number;
}

const FRAME_MS = 60;
/** This many suspicious frames in a row count as feedback. */
const HOT_FRAMES = 4;
const QUIET_FRAMES = 5;
const LONGEST_HOLD_MS = 2500;
/** The two lowest frequencies contain only hum and rumble. */
const FIRST_BIN = 2;

export class FeedbackGuard {
  /** Whether the guard mutes the microphone. The user's own switch is separate. */
  isHolding = false;
  private timer: ReturnType<typeof setInterval> | undefined;
  private release = () => {};

  /** Analyses both sides. After each change of `isHolding`, `onChange` has to update the microphone. */
  start(local: MediaStreamTrack, remote: MediaStreamTrack, onChange: () => void): void {
    this.stop();
    const context = sharedAudioContext();
    if (!context) return;
    let ears: { local: Ear; remote: Ear };
    try {
      ears = { local: new Ear(context, local), remote: new Ear(context, remote) };
    } catch {
      return; // The track has just ended.
    }
    void context.resume().catch(() => {}); // The browser waits for the user's first press.

    let hotFrames = 0;
    let quietFrames = 0;
    let heldSince = 0;
    let lastBin: number | null = null;
    const hold = (isHolding: boolean) => {
      this.isHolding = isHolding;
      heldSince = Date.now();
      hotFrames = quietFrames = 0;
      lastBin = null;
      onChange();
    };

    this.timer = setInterval(() => {
      if (local.readyState === 'ended' || remote.readyState === 'ended') return this.stop();
      const heard = ears.remote.listen();
      if (this.isHolding) {
        quietFrames = heard.mean < 28 || heard.peak < 125 ? quietFrames + 1 : 0;
        if (quietFrames >= QUIET_FRAMES || !isRecent(heldSince, LONGEST_HOLD_MS)) hold(false);
        return;
      }
      const said = local.enabled ? ears.local.listen() : null;
      if (!said || !isAcousticFeedback(said, heard)) {
        hotFrames = 0;
        lastBin = null;
        return;
      }
      const isSameTone = lastBin !== null && Math.abs(said.peakBin - lastBin) <= 2;
      hotFrames = isSameTone ? hotFrames + 1 : 1;
      lastBin = said.peakBin;
      if (hotFrames >= HOT_FRAMES) hold(true);
    }, FRAME_MS);

    this.release = () => {
      ears.local.close();
      ears.remote.close();
      if (this.isHolding) hold(false);
    };
  }

  stop(): void {
    clearInterval(this.timer);
    const { release } = this;
    this.release = () => {};
    release();
  }
}

/** Whether both sides have the same loud tone, or the same overdriven noise. */
export function isAcousticFeedback(local: AudioSpectrumSnapshot, remote: AudioSpectrumSnapshot): boolean {
  const sides = [local, remote];
  if (sides.some(({ peak, rms }) => peak < 180 || (rms !== undefined && rms < 0.12))) return false;
  if (Math.abs(local.peakBin - remote.peakBin) > 4) return false;
  const isTone = sides.every(({ peak, peakBin, mean }) => peakBin >= 8 && peak / Math.max(1, mean) >= 3.5);
  const isClipping = sides.every(({ rms = 0, clippedFraction = 0 }) => rms >= 0.5 && clippedFraction >= 0.08);
  return isTone || isClipping;
}

export function measureAudioSpectrum(
  analyser: Pick<AnalyserNode, 'getByteFrequencyData' | 'getFloatTimeDomainData'>,
  bins: Uint8Array<ArrayBuffer>,
  wave?: Float32Array<ArrayBuffer>,
): AudioSpectrumSnapshot {
  analyser.getByteFrequencyData(bins);
  let sum = 0;
  let peak = 0;
  let peakBin = FIRST_BIN;
  for (let bin = FIRST_BIN; bin < bins.length; bin += 1) {
    const level = bins[bin] ?? 0;
    sum += level;
    if (level > peak) {
      peak = level;
      peakBin = bin;
    }
  }
  const count = bins.length - FIRST_BIN;
  const spectrum = { peak, peakBin, mean: count > 0 ? sum / count : 0 };
  if (!wave) return spectrum;

  analyser.getFloatTimeDomainData(wave);
  let energy = 0;
  let clipped = 0;
  for (const sample of wave) {
    energy += sample * sample;
    if (Math.abs(sample) >= 0.95) clipped += 1;
  }
  return { ...spectrum, rms: Math.sqrt(energy / wave.length), clippedFraction: clipped / wave.length };
}

/** Analyses one track without playing it. */
class Ear {
  private readonly source: MediaStreamAudioSourceNode;
  private readonly analyser: AnalyserNode;
  private readonly bins: Uint8Array<ArrayBuffer>;
  private readonly wave: Float32Array<ArrayBuffer>;

  constructor(context: AudioContext, track: MediaStreamTrack) {
    this.source = context.createMediaStreamSource(new MediaStream([track]));
    this.analyser = new AnalyserNode(context, { fftSize: 512, smoothingTimeConstant: 0.65 });
    this.source.connect(this.analyser);
    this.bins = new Uint8Array(this.analyser.frequencyBinCount);
    this.wave = new Float32Array(this.analyser.fftSize);
  }

  listen(): AudioSpectrumSnapshot {
    return measureAudioSpectrum(this.analyser, this.bins, this.wave);
  }

  close(): void {
    this.source.disconnect();
  }
}
