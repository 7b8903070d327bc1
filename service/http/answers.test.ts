/*
 * Checks compression, security headers and the documents page on a running service. The service
 * gets a temporary folder with a tiny built page, and the requests are injected into its app
 * instead of going over the network.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { gunzipSync } from 'node:zlib';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type RunningService, startService } from '../server.ts';

/**
 * 19 characters repeated 1000 times are 19,000 bytes: well above the limit for compression, and
 * repetitive enough to shrink below a tenth.
 */
const CODE = 'const answer = 42;\n'.repeat(1000);
const distDir = mkdtempSync(join(tmpdir(), 'tavo-dist-'));
let running: RunningService;

beforeAll(async () => {
  mkdirSync(join(distDir, 'assets'));
  writeFileSync(join(distDir, 'assets/index-abcd1234.js'), CODE);
  writeFileSync(join(distDir, 'index.html'), '<script>go()</script>');
  running = await startService({ port: 0, dataDir: null, distDir, demo: false });
});
afterAll(async () => {
  // The service is closed first, so that it no longer uses the folder when it is deleted.
  await running.close();
  rmSync(distDir, { recursive: true });
});

/**
 * The caller's headers come last and can therefore replace the default encoding.
 */
const get = (url: string, headers: Record<string, string> = {}) =>
  running.service.app.inject({ url, headers: { 'accept-encoding': 'gzip, br', ...headers } });

test('code is compressed, except for partial requests and clients without support', async () => {
  const code = await get('/assets/index-abcd1234.js');
  expect(code.headers).toMatchObject({ 'content-encoding': 'gzip', vary: 'Accept-Encoding' });
  expect(code.rawPayload.length).toBeLessThan(CODE.length / 10);
  expect(gunzipSync(code.rawPayload).toString()).toBe(CODE);

  expect((await get('/assets/index-abcd1234.js', { 'accept-encoding': '' })).body).toBe(CODE);
  // Both ends of a range are included, so 0-4 means five bytes. The answer has status 206 and
  // stays uncompressed although the request offers gzip.
  expect((await get('/assets/index-abcd1234.js', { range: 'bytes=0-4' })).body).toBe('const');
});

test('every answer tells the browser its exact type', async () => {
  // The unknown address belongs here too, because the headers are set before a handler runs.
  for (const url of ['/', '/assets/index-abcd1234.js', '/v2/chat/chats', '/health', '/nothing']) {
    const { headers } = await get(url);
    expect(headers).toMatchObject({
      'x-content-type-options': 'nosniff',
      'referrer-policy': 'strict-origin-when-cross-origin',
    });
  }
});

test('the documents of the sign-in page have a page of their own', async () => {
  expect((await get('/documents/', { 'accept-encoding': '' })).body).toContain('<h1>Документы</h1>');
});
