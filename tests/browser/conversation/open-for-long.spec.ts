/** People leave a chat open for weeks: overnight, on a journey, and while others write thousands of messages. */

import type { Page } from '@playwright/test';
import { expect, test } from '../support/fixtures.ts';
import { log, numbersOf, openGroup, placeOf, record, writeRecords } from './message-log.ts';

const DAY_MS = 86_400_000;

/** The browser tells the page nothing, but sooner or later the user looks at it. */
const lookAt = (page: Page) => page.evaluate(() => void window.dispatchEvent(new Event('focus')));

test.describe('on a journey', () => {
  // Only then the test itself may set the time zone.
  test.use({ timezoneId: [({}, provide) => provide(undefined), { scope: 'test' }] });

  // The session stays open for the whole test, so one override can replace another, and it
  // outlives a reload. Only browsers built on Chromium offer such a session.
  const travelWith = async (page: Page) => {
    const session = await page.context().newCDPSession(page);
    return (timezoneId: string) => session.send('Emulation.setTimezoneOverride', { timezoneId });
  };

  // Reads the same three places in Moscow, after the flight without a reload, and after a reload.
  // The second reading must differ from the first in each place and agree with the third.
  test('days and hours are those that a new page would show', async ({ openAs, service }) => {
    const page = await openAs('anna');
    const flyTo = await travelWith(page);
    await flyTo('Europe/Moscow');
    await page.reload();
    await page.locator('.list-pane').getByText('Поход на Ладогу').click();
    const [, chatId] = /(\d+)$/.exec(page.url()) ?? [];
    // 06:00 UTC is 09:00 in Moscow (UTC+3) and 16:00 in Vladivostok (UTC+10). Next year's date
    // lies ahead on whatever day the test runs.
    const scheduledAt = `${new Date().getFullYear() + 1}-03-12T06:00:00Z`;
    const message = { body: 'Доброе утро', scheduledAt, clientId: 'pending-1' };
    await service.as('anna', `POST /chats/${chatId}/messages`, message);
    /** Everything on the screen that has a day or an hour. */
    const read = async () => {
      const chats = await page.locator('.list-pane [data-chat-id]').allInnerTexts();
      const texts = [chats.join(), await log(page).innerText()];
      await page.getByRole('button', { name: 'Действия с чатом' }).click();
      await page.getByRole('menuitem', { name: 'Запланированные' }).click();
      const panel = page.getByRole('region', { name: 'Запланированные' });
      texts.push(await panel.getByText('12 мар., ').innerText());
      // Leaves the panel again, because the next reading starts from the menu of the chat.
      await panel.getByRole('button', { name: 'Назад' }).click();
      return texts;
    };
    const before = await read();
    expect(before).toContain('12 мар., 09:00');

    await flyTo('Asia/Vladivostok');
    await lookAt(page);
    const after = await read();
    expect(after).toContain('12 мар., 16:00');
    // Compared place by place: the list, the log and the panel each have to change. In one joined
    // text, a stale place would go unnoticed.
    for (const [place, text] of before.entries()) expect(after[place]).not.toBe(text);
    await page.reload();
    await expect(log(page).getByRole('article').last()).toBeVisible();
    // A reloaded page fills step by step, so the whole reading is repeated until it matches.
    await expect(async () => expect(await read()).toEqual(after)).toPass();
  });

  test('the hours in an open feed and inbox change at once', async ({ openAs, service }) => {
    await service.notify('anna', { title: 'Новые стикеры' });
    const page = await openAs('anna');
    const flyTo = await travelWith(page);
    // A locator is resolved anew at each use, so this one finds the first hour of the feed and
    // later that of the inbox.
    const hour = page.locator('main time').first();
    const openFeed = () => page.getByRole('button', { name: 'Лента', exact: true }).click();
    const openInbox = async () => {
      await page.getByRole('navigation').getByRole('button', { name: 'Меню' }).click();
      await page.getByText('Уведомления', { exact: true }).click();
    };
    for (const open of [openFeed, openInbox]) {
      // The round before ended in Vladivostok. The zone is set back before the page loads, or
      // there would be no change to see.
      await flyTo('Europe/Moscow');
      await page.goto('/m');
      await open();
      const before = await hour.innerText();
      await flyTo('Asia/Vladivostok');
      await lookAt(page);
      await expect(hour).not.toHaveText(before);
    }
  });
});

test('after a night, yesterday is yesterday, and what has expired is gone without a network', async ({
  openAs,
  service,
}) => {
  const chatId = await openGroup(service, ['igor', 'anna']);
  await writeRecords(service, 'igor', chatId, [1, 1]);
  // Only the second message is written under the limit of one hour. A day later it has expired,
  // while the first is still there to stand under "Вчера".
  await service.as('igor', `PATCH /chats/${chatId}`, { selfDestructSeconds: 3600 });
  await writeRecords(service, 'igor', chatId, [2, 2]);
  const page = await openAs('anna');
  // Installed before the chat loads, so that the page takes its time and its timers from this
  // clock from the start.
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

  // The device has corrected its clock.
  await page.clock.setSystemTime(Date.now());
  await lookAt(page);
  await expect(log(page).getByText('Сегодня')).toBeVisible();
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
      // The short timeout lets the loop turn the wheel again soon instead of waiting at one place.
      await expect(record(page, 1)).toHaveCount(1, { timeout: 100 });
    }).toPass();
    // Equality with 1 to 540 in order also rules out gaps, repeats and swapped messages where
    // loaded parts meet.
    expect(await numbersOf(page)).toEqual(Array.from({ length: 540 }, (_, index) => index + 1));
  };
  await readAll();
  await page.getByRole('button', { name: 'Прокрутить вниз' }).click();
  await expect(record(page, 540)).toBeInViewport();
  const before = await placeOf(page, 540);
  await lookAt(page);
  // Record 300 stands for the older part, which goes once the page gets the focus while the reader
  // is at the end. Record 540 may not move because of it.
  await expect(record(page, 300)).toHaveCount(0);
  expect(await placeOf(page, 540)).toEqual(before);
  // A key or the scroll bar leads to the start of the short list at once.
  await log(page).evaluate((content) => content.parentElement?.scrollTo(0, -1e6));
  await expect(page.getByRole('button', { name: 'Прокрутить вниз' })).toBeVisible();
  // This pass starts from the shortened list, so what was dropped has to be loaded again.
  await readAll();
});
