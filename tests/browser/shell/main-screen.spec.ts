/*
 * Checks the main screen as a whole, in the browser and in the phone's shell: the first calls to
 * the service, the unread count, the home screen, the keyboard, the navigation and accessibility.
 * The tests act through the page, through shell for the phone's side, and through service, where
 * another user can change things without touching the page. What arrives by way of the service or
 * the phone comes at no fixed time, so it is mostly polled.
 */
import type { Page } from '@playwright/test';
import { editor, list } from '../support/app-parts.ts';
import { findAxeFaults } from '../support/axe.ts';
import { expect, test } from '../support/fixtures.ts';
import { watchCalls } from '../support/watch-calls.ts';

/** The first calls of a page to the service in their order. */
function listenToCalls(page: Page): string[] {
  const calls: string[] = [];
  // Only the first occurrence of a call is kept, so a repeated GET /chats does not upset the
  // order. The array goes on filling after the function has returned.
  watchCalls(page, (call) => calls.includes(call) || calls.push(call));
  return calls;
}

test('a session starts in a fixed order, with the chat list first', async ({ openAs, openShellAs, service }) => {
  const steps = ['GET /me', 'GET /chats', 'GET /system-notifications/unread-count', 'GET /system/accounts'];
  // Starting at /health lets the listener stand before /m makes its first call.
  const page = await openAs('marina', { path: '/health' });
  const calls = listenToCalls(page);
  await page.goto('/m');
  // arrayContaining ignores the order and only waits until all the calls have been made. The next
  // line checks the order, without the last two calls, which have no fixed place.
  await expect.poll(() => calls).toEqual(expect.arrayContaining([...steps, 'PATCH /profile', 'POST /client/device']));
  expect(calls.filter((call) => steps.includes(call))).toEqual(steps);

  // A phone already knows its user, so it shows the chats before the service has confirmed the user.
  const { page: phone } = await openShellAs('marina');
  await expect(list(phone)).toContainText('Лев Ольшанский');
  // /me now takes 20 seconds but the list has only 5 to appear, so it cannot have waited for the
  // answer.
  await service.disturb({ path: '^/me$', delayMs: 20_000 });
  await phone.reload();
  await expect(list(phone)).toContainText('Лев Ольшанский', { timeout: 5000 });
});

test('the title and the icon show the unread messages, and the background sends notifications', async ({
  openShellAs,
}) => {
  const { page, shell } = await openShellAs('olshansky');
  await expect(page).toHaveTitle(/^\(\d+\) Таво\.Чат$/);
  // Title and badge are compared with each other on each try, so no fixed number is needed: a
  // badge of 3 goes with "(3) Таво.Чат".
  await expect.poll(async () => (await page.title()) === `(${shell.phone.badge}) Таво.Чат`).toBe(true);
  await shell.pause();
  await expect(page).toHaveTitle('Таво.Чат');
  await expect(page).toHaveTitle(/^\(\d+\) Новое сообщение$/);
  await shell.resume();
  await expect(page).toHaveTitle(/^\(\d+\) Таво\.Чат$/);

  await page.getByRole('navigation').getByRole('button', { name: 'Меню' }).click();
  await page.getByRole('button', { name: 'Настройки' }).last().click();
  await page.getByRole('button', { name: /^Аккаунт/ }).click();
  await page.getByRole('button', { name: 'Выйти' }).first().click();
  await page.getByRole('button', { name: 'Выйти' }).last().click();
  await expect.poll(() => shell.phone.badge).toBe(0);
});

test('the home screen shows the latest chats, even when they are read elsewhere', async ({ openShellAs, service }) => {
  const { shell } = await openShellAs('elena');
  const { message } = (await service.as('olshansky', 'POST /chats/2/messages', { body: 'Ужин в семь' })) as {
    message: { id: number };
  };
  // The phone's ids are strings and the service's are numbers, hence the String() calls. The
  // widgets are read anew on each poll, as they may be absent at first.
  const family = () => shell.phone.widgets?.chats.find(({ id }) => id === '2');
  await expect.poll(() => family()?.lastMessageId).toBe(String(message.id));
  expect(family()?.unread).toBeGreaterThan(0);

  await service.as('elena', 'POST /chats/2/read', { messageId: message.id });
  // find returns the first such call, so no other chat may have been cleared earlier in the test.
  const cleared = () => shell.calls.find(({ method }) => method === 'clearMessages')?.options;
  await expect.poll(cleared).toMatchObject({ chatId: '2', messageId: String(message.id) });
  await expect.poll(() => family()?.unread ?? 0).toBe(0);
});

test('the phone’s keyboard does not cover the composer', async ({ openShellAs, service }) => {
  const { chats } = (await service.as('pavel', 'GET /chats')) as { chats: { id: number }[] };
  const { page, shell } = await openShellAs('pavel', { path: `/m/${chats[0]?.id}` });
  const composer = editor(page);
  await expect(composer).toBeVisible();
  await shell.showKeyboard(300);
  // With 300 px of keyboard on a screen of 844 px, the composer must end above 544.
  await expect.poll(async () => endOf(await composer.boundingBox())).toBeLessThan(844 - 300);
  await shell.hideKeyboard();
  await expect.poll(async () => endOf(await composer.boundingBox())).toBeGreaterThan(844 - 100);
});

test('a field of a long form stays above the keyboard, also when the phone is turned', async ({ openShellAs }) => {
  const { page, shell } = await openShellAs('olshansky', { path: '/m/1' });
  await page.getByRole('button', { name: 'Прикрепить' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Опрос', exact: true }).click();
  const field = page.getByLabel('Описание опроса');
  for (const { width, height, keyboard } of [
    { width: 390, height: 844, keyboard: 460 },
    { width: 844, height: 390, keyboard: 200 },
  ]) {
    await page.setViewportSize({ width, height });
    await field.focus();
    await shell.showKeyboard(keyboard);
    // The limits are 844 - 460 = 384 and, once turned, 390 - 200 = 190. The check of y below keeps
    // a field that was pushed out at the top from passing.
    await expect.poll(async () => endOf(await field.boundingBox())).toBeLessThanOrEqual(height - keyboard);
    await expect.poll(async () => (await field.boundingBox())?.y).toBeGreaterThan(0);
  }
});

/**
 * NaN fails each comparison, so an element without a box keeps the poll waiting instead of
 * passing.
 */
const endOf = (box: { y: number; height: number } | null) => (box ? box.y + box.height : NaN);

test('the navigation follows the user’s choice, also by keyboard', async ({ openAs, service }) => {
  const customization = {
    configured: true,
    version: 1,
    navigation: { archive: false },
    bottomTabs: ['archive', 'none'],
  };
  await service.as('timur', 'PUT /settings', { extendedSettings: { customization } });
  const namesOf = (page: Page) =>
    page
      .getByRole('navigation')
      .getByRole('button')
      .evaluateAll((buttons) => buttons.map((button) => button.getAttribute('title')).filter(Boolean));
  const phone = await openAs('timur', { phone: true });
  // The phone follows bottomTabs, where 'none' adds no button. The wide page follows navigation,
  // so the archive is missing there.
  await expect.poll(() => namesOf(phone)).toEqual(['Чаты', 'Архив', 'Меню']);
  const page = await openAs('timur');
  await expect.poll(() => namesOf(page)).toContain('Избранное');
  expect(await namesOf(page)).not.toContain('Архив');

  const menuButton = page.getByRole('navigation').getByRole('button', { name: 'Меню' });
  const items = page.getByRole('dialog', { name: 'Меню' }).getByRole('button');
  await menuButton.press('Enter');
  await expect(items.first()).toBeFocused();
  // The focus runs in a circle within the menu: up from the first item to the last, and by Tab
  // from the last to the first.
  await page.keyboard.press('ArrowUp');
  await expect(items.last()).toBeFocused();
  await page.keyboard.press('Tab');
  await expect(items.first()).toBeFocused();
  await page.keyboard.press('Escape');
  await expect(menuButton).toBeFocused();
  await expect(page.getByRole('dialog')).toHaveCount(0);
});

for (const look of [{}, { dark: true }, { phone: true }, { phone: true, dark: true }]) {
  test(`the main screen has no accessibility problems: ${JSON.stringify(look)}`, async ({ openAs }) => {
    const page = await openAs('olshansky', look);
    // Without this, a scan could catch a menu or dialog halfway through its animation and judge
    // colours that do not last.
    await page.emulateMedia({ reducedMotion: 'reduce' });
    const chat = list(page).getByRole('group', { name: 'Анна Вересова' });
    await expect(chat).toBeVisible();
    expect(await findAxeFaults(page)).toEqual([]);

    await page.getByRole('navigation').getByRole('button', { name: 'Меню' }).click();
    expect(await findAxeFaults(page), 'menu').toEqual([]);
    await page.keyboard.press('Escape');
    await chat.click();
    await expect(page.locator('.main-pane')).toContainText('Анна Вересова');
    expect(await findAxeFaults(page), 'chat').toEqual([]);

    await page.getByRole('button', { name: 'Прикрепить' }).click();
    await page.getByRole('dialog').getByRole('button', { name: 'Опрос' }).click();
    await expect(page.getByRole('dialog', { name: 'Новый опрос' })).toBeVisible();
    expect(await findAxeFaults(page), 'poll').toEqual([]);
  });
}
