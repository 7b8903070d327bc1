/*
 * Drives the settings pages in a browser to prove when leaving a form raises the question about
 * lost changes. The tests follow one pattern: fill something, try to leave, then look for the
 * question and for the text that must have survived. The service fixture slows a save, so that a
 * form must close on the press of the button and not on the answer. The steps of a test share one
 * page and build on each other: a cancelled question leaves the form filled for the next attempt,
 * and a discarded one leaves it closed.
 */
import type { Page } from '@playwright/test';
import { button, openSection } from '../support/app-parts.ts';
import { expect, test } from '../support/fixtures.ts';

/**
 * A locator is looked up anew at each use, so the same helper serves both to wait for the question
 * and to prove with a count of 0 that it is gone.
 */
const question = (page: Page) => page.getByText('Несохранённые изменения пропадут.');

test('a half-filled page asks before it closes, and an untouched or saved one does not', async ({
  openAs,
  service,
}) => {
  const page = await openAs('vera');
  await openSection(page, 'account');
  const openDescription = () => page.getByRole('button', { name: /^О себе/ }).click();
  await openDescription();
  const short = page.getByLabel('Короткое описание');
  // Read before anything is typed, since discarding must later bring back exactly this value.
  const before = await short.inputValue();
  // Nothing has been changed yet, so Escape must close the form without asking.
  await page.keyboard.press('Escape');
  await expect(short).toHaveCount(0);

  await openDescription();
  await short.fill('Пишу о реке');
  // Four ways out of the same filled form: the key, the page's own button, the browser's history
  // and a link to another page. Each is cancelled, so the next one starts from the same open form.
  for (const leave of [
    () => page.keyboard.press('Escape'),
    () => button(page, 'Назад').click(),
    () => page.goBack(),
    () => button(page, 'Контакты').first().click(),
  ]) {
    await leave();
    await expect(question(page)).toBeVisible();
    await button(page, 'Отмена').last().click();
    await expect(question(page)).toHaveCount(0);
    // Cancelling has to keep the typed text too, and not merely the open form.
    await expect(short).toHaveValue('Пишу о реке');
  }
  await page.keyboard.press('Escape');
  await button(page, 'Не сохранять').click();
  await expect(short).toHaveCount(0);
  await openDescription();
  // Reopening shows the old value, so the discarded text was neither saved nor kept as a draft.
  await expect(short).toHaveValue(before);

  // Whoever has pressed "save" need not wait for it.
  await service.disturb({ path: '/edit/info', delayMs: 2000 });
  await short.fill('Пишу о лодках');
  await button(page, 'Сохранить описание').click();
  // Pressed while the answer to the save is still held back for two seconds. The form must count
  // as saved already and close without the question.
  await button(page, 'Назад').click();
  await expect(short).toHaveCount(0);
  await expect(question(page)).toHaveCount(0);
});

test('a section asks, too, and "back" still leads through the same pages', async ({ openAs }) => {
  const page = await openAs('olshansky');
  await button(page, 'Настройки').first().click();
  await page.getByRole('button', { name: /^Папки и разделы/ }).click();
  const name = page.getByLabel('Новая папка');
  await name.fill('Работа');
  for (const leave of [() => page.goBack(), () => page.keyboard.press('Escape')]) {
    await leave();
    await expect(question(page)).toBeVisible();
    // With the question open, Escape answers it as a cancel does: the question goes, the form and
    // its text stay.
    await page.keyboard.press('Escape');
    await expect(question(page)).toHaveCount(0);
    await expect(name).toHaveValue('Работа');
  }
  await page.goBack();
  await button(page, 'Не сохранять').click();
  await expect(page.getByRole('heading', { name: 'Настройки' })).toBeVisible();
  // The second step back has to reach the chats. An attempt that was cancelled above must not have
  // left an extra entry in the history or used one up.
  await page.goBack();
  await expect(page.getByRole('heading', { name: 'Чаты', level: 2 })).toBeVisible();
});

test('a chosen cover that was not saved is asked about, and a saved one is not', async ({ openAs, service }) => {
  const page = await openAs('vera');
  await openSection(page, 'account');
  const openCover = () => page.getByRole('button', { name: /^Оформление/ }).click();
  const choose = () => page.locator('input[type=file]').last().setInputFiles('service/demo/files/photos/sea.webp');
  const kind = page.getByLabel('Тип фона');
  await openCover();
  await kind.selectOption('img');
  await choose();
  // The page needs not know the new address of a saved cover to close.
  await service.disturb({ path: '^/me$', delayMs: 2000 });
  await button(page, 'Сохранить оформление').click();
  await expect(page.getByText('Изменения сохранены').last()).toBeVisible();
  // The success message is already visible here, while reads of the own profile are still slowed
  // down, so closing may not depend on them.
  await page.keyboard.press('Escape');
  await expect(kind).toHaveCount(0);

  await openCover();
  await expect(kind).toHaveValue('img');
  // The kind is already "img" from the saved cover, so the newly chosen file is the only change
  // that can raise the question.
  await choose();
  await page.keyboard.press('Escape');
  await expect(question(page)).toBeVisible();
});

test('the pages of bots ask before their own links lead away from a half-filled form', async ({ openAs, service }) => {
  const page = await openAs('pavel');
  await service.as('pavel', 'POST /bots', { name: 'Заявки', username: 'zayavki_test' });
  await openSection(page, 'bots');
  // Follows a link out of the form, expects the question and gives the named answer. With "Отмена"
  // the form stays, with "Не сохранять" the link is followed, so the last call in a row decides
  // where the page ends up.
  const expectQuestion = async (link: RegExp, answer: string) => {
    await page.getByRole('button', { name: link }).click();
    await expect(question(page)).toBeVisible();
    await button(page, answer).last().click();
    await expect(question(page)).toHaveCount(0);
  };
  await button(page, 'Создать бота').click();
  await page.getByLabel('Имя бота').fill('Смены');
  await expectQuestion(/^Документация/, 'Отмена');
  await expect(page.getByLabel('Имя бота')).toHaveValue('Смены');
  await expectQuestion(/@zayavki_test/, 'Не сохранять');

  // This field belongs to the page of the bot that the discarded form gave way to.
  await page.getByPlaceholder('команда').fill('status');
  await expectQuestion(/^Открыть чат с ботом/, 'Отмена');
  await button(page, 'Сохранить команды').click();
  await expect(page.getByText('/status')).toBeVisible();
  // The same link as before, but after saving: it now leads straight to the chat, where the start
  // button appears.
  await page.getByRole('button', { name: /^Открыть чат с ботом/ }).click();
  await expect(button(page, 'Запустить')).toBeVisible();
});
