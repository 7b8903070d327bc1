import { gzipSync } from 'node:zlib';
import { chromium } from '@playwright/test';
import { findBrowser } from '../lib/find-browser.ts';
import type { Figure } from './figure.ts';

/** What a browser must fetch and run before people can use the app for the first time. */
export const scriptsOfFirstLoad: Figure = {
  name: 'Скрипты до готового списка чатов, gzip',
  unit: 'КБ',
  aim: { most: 200 },
  async measure({ service, login, chatNames }) {
    const browser = await chromium.launch({ executablePath: findBrowser() });
    const context = await browser.newContext({ baseURL: service.url });
    await context.request.post('/__control/sign-in', { data: { login } });
    const page = await context.newPage();
    const sizes: Promise<number>[] = [];
    page.on('response', (response) => {
      if (response.request().resourceType() === 'script') {
        sizes.push(response.body().then((body) => gzipSync(body).length));
      }
    });
    await page.goto('/m');
    // What comes after that, such as the code of the conversation, keeps nobody waiting.
    await page
      .locator('.list-pane')
      .getByText(chatNames[0] ?? '')
      .waitFor();
    const total = (await Promise.all(sizes)).reduce((sum, size) => sum + size, 0);
    await browser.close();
    return { app: total / 1024 };
  },
};
