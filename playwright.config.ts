import { availableParallelism } from 'node:os';
import { defineConfig } from '@playwright/test';
import { findBrowser } from './scripts/lib/find-browser.ts';

const TIME_ZONE = 'Europe/Moscow';
// The service has the same days as the browser, also around midnight.
process.env.TZ = TIME_ZONE;

export default defineConfig({
  testDir: 'tests/browser',
  outputDir: 'test-results/browser',
  globalSetup: './tests/browser/support/prepare.ts',
  fullyParallel: true,
  forbidOnly: Boolean(process.env.CI),
  // Each test runs several browser processes. With a worker on every core, they mostly wait for each other.
  workers: Math.ceil(availableParallelism() * 0.75),
  projects: [
    // Calls encode and decode video, which needs several cores each. They are first, because they take longest.
    { name: 'calls', testMatch: 'calls/**', workers: 2 },
    { name: 'app', testIgnore: 'calls/**' },
  ],
  // Generous, because nothing waits for a fixed time: only what fails takes this long.
  timeout: 120_000,
  expect: { timeout: 25_000 },
  reporter: [['list'], ['json', { outputFile: 'test-results/browser.json' }]],
  use: {
    launchOptions: { executablePath: findBrowser() },
    locale: 'ru-RU',
    timezoneId: TIME_ZONE,
    viewport: { width: 1280, height: 800 },
    screenshot: 'only-on-failure',
  },
});
