/** Users can change every menu, and a change affects only that menu. */

import type { Page } from '@playwright/test';
import { CONTEXT_MENU_SCOPES } from '../../../src/core/menu-choices.ts';
import type { ContextMenuScope } from '../../../src/core/menu-labels.ts';
import { defaultCustomization } from '../../../src/core/stores/customization.ts';
import { composer, rows } from '../conversation/message-log.ts';
import { openSection, row } from '../support/app-parts.ts';
import { expect, test } from '../support/fixtures.ts';
import type { ServiceControl } from '../support/service-control.ts';

const anna = (page: Page) => row(page, 'Анна Вересова');

/** How to open each menu. */
const OPENERS: Record<ContextMenuScope, (page: Page) => Promise<void>> = {
  // The Record type demands an opener for every scope, so a new scope fails the type check until
  // it is added here. The openers expect the chat section to be showing, which readMenu takes care
  // of.
  chatListHeader: (page) => page.locator('.list-pane header').getByRole('button', { name: 'Меню' }).click(),
  chats: (page) => anna(page).click({ button: 'right' }),
  chatHeader: async (page) => {
    await anna(page).click();
    await page.getByRole('button', { name: 'Действия с чатом' }).click();
  },
  messages: async (page) => {
    await anna(page).click();
    // The row is found by the whole sentence, but the click goes to the text inside it, not to the
    // empty space beside the message.
    await rows(page).filter({ hasText: 'Конечно! Там ещё цапля есть' }).getByText('Конечно').click({ button: 'right' });
  },
  links: async (page) => {
    await anna(page).click();
    // Needs a message with this link in the chat. The test sends one before it reads the first
    // menu.
    await rows(page).getByRole('link', { name: 'chat.example' }).first().click({ button: 'right' });
  },
  composer: async (page) => {
    await anna(page).click();
    // The text is never sent. It stays behind as a draft, which the test looks for and clears at
    // its end.
    await composer(page).fill('Позже');
    await page.getByRole('button', { name: 'Отправить', exact: true }).click({ button: 'right' });
  },
  notes: async (page) => {
    await page.getByRole('navigation').getByRole('button', { name: 'Меню' }).click();
    await page.getByRole('dialog', { name: 'Меню' }).getByRole('button', { name: 'Заметки' }).click();
    await page.getByRole('button', { name: /^Размеры ниши/ }).click();
    await page.getByRole('button', { name: 'Действия с заметкой' }).click();
  },
  feed: async (page) => {
    await page.getByRole('navigation').getByRole('button', { name: 'Лента' }).click();
    await page.getByRole('button', { name: 'Действия с постом' }).first().click();
  },
};

/**
 * Opens the menu of one scope, returns the labels in it that users may hide, and closes it again.
 * With isHidden the wait is cut from 15 seconds to 1, because the menu is then expected to stay
 * away and a long wait would be lost time.
 */
async function readMenu(page: Page, scope: ContextMenuScope, isHidden = false): Promise<string[]> {
  // The openers for notes and the feed leave the chat section, so each reading first returns to
  // it.
  await page.getByRole('navigation').getByRole('button', { name: /^Чаты/ }).click();
  await OPENERS[scope](page);
  const menu = page.getByRole('menu');
  // The labels of this scope that can be hidden. Items outside this list are dropped from the
  // result, so a menu that still opens with other items also gives an empty list when its hideable
  // ones are gone.
  const hideable = CONTEXT_MENU_SCOPES.filter((one) => one.scope === scope).flatMap(({ choices }) =>
    choices.flatMap(({ labels }) => labels),
  );
  // A menu without items may not open at all.
  await menu
    .first()
    .waitFor({ timeout: isHidden ? 1000 : 15_000 })
    .catch(() => null);
  const texts = await menu.getByRole('menuitem').allInnerTexts();
  // This menu has no other items, so it must not appear as an empty box.
  if (scope === 'notes' && isHidden) expect(await menu.count()).toBe(0);
  if ((await menu.count()) > 0) await page.keyboard.press('Escape');
  // The next reading looks for menus on the whole page, so one that is still closing would mix its
  // items into that result.
  await expect(menu).toHaveCount(0);
  return texts.map((text) => text.trim()).filter((text) => hideable.includes(text));
}

// Reads the menus once with nothing hidden, then hides the items of every second menu and reads
// all of them again. Hidden menus must come back empty, and the others exactly as they were
// before, including the order of their items.
test('a hidden item disappears from its menu only', async ({ openAs, service }) => {
  const page = await openAs('olshansky');
  await anna(page).click();
  await composer(page).fill('Смотри https://chat.example/boards');
  await composer(page).press('Enter');
  // The opener for links right-clicks this link, so the message has to be in the log first.
  await expect(rows(page).getByRole('link', { name: 'chat.example' })).not.toHaveCount(0);

  const before: Partial<Record<ContextMenuScope, string[]>> = {};
  for (const { scope } of CONTEXT_MENU_SCOPES) {
    before[scope] = await readMenu(page, scope);
    // An empty list here would make the later comparison worthless, as a menu that never opened
    // would look unchanged. The scope is passed as the message, so a failure names its menu.
    expect(before[scope], scope).not.toEqual([]);
  }
  // Part 0 hides the scopes at the indexes 0, 2, 4 and so on, part 1 those at 1, 3, 5. Each scope
  // is thus hidden in one pass and left alone in the other, and two passes are enough for any
  // number of menus.
  for (const part of [0, 1]) {
    const isHidden = (scope: ContextMenuScope) =>
      CONTEXT_MENU_SCOPES.findIndex((one) => one.scope === scope) % 2 === part;
    const hidden = CONTEXT_MENU_SCOPES.filter(({ scope }) => isHidden(scope)).map(({ scope, choices }) => [
      scope,
      choices.flatMap(({ labels }) => labels),
    ]);
    // Built from fresh defaults in each pass, so the object for part 1 does not carry along what
    // part 0 has hidden.
    const customization = { ...defaultCustomization(), hiddenContextMenuItems: Object.fromEntries(hidden) };
    await service.as('olshansky', 'PUT /settings', { extendedSettings: { customization } });
    // A full load makes the app start with the settings that were just stored past it.
    await page.goto('/m');
    for (const { scope } of CONTEXT_MENU_SCOPES)
      expect(await readMenu(page, scope, isHidden(scope)), scope).toEqual(isHidden(scope) ? [] : before[scope]);
  }
  await service.as('olshansky', 'PUT /settings', { extendedSettings: { customization: defaultCustomization() } });
  // The draft from the composer opener has survived the page loads. It is cleared here so that it
  // does not stay with the chat.
  await anna(page).click();
  await expect(composer(page)).toHaveValue('Позже');
  await composer(page).fill('');
  // The quotes belong to the search: they match a JSON value that is exactly this word, not a
  // longer text that contains it.
  await expect.poll(async () => JSON.stringify(await service.as('olshansky', 'GET /chats'))).not.toContain('"Позже"');
});

/** Stores a choice, because new users are asked for one first. */
const chooseEverything = (service: ServiceControl) =>
  service.as('gleb', 'PUT /settings', { extendedSettings: { customization: defaultCustomization() } });

test('buttons and sections can be hidden and shown again, and the page for this is always available', async ({
  openAs,
  service,
}) => {
  await chooseEverything(service);
  const page = await openAs('gleb', { phone: true });
  await openSection(page, 'customization');
  const toggle = (name: string) => page.getByRole('switch', { name, exact: true });
  await expect(page.getByText('4 из 5 кнопок')).toBeVisible();
  // Four buttons plus this one make five, the maximum, so a switch that is still off becomes
  // disabled. The key press instead of a click lets the test check that the keyboard focus stays
  // on the switch after the change.
  await toggle('Контакты').press('Space');
  await expect(toggle('Заметки')).toBeDisabled();
  await expect(toggle('Контакты')).toBeFocused();
  // Taking one button away leads from five back to four, and the navigation must then hold exactly
  // these four.
  await toggle('Лента').click();
  await expect(page.getByText('4 из 5 кнопок')).toBeVisible();
  const buttons = page.getByRole('navigation').getByRole('button');
  await expect(buttons).toHaveCount(4);
  await expect(buttons.nth(2)).toHaveAccessibleName('Контакты');

  // The boxes are collected once and then addressed by their position, so this relies on unchecked
  // boxes staying in place.
  for (const box of await page.getByRole('checkbox').all()) await box.uncheck();
  await page.getByRole('button', { name: 'Назад' }).click();
  // Even with every box cleared this entry has to remain, or the user could not get back to the
  // button that restores the others.
  await expect(page.getByRole('button', { name: /^Кастомизация/ })).toBeVisible();
  await expect(page.getByRole('button', { name: /^Конфиденциальность/ })).toHaveCount(0);
  await page.getByRole('button', { name: /^Кастомизация/ }).click();
  await page.getByRole('button', { name: 'Вернуть все пункты' }).click();
  await page.getByRole('button', { name: 'Назад' }).click();
  await expect(page.getByRole('button', { name: /^Конфиденциальность/ })).toBeVisible();
  await chooseEverything(service);
});

test('a change does not overwrite other changes from another device', async ({ openAs, service }) => {
  await chooseEverything(service);
  const page = await openAs('gleb');
  await expect(page.getByRole('navigation')).toBeVisible();
  // Stored past the page after it has started, as a second device would do it. The page still has
  // the defaults from its start.
  const customization = { ...defaultCustomization(), bottomTabs: ['notes'] };
  await service.as('gleb', 'PUT /settings', { extendedSettings: { customization } });
  await openSection(page, 'customization');
  await expect(page.getByRole('switch', { name: 'Заметки' })).toBeChecked();
  // The wait begins before the click, because a quick reply could otherwise be missed.
  const saved = page.waitForResponse(
    (reply) => reply.request().method() === 'PUT' && reply.url().endsWith('/settings'),
  );
  await page.getByRole('switch', { name: 'Архив' }).click();
  // The other device's choice alone gives 3, as the count further down shows, and the archive
  // makes it 4. Adding the archive to the defaults, which already count 4, would have given 5.
  await expect(page.getByText('4 из 5 кнопок')).toBeVisible();
  await saved;
  // The page must be done with its own saving before the other device stores again. Otherwise the
  // two writes could overlap and the result would depend on their timing.
  await expect(page.getByRole('button', { name: 'Вернуть все пункты' })).toBeEnabled();
  await service.as('gleb', 'PUT /settings', { extendedSettings: { customization } });
  // This event makes the page take over the stored settings without a reload, so the archive
  // disappears and the count falls to 3.
  await page.evaluate(() => dispatchEvent(new CustomEvent('chat-app-resume')));
  await expect(page.getByText('3 из 5 кнопок')).toBeVisible();
  await page.getByRole('switch', { name: 'Архив' }).click();
  await expect(page.getByText('4 из 5 кнопок')).toBeVisible();

  // The device also remembers the choice when the service does not answer at the start.
  await service.disturb({ path: '^/me$', status: 503, times: 20 });
  await page.reload();
  // At the width of a phone the navigation shows the chosen buttons. The feed is missing because
  // the remembered choice holds just notes and the archive, while the defaults would include it.
  await page.setViewportSize({ width: 390, height: 844 });
  await expect(page.getByRole('navigation').getByRole('button', { name: 'Архив' })).toBeVisible();
  await expect(page.getByRole('navigation').getByRole('button', { name: 'Лента' })).toHaveCount(0);
  await chooseEverything(service);
});

test('the user’s own theme is shown in the preview, then everywhere, from the first frame on', async ({
  openAs,
  service,
}) => {
  await chooseEverything(service);
  const page = await openAs('gleb');
  await openSection(page, 'customization');
  await page.getByRole('button', { name: /^Конструктор темы/ }).click();
  await page.getByLabel('Основной цвет', { exact: true }).fill('#0a8f6c');
  // Reads the computed value, so a colour from a style sheet counts as well as one set by a theme.
  // For the preview it looks into the document of the frame, and gives nothing as long as there is
  // no frame, which is why the first use polls.
  const accentOf = (root: 'page' | 'preview') =>
    page.evaluate((where) => {
      const owner = where === 'page' ? document : document.querySelector('iframe')?.contentDocument;
      return owner && getComputedStyle(owner.documentElement).getPropertyValue('--color-accent');
    }, root);
  // The field takes six digits, and the theme adds ff for full opacity.
  await expect.poll(() => accentOf('preview')).toBe('#0a8f6cff');
  // An edit that is not saved stays inside the preview.
  expect(await accentOf('page')).toBe('#0075ff');
  await page.getByRole('button', { name: 'Сохранить' }).click();
  await expect(page.getByText('Тема сохранена и применена')).toBeVisible();
  expect(await accentOf('page')).toBe('#0a8f6cff');

  // A separately opened page has to get the theme from the stored settings.
  const other = await openAs('gleb');
  await expect(other.locator('html')).toHaveCSS('--color-accent', '#0a8f6cff');
  // The theme must be there before the settings and the app's scripts have loaded.
  const next = await page.context().newPage();
  // This page shares the browser storage of the first one. Without the scripts, and with goto
  // returning as soon as the answer begins, the colour can only come from what the document itself
  // does at its start.
  await next.route('**/assets/*.js', (route) => route.abort());
  await next.goto('/m', { waitUntil: 'commit' });
  await expect(next.locator('html')).toHaveCSS('--color-accent', '#0a8f6cff');
  await next.close();

  await page.getByRole('button', { name: 'Сбросить к системной теме' }).click();
  // The first button only asks, this one confirms. Without exact the short name would also match
  // the longer label of the first button.
  await page.getByRole('button', { name: 'Сбросить', exact: true }).click();
  await expect(page.getByText('Системная тема восстановлена')).toBeVisible();
  expect(await accentOf('page')).toBe('#0075ff');
});
