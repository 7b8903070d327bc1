/*
 * Checks that parts of the app which load after the start are at hand when the network goes away.
 * Each test waits until the request for one chosen part has finished, cuts the connection of one
 * browser context, and then works through menus, dialogs and sending. Once the network is back,
 * the result is checked where it must have ended up: with the other user, or in the page after a
 * reload. The wait for a part is registered before the click that opens the chat, so that a fast
 * answer is not missed.
 */
import type { Page } from '@playwright/test';
import { findBrowser } from '../../../scripts/lib/find-browser.ts';
import { expect, test } from '../support/fixtures.ts';

test.use({
  launchOptions: {
    executablePath: findBrowser(),
    args: ['--use-fake-device-for-media-stream', '--use-fake-ui-for-media-stream'],
  },
});

/**
 * The exact name matters: "Отправить" would otherwise also match "Отправить голосовое".
 */
const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click();

/**
 * The click goes to the text inside the first matching article, not to the middle of the article.
 */
async function openMenuOf(page: Page, text: string): Promise<void> {
  await page.getByRole('article').filter({ hasText: text }).first().getByText(text).click({ button: 'right' });
}

test('what has never been opened opens without a network, once the page was idle', async ({ openAs }) => {
  const [anna, lev] = await Promise.all([openAs('anna'), openAs('olshansky')]);
  // The list names the largest part last.
  const isReady = anna.waitForEvent('requestfinished', (request) => /NoteEditor-.+css$/.test(request.url()));
  await anna.locator('.list-pane').getByRole('group', { name: 'Лев Ольшанский', exact: true }).click();
  await lev.locator('.list-pane').getByRole('group', { name: 'Анна Вересова', exact: true }).click();
  await isReady;
  // Only Anna's context goes offline. The other page stays connected and shows later what has
  // reached the service.
  await anna.context().setOffline(true);

  await press(anna, 'Поиск в чате');
  await expect(anna.getByRole('textbox', { name: 'Поиск в чате' })).toBeVisible();
  await anna.keyboard.press('Escape');
  const text = 'Красота! Это с нашей стоянки?';
  await openMenuOf(anna, text);
  await anna.getByRole('menuitem', { name: 'Переслать' }).click();
  await expect(anna.getByPlaceholder('Поиск чатов')).toBeVisible();
  await anna.keyboard.press('Escape');
  await openMenuOf(anna, text);
  await anna.getByRole('menuitem', { name: 'Удалить' }).click();
  await expect(anna.getByRole('dialog').getByRole('button', { name: 'Удалить' })).toBeVisible();
  await anna.keyboard.press('Escape');

  await press(anna, 'Прикрепить');
  await anna.locator('input[type=file]').last().setInputFiles('service/demo/files/photos/sea.webp');
  await press(anna, 'Отправить');
  // The composer must let go of the file although nothing can be sent yet.
  await expect(anna.getByRole('list', { name: 'Вложения' })).toHaveCount(0);
  await press(anna, 'Записать голос');
  await expect(anna.getByText('0:01', { exact: true })).toBeVisible();
  await press(anna, 'Отправить голосовое');
  await press(anna, 'Отправить');

  await anna.getByRole('navigation', { name: 'Разделы' }).getByRole('button', { name: 'Меню' }).click();
  await anna.getByRole('dialog', { name: 'Меню' }).getByRole('button', { name: 'Заметки', exact: true }).click();
  await expect(anna.getByRole('button', { name: 'Новая заметка' })).toBeVisible();
  // The closing menu still has a button of this name.
  await anna.getByTitle('Настройки').click();
  await anna.locator('.list-pane').getByRole('button', { name: /^Чаты/ }).click();
  await expect(anna.getByRole('heading', { name: 'Чаты' })).toBeVisible();
  await expect(anna.getByText('Не удалось открыть')).toHaveCount(0);

  const voices = lev.getByRole('button', { name: 'Распознать речь' });
  // The chat may hold voice messages already, so they are counted while Anna is still offline:
  // with 2 before, there must be 3 afterwards.
  const known = await voices.count();
  await anna.context().setOffline(false);
  await expect(lev.getByTitle('sea.webp')).toBeVisible();
  await expect(voices).toHaveCount(known + 1);
});

test('who loses the network right after opening a chat can delete what they write there', async ({ openAs }) => {
  const page = await openAs('anna');
  // All other parts come later.
  await page.route('**/parts.json', (route) => route.abort());
  const isReady = page.waitForEvent('requestfinished', (request) => /delete-messages-.+js$/.test(request.url()));
  await page.locator('.list-pane').getByRole('group', { name: 'Лев Ольшанский', exact: true }).click();
  await isReady;
  await page.waitForTimeout(3000); // It still has to run, with the files that it needs.
  await page.context().setOffline(true);
  await page.getByRole('textbox', { name: 'Сообщение' }).fill('Лишнее');
  await page.keyboard.press('Enter');
  await openMenuOf(page, 'Лишнее');
  await page.getByRole('menuitem', { name: 'Удалить' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Удалить' }).click();
  await expect(page.getByRole('article').filter({ hasText: 'Лишнее' })).toHaveCount(0);
  await page.context().setOffline(false);
  // Gives anything still queued the time to reach the service. A message sent in spite of its
  // deletion would come back with the reload.
  await page.waitForTimeout(2000);
  await page.reload();
  // Without this wait, the count of 0 below could be met by a page that has not yet drawn its
  // messages.
  await expect(page.getByRole('article').first()).toBeVisible();
  await expect(page.getByRole('article').filter({ hasText: 'Лишнее' })).toHaveCount(0);
});
