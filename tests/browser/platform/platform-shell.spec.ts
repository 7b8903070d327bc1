/*
 * Runs the platform modules straight from their sources in an otherwise empty page, first as a
 * plain browser and then inside a simulated phone shell. `call` imports a module in the page and
 * runs one of its exports, while `simulateShell` plays the phone: its `phone` object holds the
 * stored state, `calls` records what the page asked for, and its methods cause events such as a
 * key press or a keyboard. The shell is set up before the page is opened, so the modules find it
 * when they start. The keyboard cases at the centre are a table of steps from which tests are
 * generated.
 */
import { createServer as createHttpServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { expect, test, type Page } from '@playwright/test';
import { simulateShell } from '../../../src/platform/testing/simulated-shell';
import { serveEmptyPage, SOURCES_URL } from '../support/sources.ts';

test.beforeEach(({ context }) => serveEmptyPage(context, SOURCES_URL));

/** Calls a function of a platform module in the page. */
function call(page: Page, module: string, name: string, ...args: unknown[]): Promise<unknown> {
  // Arguments and results cross between the test and the page, so they have to be plain
  // serializable values. The browser keeps a loaded module for the life of the document, so
  // several calls in one page share its state.
  return page.evaluate(
    async ([path, fn, values]) => {
      const exports = (await import(path)) as Record<string, (...values: unknown[]) => unknown>;
      return exports[fn]?.(...values);
    },
    [`/src/platform/${module}.ts`, name, args] as const,
  );
}

test('a browser works without the bridge', async ({ page }) => {
  const scripts: string[] = [];
  // Listening starts before the page opens, so that no request is missed by the last check, which
  // wants no address with capacitor in it.
  page.on('request', (request) => scripts.push(request.url()));
  await page.goto(SOURCES_URL);

  expect(await call(page, 'app-kind', 'isNativeApp')).toBe(false);
  expect(await call(page, 'browser/app-version', 'getAppVersionInfo')).toEqual({ version: '2.0.0', build: '7' });
  // Without a phone these calls must settle with a neutral value instead of failing: null for
  // stored items, true for the battery check.
  expect(await call(page, 'phone/preferences', 'readPreference', 'key')).toBeNull();
  expect(await call(page, 'phone/pending-items', 'consumeNativePendingDeepLink')).toBeNull();
  expect(await call(page, 'phone/android-access', 'checkNativeBatteryOptimization')).toBe(true);
  await call(page, 'phone/emergency', 'dismissNativeEmergencyAlert', '1');
  expect(scripts.filter((url) => url.includes('capacitor'))).toEqual([]);
});

for (const platform of ['android', 'ios'] as const) {
  test(`in the ${platform} shell, stored data survives a reload`, async ({ page, context }) => {
    const shell = await simulateShell(context, { platform });
    await page.goto(SOURCES_URL);
    expect(await call(page, 'app-kind', 'isAndroidApp')).toBe(platform === 'android');

    await page.evaluate(async () => {
      // The cast turns the path into an ordinary string, so TypeScript does not try to resolve a
      // module that only exists at this address in the page.
      const { loadSecureStorage } = await import('/src/platform/phone/secure-store.ts' as string);
      const { openSqlDatabase } = await import('/src/platform/phone/sql-database.ts' as string);
      await (await loadSecureStorage()).set('token', 'secret');
      const database = await openSqlDatabase('cache');
      await database.run('CREATE TABLE chats (id TEXT PRIMARY KEY, ord INTEGER)');
      await database.run('INSERT INTO chats VALUES (?, ?)', ['a', 1]);
      // The third statement names a table that does not exist, so the transaction fails as a whole
      // and its first two statements must be undone. Row a with 1 stays and row b never appears.
      // The rejection is expected, and uncaught it would end the evaluation.
      await database
        .transaction([
          { sql: 'DELETE FROM chats' },
          { sql: 'INSERT INTO chats VALUES (?, ?)', values: ['b', 2] },
          { sql: 'INSERT INTO nowhere VALUES (1)' },
        ])
        .catch(() => undefined);
    });
    // The reload drops everything the page held in memory, so what is read afterwards has to come
    // from the shell.
    await page.reload();

    const kept = await page.evaluate(async () => {
      const { loadSecureStorage } = await import('/src/platform/phone/secure-store.ts' as string);
      const { openSqlDatabase } = await import('/src/platform/phone/sql-database.ts' as string);
      const rows = await (await openSqlDatabase('cache')).query('SELECT * FROM chats');
      // The length of `localStorage` shows that neither the token nor the rows were put into the
      // web storage instead.
      return { rows, token: await (await loadSecureStorage()).get('token'), web: localStorage.length };
    });
    expect(kept).toEqual({ rows: [{ id: 'a', ord: 1 }], token: 'secret', web: 0 });
    expect(shell.phone.secureStore.get('token')).toBe('secret');
  });
}

test('the back button is first handled by the page, and closes the app when the page does not need it', async ({
  page,
  context,
}) => {
  const shell = await simulateShell(context);
  await page.goto(SOURCES_URL);
  await page.evaluate(async () => {
    const { registerBackButton } = await import('/src/platform/browser/back-handlers.ts' as string);
    const stop = await registerBackButton();
    let presses = 0;
    // The first press is claimed with `preventDefault` and the second is not. The title shows how
    // many presses have reached the page.
    window.addEventListener('chat-back', (event) => {
      presses += 1;
      document.title = String(presses);
      if (presses === 1) event.preventDefault();
    });
    Object.assign(window, { stop });
  });

  await shell.pressBack();
  await expect(page).toHaveTitle('1');
  expect(shell.calls.filter(({ method }) => method === 'minimizeApp')).toHaveLength(0);
  await shell.pressBack();
  // The call to the phone may follow the event a little later, so it is polled. Minimizing is what
  // an unclaimed press leads to.
  await expect.poll(() => shell.calls.filter(({ method }) => method === 'minimizeApp').length).toBe(1);
});

test('the layout leaves room for the keyboard, minus the space that the page has already given up', async ({
  page,
  context,
}) => {
  const shell = await simulateShell(context);
  await page.setViewportSize({ width: 390, height: 844 });
  await page.goto(SOURCES_URL);
  await page.evaluate(() => {
    // Copies the reported height into the title, where the test can wait for it. It is the full
    // height of the keyboard, also when the layout needs less room.
    window.addEventListener('chat-keyboard', (event) => {
      document.title = String((event as CustomEvent<{ height: number }>).detail.height);
    });
  });
  await call(page, 'browser/app-state', 'initializeMobileUx');
  const covered = () => page.evaluate(() => document.documentElement.style.getPropertyValue('--kb-height'));

  await shell.showKeyboard(300);
  await expect(page).toHaveTitle('300');
  expect(await covered()).toBe('300px');
  // The page shrinks from 844 to 644 and so gives up 200 of the 300 pixels itself, which leaves
  // 100 to keep free.
  await page.setViewportSize({ width: 390, height: 644 });
  await expect.poll(covered).toBe('100px');
  await shell.hideKeyboard();
  await expect(page).toHaveTitle('0');
  expect(await covered()).toBe('0px');

  // The user turns the phone while writing.
  await page.setViewportSize({ width: 390, height: 844 });
  await shell.showKeyboard(300);
  // Turning changes the height from 844 to 390, but these 454 pixels were not given up for the
  // keyboard. If they were counted, nothing of the 200 would be left, while all of it is expected.
  await page.setViewportSize({ width: 844, height: 390 });
  await shell.showKeyboard(200);
  await expect.poll(covered).toBe('200px');
});

/** What the phone tells of its keyboard, and the sizes of the page, in their order. */
type KeyboardStep = { page: [width: number, height: number] } | { keyboard: number };
/**
 * The shrunk sizes are the full ones minus the keyboard: 844 - 300 = 544 upright and 390 - 200 =
 * 190 sideways. A new size has to keep this relation, or the expected 0px no longer holds.
 * `satisfies` checks the shape and keeps the exact numbers in the type.
 */
const UPRIGHT = { page: [390, 844] } as const satisfies KeyboardStep;
const UPRIGHT_SHRUNK = { page: [390, 544] } as const satisfies KeyboardStep;
const SIDEWAYS = { page: [844, 390] } as const satisfies KeyboardStep;
const SIDEWAYS_SHRUNK = { page: [844, 190] } as const satisfies KeyboardStep;

/** On all of them, the keyboard covers nothing of the page, because the shell makes room for it. */
const SHRINKING_PHONES: Record<string, KeyboardStep[]> = {
  'tells of the keyboard first': [UPRIGHT, { keyboard: 300 }, UPRIGHT_SHRUNK],
  'shrinks the page first': [UPRIGHT, UPRIGHT_SHRUNK, { keyboard: 300 }],
  'shrinks the page in steps': [UPRIGHT, { page: [390, 700] }, UPRIGHT_SHRUNK, { keyboard: 300 }],
  'starts sideways': [SIDEWAYS, SIDEWAYS_SHRUNK, { keyboard: 200 }],
  'is turned while the keyboard stays': [
    UPRIGHT,
    UPRIGHT_SHRUNK,
    { keyboard: 300 },
    SIDEWAYS_SHRUNK,
    { keyboard: 200 },
  ],
  'closes the keyboard to turn': [
    UPRIGHT,
    { keyboard: 300 },
    UPRIGHT_SHRUNK,
    { keyboard: 0 },
    UPRIGHT,
    SIDEWAYS,
    SIDEWAYS_SHRUNK,
    { keyboard: 200 },
  ],
  'is turned back': [
    SIDEWAYS,
    SIDEWAYS_SHRUNK,
    { keyboard: 200 },
    UPRIGHT_SHRUNK,
    { keyboard: 300 },
    { keyboard: 0 },
    UPRIGHT,
    UPRIGHT_SHRUNK,
    { keyboard: 300 },
  ],
};

// Each entry becomes a test of its own, with its key as the end of the name.
for (const [name, steps] of Object.entries(SHRINKING_PHONES)) {
  test(`no room is left for the keyboard twice on a phone that ${name}`, async ({ page, context }) => {
    const shell = await simulateShell(context);
    const [first] = steps;
    // The first size is set before the page loads, so the client starts with it and does not see
    // it as a change. The loop sets the same size once more, which alters nothing.
    if (first && 'page' in first) await page.setViewportSize({ width: first.page[0], height: first.page[1] });
    await page.goto(SOURCES_URL);
    await call(page, 'browser/app-state', 'initializeMobileUx');
    await shell.hideKeyboard(); // Waits until the page listens.
    for (const step of steps) {
      if ('page' in step) await page.setViewportSize({ width: step.page[0], height: step.page[1] });
      else if (step.keyboard > 0) await shell.showKeyboard(step.keyboard);
      else await shell.hideKeyboard();
      // Waits for one frame, so that the page can react to this step before the next one comes.
      // The order of the steps is what the cases differ in.
      await page.evaluate(() => new Promise((resolve) => requestAnimationFrame(resolve)));
    }
    const covered = () => page.evaluate(() => document.documentElement.style.getPropertyValue('--kb-height'));
    // The value may change while the steps settle. It is read once after a pause, because polling
    // would be content with a 0px that only passes by.
    await page.waitForTimeout(700);
    expect(await covered()).toBe('0px');
  });
}

test('requests for permissions, links and files reach the phone', async ({ page, context }) => {
  const shell = await simulateShell(context);
  // The camera has not been decided yet, so asking turns prompt into granted. The location is
  // already refused, and this must surface as an error instead of a missing position.
  shell.phone.permissions.camera = 'prompt';
  shell.phone.permissions.location = 'denied';
  shell.phone.files.set('/CACHE/photo.jpg', Buffer.from('0123456789'));
  await page.goto(SOURCES_URL);

  expect(await call(page, 'browser/permissions', 'checkPermission', 'camera')).toBe('prompt');
  expect(await call(page, 'browser/permissions', 'requestPermission', 'camera')).toBe('granted');
  await expect(call(page, 'browser/geolocation', 'getCurrentLocation')).rejects.toThrow('Permission denied: location');

  // Of the three addresses only the https one may reach the phone. The other two calls end without
  // an error and leave no trace in `openedUrls`.
  await call(page, 'browser/external-links', 'openExternalUrl', 'https://example.org/a?b=1');
  await call(page, 'browser/external-links', 'openExternalUrl', 'javascript:alert(1)');
  await call(page, 'browser/external-links', 'openExternalUrl', 'intent://evil');
  expect(shell.phone.openedUrls).toEqual(['https://example.org/a?b=1']);

  const texts = await page.evaluate(async () => {
    const { readNativeFile, readNativeFileSlice } = await import('/src/platform/phone/files.ts' as string);
    const whole = await readNativeFile('file:///CACHE/photo.jpg', 'photo.jpg', 'image/jpeg');
    // The numbers are an offset and a length: three bytes from position 2 of 0123456789 are 234.
    // Taken as start and end they would give just 2.
    const slice = await readNativeFileSlice('file:///CACHE/photo.jpg', 2, 3, 'image/jpeg');
    // The contents are read inside the page, since a file object does not survive the way back to
    // the test.
    return [whole.name, whole.type, await whole.text(), await slice.text()];
  });
  expect(texts).toEqual(['photo.jpg', 'image/jpeg', '0123456789', '234']);
});

test('two uploads to one address report their progress separately', async ({ page, context }) => {
  const service = createHttpServer((request, response) => {
    // The body has to be drained, or the end event would not come and the upload would get no
    // answer. The reply repeats the path and the authorization header, which proves that both
    // arrived.
    request.resume().on('end', () => response.end(`${request.url} ${request.headers.authorization}`));
  }).listen(0, '127.0.0.1');
  // The port is chosen by the system and is only known once the server listens.
  await new Promise((resolve) => service.once('listening', resolve));
  const url = `http://127.0.0.1:${(service.address() as AddressInfo).port}/upload`;
  const shell = await simulateShell(context);
  // The sizes are far apart, so progress that reached the wrong upload would show up in the
  // numbers.
  shell.phone.files.set('/CACHE/short', Buffer.alloc(10));
  shell.phone.files.set('/CACHE/long', Buffer.alloc(1000));
  await page.goto(SOURCES_URL);

  const uploads = await page.evaluate(async (address) => {
    const { uploadNativeFile } = await import('/src/platform/phone/transfer.ts' as string);
    const upload = async (path: string) => {
      const progress: number[][] = [];
      const request = { url: address, path, fileKey: 'files', headers: { Authorization: 'Bearer token' } };
      const { responseCode, response } = await uploadNativeFile(request, (...bytes: number[]) => progress.push(bytes));
      return { progress, responseCode, response };
    };
    // Both run at the same time and to the same address, so the address cannot serve to tell their
    // progress events apart.
    return Promise.all([upload('/CACHE/short'), upload('/CACHE/long')]);
  }, url);
  service.close();

  const answer = { responseCode: '200', response: '/upload Bearer token' };
  // Every report is a pair of bytes sent and bytes in total, once at half and once at the end: 5
  // and 10 of 10, 500 and 1000 of 1000.
  expect(uploads).toEqual([
    {
      ...answer,
      progress: [
        [5, 10],
        [10, 10],
      ],
    },
    {
      ...answer,
      progress: [
        [500, 1000],
        [1000, 1000],
      ],
    },
  ]);
});
