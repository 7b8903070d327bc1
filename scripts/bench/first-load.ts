import { gzipSync } from 'node:zlib';
import { chromium, type Page } from '@playwright/test';
import { findBrowser } from '../lib/find-browser.ts';
import type { Figure } from './figure.ts';
import { bundlePageScript, type Scene } from './scene.ts';

/** The code that a browser must load and run before it first shows the chat list. */
export const scriptsOfFirstLoad: Figure = {
  name: 'Скрипты до первого кадра списка чатов, gzip',
  unit: 'КБ',
  aim: { most: 200 },
  measure: (scene) =>
    onFirstVisit(scene, async (page, addresses) => {
      const scripts = addresses.filter((address) => address.endsWith('.js'));
      const sizes = scripts.map(async (address) => gzipSync(await (await page.request.get(address)).body()).length);
      return (await Promise.all(sizes)).reduce((sum, size) => sum + size, 0) / 1024;
    }),
};

/** Everything that the browser asks for before it first shows the chat list, except the page itself. */
export const requestsOfFirstLoad: Figure = {
  name: 'Файлы и запросы до первого кадра списка чатов',
  unit: 'шт.',
  aim: { most: 12 },
  measure: (scene) => onFirstVisit(scene, async (_page, addresses) => addresses.length),
};

/** Opens the app in a new browser. `count` gets the addresses of what arrived before the list was painted. */
async function onFirstVisit(
  { service, login }: Scene,
  count: (page: Page, addresses: string[]) => Promise<number>,
): Promise<{ app: number }> {
  const browser = await chromium.launch({ executablePath: findBrowser() });
  const context = await browser.newContext({ baseURL: service.url });
  await context.addInitScript({ content: await bundlePageScript('probe') });
  await context.request.post('/__control/sign-in', { data: { login } });
  const page = await context.newPage();
  await page.goto('/m');
  // What loads later, such as the code of the conversation, does not delay the list.
  const addresses = await page.evaluate(async () => {
    const listPaintedAt = await window.probe.result();
    const files = performance.getEntriesByType('resource') as PerformanceResourceTiming[];
    return files.filter(({ responseEnd }) => responseEnd < listPaintedAt).map(({ name }) => name);
  });
  const app = await count(page, [...new Set(addresses)]);
  await browser.close();
  return { app };
}
