/*
 * Drives the composer's suggestion list with keys, clicks and pointer events, and checks both what
 * ends up in the field and what goes out as a message. Tests that need prepared answers or a
 * changed user name store them through the service before the page opens. The list is found by its
 * role and accessible name, and the marked entry by its selected state, so the checks rest on
 * accessibility attributes as well as on texts.
 */
import type { Page } from '@playwright/test';
import { article, editor, openChat } from '../support/app-parts.ts';
import { expect, test } from '../support/fixtures.ts';

/**
 * A locator looks the list up anew at each use, so it can be asked again after the list has closed
 * and reopened.
 */
const suggestions = (page: Page) => page.getByRole('listbox', { name: 'Подсказки' });

test('a name takes only the place of the letters for which its list has opened', async ({ openAs }) => {
  const page = await openAs('olshansky');
  await openChat(page, 'Мастерская «Ольха»');
  await editor(page).pressSequentially('Завтра в 9, спроси @tim');
  await expect(suggestions(page)).toBeVisible();
  await page.keyboard.press('ArrowLeft');
  await expect(suggestions(page)).toHaveCount(0);
  await page.keyboard.press('ArrowRight');
  await page.keyboard.type('u');
  await expect(suggestions(page)).toBeVisible();
  // The second key is already down before the first one is released.
  await page.keyboard.down('Home');
  await page.keyboard.press('Enter');
  await page.keyboard.up('Home');
  await expect(article(page, 'Завтра в 9, спроси @timu')).toBeVisible();
  await expect(editor(page)).toHaveValue('');
});

test('a bot gets what one has written, and only a command that one has chosen', async ({ openAs }) => {
  const page = await openAs('olshansky');
  await openChat(page, 'Электрички');
  const commands = page.getByRole('button', { name: 'Команды бота' });
  // A count of zero means that no entry is marked, even if the list itself is open.
  const marked = suggestions(page).getByRole('option', { selected: true });
  await commands.click();
  await expect(marked).toContainText('/forest');
  // `/forest` was marked as soon as the list opened. Ordinary text must close the list, or Enter
  // would send that command instead of the question.
  await page.keyboard.type('Когда домой?');
  await expect(suggestions(page)).toHaveCount(0);
  await page.keyboard.press('Enter');
  await expect(article(page, 'Когда домой?')).toBeVisible();

  await commands.click();
  await page.keyboard.type('/l');
  await expect(marked).toContainText('/last');
  await page.keyboard.press('Enter');
  // The strict locator would fail on several matches, so `.last()` takes the newest one.
  await expect(article(page, '/last').last()).toBeVisible();
  await expect(editor(page)).toHaveValue('');

  await commands.click();
  await page.keyboard.type('/help');
  await expect(suggestions(page)).toBeVisible();
  // The list is still open but marks nothing, so Enter has no entry to take and sends the typed
  // `/help`.
  await expect(marked).toHaveCount(0);
  await page.keyboard.press('Enter');
  await expect(article(page, '/help')).toBeVisible();
  await expect(article(page, '/forest')).toHaveCount(0);
});

test('the prepared answer whose name one has written goes out, and not another that begins like it', async ({
  openAs,
  service,
}) => {
  // The order matters: `/д` fits all ten names and marks the first, `дата`. After one more letter,
  // `/да` still fits all ten, but it is the full name of the last one, which must now be marked
  // although it stands behind nine others.
  const quickReplies = [
    { shortcut: 'дата', text: 'Ближайшая дата: 12 января' },
    // More than the list shows.
    ...Array.from({ length: 8 }, (_, place) => ({ shortcut: `дача${place}`, text: `Дача ${place}` })),
    { shortcut: 'да', text: 'Да, приезжайте' },
  ];
  await service.as('olshansky', 'PUT /business/settings', { quickReplies });
  const page = await openAs('olshansky');
  await openChat(page, 'Анна Вересова');
  const marked = suggestions(page).getByRole('option', { selected: true });
  await editor(page).pressSequentially('/д');
  await expect(marked).toContainText('/дата');
  await page.keyboard.type('а');
  await expect(marked).toContainText('Да, приезжайте');
  await page.keyboard.press('Enter');
  await expect(article(page, 'Да, приезжайте')).toBeVisible();
});

test('Enter keeps a login that one has written in full, though others in the group match it, too', async ({
  openAs,
  service,
}) => {
  await service.as('marina', 'PATCH /profile', { username: 'Timur Старший' });
  const page = await openAs('olshansky');
  await openChat(page, 'Мастерская «Ольха»');
  await editor(page).pressSequentially('В субботу выходит @timu');
  await expect(suggestions(page).getByRole('option')).toHaveText([/@marina/, /@timur/]);
  await page.keyboard.type('r');
  await expect(suggestions(page).getByRole('option')).toHaveText([/@timur/, /@marina/]);
  await page.keyboard.press('Enter');
  await expect(editor(page)).toHaveValue('В субботу выходит @timur ');
});

test('a long list of suggestions scrolls to the one that a key marks', async ({ openAs, service }) => {
  const quickReplies = Array.from({ length: 8 }, (_, place) => ({ shortcut: `r${place}`, text: `Ответ ${place}` }));
  await service.as('olshansky', 'PUT /business/settings', { quickReplies });
  const page = await openAs('olshansky');
  // The window is so low that eight entries do not fit, which the check of `/r7` below confirms.
  await page.setViewportSize({ width: 1280, height: 420 });
  await openChat(page, 'Анна Вересова');
  await editor(page).pressSequentially('/');
  const option = (name: string) => suggestions(page).getByRole('option', { name });
  await expect(option('/r0')).toBeInViewport({ ratio: 1 });
  await expect(option('/r7')).not.toBeInViewport();
  // The first entry is marked, so ArrowUp wraps round to the last one, and ArrowDown wraps back.
  await page.keyboard.press('ArrowUp');
  await expect(option('/r7')).toBeInViewport({ ratio: 1 });
  await page.keyboard.press('ArrowDown');
  await expect(option('/r0')).toBeInViewport({ ratio: 1 });

  // A finger that scrolls the list marks what lies under it. That must not move away.
  await option('/r7').dispatchEvent('pointermove');
  // Proves that the event did mark the entry. Otherwise the next check, that the list has not
  // scrolled, would show nothing.
  await expect(option('/r7')).toHaveAttribute('aria-selected', 'true');
  await expect(option('/r0')).toBeInViewport({ ratio: 1 });
});

test('a suggestion can be chosen by a tool that only clicks, and by mouse just once', async ({ openAs }) => {
  const page = await openAs('olshansky');
  await openChat(page, 'Мастерская «Ольха»');
  const option = suggestions(page).getByRole('option', { name: 'timur' });
  await editor(page).pressSequentially('Спроси @tim');
  // This fires a click event without any pointer or mouse press before it, so a list that reacts
  // only to the press would miss it.
  await option.evaluate((control: HTMLElement) => control.click());
  await expect(editor(page)).toHaveValue('Спроси @timur ');
  await page.keyboard.type('и @tim');
  await option.click();
  // A mouse sends a press and then a click. If both were answered, the name would stand here twice
  // more instead of once.
  await expect(editor(page)).toHaveValue('Спроси @timur и @timur ');
});
