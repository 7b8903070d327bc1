/** Makes the other side easy to listen to: no rumble, no sudden loudness, no crackle at its start. */

import { sharedAudioContext } from '../platform/audio-context';

export interface RemoteAudioChain {
  /** What the audio element of the call plays, and how loudly. */
  stream: MediaStream;
  volume: number;
  /** Fails while the browser waits for a press before it plays anything. */
  resume: () => Promise<void>;
  dispose: () => void;
}

const RESUME_LIMIT_MS = 1000;
const PLAIN_VOLUME = 0.75;
const CEILING = 0.75;
const FADE_IN_S = 0.12;
const THRESHOLD_DB = -12;
const RATIO = 12;

/** `isDirect` leaves the sound as it comes, for phones that treat the sound of calls themselves. */
export function createRemoteAudioChain(track: MediaStreamTrack, isDirect: boolean): RemoteAudioChain {
  const context = isDirect ? null : sharedAudioContext();
  try {
    if (context) return filteredChain(context, track);
  } catch {
    // A browser without one of the filters.
  }
  return { stream: new MediaStream([track]), volume: PLAIN_VOLUME, resume: async () => {}, dispose: () => {} };
}

function filteredChain(context: AudioContext, track: MediaStreamTrack): RemoteAudioChain {
  const stopPump = pump(track);
  const nodes: AudioNode[] = [];
  const dispose = () => {
    for (const node of nodes.splice(0)) node.disconnect();
    stopPump();
  };
  try {
    const fadeIn = new GainNode(context, { gain: 0 });
    const output = new MediaStreamAudioDestinationNode(context, { channelCount: 1 });
    nodes.push(
      context.createMediaStreamSource(new MediaStream([track])),
      new BiquadFilterNode(context, { type: 'highpass', frequency: 70, Q: Math.SQRT1_2 }),
      new DynamicsCompressorNode(context, {
        threshold: THRESHOLD_DB,
        knee: 4,
        ratio: RATIO,
        attack: 0.003,
        release: 0.15,
      }),
      // Takes back what the compressor adds by itself.
      new GainNode(context, { gain: 10 ** ((0.6 * THRESHOLD_DB * (1 - 1 / RATIO)) / 20) }),
      new WaveShaperNode(context, { curve: limiterCurve() }),
      fadeIn,
      output,
    );
    nodes.reduce((from, to) => from.connect(to));
    fadeIn.gain.setValueAtTime(0, context.currentTime);
    fadeIn.gain.linearRampToValueAtTime(1, context.currentTime + FADE_IN_S);
    return { stream: output.stream, volume: 1, resume: () => resumeContext(context), dispose };
  } catch (error) {
    dispose();
    throw error;
  }
}

/** Chromium lets received sound into the audio context only while an element plays it too, be it without a sound. */
function pump(track: MediaStreamTrack): () => void {
  const element = new Audio();
  element.muted = true;
  element.srcObject = new MediaStream([track]);
  element.play().catch(() => {}); // It was stopped before it began.
  return () => {
    element.pause();
    element.srcObject = null;
  };
}

async function resumeContext(context: AudioContext): Promise<void> {
  if (context.state === 'running') return;
  let timer: ReturnType<typeof setTimeout> | undefined;
  const limit = new Promise<never>((_resolve, reject) => {
    timer = setTimeout(() => reject(new Error('Audio playback needs a gesture')), RESUME_LIMIT_MS);
  });
  await Promise.race([context.resume(), limit]).finally(() => clearTimeout(timer));
}

function limiterCurve(): Float32Array<ArrayBuffer> {
  const points = 4097;
  return Float32Array.from({ length: points }, (_, index) => {
    const level = (index / (points - 1)) * 2 - 1;
    return Math.max(-CEILING, Math.min(CEILING, level));
  });
}
