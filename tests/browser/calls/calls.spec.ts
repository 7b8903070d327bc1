import type { Page } from '@playwright/test';
import { findBrowser } from '../../../scripts/lib/find-browser.ts';
import { FAKE_DEVICES, loudness, movement, watchDevices } from '../support/call-senses.ts';
import { expect, test } from '../support/fixtures.ts';

test.use({ launchOptions: { executablePath: findBrowser(), args: FAKE_DEVICES } });

const THEIRS = 'Видео собеседника';
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });
const status = (page: Page) => page.getByRole('dialog').getByRole('status');

/** Лев calls Анна from their chat. */
async function call(page: Page, kind: 'Аудиозвонок' | 'Видеозвонок'): Promise<void> {
  await page.locator('.list-pane').getByRole('group', { name: 'Анна Вересова' }).click();
  await button(page, kind).click();
  await page.getByRole('dialog').getByRole('button', { name: kind }).click();
}

test('two people see and hear each other, and write meanwhile', async ({ openAs }) => {
  const [anna, lev] = [await openAs('anna'), await openAs('olshansky')];
  const openDevices = await Promise.all([anna, lev].map(watchDevices));
  await call(lev, 'Видеозвонок');
  await expect(status(lev)).toHaveText('Вызываем…');
  await expect(status(anna)).toHaveText('Входящий видеозвонок');
  await button(anna, 'Ответить').click();

  for (const page of [anna, lev]) {
    await expect(status(page)).toHaveText('Видеозвонок');
    await expect.poll(() => movement(page, THEIRS)).toBeGreaterThan(0.5);
    await expect.poll(() => loudness(page)).toBeGreaterThan(0.02);
  }

  await button(lev, 'Выкл. микр.').click();
  await expect(anna.getByText('Микрофон собеседника выключен')).toBeVisible();
  await expect.poll(() => loudness(anna)).toBeLessThan(0.01);
  await button(lev, 'Выкл. камеру').click();
  await expect(anna.getByText('Камера собеседника выключена')).toBeVisible();
  expect(await movement(anna, THEIRS)).toBe(0);

  await lev.keyboard.press('Escape');
  await lev.getByRole('textbox', { name: 'Сообщение' }).fill('Пишу и слушаю');
  await lev.keyboard.press('Enter');
  await expect(lev.locator('[data-msg-id]', { hasText: 'Пишу и слушаю' })).toBeVisible();
  expect(await loudness(lev)).toBeGreaterThan(0.02);
  await button(lev, 'Завершить звонок').click();

  for (const page of [anna, lev]) await expect(status(page)).toHaveText('Звонок завершён');
  for (const count of openDevices) expect(await count()).toBe(0);
  await expect(anna.getByRole('dialog')).toBeHidden();
});
