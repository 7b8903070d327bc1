/*
 * Checks where the keyboard focus goes when the element that had it disappears or is renamed.
 * Deletions by Enter have to pass it to a neighbour or to the heading of the list, and the way
 * back has to find the row that was opened. A deletion by mouse has to leave nothing focused.
 */
import type { Page } from '@playwright/test';
import { button, openSection } from '../support/app-parts.ts';
import { expect, test } from '../support/fixtures.ts';

const answer = (page: Page, name: string) => page.getByRole('dialog').getByRole('button', { name });

test('whoever deletes something by keyboard goes on beside it, and a press of the mouse leads nowhere', async ({
  openAs,
}) => {
  const page = await openAs('pavel');
  for (const title of ['Лодка', 'Сети', 'Вёсла', 'Якорь']) {
    // These requests share the cookies of the page, so the notes belong to its user. They exist
    // before the list opens.
    expect((await page.request.post('/api/products/notes', { data: { title } })).ok()).toBe(true);
  }
  await page.goto('/m?open=notes');
  const note = (title: string) => page.getByRole('listitem').filter({ hasText: title });
  await note('Сети').getByTitle('Удалить').press('Enter');
  await answer(page, 'Удалить').press('Enter');
  await expect(note('Сети')).toHaveCount(0);
  await expect(note('Лодка').getByRole('button').first()).toBeFocused();
  await note('Лодка').getByTitle('Удалить').press('Enter');
  await answer(page, 'Удалить').press('Enter');
  // «Сети» is already gone, so «Вёсла» is the nearest of the four notes that remains.
  await expect(note('Вёсла').getByRole('button').last()).toBeFocused();

  await note('Якорь').getByTitle('Удалить').click();
  await answer(page, 'Удалить').click();
  await expect(note('Якорь')).toHaveCount(0);
  await page.waitForTimeout(300); // Long enough for somebody to inherit.
  await expect(page.locator(':focus')).toHaveCount(0);
});

test('the way back leads to the row of a page even after it has another name', async ({ openAs, service }) => {
  for (const letter of ['a', 'b']) {
    await service.as('marina', 'POST /bots', { name: `Погода ${letter}`, username: `pogoda_${letter}_test` });
  }
  const page = await openAs('marina');
  await openSection(page, 'bots');
  await button(page, /Погода a/).press('Enter');
  await button(page, 'Редактировать профиль').press('Enter');
  await page.getByPlaceholder('Имя').fill('Ветер');
  await button(page, 'Сохранить').first().press('Enter');
  await expect(button(page, 'Редактировать профиль')).toBeFocused();
  await button(page, 'Назад').press('Enter');
  // The row was opened as «Погода a». A way back that remembered the name would find no such row
  // now.
  await expect(button(page, /Ветер/)).toBeFocused();

  await page.keyboard.press('Enter');
  await button(page, 'Удалить бота').press('Enter');
  await answer(page, 'Продолжить').press('Enter');
  await expect(button(page, /Погода b/)).toBeVisible();
  // The deleted row cannot take the focus back, so the heading gets it, although another bot is
  // left.
  await expect(page.getByRole('heading', { name: 'Мои боты' })).toBeFocused();
});
