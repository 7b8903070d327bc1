/*
 * Plays out what the user sees when scripts or styles that load separately fail, come late or
 * return. Each test opens the app, puts a route on the asset addresses and reloads, then opens
 * something that needs the file and checks the message, the placeholder rows or the recovery.
 * loseFiles marks the body after its reload, and expectNoReload looks for that mark at the end to
 * prove that the app recovered within the same page. The last test expects the opposite, a reload.
 */
import type { Page } from '@playwright/test';
import { expect, test } from '../support/fixtures.ts';
import { passOutage } from '../support/outage.ts';

/** Reloads the page while some files of the app are unavailable. Returns a function that makes them available again. */
async function loseFiles(page: Page, ...names: string[]): Promise<() => Promise<void>> {
  // The names are pieces of a regular expression: 'ChatsSection-.+css' stops ChatsSection-x.css
  // but lets ChatsSection-x.js through.
  const files = new RegExp(`/assets/(?:${names.join('|')})`);
  await page.route(files, (route) => route.abort());
  // Modules that have already run stay in the page's memory, so only a fresh start asks for the
  // files again, now through the route.
  await page.reload();
  // This mark disappears with any further reload.
  await page.evaluate(() => void (document.body.dataset.visit = 'first'));
  return () => page.unroute(files);
}

const expectNoReload = (page: Page) => expect(page.locator('body')).toHaveAttribute('data-visit', 'first');

const openFirstChat = (page: Page) => page.locator('.list-pane [data-chat-id]').first().click();

test('a chat whose code cannot be loaded says so, and opens by a button', async ({ openAs }) => {
  const page = await openAs('anna');
  const bringBack = await loseFiles(page, 'chat-');
  await openFirstChat(page);
  const failure = page.locator('.main-pane').getByRole('alert');
  await expect(failure).toContainText('Не удалось показать чат');
  await failure.getByRole('button', { name: 'Повторить' }).click();
  // A failed repeat must leave the message and its button in place for another try.
  await expect(failure).toBeVisible();

  await bringBack();
  await failure.getByRole('button', { name: 'Повторить' }).click();
  await expect(page.getByRole('textbox', { name: 'Сообщение' })).toBeVisible();
  await expectNoReload(page);
});

test('a chat shows placeholder rows while its code loads', async ({ openAs }) => {
  const page = await openAs('anna');
  let arrive = () => {};
  // A promise runs its function at once, so arrive already holds resolve before the route can need
  // it.
  const isArrived = new Promise<void>((resolve) => (arrive = resolve));
  await page.route(/\/assets\/chat-/, async (route) => {
    await isArrived;
    await route.continue();
  });
  await page.reload();
  await openFirstChat(page);
  const rows = page.locator('.main-pane').getByRole('status', { name: 'Загрузка' });
  await expect(rows).toBeVisible();
  arrive();
  await expect(page.getByRole('textbox', { name: 'Сообщение' })).toBeVisible();
  await expect(rows).toHaveCount(0);
});

test('the chat also opens when the network returns, and other missing code loads too', async ({ openAs }) => {
  const page = await openAs('anna');
  const bringBack = await loseFiles(page, 'chat-', 'soon-');
  await openFirstChat(page);
  await expect(page.locator('.main-pane').getByRole('alert')).toBeVisible();

  await bringBack();
  // The wait begins before the network changes, or a quick response could be missed. Nothing is
  // pressed here that needs this file, so the app itself must ask again.
  const resending = page.waitForResponse(/soon-/);
  await page.context().setOffline(true);
  await page.context().setOffline(false);
  await resending;
  await expect(page.getByRole('textbox', { name: 'Сообщение' })).toBeVisible();
  await expectNoReload(page);
});

test('the chat opens also when its code fails to load only after the network is back', async ({ openAs }) => {
  const page = await openAs('anna');
  let fail = () => {};
  const isOver = new Promise<void>((resolve) => (fail = resolve));
  let isOut = true;
  await page.route(/\/assets\/chat-/, async (route) => {
    // Requests made before isOut is cleared hang and then fail, and later ones get the real file.
    // The app thus sees the network return while its first request is still open.
    if (!isOut) return route.fallback();
    await isOver;
    await route.abort();
  });
  await page.reload();
  await openFirstChat(page);
  await expect(page.locator('.main-pane').getByRole('status', { name: 'Загрузка' })).toBeVisible();
  isOut = false;
  await passOutage(page);
  fail();
  await expect(page.getByRole('textbox', { name: 'Сообщение' })).toBeVisible();
});

test('a dialog whose code was missing opens by the next press', async ({ openAs }) => {
  const page = await openAs('anna');
  const bringBack = await loseFiles(page, 'soon-');
  const button = page.getByRole('button', { name: 'Новое сообщение' });
  await button.click();
  await expect(page.getByText('Не удалось открыть')).toBeVisible();
  await bringBack();
  await button.click();
  await expect(page.getByRole('dialog')).toBeVisible();
  await expectNoReload(page);
});

test('a page is not shown without its styles', async ({ openAs }) => {
  const page = await openAs('anna');
  const bringBack = await loseFiles(page, 'ChatsSection-.+css');
  await page.getByRole('button', { name: 'Настройки' }).click();
  await page.locator('.list-pane').getByRole('button', { name: /^Чаты/ }).click();
  const failure = page.getByRole('alert');
  await expect(failure).toContainText('Не удалось загрузить');
  await expect(page.getByRole('heading', { name: 'Чаты' })).toBeVisible();
  await bringBack();
  await failure.getByRole('button', { name: 'Повторить' }).click();
  await expect(failure).toBeHidden();
  // The repeat must not leave a second link beside the failed one.
  expect(await page.locator('link[href*="/ChatsSection-"][rel="stylesheet"]').count()).toBe(1);
  await expectNoReload(page);
});

test('only a new release reloads the page, and only when the web host has it', async ({ openAs }) => {
  const page = await openAs('anna');
  await loseFiles(page, 'chat-');
  let isHostAway = true;
  await page.route(/\/m(?:\/|\?|$)/, async (route) => {
    if (isHostAway) return route.abort();
    const response = await route.fetch();
    // Renames the main script in the real page, for example index-Ab12.js to index-newer.js, so
    // that it looks like a new release.
    return route.fulfill({ response, body: (await response.text()).replace(/index-[\w-]+\.js/, 'index-newer.js') });
  });
  await openFirstChat(page);
  const failure = page.locator('.main-pane').getByRole('alert');
  await expect(failure).toBeVisible();
  await expectNoReload(page);

  isHostAway = false;
  // The timeout lets evaluate return first, because a reload during the call would make it fail.
  await page.evaluate(() => void setTimeout(() => window.dispatchEvent(new Event('online'))));
  await expect(page).toHaveURL(/__talchat_reload=\d+$/);
});
