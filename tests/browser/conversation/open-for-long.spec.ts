/** People leave a chat open for weeks: overnight, on a journey, and while others write thousands of messages. */

import type { Page } from '@playwright/test';
import { expect, test } from '../support/fixtures.ts';
import { log, numbersOf, openGroup, placeOf, record, writeRecords } from './message-log.ts';

const DAY_MS = 86_400_000;

/** The browser tells the page nothing, but sooner or later the user looks at it. */
const lookAt = (page: Page) => page.evaluate(() => void window.dispatchEvent(new Event('focus')));

test('after a night, yesterday is yesterday, and what has expired is gone without a network', async ({
  openAs,
  service,
}) => {
  const chatId = await openGroup(service, ['igor', 'anna']);
  await writeRecords(service, 'igor', chatId, [1, 1]);
  await service.as('igor', `PATCH /chats/${chatId}`, { selfDestructSeconds: 3600 });
  await writeRecords(service, 'igor', chatId, [2, 2]);
  const page = await openAs('anna');
  await page.clock.install();
  await page.goto(`/m/${chatId}`);
  await expect(record(page, 2)).toBeVisible();
  await expect(log(page).getByText('Сегодня')).toBeVisible();

  await page.context().setOffline(true);
  // Timers stand still while the device sleeps.
  await page.clock.setSystemTime(Date.now() + DAY_MS);
  await lookAt(page);
  await expect(record(page, 2)).toHaveCount(0);
  await expect(log(page).getByText('Вчера')).toBeVisible();
  await expect(log(page).getByText('Сегодня')).toHaveCount(0);
});

test('a long list keeps only its newest messages for a reader at its end, and the others come again', async ({
  openAs,
  service,
}) => {
  const chatId = await openGroup(service, ['igor', 'anna']);
  await writeRecords(service, 'igor', chatId, [1, 540], (number) => ({ body: `Запись ${number}.` }));
  const page = await openAs('anna', { path: `/m/${chatId}` });
  await expect(record(page, 540)).toBeVisible();
  const readAll = async () => {
    await log(page).hover();
    await expect(async () => {
      await page.mouse.wheel(0, -3000);
      await expect(record(page, 1)).toHaveCount(1, { timeout: 100 });
    }).toPass();
    expect(await numbersOf(page)).toEqual(Array.from({ length: 540 }, (_, index) => index + 1));
  };
  await readAll();
  await page.getByRole('button', { name: 'Прокрутить вниз' }).click();
  await expect(record(page, 540)).toBeInViewport();
  const before = await placeOf(page, 540);
  await lookAt(page);
  await expect(record(page, 300)).toHaveCount(0);
  expect(await placeOf(page, 540)).toEqual(before);
  await readAll();
});
