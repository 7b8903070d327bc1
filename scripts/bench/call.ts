/*
 * Measures a real audio call between two signed-in pages of one separate browser, whose microphone
 * plays a generated sound file. In each round one page calls, the other answers, and a function
 * inside the answering page times the gap between the press and the first audible sample. The
 * rounds run one after another on the same two pages, so each has to hang up before the next
 * begins.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type Browser, chromium, type Page } from '@playwright/test';
import { findBrowser } from '../lib/find-browser.ts';
import { type Figure, typical } from './figure.ts';

const ROUNDS = 5;
const RATE = 48_000;

/** The time until two people hear each other. */
export const answeringCall: Figure = {
  name: 'От «Ответить» до голоса собеседника',
  unit: 'мс',
  aim: { most: 1000 },
  async measure({ service, login, longChat }) {
    const dir = mkdtempSync(join(tmpdir(), 'tavo-voice-'));
    writeFileSync(join(dir, 'voice.wav'), makeVoice(10));
    const browser = await chromium.launch({
      executablePath: findBrowser(),
      args: [
        '--use-fake-device-for-media-stream',
        '--use-fake-ui-for-media-stream',
        `--use-file-for-fake-audio-capture=${join(dir, 'voice.wav')}`,
      ],
    });
    const caller = await openAs(browser, service.url, login);
    const callee = await openAs(browser, service.url, longChat.peerLogin);
    await caller.locator('.list-pane').getByRole('group', { name: longChat.name, exact: true }).click();
    const times: number[] = [];
    // With five times, `typical` takes index 0 of the sorted list, which is the fastest round.
    for (let round = 0; round < ROUNDS; round += 1) times.push(await call(caller, callee));
    await browser.close();
    rmSync(dir, { recursive: true, force: true });
    return { app: typical(times) };
  },
};

async function openAs(browser: Browser, baseURL: string, login: string): Promise<Page> {
  // A context has its own cookies, so two people can be signed in within one browser.
  const context = await browser.newContext({ baseURL });
  // The tool that runs this script wraps named functions in a call of `__name`, which pages do not have.
  await context.addInitScript('globalThis.__name = (value) => value;');
  await context.request.post('/__control/sign-in', { data: { login } });
  const page = await context.newPage();
  await page.goto('/m');
  return page;
}

async function call(caller: Page, callee: Page): Promise<number> {
  await caller.getByRole('button', { name: 'Аудиозвонок' }).click();
  await caller.getByRole('dialog').getByRole('button', { name: 'Аудиозвонок' }).click();
  const answer = callee.getByRole('button', { name: 'Ответить' });
  await answer.waitFor();
  // Not awaited yet: it ends only after the press below, and it has to be listening before that
  // press.
  const heard = callee.evaluate(timeToFirstSound);
  await answer.click();
  const time = await heard;
  await caller.getByRole('button', { name: 'Завершить' }).click();
  // Both dialogs must be gone, or the next round could find buttons of the old call.
  for (const page of [caller, callee]) await page.getByRole('dialog').waitFor({ state: 'hidden' });
  return time;
}

/** Measures the time from the next press to the first sound. Runs in the page. */
async function timeToFirstSound(): Promise<number> {
  const pressedAt = await new Promise<number>((resolve) => {
    // The capture phase on the window comes before the button's own handler, so the app's work on
    // the press is counted.
    window.addEventListener('click', () => resolve(performance.now()), { once: true, capture: true });
  });
  const context = new AudioContext();
  const analyser = new AnalyserNode(context, { fftSize: 512 });
  const wave = new Float32Array(analyser.fftSize);
  let stream: MediaProvider | null | undefined;
  // The wave starts as zeros, so the loop runs at least once. It looks about every 10 ms, which
  // limits the precision.
  while (!wave.some((sample) => Math.abs(sample) > 0.01)) {
    await new Promise((resolve) => setTimeout(resolve, 10));
    if (!stream) {
      // The element or its stream may not exist yet, so the search repeats until there is one.
      stream = document.querySelector<HTMLAudioElement>('audio[hidden]')?.srcObject;
      if (stream instanceof MediaStream) context.createMediaStreamSource(stream).connect(analyser);
    }
    analyser.getFloatTimeDomainData(wave);
  }
  const heardAt = performance.now();
  await context.close();
  return heardAt - pressedAt;
}

/** A sound that rises and falls without pauses, so that the measurement does not wait for the next word. */
function makeVoice(seconds: number): Buffer {
  // Each sample takes two bytes: 10 seconds need 10 × 48,000 × 2 = 960,000 bytes.
  const samples = Buffer.alloc(seconds * RATE * 2);
  let phase = 0;
  for (let index = 0; index < seconds * RATE; index += 1) {
    // The pitch moves between 150 and 450 Hz. Adding up the phase keeps the wave free of jumps
    // while it changes.
    phase += (2 * Math.PI * (300 + 150 * Math.sin((index / RATE) * 9))) / RATE;
    samples.writeInt16LE(Math.round(12_000 * Math.sin(phase)), index * 2);
  }
  const header = Buffer.alloc(44);
  header.write('RIFF', 0);
  // This size leaves out the first 8 bytes of the file: 44 − 8 = 36, plus the samples.
  header.writeUInt32LE(36 + samples.length, 4);
  header.write('WAVEfmt ', 8);
  header.writeUInt32LE(16, 16);
  header.writeUInt16LE(1, 20);
  header.writeUInt16LE(1, 22);
  header.writeUInt32LE(RATE, 24);
  header.writeUInt32LE(RATE * 2, 28);
  header.writeUInt16LE(2, 32);
  header.writeUInt16LE(16, 34);
  header.write('data', 36);
  header.writeUInt32LE(samples.length, 40);
  return Buffer.concat([header, samples]);
}
