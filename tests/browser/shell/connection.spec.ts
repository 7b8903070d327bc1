/*
 * Breaks the connection between page and service in different ways and checks that the page
 * recovers by itself. A test usually brings the page to a known state, cuts or falsifies
 * something, changes data on the service meanwhile and then waits for the page to show it. Where
 * the first connection or script matters, the page is opened at the login address, prepared there
 * and only then sent to the chat. Messages are written through the service and not through a
 * second page, and what the page sends is read back from there.
 */
import { expect, test } from '../support/fixtures.ts';
import type { ServiceControl } from '../support/service-control.ts';
import { composer, openGroup, record, writeRecords } from '../conversation/message-log.ts';

test('without a network nobody is shown as online, and the presence returns with the network', async ({ openAs }) => {
  // Anna's page is opened only so that she is online, and it stays open for the whole test.
  const [anna, lev] = await Promise.all([openAs('anna'), openAs('olshansky')]);
  await expect(anna.locator('.list-pane')).toBeVisible();
  await lev.locator('.list-pane').getByRole('group', { name: 'Анна Вересова', exact: true }).click();
  const presence = lev.getByText('в сети', { exact: true });
  const dots = lev.locator('[class*="online"]');
  await expect(presence).toBeVisible();
  await expect(dots.first()).toBeVisible();

  // Only Lev's browser loses the network. Anna remains connected, so what disappears is his
  // outdated knowledge of her and not her presence itself.
  await lev.context().setOffline(true);
  await expect(lev.getByText('Нет сети', { exact: true }).first()).toBeVisible();
  await expect(presence).toHaveCount(0);
  await expect(dots).toHaveCount(0);
  await lev.context().setOffline(false);
  await expect(presence).toBeVisible();
});

test('messages still arrive when the line always breaks while it changes over to WebSocket', async ({
  openAs,
  service,
}) => {
  const chatId = await openGroup(service, ['anna', 'igor']);
  const page = await openAs('igor', { path: '/login' });
  let breaks = 0;
  // Must be set up before the chat is opened, since sockets that exist already are not routed.
  await page.routeWebSocket(/socket\.io/, (line) => {
    const server = line.connectToServer();
    // With a handler on the server's side, its messages no longer pass through by themselves, so
    // each is sent on by hand. The other direction has no handler and still flows on its own.
    server.onMessage((message) => {
      line.send(message);
      // This is the answer to the probe with which Engine.IO tests a WebSocket before it leaves
      // polling. Closing right after it breaks the line in the middle of the change, while polling
      // itself stays usable.
      if (message !== '3probe') return;
      breaks += 1;
      void line.close();
    });
  });
  await page.goto(`/m/${chatId}`);
  // Waits for the second failed change before anything is written, so the message can't arrive
  // early over an intact line.
  await expect.poll(() => breaks).toBe(2);
  await writeRecords(service, 'anna', chatId, [1, 1]);
  await expect(record(page, 1)).toBeVisible({ timeout: 10_000 });
  // Still two: the message came without a third attempt at a WebSocket.
  expect(breaks).toBe(2);
});

test('a service that fails right after a break is asked again what was missed', async ({ openAs, service }) => {
  const chatId = await openGroup(service, ['anna', 'igor']);
  await writeRecords(service, 'anna', chatId, [1, 1]);
  const page = await openAs('igor');
  const row = page.locator('.list-pane').getByRole('group', { name: /^Журнал/ });
  await expect(row).toContainText('Запись 1.');
  await page.waitForTimeout(2500); // The start loads the list several times.
  // Set before the sockets are dropped, so that the reads which follow the break meet the failure.
  // Two of them get a 503, and only a later one can bring the second record.
  await service.disturb({ path: '^/chats\\?', login: 'igor', status: 503, times: 2 });
  await service.dropSockets('igor');
  await writeRecords(service, 'anna', chatId, [2, 2]);
  await expect(row).toContainText('Запись 2.');
});

// Both cases share the steps below and differ in what tells the page to catch up: a new socket, or
// the browser's "online" event where sockets never connect.
for (const isBlocked of [false, true]) {
  const line = isBlocked ? 'where no socket connects, a return of the network' : 'a new connection';
  test(`${line} shows what has changed meanwhile, and leaves alone what is read only once`, async ({
    openAs,
    service,
  }) => {
    const page = await openAs('pavel', { path: '/login' });
    if (isBlocked) await page.context().route(/socket\.io/, (route) => route.abort());
    await page.goto('/m');
    const open = (name: string) => page.getByRole('navigation').getByRole('button', { name }).click();
    await open('Лента');
    await expect(page.locator('[data-feed-post]').first()).toBeVisible();
    await open('Настройки');
    await page.getByRole('button', { name: /^Устройства/ }).click();
    await expect(page.getByText('Активен сейчас')).toBeVisible();
    // The button ends another session, so at first there is none. The sign-in below adds one
    // session, and the count must rise to 1 without a reload.
    await expect(page.getByRole('button', { name: 'Завершить', exact: true })).toHaveCount(0);

    await service.signIn('pavel');
    if (isBlocked) await page.evaluate(() => void window.dispatchEvent(new Event('online')));
    else await service.dropSockets('pavel');
    await expect(page.getByRole('button', { name: 'Завершить', exact: true })).toHaveCount(1);

    // Counted only from here on, after the feed was read once and the connection came back.
    // Opening it again must show posts without a single new request.
    let requests = 0;
    page.on('request', (request) => {
      if (new URL(request.url()).pathname.endsWith('/feed')) requests += 1;
    });
    await open('Лента');
    await expect(page.locator('[data-feed-post]').first()).toBeVisible();
    expect(requests).toBe(0);
  });
}

test('a browser that wrongly says it is offline keeps nobody from writing', async ({ openAs, service }) => {
  const chatId = await openGroup(service, ['anna', 'igor']);
  const page = await openAs('igor', { path: '/login' });
  // Runs before the page's own scripts at each navigation, so it needs the following goto to take
  // effect.
  await page.addInitScript(() => Object.defineProperty(Navigator.prototype, 'onLine', { get: () => false }));
  await page.goto(`/m/${chatId}`);
  await composer(page).fill('Запись 1.');
  await composer(page).press('Enter');
  // Asks the service and not the page, which could show a message of its own that was never sent.
  await expect.poll(() => storedTexts(service, chatId)).toContain('Запись 1.');
  await expect(page.getByText('Нет сети', { exact: true })).toHaveCount(0);
});

test('after the clock was set back, a new connection still reads and sends', async ({ openAs, service }) => {
  const chatId = await openGroup(service, ['anna', 'igor']);
  const page = await openAs('igor', { path: `/m/${chatId}` });
  await writeRecords(service, 'anna', chatId, [1, 1]);
  await expect(record(page, 1)).toBeVisible();
  // One hour back, 3,600,000 ms. The first record therefore carries a time in the page's future
  // when the second one arrives.
  await page.clock.setSystemTime(Date.now() - 3_600_000);
  await service.dropSockets('igor');
  await writeRecords(service, 'anna', chatId, [2, 2]);
  await expect(record(page, 2)).toBeVisible();
  await composer(page).fill('Запись 3.');
  await composer(page).press('Enter');
  await expect.poll(() => storedTexts(service, chatId)).toContain('Запись 3.');
});

/**
 * Reads as Anna, the other member of the group, and returns just the texts. Callers poll it,
 * because a message is stored some time after Enter.
 */
async function storedTexts(service: ServiceControl, chatId: string): Promise<string[]> {
  const { messages } = await service.as('anna', `GET /chats/${chatId}/messages`);
  return (messages as { body: string }[]).map(({ body }) => body);
}
