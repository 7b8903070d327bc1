/**
 * Voice control, and some screen readers, press a control by `click()` alone: without a pointer, and perhaps long after a
 * finger or the mouse has pressed the same control in another way.
 */

import type { Locator, Page } from '@playwright/test';
import { button, editor, list, openSection, row } from '../support/app-parts.ts';
import { expect, test } from '../support/fixtures.ts';

/**
 * Sends a click and nothing else. The click of Playwright would also press and release the mouse,
 * which could clear the very state that an earlier press has left behind.
 */
const speak = (control: Locator) => control.evaluate((element: HTMLElement) => element.click());

/** Holds a finger on a control, or moves it from there, and lifts it. */
async function touch(page: Page, control: Locator, { holdMs = 0, dx = 0, dy = 0 }): Promise<void> {
  // Hovering scrolls the control into view and waits until it stands still, so the box measured
  // next is where the finger will land.
  await control.hover();
  const { x, y, width, height } = (await control.boundingBox()) ?? { x: 0, y: 0, width: 0, height: 0 };
  const start = { x: x + width / 2, y: y + height / 2 };
  const session = await page.context().newCDPSession(page);
  await session.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [start] });
  await page.waitForTimeout(holdMs);
  // A finger that only holds sends no movement, which might count as a pull. With dy = -60, the
  // finger passes -15, -30 and -45 before it arrives.
  for (const part of dx || dy ? [0.25, 0.5, 0.75, 1] : []) {
    const point = { x: start.x + dx * part, y: start.y + dy * part };
    await session.send('Input.dispatchTouchEvent', { type: 'touchMove', touchPoints: [point] });
  }
  await session.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
}

/** Presses a control with the mouse, and changes one's mind. */
async function pressAndLeave(page: Page, control: Locator): Promise<void> {
  await control.hover();
  await page.mouse.down();
  // The button is released far from the control, so the control gets no click of its own. The four
  // steps make the way there look like a drag.
  await page.mouse.move(640, 2, { steps: 4 });
  await page.mouse.up();
}

const avatar = (page: Page, chat: string) => row(page, chat).getByRole('button', { name: 'Скрытый предпросмотр чата' });

test('a chat opens by voice after the mouse has pressed another one, or dragged the list', async ({ openAs }) => {
  const page = await openAs('olshansky');
  await pressAndLeave(page, row(page, 'Анна Вересова'));
  // The chat is open although no click has reached its row, so the press alone opens it. The
  // spoken click that follows must not be taken for the end of that press.
  await expect(page.getByRole('heading', { name: 'Анна Вересова' })).toBeVisible();
  await speak(row(page, 'Марина Снежина'));
  await expect(row(page, 'Марина Снежина')).toHaveAttribute('aria-current', 'true');

  // Here, the open chat hides the list, which never hears of the end of the press.
  await page.setViewportSize({ width: 390, height: 844 });
  await button(page, 'Назад').click();
  await row(page, 'Анна Вересова').click();
  await button(page, 'Назад').click();
  await speak(row(page, 'Марина Снежина'));
  await expect(editor(page)).toBeVisible();
});

test('whatever was held or pulled by a finger can be pressed by voice', async ({ openAs }) => {
  const page = await openAs('olshansky', { phone: true });

  const folder = list(page).getByRole('tab', { name: 'Работа' });
  // 700 ms are long enough to count as holding, which opens the menu of the folder.
  await touch(page, folder, { holdMs: 700 });
  await expect(page.getByRole('menu')).toBeVisible();
  await page.keyboard.press('Escape');
  // The hold must not select the folder as well. If its leftover also swallowed the next click,
  // the folder would stay unselected below.
  await expect(folder).toHaveAttribute('aria-selected', 'false');
  await speak(folder);
  await expect(folder).toHaveAttribute('aria-selected', 'true');
  // Goes back to the list of all chats, where the rows for the next steps are.
  await speak(list(page).getByRole('tab', { name: 'Все' }));

  await touch(page, avatar(page, 'Анна Вересова'), { holdMs: 700 });
  await page.getByRole('dialog').getByRole('button', { name: 'Закрыть' }).tap();
  await speak(avatar(page, 'Марина Снежина'));
  await expect(editor(page)).toBeVisible();

  await button(page, 'Прикрепить').tap();
  // Pulls the panel up by 60 px, which turns the button into «Свернуть панель». A spoken press on
  // it has to count, and not be dropped as the end of the pull.
  await touch(page, button(page, 'Развернуть панель'), { dy: -60 });
  await speak(button(page, 'Свернуть панель'));
  await expect(button(page, 'Развернуть панель')).toBeVisible();
});

test('holding the space bar on an avatar shows the messages, and its end opens nothing', async ({ openAs }) => {
  const page = await openAs('olshansky');
  await avatar(page, 'Анна Вересова').focus();
  // Without a release in between, the second and third calls are repeats of a held key, as a real
  // keyboard sends them.
  for (let repeat = 0; repeat < 3; repeat += 1) await page.keyboard.down('Space');
  // Releasing the space bar normally clicks a button. Here the hold has already opened the
  // preview, so the address checked below must still be that of the list.
  await page.keyboard.up('Space');
  await page
    .getByRole('dialog', { name: 'Предпросмотр: Анна Вересова' })
    .getByRole('button', { name: 'Закрыть' })
    .click();
  await expect(page).toHaveURL(/\/m$/);
  await speak(avatar(page, 'Марина Снежина'));
  await expect(editor(page)).toBeVisible();
});

test('the menu of the sections closes when something else is pressed by voice', async ({ openAs }) => {
  const page = await openAs('olshansky');
  const menu = page.getByRole('dialog', { name: 'Меню' });
  await page.getByRole('navigation', { name: 'Разделы' }).getByRole('button', { name: 'Меню' }).click();
  // A press that is given up leads nowhere and leaves the menu open. It must not make the menu
  // deaf to the next press either.
  await pressAndLeave(page, menu.getByRole('button', { name: 'Заметки' }));
  await expect(menu).toBeVisible();
  // No pointer goes down outside the menu here, so the menu has to close by other signs.
  await speak(row(page, 'Марина Снежина'));
  await expect(editor(page)).toBeFocused();
  await expect(menu).toHaveCount(0);
});

test('what is written in a field stays when voice control leaves it', async ({ openAs, service }) => {
  await service.as('olshansky', 'POST /folders', { name: 'Семья' });
  const page = await openAs('olshansky');
  await openSection(page, 'folders');
  await button(page, 'Переименовать «Работа»').click();
  const name = page.getByRole('textbox', { name: 'Название папки' });
  await name.fill('Мастерская');
  // The first field still holds a name that nobody has confirmed. Opening the second one has to
  // store it, as the tabs show at the end.
  await speak(button(page, 'Переименовать «Семья»'));
  await expect(name).toHaveValue('Семья');
  await name.fill('Дом');
  // Leaving the whole section has to store the name too, not only a change to another field.
  await speak(page.getByRole('navigation', { name: 'Разделы' }).getByRole('button', { name: /^Чаты/ }));
  await expect(list(page).getByRole('tab', { name: 'Мастерская' })).toBeVisible();
  await expect(list(page).getByRole('tab', { name: 'Дом' })).toBeVisible();
});

test('a time that was typed follows voice control', async ({ openAs }) => {
  const page = await openAs('olshansky');
  const navigation = page.getByRole('navigation', { name: 'Разделы' });
  await navigation.getByRole('button', { name: 'Меню' }).click();
  await page.getByRole('dialog', { name: 'Меню' }).getByRole('button', { name: 'Календарь' }).click();
  await page.getByTitle('Создать напоминание').click();
  const dialog = page.getByRole('dialog', { name: 'Новое напоминание' });
  await dialog.locator('[aria-current=date]').click();
  const hours = dialog.getByRole('textbox', { name: 'Часы' });
  // fill() leaves the focus in the field, so the typed hour is not yet confirmed when the spoken
  // press comes.
  await hours.fill('14');
  // The step has to count from the typed 14, which gives 15.
  await speak(button(page, 'Час +1'));
  await expect(hours).toHaveValue('15');
  await hours.fill('14');
  await speak(button(page, 'Завтра, 09:00'));
  await expect(hours).toHaveValue('09');
  // Now the field loses its focus for real. The 14 that was typed before must not come back over
  // the chosen 09.
  await dialog.getByRole('textbox', { name: 'Название' }).click();
  await expect(hours).toHaveValue('09');
});
