/*
 * Checks what the storage section removes and what it must leave alone, by looking at the
 * browser's own caches, databases and local storage as well as the text on screen. The first test
 * runs two partial clean-ups in one tab while a second tab holds an unsent draft. The second runs
 * the full wipe and expects both tabs to end at the sign-in button. The third stops at the
 * confirmation dialog, so nothing is deleted there.
 */
import type { Page } from '@playwright/test';
import { composer, openGroup } from '../conversation/message-log.ts';
import { expect, test } from '../support/fixtures.ts';
import { openWithSecondAccount } from '../support/phone-accounts.ts';

const openStorage = (page: Page) =>
  page.evaluate(() => window.dispatchEvent(new CustomEvent('chat-open-section', { detail: { section: 'storage' } })));
const databases = (page: Page) =>
  page.evaluate(async () => (await indexedDB.databases()).map(({ name }) => name).toSorted());

test('a clean-up deletes only the listed data', async ({ openAs, service }) => {
  // A new chat has no pictures, so the app itself stores no media.
  const path = `/m/${await openGroup(service, ['marina', 'igor'])}`;
  const page = await openAs('marina', { path });
  await composer(page).fill('Не забыть про доски');
  const tab = await page.context().newPage();
  await tab.goto(path);
  await expect(composer(tab)).toHaveValue('Не забыть про доски');
  await page.evaluate(async () => {
    await (await caches.open('chat-stickers-v1')).put('/a.webp', new Response('a'));
    await (await caches.open('chat-media-v2')).put('/b.webp', new Response('b'));
  });
  await openStorage(page);
  // Two entries were stored, yet the count is 1, because the sticker entry is not part of it.
  // After the clean-up it reads 0 while /a.webp still exists.
  await expect(page.getByText('1 шт. ·')).toBeVisible();
  await page.getByRole('button', { name: 'Очистить кэш приложения' }).click();
  await page.getByRole('button', { name: 'Продолжить' }).click();
  await expect(page.getByText('Кэш очищен')).toBeVisible();
  await expect(page.getByText('0 шт. ·')).toBeVisible();
  // caches.match searches every cache of the origin, so the check does not depend on the cache's
  // name.
  const isKept = (file: string) => page.evaluate(async (path) => Boolean(await caches.match(path)), file);
  expect([await isKept('/a.webp'), await isKept('/b.webp')]).toEqual([true, false]);
  expect(await databases(page)).toContain('chat-e2ee');
  // The draft in the other tab must outlive the clean-up, just like the chat-e2ee database above.
  await expect(composer(tab)).toHaveValue('Не забыть про доски');

  await page.getByRole('button', { name: 'Очистить медиа-кэш' }).click();
  await page.getByRole('button', { name: 'Продолжить' }).click();
  await expect(page.getByText('Медиа-кэш очищен')).toBeVisible();
  await expect(page.getByText('0 шт · 0 B')).toBeVisible();
  await page.goto('/m');
  await expect(page.locator('.app-root')).toBeVisible();
});

test('the full wipe deletes all data of the device and signs the user out, in every tab', async ({
  openAs,
  service,
}) => {
  await service.as('marina', 'POST /secret-chats', { userId: Number(await service.idOf('igor')) });
  const page = await openAs('marina');
  // Without this wait the database might not exist yet, and the empty list at the end would prove
  // nothing.
  await expect.poll(() => databases(page)).toContain('chat-main');
  const tab = await page.context().newPage();
  await tab.goto(`/m/${await openGroup(service, ['marina', 'igor'])}`);
  await composer(tab).fill('Не забыть про доски');
  await openStorage(page);
  await page.getByRole('button', { name: 'Очистить всё' }).click();
  await expect(page.getByText('сообщения секретных чатов больше нельзя будет прочитать')).toBeVisible();
  // Listening starts before the click that leads to the reload, otherwise the load event could
  // pass unnoticed.
  const reload = page.waitForEvent('load');
  await page.getByRole('button', { name: 'Продолжить' }).click();
  await reload;
  for (const each of [page, tab]) await expect(each.getByRole('button', { name: /Войти/ }).first()).toBeVisible();
  expect(await databases(page)).toEqual([]);
  expect(
    await page.evaluate(() => Object.keys(localStorage).filter((key) => /chat-draft|outbox|account/.test(key))),
  ).toEqual([]);
});

test('before the full wipe, a phone names the other accounts that it would sign out', async ({
  openShellAs,
  service,
}) => {
  const { page } = await openWithSecondAccount({ openShellAs, service }, 'marina', 'igor');
  await openStorage(page);
  await page.getByRole('button', { name: 'Очистить всё' }).click();
  await expect(page.getByRole('dialog')).toContainText('из других аккаунтов: igor.');
});
