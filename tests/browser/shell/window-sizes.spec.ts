/*
 * Runs the app at unusual window sizes and letter sizes and checks that its controls stay within
 * reach. The size checks give a part of the page to findBlockedControls, which returns one line
 * for each control whose centre can't be pressed, so an empty list means success. The other tests
 * measure boxes in the page, for the keyboard focus, the message area, the bubbles and the text
 * field. Themes, names and broadcasts are set through the service before the page opens.
 */
import type { Locator } from '@playwright/test';
import { findBrowser } from '../../../scripts/lib/find-browser.ts';
import { THEME_FIELDS } from '../../../src/customization/theme-fields.ts';
import { button, editor, openChat, openSection } from '../support/app-parts.ts';
import { findBlockedControls } from '../support/blocked-controls.ts';
import { FAKE_DEVICES } from '../support/call-senses.ts';
import { expect, test } from '../support/fixtures.ts';

test.use({ launchOptions: { executablePath: findBrowser(), args: FAKE_DEVICES } });

/**
 * The name goes into the title of the test and the rest is the window size. At 400 %, a window of
 * 1280 by 1024 has only 1280 / 4 = 320 by 1024 / 4 = 256 CSS pixels.
 */
const SIZES = [
  { name: 'a zoom of 400 %', width: 320, height: 256 },
  { name: 'a phone in landscape', width: 844, height: 390 },
  { name: 'a laptop', width: 1280, height: 800 },
];

for (const { name, ...size } of SIZES) {
  test(`every control can be pressed with ${name}`, async ({ openAs, service }) => {
    await service.put('broadcasts', 1, { id: 1, title: 'Ярмарка', body: '', closeable: true });
    const page = await openAs('olshansky');
    await page.setViewportSize(size);
    // The check for visibility must come first. findBlockedControls looks only once and skips
    // hidden controls, so a place that is not shown yet would give an empty list and pass.
    const expectFree = async (place: Locator) => {
      await expect(place).toBeVisible();
      expect(await findBlockedControls(place)).toEqual([]);
    };

    const list = page.locator('.list-pane');
    await expect(page.getByRole('region', { name: 'Объявление Таво.Чат' })).toBeVisible();
    await expectFree(list);
    const chat = list.getByRole('group', { name: 'Анна Вересова' });
    await chat.click();
    await expect(editor(page)).toBeVisible();
    await expectFree(page.locator('.main-pane'));
    const last = page.getByRole('article').last();
    // Hidden controls are skipped by the check, so any that show only under the pointer need this
    // hover to be included.
    await last.hover();
    await expectFree(last);

    await button(page, 'Эмодзи').first().click();
    await button(page, 'Скрыть').waitFor();
    await expectFree(page.locator('.main-pane footer'));
    await expectFree(page.locator('.main-pane header'));
    await button(page, 'Скрыть').click();

    // A second user has to call, as the dialog of an incoming call appears only on the page of the
    // person called.
    const anna = await openAs('anna');
    await anna.getByRole('group', { name: 'Лев Ольшанский' }).click();
    await button(anna, 'Аудиозвонок').click();
    await anna.getByRole('dialog').getByRole('button', { name: 'Аудиозвонок' }).click();
    await button(page, 'Ответить').waitFor();
    await expectFree(page.getByRole('dialog'));
    await button(page, 'Ответить').click();
    await button(page, 'Микрофон').click();
    // Waits until the list holds a device, so that the next check covers the filled list and not
    // an empty one.
    await expect(page.getByRole('region', { name: 'Выбор микрофона и аудиоустройства' })).toContainText('Fake');
    await expectFree(page.getByRole('dialog'));
    await button(page, 'Завершить').click();
  });
}

test('neither the header nor the bars cover what gets the keyboard focus', async ({ openAs }) => {
  const page = await openAs('olshansky');
  await page.setViewportSize({ width: 700, height: 600 });
  await openSection(page, 'customization');
  await expect(page.getByRole('heading', { name: 'Кастомизация' })).toBeVisible();
  // Runs inside the page, so it can't use variables of the test. The element at the centre of the
  // focused one may be its child, such as an icon, or its ancestor; anything else covers it. A
  // centre outside the window gives null and is reported too.
  const findCover = () => {
    const focused = document.activeElement ?? document.body;
    const { left, top, width, height } = focused.getBoundingClientRect();
    const seen = document.elementFromPoint(left + width / 2, top + height / 2);
    return focused.contains(seen) || seen?.contains(focused) ? [] : [focused.outerHTML.slice(0, 200)];
  };
  const covered: string[] = [];
  // Going forward brings new elements in from one edge and going back from the other, so both the
  // header and the lower bars are put to the test.
  for (const key of ['Tab', 'Shift+Tab']) {
    for (let step = 0; step < 60; step += 1) {
      await page.keyboard.press(key);
      covered.push(...(await page.evaluate(findCover)));
    }
  }
  expect(covered).toEqual([]);
});

test('with a large zoom, the pinned message and the topics leave space for the messages', async ({ openAs }) => {
  const page = await openAs('olshansky');
  await page.setViewportSize({ width: 320, height: 256 });
  await page.getByRole('group', { name: 'Мастерская «Ольха»' }).click();
  await expect(button(page, 'Закупки')).toBeVisible();
  // Measures the parent of the log, because the log's own height could include messages that are
  // scrolled out of view.
  const messages = page.getByRole('log').locator('..');
  expect(await messages.evaluate(({ clientHeight }) => clientHeight)).toBeGreaterThan(70);
  expect(await findBlockedControls(page.locator('.main-pane'))).toEqual([]);
});

test('on a narrow phone, messages stay inside their bubbles and name their first author', async ({
  openAs,
  service,
}) => {
  await service.as('vera', 'PATCH /profile', { username: 'Вера Константинопольская' });
  const page = await openAs('olshansky', { phone: true });
  await page.setViewportSize({ width: 320, height: 568 });
  await openChat(page, 'Мастерская «Ольха»');
  const findOutside = (bubble: Element) => {
    const { left, right } = bubble.getBoundingClientRect();
    return [...bubble.querySelectorAll('button, [role="slider"] > *, b')]
      .filter((part) => part.getBoundingClientRect().right > right + 1 || part.getBoundingClientRect().left < left - 1)
      .map((part) => part.textContent || part.className);
  };
  for (const content of [
    button(page, 'Вера Константинопольская'),
    page.getByRole('slider'),
    button(page, 'Открыть чат'),
  ]) {
    // Takes the last bubble with this content. If there is none, the scrolling below runs into its
    // timeout, so a missing kind of message fails the test.
    const bubble = page.locator('[data-bubble-dir]').filter({ has: content }).last();
    await bubble.scrollIntoViewIfNeeded();
    expect(await bubble.evaluate(findOutside)).toEqual([]);
  }
});

test('the largest letters of a theme leave every control in its place, and lines apart', async ({
  openAs,
  service,
}) => {
  // Maps the token of each size field to 23px. The light and the dark theme share this object, so
  // the result doesn't depend on which one is in use.
  const largest = Object.fromEntries(
    THEME_FIELDS.filter(({ kind }) => kind === 'size').map(({ token }) => [token, '23px']),
  );
  const userTheme = { version: 1, light: largest, dark: largest };
  await service.as('olshansky', 'PUT /settings', { extendedSettings: { userTheme, themePreset: 'user' } });
  const page = await openAs('olshansky', { phone: true });
  await openChat(page, 'Анна Вересова');
  // The theme must be in effect before any height is measured.
  await expect(editor(page)).toHaveCSS('font-size', '23px');

  await editor(page).fill('Причал');
  const heightOf = async () => (await editor(page).boundingBox())?.height ?? 0;
  const oneLine = await heightOf();
  await editor(page).fill('Причал\nЛодка');
  // The second line has to add more than the letter size itself: growing from 40 to 70 pixels
  // passes, while 40 to 63 would mean lines that touch.
  expect((await heightOf()) - oneLine).toBeGreaterThan(23);

  // Presses near the corner, since a click at the default centre could land on something inside
  // the message.
  await page
    .getByRole('article')
    .last()
    .click({ button: 'right', position: { x: 5, y: 5 } });
  await page.getByRole('menuitem', { name: 'Ещё действия' }).click();
  await page.getByRole('menuitem', { name: 'Выбрать сообщение' }).click();
  const actions = page.getByRole('toolbar', { name: 'Действия с выбранными сообщениями' });
  await expect(actions).toBeVisible();
  expect(await findBlockedControls(actions)).toEqual([]);
  for (const label of await actions.getByRole('button').all()) {
    const { x = 0, width = 0 } = (await label.boundingBox()) ?? {};
    // The right edge is the sum of both: a button at 330 with a width of 60 ends at 390 and still
    // fits.
    expect(x + width).toBeLessThanOrEqual(390);
  }
});
