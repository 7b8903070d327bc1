/** The waveform of a voice message, computed from its sound. */

import { useEffect, useState } from 'react';
import { sharedAudioContext } from '../../platform/browser/audio-context';
import { isNativeLocalUrl } from '../../platform/phone/file-addresses';
import { runWhenIdle } from '../../platform/browser/idle';
import { rememberNewest } from './newest-entries';

const MAX_WAVEFORMS = 120;
const MAX_FILE_BYTES = 8 * 1024 * 1024;
/** Decoded sound needs about 20 MB a minute. Longer recordings keep the default bars. */
const MAX_LENGTH_S = 600;
/** Sounds are loaded one after the other, so a request without an answer would stop all others. */
const TIME_LIMIT_MS = 20_000;
const LOWEST_BAR = 0.06;

/** Shown until the sound is decoded, and when it cannot be decoded. */
export const DEFAULT_WAVEFORM_BARS: readonly number[] = Array.from(
  { length: 56 },
  (_, index) => 0.25 + 0.18 * Math.abs(Math.sin(1.25 * index)),
);

const waveformCache = new Map<string, readonly number[]>();
const waveformLoads = new Map<string, Promise<readonly number[] | null>>();

/**
 * The heights (0 to 1) of a recording's bars; null until they are known. `length` is the recording's length in seconds.
 */
export function useWaveform(address: string, count: number, length: number): readonly number[] | null {
  const [loaded, setLoaded] = useState<{ address: string; bars: readonly number[] | null }>();
  const isReadable = address !== '' && length > 0 && length <= MAX_LENGTH_S;

  useEffect(() => {
    if (!isReadable || waveformCache.has(address)) return;
    let isCurrent = true;
    void loadWaveform(address, count).then((bars) => {
      if (isCurrent) setLoaded({ address, bars });
    });
    return () => {
      isCurrent = false;
    };
  }, [address, count, isReadable]);

  return waveformCache.get(address) ?? (loaded?.address === address ? loaded.bars : null);
}

function loadWaveform(address: string, count: number): Promise<readonly number[] | null> {
  const running = waveformLoads.get(address);
  if (running) return running;
  const load = decodeWaveform(address, count).then((bars) => {
    waveformLoads.delete(address);
    if (bars) rememberNewest(waveformCache, address, bars, MAX_WAVEFORMS);
    return bars;
  });
  waveformLoads.set(address, load);
  return load;
}

/** Computes the bars of a sound when the page is idle. Null when this is impossible. Never fails. */
export function decodeWaveform(address: string, count: number): Promise<readonly number[] | null> {
  return new Promise((resolve) => {
    waiting.push(() =>
      readBars(address, count)
        .catch(() => null)
        .then(resolve),
    );
    if (!isDecoding) void decodeWaiting();
  });
}

const waiting: (() => Promise<void>)[] = [];
let isDecoding = false;

/** Decodes one sound at a time to save memory. The latest request goes first, because its message is on screen now. */
async function decodeWaiting(): Promise<void> {
  isDecoding = true;
  for (let decode = waiting.pop(); decode; decode = waiting.pop()) await decode();
  isDecoding = false;
}

async function readBars(address: string, count: number): Promise<readonly number[] | null> {
  const context = sharedAudioContext();
  if (!context || isNativeLocalUrl(address) || /^(?:blob|data):/i.test(address)) return null;
  await new Promise<void>((resolve) => runWhenIdle(resolve, 1200, 180));
  const reply = await fetch(address, { signal: AbortSignal.timeout(TIME_LIMIT_MS) });
  if (!reply.ok || Number(reply.headers.get('Content-Length') ?? 0) > MAX_FILE_BYTES) {
    await reply.body?.cancel();
    return null;
  }
  const file = await reply.arrayBuffer();
  if (file.byteLength > MAX_FILE_BYTES) return null;
  return barsOf((await context.decodeAudioData(file)).getChannelData(0), count);
}

/** The loudest moment of each part of a sound, relative to the loudest moment of all. */
export function barsOf(samples: Float32Array, count: number): number[] {
  const step = Math.max(1, Math.floor(samples.length / count));
  const peaks = Array.from({ length: count }, (_, bar) => {
    let peak = 0;
    for (let index = bar * step; index < (bar + 1) * step; index += 1) {
      peak = Math.max(peak, Math.abs(samples[index] ?? 0));
    }
    return peak;
  });
  const loudest = Math.max(...peaks);
  return peaks.map((peak) => (loudest > 0 ? Math.max(LOWEST_BAR, peak / loudest) : LOWEST_BAR));
}
