/*
 * Checks the verdict on hand-written snapshots, and the measuring on a stub that fills the arrays,
 * so no audio context is needed.
 */
import { expect, it } from 'vitest';
import { type AudioSpectrumSnapshot, isAcousticFeedback, measureAudioSpectrum } from './feedback-guard';

const WHISTLE: AudioSpectrumSnapshot = { peak: 240, peakBin: 30, mean: 20, rms: 0.3, clippedFraction: 0 };
/**
 * Peak to mean is 1.25 here, below the 3.5 of a tone, so only clipping can match.
 */
const NOISE: AudioSpectrumSnapshot = { peak: 250, peakBin: 30, mean: 200, rms: 0.7, clippedFraction: 0.2 };

// Each partial overrides the whistle on the local side: bin 36 against 30 exceeds the allowed
// distance of 4.
it.each<[string, Partial<AudioSpectrumSnapshot>, AudioSpectrumSnapshot, boolean]>([
  ['the same whistle on both sides', {}, WHISTLE, true],
  ['two people who speak loudly', { peakBin: 36 }, WHISTLE, false],
  ['a whistle that is far away', { peak: 170 }, WHISTLE, false],
  ['a deep hum', { peakBin: 4 }, { ...WHISTLE, peakBin: 5 }, false],
  ['overdriven noise', NOISE, NOISE, true],
  ['loud but clean noise', { ...NOISE, clippedFraction: 0.01 }, NOISE, false],
])('judges %s', (_name, local, remote, expected) => {
  expect(isAcousticFeedback({ ...WHISTLE, ...local }, remote)).toBe(expected);
});

it('measures the loudest frequency above the hum', () => {
  // The first two levels are skipped, so the mean is 120 / 4 = 30.
  const levels = [255, 255, 10, 90, 20, 0];
  const snapshot = measureAudioSpectrum(
    {
      getByteFrequencyData: (bins) => bins.set(levels),
      getFloatTimeDomainData: (wave) => wave.set([1, -1, 0, 0]),
    },
    new Uint8Array(6),
    new Float32Array(4),
  );
  expect(snapshot).toEqual({ peak: 90, peakBin: 3, mean: 30, rms: Math.SQRT1_2, clippedFraction: 0.5 });
});
