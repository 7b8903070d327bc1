/** What a press of the mouse or a finger leaves behind must not take the next key from its control. */

import type { Locator, Page } from '@playwright/test';
import { article, button, editor, openChat } from '../support/app-parts.ts';
import { expect, test } from '../support/fixtures.ts';

/** Goes to a control with the Tab key. */
async function goTo(page: Page, control: Locator, key = 'Tab'): Promise<void> {
  // The number of stops on the way is not fixed, so the key is pressed until the control has the
  // focus. At least one press is made, even if it had the focus before.
  await expect(async () => {
    await page.keyboard.press(key);
    await expect(control).toBeFocused({ timeout: 100 });
  }).toPass();
}

test('"Отправить" sends by key after its menu was opened and closed', async ({ openAs }) => {
  const page = await openAs('olshansky');
  await openChat(page, 'Анна Вересова');
  await editor(page).fill('Лодка готова');
  await goTo(page, button(page, 'Отправить'));
  // These keys open the menu of the focused control without a mouse. After Escape the focus has to
  // be back on the button, or the Enter below would not send.
  await page.keyboard.press('Shift+F10');
  await expect(page.getByRole('menu')).toBeVisible();
  await page.keyboard.press('Escape');
  await expect(page.getByRole('menu')).toHaveCount(0);
  await page.keyboard.press('Enter');
  await expect(article(page, 'Лодка готова')).toBeVisible();
});

test('a dialog stays open when a key presses a control in it after a right click beside it', async ({ openAs }) => {
  const page = await openAs('olshansky');
  await openChat(page, 'Анна Вересова');
  await button(page, 'Прикрепить').click();
  await button(page, 'Опрос').click();
  const poll = page.getByRole('dialog', { name: 'Опрос' });
  await expect(poll).toBeVisible();
  // The point lies beside the dialog. A right click there must not be remembered as the beginning
  // of a press that closes it.
  await page.mouse.click(5, 400, { button: 'right' });
  const answers = poll.getByRole('switch').first();
  await goTo(page, answers);
  // The state is read first, so the test holds whether the switch starts on or off.
  const isOn = await answers.isChecked();
  await page.keyboard.press('Space');
  await expect(answers).toBeChecked({ checked: !isOn });
  // A left click at the same point does close the dialog, which proves that the point lay outside
  // it.
  await page.mouse.click(5, 400);
  await expect(poll).toHaveCount(0);
});

test('a waiting photo opens and shows its menu by key after a finger has held it', async ({ openAs }) => {
  const page = await openAs('olshansky', { phone: true });
  await openChat(page, 'Анна Вересова');
  await button(page, 'Прикрепить').click();
  await page.locator('input[type=file]').first().setInputFiles('service/demo/files/photos/cat.webp');
  await button(page, 'Добавить выбранное · 1').click();
  const photo = button(page, 'Открыть cat.webp');
  const { x = 0, y = 0 } = (await photo.boundingBox()) ?? {};
  const finger = await page.context().newCDPSession(page);
  const touchPoints = [{ x: x + 20, y: y + 20 }];
  // No end of the touch is sent until the menu is there, so the page takes it for a long press.
  await finger.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints });
  const menu = page.getByRole('menu', { name: /cat\.webp/ });
  await expect(menu).toBeVisible();
  await finger.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
  await page.keyboard.press('Escape');
  await expect(menu).toHaveCount(0);

  await editor(page).focus();
  // The photo comes before the editor in the order of the keys, hence the way back.
  await goTo(page, photo, 'Shift+Tab');
  await page.keyboard.press('Shift+F10');
  await expect(menu).toBeVisible();
  await page.keyboard.press('Escape');
  await expect(menu).toHaveCount(0);
  await page.keyboard.press('Enter');
  await expect(page.getByRole('dialog', { name: /cat\.webp/ })).toBeVisible();
});

test('who looks something up in another chat goes on at the same place of a text', async ({ openAs }) => {
  const page = await openAs('olshansky');
  // The second name is that of the chat with the text, so each call leaves it and returns.
  const lookUp = async () => {
    for (const name of ['Игорь Ладогин', 'Глеб Осокин']) await openChat(page, name);
  };
  await openChat(page, 'Глеб Осокин');
  await editor(page).fill('Приеду в, встречай');
  // Ten steps to the left put the caret right behind `в`, where ` шесть` is inserted later.
  for (let step = 0; step < ', встречай'.length; step += 1) await page.keyboard.press('ArrowLeft');
  await lookUp();
  await page.keyboard.type(' шесть');
  await expect(editor(page)).toHaveValue('Приеду в шесть, встречай');

  // Who has only copied the text does not want to replace it.
  await page.keyboard.press('ControlOrMeta+a');
  await lookUp();
  // With the selection restored, this key would replace the whole text. It is added at the end
  // instead.
  await page.keyboard.type('!');
  await expect(editor(page)).toHaveValue('Приеду в шесть, встречай!');
});
