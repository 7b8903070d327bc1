import { execFileSync } from 'node:child_process';
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { chromium, type Page } from '@playwright/test';
import { findBrowser } from '../lib/find-browser.ts';
import { loadMessages, openChat } from './conversation.ts';
import type { Figure } from './figure.ts';
import { bundlePageScript, openScene, type Scene } from './scene.ts';

const COUNT = 500;
const WIDTH = 1600;
const HEIGHT = 1200;
/** The pictures have different addresses, so the browser treats each as a separate picture. */
const FILES = 10;
const PLAIN_PICTURES = '/pictures.html';

const ROUNDS = 3;

/** As fast as a strong scroll with the wheel or the finger. */
const STEP_PX = 300;

/** The work of the page's own thread in a frame that is slower than 95 of 100. */
export const scrollingPictures: Figure = {
  name: `Работа на кадр при прокрутке ${COUNT} фотографий`,
  unit: 'мс',
  aim: { most: 16.7 },
  measure: async () => {
    const scene = await openPictures();
    const app = await workOfLongFrames(scene.page);
    await scene.page.goto(PLAIN_PICTURES);
    const floor = await workOfLongFrames(scene.page);
    await scene.close();
    return { app, floor };
  },
};

export const memoryOfPictures: Figure = {
  name: `Память браузера с ${COUNT} фотографиями`,
  unit: 'МБ',
  aim: { times: 1.1 },
  measure: async () => {
    const scene = await openPictures();
    const app = await memoryOf(scene, (page) => showInApp(page, scene));
    const floor = await memoryOf(scene, showPlainly);
    await scene.close();
    return { app, floor };
  },
};

/** Opens a chat with photos, and creates a page with the same rows but without scripts. */
async function openPictures(): Promise<Scene> {
  const scene = await openScene({ chats: 80, messages: 1 });
  const { page, siteDir, service, longChat } = scene;
  for (let index = 0; index < FILES; index += 1) {
    const picture = await page.evaluate(drawPicture, { index, width: WIDTH, height: HEIGHT });
    writeFileSync(join(siteDir, `picture-${index}.jpg`), Buffer.from(picture, 'base64'));
  }
  for (let index = 0; index < COUNT; index += 1) {
    const url = `/picture-${index % FILES}.jpg?${index}`;
    const photo = { kind: 'photo', url, mime: 'image/jpeg', meta: { width: WIDTH, height: HEIGHT } };
    await service.as(longChat.peerLogin, `POST /chats/${longChat.id}/messages`, { attachments: [photo] });
  }
  await showInApp(page, scene);
  await scrollThrough(page);
  const rows = await page.evaluate(() => {
    const copy = document.documentElement.cloneNode(true) as HTMLElement;
    for (const script of copy.querySelectorAll('script, link[rel="modulepreload"]')) script.remove();
    return copy.outerHTML;
  });
  writeFileSync(join(siteDir, PLAIN_PICTURES), `<!doctype html>${rows}`);
  return scene;
}

async function showInApp(page: Page, { longChat }: Scene): Promise<void> {
  await page.goto('/m');
  await openChat(page, longChat.name);
  await loadMessages(page, COUNT);
}

/** Loads the app first, so that its service worker runs here too. The worker alone adds about 300 MB on any page. */
async function showPlainly(page: Page): Promise<void> {
  await page.goto('/m');
  await page.evaluate(() => navigator.serviceWorker.ready.then(() => null));
  await page.goto(PLAIN_PICTURES);
}

/** Draws a photo of about 200 KB. Runs in the page. */
function drawPicture({ index, width, height }: { index: number; width: number; height: number }): string {
  const canvas = Object.assign(document.createElement('canvas'), { width, height });
  const context = canvas.getContext('2d');
  if (!context) throw new Error('no canvas');
  for (let spot = 0; spot < 4000; spot += 1) {
    const place = (spot * 7919 + index * 104_729) % (width * height);
    context.fillStyle = `hsl(${(spot * 13 + index * 36) % 360} 60% ${30 + (spot % 50)}%)`;
    context.fillRect(place % width, Math.floor(place / width), 20 + (spot % 120), 20 + (spot % 90));
  }
  return canvas.toDataURL('image/jpeg', 0.8).split(',')[1] ?? '';
}

/**
 * Each round scrolls through the same frames. As with all times here, other programs can only add to them, so the lowest
 * time of each frame counts.
 */
async function workOfLongFrames(page: Page): Promise<number> {
  // The first scroll also loads the pictures.
  await scrollThrough(page);
  const rounds: number[][] = [];
  for (let round = 0; round < ROUNDS; round += 1) rounds.push(await worksOfFrames(page));
  const [first = []] = rounds;
  const works = first.map((_, frame) => Math.min(...rounds.map((round) => round[frame] ?? Infinity)));
  return works.toSorted((a, b) => b - a)[Math.floor(works.length / 20)] ?? Number.NaN;
}

/** The work of each frame while the list scrolls, in milliseconds. */
async function worksOfFrames(page: Page): Promise<number[]> {
  const session = await page.context().newCDPSession(page);
  const frames: { ts: number; tdur: number }[] = [];
  session.on('Tracing.dataCollected', ({ value }) => {
    for (const { name, ts, tdur } of value as { name?: string; ts?: number; tdur?: number }[]) {
      if (name === 'ProxyMain::BeginMainFrame' && ts && tdur) frames.push({ ts, tdur });
    }
  });
  const isComplete = new Promise((resolve) => session.once('Tracing.tracingComplete', resolve));
  await session.send('Tracing.start', { traceConfig: { includedCategories: ['cc'] } });
  await scrollThrough(page);
  await session.send('Tracing.end');
  await isComplete;
  await session.detach();
  return frames.toSorted((a, b) => a.ts - b.ts).map(({ tdur }) => tdur / 1000);
}

/** Scrolls from the end of the pictures to their start, one step per frame. */
const scrollThrough = (page: Page): Promise<void> =>
  page.evaluate(async (step) => {
    const list = document.querySelector('[role="log"]')?.parentElement;
    if (!list) throw new Error('no messages');
    for (let passed = 0; passed < list.scrollHeight; passed += step) {
      list.scrollTop = -passed;
      await new Promise(requestAnimationFrame);
    }
  }, STEP_PX);

/** Starts a separate browser, shows every picture, and returns the memory of all its processes in megabytes. */
async function memoryOf({ service, login }: Scene, open: (page: Page) => Promise<unknown>): Promise<number> {
  const browser = await chromium.launch({ executablePath: findBrowser() });
  const context = await browser.newContext({ baseURL: service.url, viewport: { width: 1280, height: 800 } });
  await context.addInitScript({ content: await bundlePageScript('probe') });
  await context.request.post('/__control/sign-in', { data: { login } });
  const page = await context.newPage();
  await open(page);
  await scrollThrough(page);
  const session = await browser.newBrowserCDPSession();
  const { processInfo } = await session.send('SystemInfo.getProcessInfo');
  const kilobytes = execFileSync('ps', ['-o', 'rss=', '-p', processInfo.map(({ id }) => id).join()], {
    encoding: 'utf8',
  });
  await browser.close();
  return kilobytes.split('\n').reduce((sum, line) => sum + Number(line), 0) / 1024;
}
