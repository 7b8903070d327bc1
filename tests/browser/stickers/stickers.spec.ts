/*
 * Tests stickers and emoji from the picker to the chat: sending, recent items, installed packs
 * without a network, deleting a pack and the long press on a phone. Most tests open a chat, then
 * the picker, whose open state shows in the button titled «Скрыть». The title of a pack ends with
 * its state, and the download helper relies on this to know when a pack is ready. Some tests write
 * to the browser's storage directly to reach states that are hard to produce by pressing buttons.
 */
import type { Page } from '@playwright/test';
import { editor, openChat } from '../support/app-parts.ts';
import { expect, test } from '../support/fixtures.ts';

/**
 * A locator searches anew at each use, so the same call serves for counting before and after a
 * message arrives.
 */
const stickersIn = (page: Page) => page.getByRole('log').getByTitle('Открыть стикеры');

/**
 * Needs an open chat with the picker closed and a pack that is not loaded yet. Returns once the
 * title of the pack has changed its state, and leaves the picker open, so callers can press a
 * sticker at once.
 */
async function download(page: Page, pack: string): Promise<void> {
  await page.getByTitle('Стикеры', { exact: true }).click();
  await page.getByTitle(`${pack} · не загружен`).click();
  await page.getByRole('button', { name: 'Скачать', exact: true }).click();
  await expect(page.getByTitle(`${pack} · загружен`)).toBeVisible();
}

test('a sticker reaches the other person, and a press shows its pack', async ({ openAs }) => {
  const [anna, lev] = await Promise.all([openAs('anna'), openAs('olshansky')]);
  await openChat(anna, 'Лев Ольшанский');
  await openChat(lev, 'Анна Вересова');
  // The chat may already contain stickers, so the test expects one more than before and no fixed
  // number.
  const before = await stickersIn(anna).count();

  await download(lev, 'Звёздочка');
  await lev.getByRole('button', { name: 'спасибо' }).click();
  await expect(lev.getByTitle('Скрыть')).toBeHidden();
  await expect(stickersIn(anna)).toHaveCount(before + 1);

  await stickersIn(anna).last().click();
  // Anna has not downloaded the pack, so its title still says so; the pressed state proves that
  // the picker opened at this pack.
  await expect(anna.getByTitle('Звёздочка · не загружен')).toHaveAttribute('aria-pressed', 'true');
  await lev.getByTitle('Стикеры', { exact: true }).click();
  await expect(lev.getByText('Недавно используемые')).toBeVisible();
  await expect(lev.getByRole('button', { name: 'спасибо' })).toBeVisible();
});

test('a damaged record of a recent sticker does not take the chat away', async ({ openAs }) => {
  const page = await openAs('igor');
  // One complete record, one without a pack and an address, and one null. Only a single
  // unavailable sticker may come out of these three.
  const stored = [{ id: 'a:1', packId: 'a', url: '/a.webp' }, { id: 'a:2' }, null];
  await page.evaluate((list) => localStorage.setItem('chat:recent-stickers:v1', JSON.stringify(list)), stored);
  await openChat(page, 'Лев Ольшанский');
  await page.getByTitle('Стикеры', { exact: true }).click();
  await expect(page.getByText('Недавно используемые')).toBeVisible();
  await expect(page.locator('[data-message-picker]').getByTitle('Стикер недоступен')).toHaveCount(1);
});

test('an installed pack needs neither the catalog nor the files on the web', async ({ openAs }) => {
  const page = await openAs('igor');
  await openChat(page, 'Лев Ольшанский');
  await download(page, 'Облачко');
  // From here on, requests for the catalog and the files fail. The routes outlast the reload,
  // which clears what the page held in memory, so the image can only come from a stored copy.
  await page.route(/\/api\/stickers|\/images\/stickers\/|\/api\/download/, (route) => route.abort());
  await page.reload();
  await openChat(page, 'Лев Ольшанский');
  await page.getByTitle('Стикеры', { exact: true }).click();
  await page.getByTitle('Облачко · загружен').click();
  const sticker = page.getByRole('button', { name: 'люблю' }).locator('img');
  // An image that is still loading or has failed has a natural width of 0, so the value is polled
  // until it is positive.
  await expect.poll(() => sticker.evaluate((image: HTMLImageElement) => image.naturalWidth)).toBeGreaterThan(0);

  // An unavailable pack says so.
  await page.getByTitle('Пропажа · не загружен').click();
  await page.getByRole('button', { name: 'Скачать', exact: true }).click();
  await expect(page.getByRole('alert')).toContainText('временно недоступен');

  // An installed pack without files does too, until the network is back.
  await page.evaluate(async () => {
    // The record names the pack as installed while the cache with the files is deleted, so the two
    // disagree after the reload.
    localStorage.setItem('tavochat:loaded-sticker-packs:v2', '["zvezda"]');
    await caches.delete('chat-stickers-v1');
  });
  await page.reload();
  await openChat(page, 'Лев Ольшанский');
  await page.getByTitle('Стикеры', { exact: true }).click();
  await page.getByTitle('Звёздочка · загружен').click();
  await expect(page.getByText('Стикерпак временно недоступен')).toBeVisible();
  await page.unrouteAll();
  // Aborted routes don't change the browser's own network state, so no such event would come by
  // itself. The page has to recover from it without a reload.
  await page.evaluate(() => dispatchEvent(new Event('online')));
  // The locator goes by the name of the sticker, so it now finds the one in the pack that is open.
  await expect.poll(() => sticker.evaluate((image: HTMLImageElement) => image.naturalWidth)).toBeGreaterThan(0);
});

test('the picker stays open when the user answers its question', async ({ openAs }) => {
  const page = await openAs('igor');
  const own = { id: 'own', name: 'Моё', stickers: ['/api/stickers/none.webp'] };
  await page.evaluate((pack) => localStorage.setItem('chat-custom-sticker-packs', JSON.stringify([pack])), own);
  // The pack was written to storage behind the back of the running app, so the page is loaded
  // again to read it.
  await page.reload();
  await openChat(page, 'Лев Ольшанский');
  await page.getByTitle('Стикеры', { exact: true }).click();
  await page.getByTitle(/^Моё/).click();
  // The order matters: cancelling must keep the pack, or the second round would find nothing to
  // delete. The picker has to stay open after both answers.
  for (const answer of ['Отмена', 'Продолжить']) {
    await page.getByTitle('Удалить пак').click();
    await page.getByRole('dialog', { name: 'Моё' }).getByRole('button', { name: answer }).click();
    await expect(page.getByRole('dialog')).toHaveCount(0);
    await expect(page.getByTitle('Скрыть')).toBeVisible();
  }
  await expect(page.getByTitle(/^Моё/)).toHaveCount(0);
  // The search stands beside the messages and not above them.
  await page.getByRole('button', { name: 'Поиск в чате' }).click();
  await page.getByTitle('Стикеры', { exact: true }).click();
  await expect(page.getByTitle('Скрыть')).toBeVisible();
  await page.getByRole('log').click();
  await expect(page.getByTitle('Скрыть')).toHaveCount(0);
});

test('emoji are inserted at the last cursor position, and recent ones come first', async ({ openAs }) => {
  const page = await openAs('anna');
  await openChat(page, 'Лев Ольшанский');
  await editor(page).fill('Буду в три');
  // Puts the cursor before the text. Pressing emoji and typing in the search field must not lose
  // this place.
  await editor(page).press('Home');
  await page.getByTitle('Эмодзи', { exact: true }).click();
  await page.getByTitle('Ржака').click();
  await page.getByTitle('Поиск', { exact: true }).last().click();
  await page.getByLabel('Поиск эмодзи').fill('пицца');
  await page.getByTitle('🍕').click();
  // Each emoji goes in at the cursor and moves it on: 😂 lands at the start, then 🍕 behind it, both
  // before the old text.
  await expect(editor(page)).toHaveValue('😂🍕Буду в три');
  await page.keyboard.press('Escape');
  await expect(page.getByTitle('Скрыть')).toBeHidden();

  await page.getByTitle('Эмодзи', { exact: true }).click();
  const emojis = page.locator('footer').getByRole('button', { name: '🍕' });
  await expect(page.getByText('Недавние', { exact: true })).toBeVisible();
  // The emoji can occur again in its own group, so the first match is the one that has to be in
  // view.
  await expect(emojis.first()).toBeInViewport();
  await editor(page).fill('');
});

test('on a phone, stickers are files of the app, and a long press shows a large preview', async ({ openShellAs }) => {
  const { page, shell } = await openShellAs('marina');
  await openChat(page, 'Лев Ольшанский');
  await download(page, 'Рыжик');
  const files = () => [...shell.phone.files.keys()].filter((name) => name.includes('/stickers/packs/'));
  await expect.poll(() => files().length).toBeGreaterThanOrEqual(4);
  const sticker = page.getByRole('button', { name: 'люблю' });
  // Capacitor serves files of the device to the web view under this path, so the image doesn't
  // come from the web.
  await expect(sticker.locator('img')).toHaveAttribute('src', /_capacitor_file_/);

  const { x = 0, y = 0 } = (await sticker.boundingBox()) ?? {};
  // Playwright's own touchscreen can only tap. Holding a finger down takes separate start and end
  // events through the protocol of Chromium.
  const touch = await page.context().newCDPSession(page);
  const touchPoints = [{ x: x + 20, y: y + 20 }];
  await touch.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints });
  // The finger stays down until the preview appears, so the test needs no fixed waiting time.
  await expect(page.getByRole('img', { name: 'Просмотр стикера' })).toBeVisible();
  // A second finger touches the screen by chance.
  const bothPoints = [...touchPoints, { x: 200, y: 300 }];
  // Each event lists all fingers on the screen, so the first one is repeated here. The empty list
  // in the next event lifts both.
  await touch.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: bothPoints });
  await touch.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
  await expect(page.getByRole('img', { name: 'Просмотр стикера' })).toBeHidden();
  // Letting go after a long press must close only the preview; the picker stays open.
  await expect(page.getByTitle('Скрыть')).toBeVisible();
});
