/**
 * `npx tsx scripts/bench-store.ts` checks in a browser that every action of the chat store finishes within one frame,
 * with 5,000 chats and 10,000 messages.
 */

import { chromium } from '@playwright/test';
import { resolveConfig } from 'vite';
import type { StoreReport } from './bench/store-actions.ts';
import { findBrowser } from './lib/find-browser.ts';
import { bundleScript } from './vite/bundle-script.ts';

const FRAME_MS = 16;

/**
 * The store is measured inside the page, not in Node, so its code is bundled into one script that
 * the page can run.
 */
const script = await bundleScript(`import './scripts/bench/store-actions.ts';`, await resolveConfig({}, 'build'));
const browser = await chromium.launch({ executablePath: findBrowser() });
const page = await browser.newPage();
await page.evaluate(script);
/**
 * The report lives on the page's global object, so it has to be read before the browser closes.
 */
const { times, renewed } = await page.evaluate(
  () => (globalThis as unknown as { storeReport: StoreReport }).storeReport,
);
await browser.close();

const round = (ms: number) => Math.round(ms * 10) / 10;
console.table(
  Object.fromEntries(times.map(({ name, median, worst }) => [name, { median: round(median), worst: round(worst) }])),
);
console.log(`One new message renews ${renewed.chats} chat and ${renewed.messages} message.`);

/**
 * The median decides and the worst time is only shown, so one slow run does not fail the check. A
 * median of exactly 16 ms still passes.
 */
const slow = times.filter(({ median }) => median > FRAME_MS);
if (slow.length > 0) throw new Error(`Longer than a frame: ${slow.map(({ name }) => name).join('; ')}`);
// Zero fails as well as two, because a new message has to renew its own records.
if (renewed.chats !== 1 || renewed.messages !== 1) throw new Error('One message renewed other records');
