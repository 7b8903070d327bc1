import { expect, test } from '../support/fixtures.ts';
import { openGroup, record, writeRecords } from './message-log.ts';

test('the focus always stays within the open chat', async ({ openAs, service }) => {
  const chatId = await openGroup(service, ['anna', 'igor']);
  await writeRecords(service, 'anna', chatId, [1, 3]);
  const page = await openAs('anna', { path: `/m/${chatId}` });
  const composer = page.getByRole('textbox', { name: 'Сообщение' });
  await expect(composer).toBeFocused();

  await page.getByRole('button', { name: 'Поиск в чате' }).press('Enter');
  await expect(page.getByRole('textbox', { name: 'Поиск в чате' })).toBeFocused();
  await page.keyboard.press('Escape');
  await expect(page.getByRole('button', { name: 'Поиск в чате' })).toBeFocused();

  await record(page, 1).focus();
  await record(page, 1).getByRole('button', { name: 'Переслать' }).press('Enter');
  const target = page.getByRole('dialog').getByRole('button', { name: 'Лев Ольшанский' });
  await target.press('Enter');
  await expect(target.getByRole('img', { name: 'Отправлено' })).toBeVisible();
  await expect(target).toBeFocused();
  await page.keyboard.press('Escape');
  await expect(record(page, 1)).toBeFocused();
  await expect(record(page, 1).getByRole('button', { name: 'Переслать' })).toBeVisible();

  await record(page, 2).press('Shift+F10');
  await page.getByRole('menuitem', { name: 'Удалить' }).press('Enter');
  await page.getByRole('dialog').getByRole('button', { name: 'Удалить' }).press('Enter');
  await expect(record(page, 2)).toHaveCount(0);
  await expect(record(page, 3)).toBeFocused();
});

test('in a chat without a composer, the newest post is the next stop of the keyboard', async ({ openAs }) => {
  const page = await openAs('anna');
  await page.locator('.list-pane').getByRole('group', { name: 'Город у реки', exact: true }).press('Enter');
  await expect(page.getByText('Писать сообщения могут только администраторы и владелец')).toBeFocused();
  const newest = page.getByRole('article').last();
  await expect(newest).toBeInViewport();
  await page.keyboard.press('Shift+Tab');
  await expect(newest.locator(':focus')).toHaveCount(1);
});

test('messages can be selected by keyboard', async ({ openAs, service }) => {
  const chatId = await openGroup(service, ['anna', 'igor']);
  await writeRecords(service, 'anna', chatId, [1, 3]);
  const page = await openAs('anna', { path: `/m/${chatId}` });
  await record(page, 1).press('Shift+F10');
  await page.getByRole('menuitem', { name: 'Ещё действия' }).press('Enter');
  await page.getByRole('menuitem', { name: 'Выбрать сообщение' }).press('Enter');
  await expect(page.getByText('Выбрано: 1')).toBeVisible();
  await expect(record(page, 1)).toBeFocused();

  await page.keyboard.press('Tab');
  await expect(record(page, 2)).toBeFocused();
  await page.keyboard.press('Space');
  await expect(page.getByText('Выбрано: 2')).toBeVisible();
  await expect(record(page, 2)).toHaveAccessibleName(/^Выбрано: /);
  await page.keyboard.press('Enter');
  await expect(page.getByText('Выбрано: 1')).toBeVisible();
  await page.keyboard.press('Escape');
  await expect(page.getByText('Выбрано: 1')).toHaveCount(0);
  await expect(page.getByRole('textbox', { name: 'Сообщение' })).toBeFocused();

  await record(page, 2).press('Shift+F10');
  await page.getByRole('menuitem', { name: 'Ещё действия' }).press('Enter');
  await page.getByRole('menuitem', { name: 'Выбрать сообщение' }).press('Enter');
  await page.getByRole('button', { name: 'Удалить (1)' }).press('Enter');
  await page.getByRole('dialog').getByRole('button', { name: 'Удалить' }).press('Enter');
  await expect(record(page, 2)).toHaveCount(0);
  await expect(page.getByRole('textbox', { name: 'Сообщение' })).toBeFocused();
});
