import { gzipSync } from 'node:zlib';
import { chromium } from '@playwright/test';
import { findBrowser } from '../lib/find-browser.ts';
import type { Figure } from './figure.ts';
import { bundlePageScript } from './scene.ts';

/** The code that a browser must load and run before it first shows the chat list. */
export const scriptsOfFirstLoad: Figure = {
  name: 'Скрипты до первого кадра списка чатов, gzip',
  unit: 'КБ',
  aim: { most: 200 },
  async measure({ service, login }) {
    const browser = await chromium.launch({ executablePath: findBrowser() });
    const context = await browser.newContext({ baseURL: service.url });
    await context.addInitScript({ content: await bundlePageScript('probe') });
    await context.request.post('/__control/sign-in', { data: { login } });
    const page = await context.newPage();
    await page.goto('/m');
    // Code that loads later, such as that of the conversation, does not delay the list.
    const scripts = await page.evaluate(async () => {
      const listPaintedAt = await window.probe.result();
      const files = performance.getEntriesByType('resource') as PerformanceResourceTiming[];
      return files
        .filter(({ name, responseEnd }) => name.endsWith('.js') && responseEnd < listPaintedAt)
        .map((file) => file.name);
    });
    const sizes = [...new Set(scripts)].map(async (address) => {
      const file = await context.request.get(address);
      return gzipSync(await file.body()).length;
    });
    const total = (await Promise.all(sizes)).reduce((sum, size) => sum + size, 0);
    await browser.close();
    return { app: total / 1024 };
  },
};
