/** New users choose a starting point. The editor saves a theme, which disappears when its user signs out. */

import type { Page } from '@playwright/test';
import { defaultCustomization } from '../../../src/core/stores/customization.ts';
import { openSection } from '../support/app-parts.ts';
import { expect, test } from '../support/fixtures.ts';
import type { ServiceControl } from '../support/service-control.ts';

/**
 * Stores a customization through the service, so a test starts from a known choice and not from
 * the question that new users get.
 */
const shape = (service: ServiceControl, login: string, customization: object) =>
  service.as(login, 'PUT /settings', { extendedSettings: { customization } });

async function openEditor(page: Page): Promise<void> {
  await openSection(page, 'customization');
  await page.getByRole('button', { name: /^Конструктор темы/ }).click();
}
/**
 * Reads only what is set directly on the root element. An empty string therefore means that no
 * theme of the user is applied, even though the style sheets still supply a colour.
 */
const rootToken = (page: Page, token: string) =>
  page.evaluate((name) => document.documentElement.style.getPropertyValue(name), token);

test('a user who has never changed the interface is asked for a starting point', async ({ openAs, service }) => {
  // This flag makes the app ask, and it does so even though the page is opened at the address of a
  // settings section.
  await shape(service, 'timur', { configured: false });
  const page = await openAs('timur', { phone: true, path: '/settings/customization' });
  await page.getByRole('button', { name: /^Только главное/ }).click();
  await expect(page.getByRole('navigation').getByRole('button', { name: 'Чаты' })).toBeVisible();
  await expect(page.getByRole('navigation').getByRole('button', { name: 'Лента' })).toHaveCount(0);

  await openSection(page, 'customization');
  // The small starting point keeps 2 buttons, and restoring leads to the usual 4, so the first
  // choice is not final.
  await expect(page.getByText('2 из 5 кнопок')).toBeVisible();
  await page.getByRole('button', { name: 'Вернуть все пункты' }).click();
  await expect(page.getByText('4 из 5 кнопок')).toBeVisible();
  await expect(page.getByRole('navigation').getByRole('button', { name: 'Лента' })).toBeVisible();
});

test('colours, sizes and shadows accept only valid values', async ({ openAs, service }) => {
  await shape(service, 'marina', defaultCustomization());
  const page = await openAs('marina');
  await openEditor(page);
  const preview = page.frameLocator('iframe');
  // Like rootToken, but for the document in the preview: an empty string means that the editor has
  // set nothing for this token.
  const shown = (token: string) =>
    preview.locator('html').evaluate((root, name) => root.style.getPropertyValue(name), token);

  // Some browsers load even an empty frame once more. This reload does the same.
  await expect(preview.getByText('Да, буду в семь.').first()).toBeVisible();
  await page.locator('iframe').evaluate((frame: HTMLIFrameElement) => frame.contentWindow?.location.reload());
  // The reload throws away the content of the frame, so seeing the text again proves that the
  // editor fills a new document too.
  await expect(preview.getByText('Да, буду в семь.').first()).toBeVisible();

  // The main colour, mixed with some black if the browser can do that.
  const own = page.getByRole('button', { name: /^Исходящие сообщения/ }).locator('i');
  // Either rgb(0, 117, 255), which is #0075ff unmixed, or the same with about 6 percent black: 117
  // × 0.94 is about 110 and 255 × 0.94 about 240.
  await expect(own).toHaveCSS('background-color', /^rgb\(0, (110, 240|117, 255)\)$/);
  await page.getByLabel('Основной цвет', { exact: true }).fill('#112233');
  // The slider counts from 0 to 255. 128 is 80 in hexadecimal, which becomes the last two digits
  // of the colour, and 128 / 255 is shown as 50%.
  await page.getByRole('slider', { name: 'Основной цвет: непрозрачность' }).fill('128');
  await expect(page.getByText('50%')).toBeVisible();
  expect(await shown('--color-accent')).toBe('#11223380');
  await page.getByRole('button', { name: 'Сбросить: Основной цвет' }).click();
  // Resetting removes the token instead of writing the default colour into it, so the colour is
  // automatic again.
  expect(await shown('--color-accent')).toBe('');
  await expect(page.getByRole('button', { name: /^Основной цвет\s*Авто/ })).toBeVisible();

  await page.getByRole('tab', { name: 'Тени' }).click();
  await page.getByRole('button', { name: /^Меню и карточки/ }).click();
  // 30 is not accepted, so no shadow is set at all.
  await page.getByLabel('По горизонтали').fill('30');
  expect(await shown('--shadow-md')).toBe('');
  await page.getByLabel('Размытие').fill('10');
  // The valid blur of 10 now creates a shadow. Its horizontal offset is 0px, so the refused 30 was
  // not kept for later, and the parts that were not edited are filled in.
  expect(await shown('--shadow-md')).toBe('0px 4px 10px 0px #0000001a');

  await preview.getByRole('tab', { name: 'Чаты' }).click();
  await preview.getByPlaceholder('Поиск').fill('ком');
  // The chats are counted by the time or day in their rows. The search has to leave exactly one of
  // them.
  await expect(preview.getByRole('button', { name: /12:10|12:32|Вчера/ })).toHaveCount(1);
  await preview.getByRole('button', { name: /^.*Команда/ }).click();
  await preview.getByLabel('Пробное сообщение').fill('Проба');
  await preview.getByLabel('Пробное сообщение').press('Enter');
  await expect(preview.getByText('Проба', { exact: true })).toBeVisible();
});

test('the editor saves what was edited there, and keeps what another device has changed meanwhile', async ({
  openAs,
  service,
}) => {
  // Plays the other device: it replaces the stored theme with one that has just this accent colour
  // for the light mode.
  const store = (accent: string) =>
    service.as('marina', 'PUT /settings', {
      extendedSettings: { themePreset: 'user', userTheme: { version: 1, light: { '--color-accent': accent } } },
    });
  await shape(service, 'marina', defaultCustomization());
  // The stored theme has values only for the light mode, so the page must be in that mode to show
  // them.
  await service.as('marina', 'PUT /settings', { theme: 'light' });
  await store('#112233ff');
  const page = await openAs('marina');
  await openEditor(page);
  const accent = page.getByLabel('Основной цвет', { exact: true });
  await expect(accent).toHaveValue('#112233');
  await store('#445566ff');
  // Makes the page fetch the settings again. Nothing has been edited yet, so the editor simply
  // takes over the new colour and has nothing to save.
  await page.evaluate(() => dispatchEvent(new CustomEvent('chat-app-resume')));
  await expect(accent).toHaveValue('#445566');
  await expect(page.getByRole('button', { name: 'Сохранить' })).toBeDisabled();

  await page.getByRole('button', { name: /^Общий фон/ }).click();
  await page.getByLabel('Общий фон', { exact: true }).fill('#fafafa');
  // Comes after the edit and without the event, so the editor still shows #445566 when it saves.
  await store('#778899ff');
  await page.getByRole('button', { name: 'Сохранить' }).click();
  await expect(page.getByText('Тема сохранена и применена')).toBeVisible();
  // Saving joins both changes token by token: the accent is the latest one of the other device,
  // the background the one edited here. Writing back the whole theme as the editor knew it would
  // have restored #445566.
  expect(await rootToken(page, '--color-accent')).toBe('#778899ff');
  expect(await rootToken(page, '--color-bg-canvas')).toBe('#fafafaff');
});

test('the editor asks before one of its buttons throws a theme away', async ({ openAs, service }) => {
  await shape(service, 'marina', defaultCustomization());
  const page = await openAs('marina');
  await openEditor(page);
  const accent = page.getByLabel('Основной цвет', { exact: true });
  const press = (name: string) => page.getByRole('button', { name, exact: true }).click();
  const questions = page.getByRole('dialog');
  // Presses a button that would discard the theme, cancels the question and checks that the edited
  // colour is still there. It expects the accent to be #0a8f6c already.
  const expectQuestion = async (name: string) => {
    await press(name);
    await expect(questions).toBeVisible();
    await press('Отмена');
    await expect(questions).toHaveCount(0);
    await expect(accent).toHaveValue('#0a8f6c');
  };
  await press('Сбросить всю тему'); // There is none yet.
  await accent.fill('#0a8f6c');
  await expectQuestion('Вся кастомизация');
  await expectQuestion('Сбросить всю тему');
  // Up to here the theme existed only as an edit, and the questions came all the same. The last
  // button is tried once the theme is saved.
  await press('Сохранить');
  await expect(page.getByText('Тема сохранена и применена')).toBeVisible();
  await expectQuestion('Сбросить к системной теме');
  await press('Сбросить всю тему');
  // Confirms in the dialog. The exact name matters, because the buttons behind it begin with the
  // same word.
  await press('Сбросить');
  await expect(accent).toHaveValue('#0075ff');
});

test('a refused theme stays in the editor, and a saved one disappears at the sign-out', async ({ openAs, service }) => {
  await shape(service, 'igor', defaultCustomization());
  const page = await openAs('igor');
  await openEditor(page);
  await page.getByLabel('Основной цвет', { exact: true }).fill('#0a8f6c');
  // Only the next save is refused, as the same button succeeds on the second press.
  await service.disturb({ path: '/settings', method: 'PUT', status: 500 });
  await page.getByRole('button', { name: 'Сохранить' }).click();
  await expect(page.getByText('Не удалось сохранить тему. Попробуйте ещё раз.')).toBeVisible();
  // The page must not keep a theme that the service has refused. The edit itself stays, so the
  // second press saves it without typing the colour again.
  expect(await rootToken(page, '--color-accent')).toBe('');

  await page.getByRole('button', { name: 'Сохранить' }).click();
  await expect(page.getByText('Тема сохранена и применена')).toBeVisible();
  expect(await rootToken(page, '--color-accent')).toBe('#0a8f6cff');

  await openSection(page, 'account');
  await page.getByRole('button', { name: /^Выйти/ }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Выйти' }).click();
  await expect(page.getByRole('heading', { name: 'Кто вы?' })).toBeVisible();
  // Loads the app anew, which would bring the theme back if the browser had kept it.
  await page.goto('/m');
  await expect.poll(() => rootToken(page, '--color-accent')).toBe('');
  // The next user of this device must not get the theme either.
  const kept = await page.evaluate(() => ({ ...localStorage }));
  // Searched without the number sign and the opacity, so the colour is found in whatever entry and
  // longer value it might be.
  expect(JSON.stringify(kept)).not.toContain('0a8f6c');
  expect(kept['chat-theme-preset']).toBe('system');
});

test('a refused first choice of the theme leads back to the theme of the device', async ({ openAs, service }) => {
  await shape(service, 'igor', defaultCustomization());
  // Without a stored choice the page follows the device, which is light here.
  await service.as('igor', 'PUT /settings', { theme: null });
  const page = await openAs('igor');
  await openSection(page, 'customization');
  const root = page.locator('html');
  // The long delay holds the refusal back, so the dark theme can be seen before the answer
  // arrives.
  await service.disturb({ path: '/settings', method: 'PUT', status: 409, delayMs: 60_000 });
  await page.getByRole('button', { name: 'Тёмная' }).click();
  await expect(root).toHaveAttribute('data-theme', 'dark');
  // The request may not have reached the service at the first try, so letting it go is repeated
  // until the page is light again. The short timeout keeps each try brief.
  await expect(async () => {
    await service.letGo();
    await expect(root).toHaveAttribute('data-theme', 'light', { timeout: 500 });
  }).toPass();
});
