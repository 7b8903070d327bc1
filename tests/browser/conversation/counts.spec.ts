import { expect, test } from '../support/fixtures.ts';
import { openGroup, read, record, writeRecords } from './message-log.ts';

test('only what came unseen to an open chat counts as unread when it is left', async ({ openAs, service }) => {
  await service.as('igor', 'POST /dev/read-all'); // The title counts all chats.
  const chatId = await openGroup(service, ['anna', 'igor']);
  const ids = await writeRecords(service, 'anna', chatId, [1, 90]);
  const page = await openAs('igor', { path: `/m/${chatId}` });
  await expect(record(page, 90)).toBeInViewport();
  await expect(page).toHaveTitle('Таво.Чат');

  await page.goto(`/m/${chatId}?message=${ids.get(20)}`);
  await expect(record(page, 20)).toBeInViewport();
  await read(page, 2, 200);
  await page.keyboard.press('Escape');
  await expect(page.getByText('Выберите чат')).toBeVisible();
  await expect(page).toHaveTitle('Таво.Чат');

  await page.locator('.list-pane').getByText('Запись 90.').click();
  await expect(record(page, 90)).toBeInViewport();
  await read(page, 3, -300);
  await writeRecords(service, 'anna', chatId, [91, 92]);
  await expect(page.getByRole('button', { name: 'Прокрутить вниз' })).toHaveText('2');
  await page.keyboard.press('Escape');
  await expect(page).toHaveTitle('(2) Таво.Чат');
});
