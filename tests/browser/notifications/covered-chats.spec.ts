/** Photos, stories and dialogs that lie above a chat when a notification opens it. */

import type { Page } from '@playwright/test';
import { expect, test } from '../support/fixtures.ts';

const dialog = (page: Page) => page.getByRole('dialog');
const message = (page: Page, text: string) => page.locator('[data-msg-id]').filter({ hasText: text });

test('a notification opens its chat in sight, and what a photo hides does not count as read', async ({
  openShellAs,
  service,
}) => {
  const { page, shell } = await openShellAs('olshansky');
  await page.locator('.list-pane').getByRole('group', { name: 'Мастерская «Ольха»' }).click();
  await message(page, 'Буду к трём').scrollIntoViewIfNeeded();
  await message(page, 'Образцы для фасадов').first().getByRole('button', { name: 'Открыть фото' }).first().click();
  await expect(dialog(page)).toBeVisible();
  const chatId = /\/m\/(\d+)/.exec(page.url())?.[1] ?? '';
  const reads = async () => (await service.changesBy('olshansky')).filter((change) => change.endsWith('/read')).length;
  const readsBefore = await reads();
  await service.as('anna', `POST /chats/${chatId}/messages`, { clientId: 'pending-1', body: 'Беру ясень' });
  await expect(message(page, 'Беру ясень')).toHaveCount(1);
  await page.waitForTimeout(1000);
  expect(await reads()).toBe(readsBefore);

  const tap = () => shell.tapPush({ id: 'p1', data: { type: 'message', chatId, messageId: '1' } });
  await tap();
  await expect(dialog(page)).toHaveCount(0);
  await expect(message(page, 'Беру ясень')).toBeInViewport();
  await expect.poll(reads).toBeGreaterThan(readsBefore);

  // What the user is writing is closed only with their consent.
  await page.goto('/m');
  await page.getByRole('button', { name: 'Новое сообщение', exact: true }).click();
  await page.getByRole('button', { name: /^Новая группа/ }).click();
  await page.getByPlaceholder('Название группы').fill('Регата');
  await tap();
  await page.getByRole('button', { name: 'Отмена' }).click();
  await expect(page.getByPlaceholder('Название группы')).toHaveValue('Регата');
  await tap();
  await page.getByRole('button', { name: 'Перейти' }).click();
  await expect(dialog(page)).toHaveCount(0);
  await expect(page.getByRole('textbox', { name: 'Сообщение' })).toBeVisible();
});
