/** What an element inside changes around it, in Firefox before 121: it leaves out all styles with `:has`. */

import { openSection } from '../support/app-parts.ts';
import { expect, test } from '../support/fixtures.ts';

test.beforeEach(({ visits }) => {
  // A browser is handed out only after this function has finished, so the route is in place before
  // the first page asks for its styles.
  visits.onBegin = async (context) => {
    await context.route('**/*.css', async (route) => {
      const response = await route.fetch();
      const css = await response.text();
      // Removes whole rules: in "a{b} c:has(d){e} f{g}", the middle one goes and its neighbours
      // stay. A list of selectors goes completely if one of them has `:has`, as in a browser that
      // does not know it.
      await route.fulfill({ response, body: css.replace(/[^{};]*:has\([^{}]*\{[^{}]*\}/g, '') });
    });
  };
});

test('a page inside the settings has one way back, and a ticked box looks ticked', async ({ openAs }) => {
  const page = await openAs('anna');
  await openSection(page, 'account');
  await page.getByRole('button', { name: /^Имя/ }).click();
  await expect(page.getByRole('heading', { name: 'Отображаемое имя' })).toBeVisible();
  await expect(page.getByRole('button', { name: 'Назад' })).toHaveCount(1);

  await openSection(page, 'customization');
  const box = page.getByRole('checkbox', { name: 'Устройства' });
  // Takes the picture of the parent, because the visible box may be drawn beside the input and not
  // by it.
  const look = () => box.locator('..').screenshot({ animations: 'disabled' });
  const ticked = await look();
  await box.uncheck();
  // The comparison is repeated until the pictures differ, since the new look may come a moment
  // after the change.
  await expect(async () => expect((await look()).equals(ticked)).toBe(false)).toPass();
});

test('on a phone, a new note says where to write, and has the whole screen', async ({ openAs }) => {
  const page = await openAs('anna', { phone: true });
  const navigation = page.getByRole('navigation', { name: 'Разделы' });
  await navigation.getByRole('button', { name: 'Меню' }).click();
  await page.getByRole('dialog', { name: 'Меню' }).getByRole('button', { name: 'Заметки' }).click();
  await page.getByRole('button', { name: 'Новая заметка' }).click();

  const text = page.getByRole('textbox', { name: 'Текст заметки' });
  // The hint is generated by CSS and is no text of the page, so only the computed style shows it.
  // The value includes its quotation marks, and is "none" without a hint.
  const hint = () =>
    text
      .locator('p')
      .first()
      .evaluate((line) => getComputedStyle(line, '::before').content);
  await expect.poll(hint).toBe('"Текст заметки..."');
  await expect(navigation).toBeHidden();
  await text.fill('Цапля');
  await expect.poll(hint).toBe('none');
  await page.getByRole('button', { name: 'Назад' }).click();
  await expect(navigation).toBeVisible();
});
