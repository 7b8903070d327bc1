/*
 * Builds the client with the vendor's push settings, serves it from a temporary directory and
 * checks that it falls back to the vendor's token when standard push cannot be set up. The build,
 * the service and the simulated vendor are made once and shared through module variables, and they
 * are taken down in `afterAll`. Requests to the vendor's real hosts are answered by
 * `answerForVendor`. The test then feeds pushes to the worker by hand and compares the complete
 * list of shown titles, so a duplicate would fail it.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, type Route, test } from '@playwright/test';
import { build } from 'vite';
import { type RunningService, startService } from '../../../service/server.ts';
import { PushVendor } from '../../../service/testing/push-vendor.ts';
import { subscribeAt } from '../support/push-subscription.ts';
import { PushWorker } from '../support/push-worker.ts';

/**
 * This makes 87 characters, the length of 65 bytes in base64url without padding, which is the size
 * of a public key for web push.
 */
const PUBLIC_KEY = `B${'A'.repeat(86)}`;
/** The settings of a client that also includes the vendor's own push code. */
const SETTINGS = {
  VITE_PUSH_API_KEY: 'key'.repeat(13),
  VITE_PUSH_PROJECT_ID: 'tavo-test',
  VITE_PUSH_SENDER_ID: '123456789012',
  VITE_PUSH_APP_ID: '1:123456789012:web:abcdef',
  VITE_PUSH_VAPID_KEY: PUBLIC_KEY,
};

const distDir = mkdtempSync(join(tmpdir(), 'tavo-push-'));
let service: RunningService;
let vendor: PushVendor;

test.beforeAll(async () => {
  // Vite writes `VITE_` variables into the bundle while building, so they must be set before
  // `build` and would have no effect afterwards.
  Object.assign(process.env, SETTINGS);
  await build({ logLevel: 'error', build: { outDir: distDir, emptyOutDir: true } });
  // The service is started only after the build has filled `distDir`. Port 0 lets the system pick
  // a free port, which is why the test takes its address from `service.url`.
  [service, vendor] = await Promise.all([
    startService({ port: 0, dataDir: null, distDir, control: true }),
    PushVendor.start(),
  ]);
});
test.afterAll(async () => {
  // The environment belongs to the whole process, so a later build in it would otherwise pick up
  // these settings too.
  for (const name of Object.keys(SETTINGS)) delete process.env[name];
  vendor.close();
  await service.close();
  rmSync(distDir, { recursive: true });
});

/** Acts as the vendor's service and gives the client its token. */
async function answerForVendor(route: Route): Promise<void> {
  // Two kinds of request are told apart by their address: one registers an installation, and any
  // other gets the push token. The page calls a foreign origin, so without the CORS headers below
  // the browser would withhold the answers.
  const isInstallation = route.request().url().includes('installations');
  const authToken = { token: 'a.b.c', expiresIn: '604800s' };
  await route.fulfill({
    headers: { 'access-control-allow-origin': '*', 'access-control-allow-headers': '*' },
    json: isInstallation ? { fid: `c${'A'.repeat(21)}`, refreshToken: 'r', authToken } : { token: 'vendor-token' },
  });
}

test('the vendor’s client is used when standard pushes fail, and nothing is shown twice', async ({ browser }) => {
  const context = await browser.newContext({ baseURL: service.url });
  await subscribeAt(vendor, context);
  await context.route('https://*.googleapis.com/**', answerForVendor);
  // The key cannot be used for a standard subscription, while the vendor's way is declared as
  // configured, so the client has to take the second.
  const config = { webpush: { publicKey: 'broken' }, webfcm: { configured: true, projectId: 'tavo-test' } };
  await context.route('**/push/config', (route) => route.fulfill({ json: config }));
  await context.request.post('/__control/sign-in', { data: { login: 'anna' } });
  const page = await context.newPage();
  await page.goto('/m');
  // Registration goes on after the page has loaded, hence the polling. The array must have exactly
  // one entry, so an additional standard subscription would fail here.
  await expect
    .poll(() => [...service.service.state.table<string, { token: string }>('pushTokens').values()])
    .toMatchObject([{ provider: 'webfcm', token: 'vendor-token' }]);

  const worker = await PushWorker.of(page);
  const deliver = (messageId: string, notification?: object) => {
    const data = { chatId: `70${messageId}`, messageId, title: `Чат ${messageId}`, body: 'Привет' };
    // `JSON.stringify` leaves out an undefined `notification`, so `deliver('2')` sends only data,
    // with chat 702 and the title Чат 2.
    return worker.deliver(JSON.stringify({ from: '1', fcmMessageId: messageId, data, notification }));
  };
  const titles = async () => (await worker.shown()).map(({ title }) => title);
  // This push has two titles, one in `notification` and one in `data`. Only the first may appear,
  // and only once.
  await deliver('1', { title: 'С текстом', body: 'Привет' });
  await expect.poll(titles).toEqual(['С текстом']);

  // While a page is open, it receives these pushes itself. Those for its own account also come over the socket.
  await page.goto('about:blank');
  // Without a `notification` part the worker has to build the notice from `data` itself. The
  // expected list still contains the first title.
  await deliver('2');
  await expect.poll(titles).toEqual(['С текстом', 'Чат 2']);
  await context.close();
});
