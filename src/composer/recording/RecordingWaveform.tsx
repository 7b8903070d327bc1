/*
 * Plots the loudness of a microphone stream as a row of bars on a canvas. The component's effect
 * starts a drawing loop and returns the function that ends it, so a new stream or an unmount stops
 * the old loop. A drawing step drops the oldest level, measures a new one and repaints the row.
 */
import { useEffect, useRef } from 'react';
import { sharedAudioContext } from '../../platform/browser/audio-context';

const BARS = 48;
/**
 * One new bar per 45 ms: 48 bars cover about 2.2 seconds.
 */
const FRAME_MS = 45;
const WIDTH = 300;
const HEIGHT = 40;

/** The volume at the microphone during the last two seconds. */
export function RecordingWaveform({ stream }: { stream: MediaStream }) {
  const canvas = useRef<HTMLCanvasElement>(null);
  useEffect(() => {
    const context = canvas.current?.getContext('2d');
    return context ? drawLevels(context, stream) : undefined;
  }, [stream]);
  return <canvas ref={canvas} width={WIDTH} height={HEIGHT} aria-hidden="true" />;
}

/** Draws the volume until the returned function is called. */
function drawLevels(canvas: CanvasRenderingContext2D, stream: MediaStream): () => void {
  const audio = sharedAudioContext();
  if (!audio) return () => {};
  const source = audio.createMediaStreamSource(stream);
  const analyser = new AnalyserNode(audio, { fftSize: 256 });
  source.connect(analyser);
  const samples = new Uint8Array(analyser.fftSize);
  let levels = Array.from({ length: BARS }, () => 0);
  let drawnAt = 0;
  let frame = 0;

  const draw = (now: number) => {
    // Requested before the early return, so that a skipped frame doesn't end the loop.
    frame = requestAnimationFrame(draw);
    if (now - drawnAt < FRAME_MS) return;
    drawnAt = now;
    analyser.getByteTimeDomainData(samples);
    levels = [...levels.slice(1), loudnessOf(samples)];
    drawBars(canvas, levels);
  };
  frame = requestAnimationFrame(draw);
  return () => {
    cancelAnimationFrame(frame);
    source.disconnect();
  };
}

/** The volume from 0 to 1. In silence, all samples are 128. */
function loudnessOf(samples: Uint8Array): number {
  const power = samples.reduce((sum, sample) => sum + ((sample - 128) / 128) ** 2, 0) / samples.length;
  // Samples that swing by 32 around 128 give 0.25, and so a level of 0.6.
  return Math.min(1, 2.4 * Math.sqrt(power));
}

function drawBars(canvas: CanvasRenderingContext2D, levels: readonly number[]): void {
  const slot = WIDTH / BARS;
  canvas.clearRect(0, 0, WIDTH, HEIGHT);
  canvas.fillStyle = getComputedStyle(canvas.canvas).color;
  for (const [place, level] of levels.entries()) {
    const height = Math.max(2, level * HEIGHT);
    canvas.fillRect(place * slot + 0.2 * slot, (HEIGHT - height) / 2, 0.6 * slot, height);
  }
}
