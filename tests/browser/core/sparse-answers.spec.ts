/** The main ways of the app while empty lists are null and other empty fields are missing, as some services write them. */

import { article, button, editor, openChat, openSection } from '../support/app-parts.ts';
import { expect, test } from '../support/fixtures.ts';

interface Chat {
  id: number;
}

// Switched on before a test opens its pages, so even the first answers that a page loads are of
// this kind.
test.beforeEach(({ service }) => service.beSparse());

test('somebody without chats is welcomed, and an empty chat invites to write', async ({ openAs, service }) => {
  const id = await service.idOf('gorod044');
  const { chats } = await service.as('gorod044', 'GET /chats');
  // The user leaves the chats one after another by removing their own id from the members. The
  // loop has to finish before the page opens, or the welcome text would not be shown.
  for (const chat of chats as Chat[]) await service.as('gorod044', `DELETE /chats/${chat.id}/members/${id}`);
  const page = await openAs('gorod044');
  await expect(page.getByText('Начните общение')).toBeVisible();
  const { chat } = await service.as('gorod044', 'POST /chats/saved');
  await page.goto(`/m/${(chat as Chat).id}`);
  await expect(page.getByText('Начните переписку')).toBeVisible();
  await editor(page).fill('Купить чай');
  await editor(page).press('Enter');
  const stored = { chats: [{ lastMessage: { body: 'Купить чай' } }] };
  // Enter returns before the message is stored, so the list is polled. The match ignores extra
  // fields but compares the length of arrays, so it also proves that the saved chat is the only
  // one.
  await expect.poll(() => service.as('gorod044', 'GET /chats')).toMatchObject(stored);
});

test('two people write to each other, and in a new group', async ({ openAs }) => {
  const [anna, lev] = await Promise.all([openAs('anna'), openAs('olshansky')]);
  await openChat(anna, 'Лев Ольшанский');
  await editor(anna).fill('Идём в поход?');
  await editor(anna).press('Enter');
  // Anna's message can only get its read mark once Lev has the chat open.
  await openChat(lev, 'Анна Вересова');
  await expect(article(anna, 'Идём в поход?').getByRole('img', { name: 'Прочитано' })).toBeVisible();

  await button(lev, 'Новое сообщение').click();
  await button(lev, /^Новая группа/).click();
  await lev.getByPlaceholder('Название группы').fill('Поход');
  await lev.getByPlaceholder('Добавить участников').fill('анна вер');
  await lev
    .getByRole('dialog')
    .getByRole('button', { name: /^Анна Вересова/ })
    .click();
  await button(lev, 'Создать группу').click();
  await expect(article(lev, 'Группа создана')).toBeVisible();
  // After the creation Lev's page is at the address of the group. Only its path is passed on, and
  // Anna opens the group directly instead of looking for it in her list.
  await anna.goto(new URL(lev.url()).pathname);
  await editor(anna).fill('Беру палатку');
  await editor(anna).press('Enter');
  await expect(article(lev, 'Беру палатку')).toBeVisible();
  await expect(article(anna, 'Беру палатку').getByRole('img', { name: 'Прочитано' })).toBeVisible();
});

test('a switch changes one setting, and all are there after a reload', async ({ openAs, service }) => {
  // None of these three values is touched by the switch below, so losing one would mean that the
  // page had replaced the whole object.
  const kept = { readReceipts: false, quickReactions: ['fire'], doubleTapReaction: '🔥' };
  await service.as('anna', 'PUT /settings', { theme: 'dark', extendedSettings: kept });
  const page = await openAs('anna');
  await openSection(page, 'chats');
  // The stored settings have no value for this switch. One click stores false, so a missing value
  // counts as on.
  await page.getByRole('switch', { name: 'Большие эмодзи', exact: true }).click();
  const stored = async () => ((await service.as('anna', 'GET /me')).data as { settings: object }).settings;
  const expected = { theme: 'dark', extendedSettings: { ...kept, largeEmoji: false } };
  await expect.poll(stored).toMatchObject(expected);

  await page.reload();
  await openSection(page, 'chats');
  await expect(page.getByRole('switch', { name: 'Большие эмодзи', exact: true })).not.toBeChecked();
  await openSection(page, 'privacy');
  await expect(page.getByRole('switch', { name: 'Отчёты о прочтении', exact: true })).not.toBeChecked();
  // Read once without polling: loading the page again must not have written anything else.
  expect(await stored()).toMatchObject(expected);
});
