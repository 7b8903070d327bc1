/** How users change their public profile, and what others see of it. */

import { truncate, writeFile } from 'node:fs/promises';
import type { Page } from '@playwright/test';
import { app, button } from '../support/app-parts.ts';
import { expect, test } from '../support/fixtures.ts';
import { hideCanvas } from '../support/hidden-canvas.ts';

const PHOTO = 'service/demo/files/photos/sea.webp';

/**
 * Works from the main screen, by way of the settings and the account page. The sections are given
 * as patterns because the name of a button can go on after its title.
 */
async function openEditor(page: Page, section: RegExp) {
  await button(page, 'Настройки').click();
  await page
    .locator('.list-pane')
    .getByRole('button', { name: /^Аккаунт/ })
    .click();
  await page
    .getByRole('region', { name: 'Расширенные настройки профиля' })
    .getByRole('button', { name: section })
    .click();
}

test('a new address is used only after its code was entered', async ({ openAs, service }) => {
  const gleb = await openAs('gleb');
  await openEditor(gleb, /^Контакты/);
  const field = gleb.getByLabel('Основной email');
  // The outer spaces must not survive: the message below and the field at the end both show the
  // trimmed address.
  await field.fill(' gleb@lodka.example ');
  await button(gleb, 'Получить код').first().click();

  const code = gleb.getByLabel('Код подтверждения');
  await expect(gleb.getByText('Введите код, отправленный на gleb@lodka.example')).toBeVisible();
  // The letters among the digits are dropped, which leaves 12345. That is one digit short of the
  // six in a code, so Enter sends nothing and the button stays disabled.
  await code.fill('12а34б5');
  await expect(code).toHaveValue('12345');
  await code.press('Enter');
  await expect(button(gleb, 'Подтвердить')).toBeDisabled();
  const sent = service.codes.at(-1) ?? '';
  // The wrong code must never equal the real one by chance. Usually it is 000000, and if that was
  // sent, 111111.
  await code.fill(sent === '000000' ? '111111' : '000000');
  await code.press('Enter');
  await expect(gleb.getByRole('dialog').getByText('Неверный код')).toBeVisible();
  // A wrong attempt must not use up the code, so the right one is accepted in the same dialog.
  await code.fill(sent);
  await code.press('Enter');
  await expect(gleb.getByText('Контакт подтверждён')).toBeVisible();
  await expect(field).toHaveValue('gleb@lodka.example');
});

test('a refused change stays in the form, and a saved one is not sent twice', async ({ openAs, service }) => {
  const vera = await openAs('vera');
  await openEditor(vera, /^Описание/);
  const short = vera.getByLabel('Короткое описание');
  await short.fill('Пишу о городе');
  await service.disturb({ path: '/edit/info', status: 422, message: 'Слишком смело' });
  await button(vera, 'Сохранить описание').click();
  await expect(vera.getByText('Слишком смело')).toBeVisible();
  await expect(short).toHaveValue('Пишу о городе');

  await service.disturb({ path: '/edit/info', delayMs: 1000 });
  // The wait is set up before the click, since a request that has already left would not be
  // noticed.
  const sent = vera.waitForRequest(/edit\/info/);
  await button(vera, 'Сохранить описание').click();
  await sent;
  // The save is already on its way, so this hits the reading of the profile that may follow. The
  // form must report success and keep its text even if that reading fails.
  await service.disturb({ path: '^/me$', times: 5, status: 503 });
  await expect(vera.getByText('Изменения сохранены')).toBeVisible();
  await expect(short).toHaveValue('Пишу о городе');
  await service.calm();
  await vera.reload();
  await openEditor(vera, /^Описание/);
  await expect(short).toHaveValue('Пишу о городе');

  // A slow change does not undo the next one, for which the form was opened again.
  await service.disturb({ path: '/edit/info', delayMs: 2000 });
  await short.fill('Пишу о реке');
  const request = vera.waitForRequest(/edit\/info/);
  await button(vera, 'Сохранить описание').click();
  // The form is left once the first save has really gone out. Otherwise the test might never have
  // two changes under way.
  const slow = await request;
  await button(vera, 'Назад').click();
  await vera.getByRole('button', { name: /^Описание/ }).click();
  await short.fill('Пишу о лодках');
  await button(vera, 'Сохранить описание').click();
  await expect(vera.getByText('Изменения сохранены')).toBeVisible();
  // The answer to the first save is awaited before the reload, so a late effect of the older text
  // would show up below.
  await slow.response();
  await vera.reload();
  await openEditor(vera, /^Описание/);
  await expect(short).toHaveValue('Пишу о лодках');
});

test('a correction can be saved while the first text is still on its way', async ({ openAs, service }) => {
  // Asks the service itself, so the result does not depend on what the form displays.
  const stored = async () => ((await service.as('vera', 'GET /me')).data as { user: Record<string, string> }).user;
  const vera = await openAs('vera');
  await openEditor(vera, /^Описание/);
  const short = vera.getByLabel('Короткое описание');
  // Two delayed requests, one for each text in the loop. The second text is therefore entered
  // while the first is still travelling, and it has to win.
  await service.disturb({ path: '/edit/info', delayMs: 1000, times: 2 });
  for (const text of ['Пишу о рике', 'Пишу о реке']) {
    await short.fill(text);
    await short.press('Enter');
  }
  await expect(button(vera, 'Сохранить описание')).toBeDisabled();
  await expect(vera.getByText('Изменения сохранены')).toBeVisible();
  expect((await stored()).about).toBe('Пишу о реке');

  // The page of the name closes once everything typed is saved.
  await button(vera, 'Назад').click();
  await vera.getByRole('button', { name: /^Имя/ }).click();
  const name = vera.getByLabel('Отображаемое имя');
  await service.disturb({ path: '^/profile$', method: 'PATCH', delayMs: 1000 });
  await name.fill('Вера Ильана');
  await name.press('Enter');
  // The correction is typed while the first name is being saved, and is not sent yet. The end of
  // that save must neither close the page nor replace the text.
  await name.fill('Вера Ильина');
  await expect(button(vera, 'Сохранение...')).toHaveCount(0);
  // The service holds the first spelling at this point, which proves that the correction was not
  // sent by itself.
  await expect.poll(async () => (await stored()).username).toBe('Вера Ильана');
  await name.press('Enter');
  await expect(name).toBeHidden();
  expect((await stored()).username).toBe('Вера Ильина');
});

test('a picture is cropped by wheel and mouse before the upload', async ({ openAs }, testInfo) => {
  const elena = await openAs('elena');
  await openEditor(elena, /^Фото и пол/);
  // The label alone could match more than the file field, so the element must also be an input.
  const input = elena.getByLabel('Выбрать', { exact: true }).and(elena.locator('input'));
  // The output folder belongs to this one test, so parallel runs do not share the file.
  const large = testInfo.outputPath('large.png');
  await writeFile(large, '');
  // Extends the empty file to 20,971,521 bytes, one more than 20 × 1024 × 1024, without producing
  // any content. The page has to refuse it by size, before it tries to read a picture.
  await truncate(large, 20 * 1024 * 1024 + 1);
  await input.setInputFiles(large);
  await expect(elena.getByText('Файл должен быть не больше 20 МБ')).toBeVisible();

  await input.setInputFiles(PHOTO);
  const area = elena.getByTestId('cropper');
  await area.hover();
  // A negative distance turns the wheel up, which enlarges the picture.
  await elena.mouse.wheel(0, -200);
  await expect(elena.getByText('195%')).toBeVisible();
  await elena.mouse.down();
  // Moving in steps gives several mouse events with the button held, as a real drag does.
  await elena.mouse.move(700, 200, { steps: 3 });
  await elena.mouse.up();

  // While the canvas is hidden, cropping has to fail with an explanation and leave the dialog
  // open. The returned function brings the canvas back, and the same picture is then sent without
  // being chosen again.
  const allowCanvas = await hideCanvas(elena);
  await button(elena, 'Обрезать и загрузить').click();
  await expect(elena.getByRole('dialog').getByText('Браузер не даёт сайту обработать фото.')).toBeVisible();
  await allowCanvas();
  const sent = elena.waitForRequest(/edit\/avatar/);
  await button(elena, 'Обрезать и загрузить').click();
  // The boundary is there when the browser writes this header for form data itself. A header set
  // by hand would lack it, and the service could not split the body.
  expect((await sent).headers()['content-type']).toContain('multipart/form-data; boundary=');
  await expect(elena.getByText('Фото профиля обновлено')).toBeVisible();
  await expect(elena.getByRole('dialog')).toHaveCount(0);
});

test('a new password signs out no other device, and its form says how to do that', async ({ openAs }) => {
  const lost = await openAs('timur');
  const page = await openAs('timur');
  await openEditor(page, /^Доступ/);
  await page.getByLabel('Новый пароль').fill('речка-2027');
  await button(page, 'Сменить пароль').click();
  await expect(page.getByText('Пароль обновлён')).toBeVisible();
  await expect(page.getByText('завершите их сеансы в разделе «Устройства»')).toBeVisible();
  // The reload makes the older session prove itself to the service again, so a page that merely
  // stayed on screen would not pass.
  await lost.reload();
  await expect(app(lost)).toBeVisible();
});
