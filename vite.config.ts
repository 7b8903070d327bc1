/*
 * Sets up Vite and Vitest from one object, so dev server, build and tests share the same plugins
 * and constants. Version and build label are read once, while the config loads, and reach the app
 * as text substituted through `define`.
 */
import { readFileSync } from 'node:fs';
import react from '@vitejs/plugin-react';
import { loadEnv } from 'vite';
import { defineConfig } from 'vitest/config';
import { checkAddresses } from './scripts/vite/check-addresses.ts';
import { documentPolicy } from './scripts/vite/document-policy.ts';
import { emojiData } from './scripts/vite/emoji-data.ts';
import { emojiPictures } from './scripts/vite/emoji-pictures.ts';
import { olderBrowsers } from './scripts/vite/older-browsers.ts';
import { pageScripts } from './scripts/vite/page-scripts.ts';
import { partFiles } from './scripts/vite/part-files.ts';
import { partList } from './scripts/vite/part-list.ts';
import { partLoader } from './scripts/vite/part-loader.ts';
import { pushWorker } from './scripts/vite/push-worker.ts';

/**
 * Resolved against this module's URL, so the working directory doesn't matter. The cast checks
 * nothing at run time.
 */
const { version } = JSON.parse(readFileSync(new URL('package.json', import.meta.url), 'utf8')) as { version: string };

/**
 * The mode is fixed, so `.env.production` is read even for the dev server and tests; variables
 * already set in the process win over the files. The default keeps `JSON.stringify` from returning
 * undefined when unset.
 */
const { APP_BUILD = '' } = loadEnv('production', import.meta.dirname, 'APP_');

/**
 * `define` pastes raw source text, hence `JSON.stringify`: version 1.2.3 must arrive as "1.2.3"
 * with its quotes. The date is the UTC day, so 23:30 at UTC-2 gives tomorrow's.
 */
export default defineConfig({
  plugins: [
    react(),
    checkAddresses(),
    pageScripts(),
    documentPolicy(),
    pushWorker(),
    partLoader(),
    partList(),
    emojiPictures(),
    emojiData(),
  ],
  css: { postcss: { plugins: [olderBrowsers] } },
  define: {
    __APP_VERSION__: JSON.stringify(version),
    __APP_BUILD__: JSON.stringify(APP_BUILD),
    __BUILD_DATE__: JSON.stringify(new Date().toISOString().slice(0, 10)),
  },
  // The main screen comes in one piece on purpose; `npm run bench` watches its size.
  build: {
    target: 'es2022',
    assetsInlineLimit: 2048,
    chunkSizeWarningLimit: 800,
    rolldownOptions: { output: { codeSplitting: partFiles } },
  },
  test: {
    include: ['src/**/*.test.{ts,tsx}', 'service/**/*.test.ts', 'scripts/**/*.test.ts'],
    environment: 'node',
    setupFiles: ['src/platform/testing/page-globals.ts', 'src/platform/testing/patient-waits.ts'],
    // Generous, for machines that are busy: only what hangs takes this long.
    testTimeout: 60_000,
    hookTimeout: 60_000,
    expect: { poll: { timeout: 30_000 } },
    restoreMocks: true,
    unstubGlobals: true,
  },
});
