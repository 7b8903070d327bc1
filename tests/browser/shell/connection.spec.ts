import { expect, test } from '../support/fixtures.ts';
import { openGroup, record, writeRecords } from '../conversation/message-log.ts';

test('without a network nobody is shown as online, and the presence returns with the network', async ({ openAs }) => {
  const [anna, lev] = await Promise.all([openAs('anna'), openAs('olshansky')]);
  await expect(anna.locator('.list-pane')).toBeVisible();
  await lev.locator('.list-pane').getByRole('group', { name: 'Анна Вересова', exact: true }).click();
  const presence = lev.getByText('в сети', { exact: true });
  const dots = lev.locator('[class*="online"]');
  await expect(presence).toBeVisible();
  await expect(dots.first()).toBeVisible();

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
  await page.routeWebSocket(/socket\.io/, (line) => {
    const server = line.connectToServer();
    server.onMessage((message) => {
      line.send(message);
      if (message !== '3probe') return;
      breaks += 1;
      void line.close();
    });
  });
  await page.goto(`/m/${chatId}`);
  await expect.poll(() => breaks).toBe(2);
  await writeRecords(service, 'anna', chatId, [1, 1]);
  await expect(record(page, 1)).toBeVisible({ timeout: 10_000 });
  expect(breaks).toBe(2);
});
