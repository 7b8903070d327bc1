/** Measures the sound and video that the page of a call plays. */

import type { Page } from '@playwright/test';

/** The browser gets a microphone that beeps and two cameras that show a turning disc. No permission is needed. */
export const FAKE_DEVICES = ['--use-fake-device-for-media-stream=device-count=2', '--use-fake-ui-for-media-stream'];

/** The highest volume within a time span, from 0 to 1. The microphone beeps once a second. */
export const loudness = (page: Page, whileMs = 1500): Promise<number> =>
  page.evaluate(async (duration) => {
    const element = document.querySelector<HTMLAudioElement>('audio[hidden]');
    const stream = element?.srcObject;
    if (!(stream instanceof MediaStream) || element?.paused || element?.muted) return 0;
    const context = new AudioContext();
    const analyser = new AnalyserNode(context);
    context.createMediaStreamSource(stream).connect(analyser);
    const wave = new Float32Array(analyser.fftSize);
    let loudest = 0;
    const end = performance.now() + duration;
    while (performance.now() < end) {
      await new Promise((resolve) => setTimeout(resolve, 20));
      analyser.getFloatTimeDomainData(wave);
      loudest = Math.max(loudest, ...wave.map(Math.abs));
    }
    await context.close();
    return loudest;
  }, whileMs);

/**
 * How much a video changes within half a second, as the mean difference of brightness. 0 for a still or hidden video.
 */
export const movement = (page: Page, label: string): Promise<number> =>
  page.evaluate(async (name) => {
    const video = document.querySelector<HTMLVideoElement>(`video[aria-label="${name}"]`);
    const canvas = new OffscreenCanvas(80, 60).getContext('2d', { willReadFrequently: true });
    if (!video?.checkVisibility() || !canvas) return 0;
    const look = () => {
      canvas.drawImage(video, 0, 0, 80, 60);
      return canvas.getImageData(0, 0, 80, 60).data;
    };
    const before = look();
    await new Promise((resolve) => setTimeout(resolve, 500));
    const after = look();
    return after.reduce((sum, value, index) => sum + Math.abs(value - (before[index] ?? 0)), 0) / after.length;
  }, label);

/** Tracks every microphone and camera that the page opens. The returned function counts the open ones. */
export async function watchDevices(page: Page): Promise<() => Promise<number>> {
  await page.evaluate(() => {
    const opened: MediaStreamTrack[] = [];
    const devices = navigator.mediaDevices;
    const open = devices.getUserMedia.bind(devices);
    devices.getUserMedia = async (wishes) => {
      const stream = await open(wishes);
      opened.push(...stream.getTracks());
      return stream;
    };
    Object.assign(window, { openedTracks: opened });
  });
  return () =>
    page.evaluate(() => {
      const { openedTracks } = window as unknown as { openedTracks: MediaStreamTrack[] };
      return openedTracks.filter(({ readyState }) => readyState === 'live').length;
    });
}
