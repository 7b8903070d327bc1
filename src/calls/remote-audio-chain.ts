/** Improves the other person's sound: removes rumble, sudden loudness and the crackle at the start. */

import { sharedAudioContext } from '../platform/browser/audio-context';

interface RemoteAudioChain {
  /** The stream and the volume for the audio element of the call. */
  stream: MediaStream;
  volume: number;
  /** Fails while the browser needs a press before it plays sound. */
  resume: () => Promise<void>;
  dispose: () => void;
}

const RESUME_LIMIT_MS = 1000;
const PLAIN_VOLUME = 0.75;
const CEILING = 0.75;
const FADE_IN_S = 0.12;
const THRESHOLD_DB = -12;
const RATIO = 12;

/** With `isDirect`, the sound stays unchanged. Phones already filter the sound of calls themselves. */
export function createRemoteAudioChain(track: MediaStreamTrack, isDirect: boolean): RemoteAudioChain {
  const context = isDirect ? null : sharedAudioContext();
  try {
    if (context) return filteredChain(context, track);
  } catch {
    // The browser lacks one of the filters.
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
      // Removes the gain that the compressor adds on its own.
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

/** Chromium passes received sound to the audio context only while an element plays it too. The element can be muted. */
function pump(track: MediaStreamTrack): () => void {
  const element = new Audio();
  element.muted = true;
  element.srcObject = new MediaStream([track]);
  element.play().catch(() => {}); // The element was stopped before it started.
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
