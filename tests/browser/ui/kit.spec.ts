/** The behaviour that all screens share, tested on the page that shows the whole UI kit. */

import { expect, test, type Page } from '@playwright/test';
import { findAxeFaults } from '../support/axe.ts';
import { SOURCES_URL } from '../support/sources.ts';

/** The page exists only in development. */
async function openKit(page: Page, theme = 'light') {
  // This runs before the page's own scripts, so the theme is already stored when they first read
  // it.
  await page.addInitScript((name) => localStorage.setItem('chat-theme', name), theme);
  await page.goto(`${SOURCES_URL}/kit`);
  return (name: string) => page.getByRole('button', { name, exact: true });
}

test('each Escape closes one dialog, and the focus stays in the newest one', async ({ page }) => {
  const button = await openKit(page);
  await button('Окно').press('Enter');
  await button('Удалить папку').press('Enter');
  await expect(page.getByRole('dialog')).toHaveCount(2);

  // Shift+Tab and then Tab must both end on a button of the newest dialog. A focus that escaped to
  // the dialog below or to the page would miss them.
  await expect(button('Отмена').last()).toBeFocused();
  await page.keyboard.press('Shift+Tab');
  await expect(button('Удалить').last()).toBeFocused();
  await page.keyboard.press('Tab');
  await expect(button('Отмена').last()).toBeFocused();

  // One key press must take away exactly one dialog. If both dialogs heard the same Escape, the
  // count would be 0 here, not 1.
  await page.keyboard.press('Escape');
  await expect(page.getByRole('dialog')).toHaveCount(1);
  await expect(button('Удалить папку')).toBeFocused();
  await page.keyboard.press('Escape');
  await expect(page.getByRole('dialog')).toHaveCount(0);
  await expect(button('Окно')).toBeFocused();
});

test('a dialog closes by a press that begins outside, not by one that only ends there', async ({ page }) => {
  const button = await openKit(page);
  await button('Вопрос').click();
  // The press begins on the text of the dialog and ends at (10, 10), outside. Browsers then send
  // the click to an element that contains both places, so a dialog that looks at the click alone
  // would take it for a press outside.
  await page.getByText('Оно исчезнет').hover();
  await page.mouse.down();
  await page.mouse.move(10, 10);
  await page.mouse.up();
  await expect(page.getByRole('dialog')).toBeVisible();
  await page.mouse.click(10, 10);
  await expect(page.getByRole('dialog')).toHaveCount(0);
});

test('a menu works by keyboard, and the focus moves to the dialog that it opens', async ({ page }) => {
  const button = await openKit(page);
  const item = (name: string) => page.getByRole('menuitem', { name, exact: true });
  await button('Меню сообщения').press('Enter');
  await expect(item('Ответить')).toBeFocused();

  await page.keyboard.press('End');
  await expect(item('Удалить')).toBeFocused();
  // The playwright keyboard knows no Cyrillic keys, so the letter is sent as an event. A small «е»
  // has to find «Ещё действия», which begins with a capital one.
  await item('Удалить').dispatchEvent('keydown', { key: 'е' });
  await expect(page.locator('[role="menuitem"]:focus')).toHaveText(/^Ещё действия/);
  await page.keyboard.press('ArrowRight');
  await expect(item('Сохранить как заметку')).toBeFocused();
  // Escape closes the inner menu alone: the focus returns to the item that opened it, and the
  // outer menu stays.
  await page.keyboard.press('Escape');
  await expect(page.locator('[role="menuitem"]:focus')).toHaveText(/^Ещё действия/);

  // The menu goes and a dialog comes in one step. The focus must follow the dialog, and returns to
  // the button of the menu only after the dialog has closed too.
  await item('Удалить').press('Enter');
  await expect(page.getByRole('menu')).toHaveCount(0);
  await expect(button('Отмена').last()).toBeFocused();
  await page.keyboard.press('Escape');
  await expect(button('Меню сообщения')).toBeFocused();
});

test('a press outside a menu closes it and has no other effect', async ({ page }) => {
  const button = await openKit(page);
  // Scrolling comes first. Otherwise the click on this button could scroll the page, and the
  // position measured on the next line would be out of date.
  await button('Меню сообщения').scrollIntoViewIfNeeded();
  const below = await button('Окно').boundingBox();
  await button('Меню сообщения').click();
  // The point lies 4 px inside the button «Окно». If the press reached it through the menu, a
  // dialog would open, and the last check would fail.
  await page.mouse.click((below?.x ?? 0) + 4, (below?.y ?? 0) + 4);
  await expect(page.getByRole('menu')).toHaveCount(0);
  await expect(page.getByRole('dialog')).toHaveCount(0);
});

test('a question takes no answer from a press that was meant for the page, even without animations', async ({
  page,
}) => {
  const button = await openKit(page);
  for (const reducedMotion of ['no-preference', 'reduce'] as const) {
    await page.emulateMedia({ reducedMotion });
    // Not awaited yet: the loop has to be running in the page before the click, so that it meets
    // the dialog in the first frame that has one.
    const takesPresses = page.evaluate(async () => {
      let answer: Element | null = null;
      while (!answer) {
        await new Promise(requestAnimationFrame);
        answer = document.querySelector('[role="dialog"] button:last-child');
      }
      const takesPress = () => {
        const { x, y, width, height } = answer.getBoundingClientRect();
        // Asks what a real press on the middle of the button would hit. With x 100 and width 80,
        // it looks at 140. A layer on top, or a button that ignores the pointer, gives false.
        return answer.contains(document.elementFromPoint(x + width / 2, y + height / 2));
      };
      const atFirst = takesPress();
      // The button has to take presses once its own animations are over. Without any animation,
      // this would not wait at all, and the second answer would hardly differ from the first. So
      // the delay must exist under "reduce" as well.
      await Promise.all(answer.getAnimations().map(({ finished }) => finished));
      return [atFirst, takesPress()];
    });
    await button('Вопрос').click();
    expect(await takesPresses).toEqual([false, true]);
    // Closes the question, so that the loop of the next round waits for a new one.
    await page.keyboard.press('Escape');
  }
});

test('a question is read aloud, and a second one gets the answer "no" meanwhile', async ({ page }) => {
  await openKit(page);
  const answers = page.evaluate(async () => {
    // The cast hides the path from TypeScript, which would otherwise try to resolve an address
    // that only the server knows.
    const { confirmAction } = await import('/src/ui/layers/confirm-action.tsx' as string);
    // Both calls are made before anybody can answer. The second resolves with false and leaves the
    // first question on the screen, hence [true, false].
    return Promise.all([confirmAction('Первый?', 'Да'), confirmAction('Второй?', 'Да')]);
  });
  // A screen reader has to say what the question is about.
  await expect(page.getByRole('dialog')).toHaveAccessibleDescription('Первый?');
  await page.getByRole('button', { name: 'Да', exact: true }).click();
  expect(await answers).toEqual([true, false]);
});

test('a toast waits for a user who is in another tab', async ({ page }) => {
  // The clock is replaced before the page loads, so that the timers of the page run on it and
  // runFor() can move them.
  await page.clock.install();
  const button = await openKit(page);
  const setVisible = (state: string) =>
    page.evaluate((value) => {
      // An own property of the document covers the inherited one, which cannot be written. It is
      // configurable because the second call defines it again.
      Object.defineProperty(document, 'visibilityState', { value, configurable: true });
      document.dispatchEvent(new Event('visibilitychange'));
    }, state);
  const toast = page.getByTitle('Скрыть');
  await button('Ошибка').click();
  await setVisible('hidden');
  // A minute in a hidden tab must not use up the time of the toast. Afterwards, ten visible
  // seconds are enough to end it.
  await page.clock.runFor(60_000);
  await expect(toast).toContainText('Не удалось отправить');
  await setVisible('visible');
  await page.clock.runFor(10_000);
  await expect(toast).toHaveCount(0);
});

test.describe('on a phone', () => {
  test.use({ viewport: { width: 390, height: 844 }, isMobile: true, hasTouch: true });

  test('only a swipe straight down closes a sheet', async ({ page }) => {
    const button = await openKit(page);
    const touch = await page.context().newCDPSession(page);
    const swipe = async (dx: number, dy: number) => {
      const box = await page.getByRole('dialog').boundingBox();
      const [x, y] = [(box?.x ?? 0) + 60, (box?.y ?? 0) + 20];
      for (const [type, at] of [
        ['touchStart', 0],
        ['touchMove', 0.5],
        ['touchMove', 1],
      ] as const)
        await touch.send('Input.dispatchTouchEvent', { type, touchPoints: [{ x: x + dx * at, y: y + dy * at }] });
      await touch.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
    };

    await button('Вопрос').tap();
    // The first swipe is straight but only 70 px long. The second is 100 px long but drifts 70 px
    // aside. Neither closes the sheet, while 100 px down with a drift of 50 px does.
    await swipe(0, 70);
    await swipe(70, 100);
    await expect(page.getByRole('dialog')).toBeVisible();
    await swipe(50, 100);
    await expect(page.getByRole('dialog')).toHaveCount(0);
  });
});

for (const theme of ['light', 'dark']) {
  test(`axe finds no problems in the ${theme} theme`, async ({ page }) => {
    await page.emulateMedia({ reducedMotion: 'reduce' });
    const button = await openKit(page, theme);
    await expect(button('Окно')).toBeVisible();
    expect(await findAxeFaults(page)).toEqual([]);
    for (const name of ['Меню сообщения', 'Окно', 'Вопрос', 'Вложение', 'Разрешение']) {
      await button(name).click();
      // The name goes into the message of a failure, which tells which of the five layers has the
      // problem.
      expect(await findAxeFaults(page), name).toEqual([]);
      await page.keyboard.press('Escape');
    }
  });
}
