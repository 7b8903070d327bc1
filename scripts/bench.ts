/** `npm run bench`: how fast the built app is, beside a plain page that draws the same. */

import { chromium } from '@playwright/test';
import { startService } from '../service/server.ts';
import { ServiceControl } from '../tests/browser/service-control.ts';
import type { Figure, Measurement } from './bench/figure.ts';
import { scriptsOfFirstLoad } from './bench/first-load.ts';
import { buildClientWhenChanged, DIST_DIR } from './lib/client-build.ts';
import { findBrowser } from './lib/find-browser.ts';

const FIGURES = [scriptsOfFirstLoad];

await buildClientWhenChanged();
const running = await startService({ port: 0, dataDir: null, distDir: DIST_DIR, control: true });
const browser = await chromium.launch({ executablePath: findBrowser() });
const stage = { browser, service: new ServiceControl(running.url) };

const rows: Record<string, object> = {};
for (const figure of FIGURES) rows[figure.name] = toRow(figure, await figure.measure(stage));
console.table(rows);

await browser.close();
await running.close();

function toRow({ unit, limit }: Figure, { app, plain }: Measurement) {
  const measured = plain === undefined ? app : app / plain;
  return {
    приложение: `${app.toFixed(1)} ${unit}`,
    'простая страница': plain === undefined ? '' : `${plain.toFixed(1)} ${unit}`,
    'не больше': plain === undefined ? `${limit} ${unit}` : `${limit} ×`,
    итог: `${measured <= limit ? 'да' : 'НЕТ'}${plain === undefined ? '' : `, ${measured.toFixed(1)} ×`}`,
  };
}
