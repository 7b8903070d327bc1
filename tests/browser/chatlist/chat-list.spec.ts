/** The chat list shows changes at once, for every member and on every device. */

import type { Locator, Page } from '@playwright/test';
import { editor, list, row } from '../support/app-parts.ts';
import { watchDrawnItems } from '../support/drawn-items.ts';
import { expect, test } from '../support/fixtures.ts';
import { passOutage } from '../support/outage.ts';
import type { ServiceControl } from '../support/service-control.ts';

/**
 * A string name matches any part of an item's label, ignoring case. The search covers the whole
 * page, so it counts on a single open menu.
 */
const menuItem = (page: Page, name: string | RegExp) => page.getByRole('menuitem', { name });

/**
 * Labels are pressed in the order given, so a second one names an item of the submenu that the
 * first opens, as in 'Отключить уведомления', 'На 8 часов'. Each click waits for its item to
 * appear, so no pause is needed between the levels.
 */
async function choose(page: Page, chat: Locator, ...labels: string[]) {
  // The row has to be there before the fixed pause starts, or the pause could run out while the
  // list is still loading.
  await expect(chat).toBeVisible();
  await page.waitForTimeout(300); // Before, a press would be meant for the list from before the last change.
  await chat.click({ button: 'right' });
  for (const label of labels) await menuItem(page, label).click();
}

/**
 * The account asks for its own profile, so this works for any login the service control can act
 * as, without a shared chat or a search.
 */
async function idOf(service: ServiceControl, login: string) {
  const { data } = (await service.as(login, 'GET /me')) as { data: { user: { id: number } } };
  return data.user.id;
}

/** Creates a group. The first person is its owner. */
async function found(service: ServiceControl, title: string, founder: string, ...others: string[]) {
  // The founder is left out of the members, because the request is made in the founder's name. The
  // lookups run side by side, and Promise.all keeps their order.
  const memberIds = await Promise.all(others.map((login) => idOf(service, login)));
  const { chat } = (await service.as(founder, 'POST /chats/group', { title, memberIds })) as { chat: { id: number } };
  // A string, because the id is compared with keys, attributes and addresses. Requests that take a
  // list of numbers convert it back.
  return String(chat.id);
}

/**
 * Returns the pending request. Callers must await it where the order of messages matters, since
 * that order decides which chat is on top.
 */
const say = (service: ServiceControl, login: string, chatId: string, body: string) =>
  service.as(login, `POST /chats/${chatId}/messages`, { body });

/**
 * The first login makes the request and the second is the other person. The row carries a
 * different name on each side, which is why the id is returned and not a title.
 */
async function privateChat(service: ServiceControl, login: string, other: string) {
  const userId = await idOf(service, other);
  const { chat } = (await service.as(login, 'POST /chats/private', { userId })) as { chat: { id: number } };
  return String(chat.id);
}

/**
 * Ends with the press and doesn't wait for a result, so the same steps serve for a deletion that
 * is refused and for one that succeeds.
 */
async function deleteForAll(page: Page, name: string) {
  await choose(page, row(page, name), 'Удалить чат');
  // The dialog must also mention the chat, so a question about another chat is never confirmed by
  // mistake.
  const question = page.getByRole('dialog', { name: 'Удалить чат?' }).filter({ hasText: name });
  await question.getByRole('button', { name: 'Удалить у всех' }).click();
}

/** The order of the given rows, from top to bottom. */
async function order(page: Page, ...names: string[]) {
  // Reads the labels once, in document order, without waiting. A row that isn't there is simply
  // missing from the result, so callers poll while the list may still change. The order of the
  // arguments has no influence: asking for 'Чай', 'Лодка' gives 'Лодка', 'Чай' when the boat is
  // higher.
  const rows = await list(page)
    .getByRole('group')
    .evaluateAll((elements) => elements.map((element) => element.getAttribute('aria-label') ?? ''));
  return rows.filter((name) => names.includes(name));
}

test('a message moves its chat up, counts as unread, and renders no other row', async ({ openAs, service }) => {
  const tea = await found(service, 'Чай', 'gleb', 'vera');
  const boat = await found(service, 'Лодка', 'gleb', 'vera');
  // The tea chat gets the older message and so starts below the boat. Otherwise the later message
  // could not be seen to move it.
  await say(service, 'gleb', tea, 'Кто за чай?');
  await say(service, 'gleb', boat, 'Лодку вернули');
  // A page without the list comes first, so that the watcher is in place before the list is drawn
  // for the first time.
  const vera = await openAs('vera', { path: '/health' });
  const drawnItems = await watchDrawnItems(vera);
  await vera.goto('/m');
  await expect.poll(() => order(vera, 'Чай', 'Лодка')).toEqual(['Лодка', 'Чай']);
  await expect(row(vera, 'Чай')).toContainText(/Новое:\s*Кто за чай\?/);

  // The first load can still add messages.
  await expect.poll(drawnItems, { intervals: [1500] }).toEqual([]);
  await say(service, 'gleb', tea, 'Чайник кипит');
  await expect(row(vera, 'Чай')).toContainText('Чайник кипит');
  // Two, because the first message was never read: 'Кто за чай?' and 'Чайник кипит'. The name is
  // for screen readers, the bare digit is what is drawn.
  await expect(row(vera, 'Чай').getByRole('img', { name: '2 новых' })).toHaveText('2');
  // Read once, without polling: when the new text and the count are there, the row must have moved
  // too.
  expect(await order(vera, 'Чай', 'Лодка')).toEqual(['Чай', 'Лодка']);
  // Keys made of digits alone are chat ids; other drawn items don't matter here. A set, because
  // the row may be drawn more than once for one message.
  expect(new Set((await drawnItems()).filter((key) => /^\d+$/.test(key)))).toEqual(new Set([tea]));

  await choose(vera, row(vera, 'Чай'), 'Отметить прочитанным');
  await expect(row(vera, 'Чай').getByRole('img')).toHaveCount(0);
});

test('pinning, muting and archiving reach the other device, and are undone when refused', async ({
  openAs,
  service,
}) => {
  await found(service, 'Сад', 'gleb', 'vera');
  // Created second, so that the age of the groups doesn't already put 'Сад' on top on the phone.
  await found(service, 'Огород', 'gleb', 'vera');
  const vera = await openAs('vera');
  const phone = await openAs('vera', { phone: true });
  await choose(vera, row(vera, 'Сад'), 'Закрепить');
  await expect.poll(() => order(phone, 'Сад', 'Огород')).toEqual(['Сад', 'Огород']);
  await choose(vera, row(vera, 'Сад'), 'Отключить уведомления', 'На 8 часов');
  await choose(vera, row(vera, 'Огород'), 'Архивировать');
  await expect(row(vera, 'Огород')).toHaveCount(0);
  await expect(row(phone, 'Огород')).toHaveCount(0);
  // After a reload nothing is left of the live updates, so the menu shows what the service has
  // kept. An item that offers the opposite, such as 'Открепить', proves the state.
  await phone.reload();
  await row(phone, 'Сад').click({ button: 'right' });
  await expect(menuItem(phone, 'Включить уведомления')).toBeVisible();
  await expect(menuItem(phone, 'Открепить')).toBeVisible();

  // The end of the pattern matters: it limits the failure to changes of the chat itself and spares
  // the paths below it.
  await service.disturb({ path: '^/chats/\\d+$', method: 'PATCH', status: 500 });
  await choose(vera, row(vera, 'Сад'), 'Открепить');
  // The menu is opened just to be read. If it offers 'Открепить' again, the refused change was
  // taken back and the chat still counts as pinned.
  await row(vera, 'Сад').click({ button: 'right' });
  await expect(menuItem(vera, 'Открепить')).toBeVisible();
});

test('a list that loads while the user leaves a chat does not bring the chat back', async ({ openAs, service }) => {
  await found(service, 'Причал', 'gleb', 'vera');
  const vera = await openAs('vera');
  await expect(row(vera, 'Причал')).toBeVisible();
  // For 2.5 seconds the service still counts the user as a member, so a list loaded in that time
  // contains the chat.
  await service.disturb({ path: '^/chats/\\d+/members/', method: 'DELETE', delayMs: 2500 });
  await choose(vera, row(vera, 'Причал'), 'Выйти из чата');
  await vera.getByRole('dialog').getByRole('button', { name: 'Выйти' }).click();
  await expect(row(vera, 'Причал')).toHaveCount(0);
  // The wait starts before the list is loaded again and is not awaited yet, so that it also
  // catches a row that appears for a moment. Its 4 seconds outlast the 2.5 seconds of the held
  // request. Here the timeout is the good result.
  const isBack = row(vera, 'Причал').waitFor({ timeout: 4000 });
  // Makes the page fetch its list while the request to leave is still held.
  await vera.evaluate(() => dispatchEvent(new CustomEvent('chat-app-resume')));
  await expect(isBack).rejects.toThrow('Timeout');
  await expect(vera.getByText('Вы вышли из чата')).toBeVisible();
});

test('whoever leaves a group is told when a farewell is still on its way', async ({ openAs, service }) => {
  await found(service, 'Хор', 'gleb', 'vera');
  const vera = await openAs('vera');
  const question = vera.getByRole('dialog', { name: 'Выйти из чата?' });
  await choose(vera, row(vera, 'Хор'), 'Выйти из чата');
  // The pattern is tied to the end of the text: with nothing unsent, no warning may follow this
  // sentence.
  await expect(question.getByText(/по приглашению или ссылке\.$/)).toBeVisible();
  await question.getByRole('button', { name: 'Отмена' }).click();

  await row(vera, 'Хор').click();
  // A minute is longer than the steps below need, and the many repetitions cover new attempts too,
  // so the message stays unsent until the test ends.
  await service.disturb({ path: '^/chats/\\d+/messages$', method: 'POST', delayMs: 60_000, times: 99 });
  await editor(vera).fill('Спасибо за песни!');
  await editor(vera).press('Enter');
  // The row shows the message before the service has answered. From here on there is something to
  // lose by leaving.
  await expect(row(vera, 'Хор')).toContainText('Спасибо за песни!');
  await choose(vera, row(vera, 'Хор'), 'Выйти из чата');
  await expect(question).toContainText('Неотправленные сообщения никто не получит.');
});

test('deleting a private chat removes it for both people, and deleting a group only leaves it', async ({
  openAs,
  service,
}) => {
  await found(service, 'Клуб', 'gleb', 'vera');
  // Both pages are open before anything happens, so each later change has to reach them without a
  // reload.
  const [gleb, vera] = [await openAs('gleb'), await openAs('vera')];
  await choose(vera, row(vera, 'Клуб'), 'Выйти из чата');
  await vera
    .getByRole('dialog', { name: 'Выйти из чата?' })
    .filter({ hasText: 'Клуб' })
    .getByRole('button', { name: 'Выйти' })
    .click();
  await expect(row(vera, 'Клуб')).toHaveCount(0);
  await expect(vera.getByText('Вы вышли из чата')).toBeVisible();
  // Leaving must not touch the group of the one who stays.
  await expect(row(gleb, 'Клуб')).toBeVisible();

  // The chat is created while both lists are on screen, so its row must appear by itself. Each
  // person sees it under the name of the other.
  await say(service, 'gleb', await privateChat(service, 'gleb', 'vera'), 'Это ненадолго');
  await expect(row(vera, 'Глеб Осокин')).toContainText('Это ненадолго');
  // Refuses the first deletion, after which the row must still be there. The second attempt below
  // counts on the failure being used up.
  await service.disturb({ path: '^/chats/\\d+', method: 'DELETE', status: 500 });
  await deleteForAll(gleb, 'Вера Климова');
  await expect(gleb.getByText('Не удалось удалить')).toBeVisible();
  await expect(row(gleb, 'Вера Климова')).toBeVisible();
  await deleteForAll(gleb, 'Вера Климова');
  await expect(row(gleb, 'Вера Климова')).toHaveCount(0);
  await expect(row(vera, 'Глеб Осокин')).toHaveCount(0);
});

test('the menu of a chat closes when the other person deletes the chat', async ({ openAs, service }) => {
  const { chat } = await service.as('olga', 'POST /chats/private', { userId: Number(await service.idOf('igor')) });
  const { id } = chat as { id: number };
  await service.as('olga', `POST /chats/${id}/messages`, { body: 'Привет' });
  const page = await openAs('olga');
  // Found by id, so the test needs no name for the row.
  await page.locator(`[data-chat-id="${id}"]`).click({ button: 'right' });
  await expect(page.getByRole('menu')).toBeVisible();
  // The deletion goes straight to the service as the other person. The open page learns of it only
  // from outside, with its menu still open.
  await service.as('igor', `DELETE /chats/${id}`);
  await expect(page.getByRole('menu')).toHaveCount(0);
});

test('a chat is left and another deleted, although the user closes the page at once', async ({ openAs, service }) => {
  // The roles differ on purpose: vera owns this group and can delete it for all, but is a plain
  // member of the next one and can only leave it.
  await found(service, 'Огород', 'vera', 'gleb');
  await found(service, 'Сад', 'gleb', 'vera');
  const vera = await openAs('vera');
  // Two repetitions, one for each request. The second of delay keeps both unanswered when the page
  // closes.
  await service.disturb({ method: 'DELETE', path: '^/chats/', delayMs: 1000, times: 2 });
  // Set up before the presses, since a request that has already gone out would not be noticed.
  // Leaving is known by 'members' in the address, deleting the group by 'cleanupMedia'.
  const requests = Promise.all(
    ['members', 'cleanupMedia'].map((part) => vera.waitForRequest((request) => request.url().includes(part))),
  );
  for (const [name, action, answer] of [
    ['Сад', 'Выйти из чата', 'Выйти'],
    ['Огород', 'Удалить группу', 'Удалить у всех'],
  ] as const) {
    await choose(vera, row(vera, name), action);
    await vera.getByRole('dialog').getByRole('button', { name: answer }).click();
  }
  // Resolves when both requests are sent, not when they are answered. The page then closes in
  // between.
  await requests;
  await vera.close();
  // The page is gone, so the service itself is asked. It is asked repeatedly, because the held
  // requests may finish after the closing. Other chats of the account are filtered out, as they
  // have no part in this.
  const titles = async () => {
    const { chats } = (await service.as('vera', 'GET /chats')) as { chats: { title?: string }[] };
    return chats.map(({ title }) => title).filter((title) => title === 'Сад' || title === 'Огород');
  };
  await expect.poll(titles).toEqual([]);
});

test('holding the picture of an official account without a chat shows nothing, and the release opens it', async ({
  openAs,
  service,
}) => {
  const { chats } = (await service.as('vera', 'GET /chats')) as { chats: { id: number }[] };
  // The account should start without chats. A chat that can't be deleted is passed over, so that
  // one refusal doesn't stop the rest.
  for (const { id } of chats) await service.as('vera', `DELETE /chats/${id}`).catch(() => {});
  const vera = await openAs('vera');
  await list(vera).getByRole('tab', { name: 'Системные' }).click();
  // Rows of official accounts without a chat have an id that starts with 'system:' and not a chat
  // number. Hovering puts the mouse over the picture, where the press below lands.
  await list(vera).locator('[data-chat-id^="system:"]').getByRole('button').first().hover();
  await vera.mouse.down();
  await vera.waitForTimeout(1000); // The messages of a chat would appear by now.
  await expect(vera.getByRole('dialog')).toHaveCount(0);
  // With nothing to preview, the long hold must still count as an ordinary press once the button
  // is let go.
  await vera.mouse.up();
  await expect(editor(vera)).toBeVisible();
});

test('the search finds own chats by part of their name, and other chats on the service', async ({
  openAs,
  service,
}) => {
  await found(service, 'Библиотека у моста', 'vera', 'gleb');
  const gleb = await openAs('gleb');
  await gleb.getByRole('button', { name: 'Поиск', exact: true }).click();
  // Capitals and a cut across two words: in lower case 'у мос' is a part of 'Библиотека у моста',
  // while 'Город у реки' shares just the 'у'.
  await gleb.getByPlaceholder('Поиск: чаты, пользователи, группы, каналы').fill('У МОС');
  await expect(row(gleb, 'Библиотека у моста')).toBeVisible();
  await expect(row(gleb, 'Город у реки')).toHaveCount(0);

  // Keeps the results from the service apart from rows of the own list, which may carry the same
  // name.
  const results = gleb.getByRole('region', { name: 'Глобальный поиск' });
  await gleb.getByRole('textbox', { name: 'Поиск' }).fill('город у');
  await results.getByRole('button', { name: /Город у реки/ }).click();
  await expect(row(gleb, 'Город у реки')).toHaveAttribute('aria-current', 'true');
  await expect(row(gleb, 'Город у реки')).not.toContainText('Открытый канал'); // This is the text for visitors.

  await gleb.getByRole('button', { name: 'Поиск', exact: true }).click();
  await gleb.getByRole('textbox', { name: 'Поиск' }).fill('тимур');
  await results.getByRole('button', { name: /Тимур Рахманов/ }).click();
  // Both forms of address are accepted: one for a person without a chat, and one with the number
  // of a chat.
  await expect(gleb).toHaveURL(/\/m\/(peer|\d)/);
  await expect(gleb.getByRole('textbox', { name: 'Поиск' })).toHaveCount(0);
});

test.describe('on a phone', () => {
  /** Moves a finger from the middle of an element. With `awaited`, the finger stays down until this is visible. */
  async function swipe(page: Page, target: Locator, dx: number, dy = 0, awaited?: Locator, isWet = false) {
    // The box is null for an element that isn't visible, and there would be no point to touch.
    const box = await target.boundingBox();
    if (!box) throw new Error('nothing to touch');
    const [x, y] = [box.x + box.width / 2, box.y + box.height / 2];
    // Raw touch events go through the browser's own protocol, because a tap can neither move nor
    // stay down. This works in Chromium only.
    const finger = await page.context().newCDPSession(page);
    const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...touchPoints: { x: number; y: number }[]) =>
      finger.send('Input.dispatchTouchEvent', { type, touchPoints });
    // With -100 across, the finger moves to -25, -50, -75 and -100. Without a distance there are
    // no moves at all, which makes it a plain press.
    const steps = dx || dy ? [0.25, 0.5, 0.75, 1] : [];
    // All at once: on a slow machine, a finger that waits for each answer would be a long press.
    await Promise.all([
      touch('touchStart', { x, y }),
      ...steps.map((part) => touch('touchMove', { x: x + dx * part, y: y + dy * part })),
    ]);
    // Holding until the result is visible makes a long press without a fixed duration. Without a
    // target the finger lifts at once.
    await awaited?.waitFor();
    // A wet finger touches twice, and at once.
    await Promise.all([touch('touchEnd'), isWet && page.touchscreen.tap(x + 4, y + 4)]);
  }

  test('swipes change the tab, open the archive and show the buttons of a row', async ({ openAs, service }) => {
    const chatIds = [
      await found(service, 'Вёсла', 'vera', 'gleb'),
      await found(service, 'Старая лодка', 'vera', 'gleb'),
    ];
    const phone = await openAs('gleb', { phone: true });
    const selected = list(phone).getByRole('tab', { selected: true });
    await swipe(phone, row(phone, 'Старая лодка'), -30);
    await expect(selected).toHaveText('Системные');
    // Starts from whichever row is first, because the row used before belongs to the other tab.
    await swipe(phone, list(phone).getByRole('group').first(), 30);
    await expect(selected).toContainText('Все');

    // Archived through the service and not by hand, so the open list has to drop the rows by
    // itself.
    await service.as('gleb', 'POST /chats/bulk', { chatIds: chatIds.map(Number), action: 'archive' });
    await expect(row(phone, 'Старая лодка')).toHaveCount(0);
    await swipe(phone, list(phone).getByRole('group').first(), 0, 80);
    await phone.getByRole('button', { name: 'Открыть архив' }).tap();

    // A distance of 100 must not show the button, while the 120 below must: the limit lies between
    // them.
    await swipe(phone, row(phone, 'Старая лодка'), -100);
    await expect(row(phone, 'Старая лодка').getByRole('button', { name: 'Из архива' })).toHaveCount(0);
    await swipe(phone, row(phone, 'Старая лодка'), -120);
    // The second press comes when the row may already be gone and 'Вёсла' has moved up under the
    // finger. It must not open that chat.
    await row(phone, 'Старая лодка').getByRole('button', { name: 'Из архива' }).dblclick({ delay: 100 });
    await expect(row(phone, 'Старая лодка')).toHaveCount(0);
    await phone.waitForTimeout(500); // The next chat would have opened by now.
    await expect(row(phone, 'Вёсла')).toBeVisible();
  });

  test('a long press on a row opens its menu, and one on an avatar shows messages without reading them', async ({
    openAs,
    service,
  }) => {
    const id = await found(service, 'Новости двора', 'vera', 'gleb');
    // The answer is kept for the id of this message, which is deleted later while the preview is
    // open.
    const { message } = await service.as('vera', `POST /chats/${id}/messages`, { body: 'Ой, не туда' });
    await say(service, 'vera', id, 'Воду дадут к вечеру, спасибо @anna');
    const phone = await openAs('gleb', { phone: true });
    const chat = row(phone, 'Новости двора');
    // Pressing without a move, until the menu is there. The extra touch at the end falls near the
    // same spot and must not choose an item, close the menu or open the chat.
    await swipe(phone, chat, 0, 0, menuItem(phone, 'Отметить прочитанным'), true);
    await phone.waitForTimeout(500); // The chat would have been read by now.
    await expect(menuItem(phone, 'Отметить прочитанным')).toBeVisible();
    await phone.keyboard.press('Escape');

    const avatar = chat.getByRole('button', { name: 'Скрытый предпросмотр чата' });
    const peek = phone.getByRole('dialog', { name: 'Предпросмотр: Новости двора' });
    await swipe(phone, avatar, 0, 0, peek);
    await expect(peek).toContainText('Воду дадут к вечеру');
    await expect(peek).toContainText('Просмотр без отметки прочтения');
    await expect(peek).toContainText('Ой, не туда');
    // Deleted for everyone while the preview is open, so the preview has to follow changes and not
    // just show what it loaded.
    await service.as('vera', `DELETE /messages/${(message as { id: number }).id}?scope=all`);
    await expect(peek).not.toContainText('Ой, не туда');
    await peek.getByRole('button', { name: 'Закрыть' }).tap();
    // Two unread messages less the deleted one leave one. Had the preview marked anything as read,
    // the count would be gone.
    await expect(chat.getByRole('img', { name: '1 новое' })).toBeVisible();
    await expect(phone).toHaveURL(/\/m$/);

    await swipe(phone, avatar, 0, 0, peek);
    await peek.getByText('@anna').tap();
    await expect(peek).toHaveCount(0);
    const profile = phone.getByRole('complementary', { name: /^Профиль/ });
    await profile.getByRole('button', { name: 'Назад' }).tap();
    await expect(profile).toHaveCount(0);
    // The same picture reacts to a short tap by opening the chat, so the long press must not have
    // replaced that.
    await avatar.tap();
    await expect(phone).toHaveURL(`/m/${id}`);
  });
});

test('a chat whose history was deleted shows no mark of its last message', async ({ openAs, service }) => {
  const id = await privateChat(service, 'vera', 'gleb');
  await say(service, 'vera', id, 'Привет');
  const vera = await openAs('vera');
  const chat = list(vera).locator(`[data-chat-id="${id}"]`);
  // Makes sure that the mark was there, or its absence at the end would prove nothing.
  await expect(chat.getByRole('img', { name: 'Отправлено' })).toBeVisible();
  await service.as('gleb', `DELETE /chats/${id}/messages`);
  await expect(chat).toContainText('Начните чат первым');
  await expect(chat.getByRole('img', { name: 'Отправлено' })).toHaveCount(0);
});

test('the keyboard opens chats and their menus, and selects several', async ({ openAs, service }) => {
  const id = await found(service, 'Хор', 'vera', 'gleb');
  await found(service, 'Оркестр', 'vera', 'gleb');
  const gleb = await openAs('gleb');
  await row(gleb, 'Хор').focus();
  // The usual key for a context menu, sent to the focused row.
  await gleb.keyboard.press('Shift+F10');
  await menuItem(gleb, 'Ещё действия').click();
  await menuItem(gleb, 'Выбрать чат').click();
  await expect(gleb.getByRole('heading', { name: 'Выбрано: 1' })).toBeVisible();
  await row(gleb, 'Оркестр').focus();
  // While chats are being selected, the space bar adds the focused row instead of opening it. The
  // button below therefore counts 2.
  await gleb.keyboard.press('Space');
  await gleb.getByRole('button', { name: 'В архив (2)' }).click();
  await expect(row(gleb, 'Хор')).toHaveCount(0);
  await expect(row(gleb, 'Оркестр')).toHaveCount(0);

  // Brings back one of the two, and the list must show it without a reload.
  await service.as('gleb', 'POST /chats/bulk', { chatIds: [Number(id)], action: 'unarchive' });
  await row(gleb, 'Хор').focus();
  await gleb.keyboard.press('Enter');
  await expect(gleb).toHaveURL(`/m/${id}`);
  await expect(row(gleb, 'Хор')).toHaveAttribute('aria-current', 'true');
  await expect(editor(gleb)).toBeFocused();
  await gleb.keyboard.press('Escape');
  // Opening moved the focus to the editor. Escape must hand it back to the row, so that the user
  // can go on from there.
  await expect(row(gleb, 'Хор')).toBeFocused();

  await gleb.keyboard.press('Shift+F10');
  await menuItem(gleb, 'Закрепить').press('Enter');
  await expect(row(gleb, 'Хор').getByRole('img', { name: 'Закреплён' })).toBeVisible();
  // Pinning can move the row, and the closed menu takes its focused item with it. The focus must
  // still end on the same chat.
  await expect(row(gleb, 'Хор')).toBeFocused();
  await gleb.keyboard.press('Shift+F10');
  await menuItem(gleb, 'Архивировать').press('Enter');
  await expect(row(gleb, 'Хор')).toHaveCount(0);
  // The focused row itself disappears here. The focus must go to the first chat, or the keyboard
  // would have to start again from the top of the page.
  await expect(gleb.locator('[data-chat-id]').first()).toBeFocused();

  await gleb.getByRole('button', { name: 'Поиск', exact: true }).press('Enter');
  await gleb.getByRole('textbox', { name: 'Поиск' }).press('Escape');
  await expect(gleb.getByRole('button', { name: 'Поиск', exact: true })).toBeFocused();
});

test('only selected chats in sight are deleted, and the question names those that others lose', async ({
  openAs,
  service,
}) => {
  // Gleb owns the first group and is a member of the second, so the same deletion means something
  // different for each.
  const groups = [await found(service, 'Хор', 'gleb', 'vera'), await found(service, 'Оркестр', 'vera', 'gleb')];
  await say(service, 'vera', await privateChat(service, 'vera', 'gleb'), 'Придёшь?');
  const { folders } = await service.as('gleb', 'POST /folders', { name: 'Музыка' });
  // The new folder is taken from the end of the answer. It holds both groups but not the private
  // chat, which the selection relies on below.
  await service.as('gleb', `PATCH /folders/${(folders as { id: string }[]).at(-1)?.id}`, { chatIds: groups });
  const gleb = await openAs('gleb');
  const person = row(gleb, 'Вера Климова');
  await choose(gleb, person, 'Ещё действия', 'Выбрать чат');
  // Until then, a press opens the chat.
  await expect(gleb.getByRole('heading', { name: 'Выбрано: 1' })).toBeVisible();
  await row(gleb, 'Хор').click();
  await expect(gleb.getByRole('heading', { name: 'Выбрано: 2' })).toBeVisible();
  await gleb.getByRole('tab', { name: /^Музыка/ }).click();
  // The private chat isn't in this folder and drops out of the selection, which leaves 'Хор'. With
  // 'Оркестр' added it is 2 again, but a different 2.
  await expect(gleb.getByRole('heading', { name: 'Выбрано: 1' })).toBeVisible();
  await row(gleb, 'Оркестр').click();
  await gleb.getByRole('button', { name: 'Удалить (2)' }).click();
  const question = gleb.getByRole('dialog');
  await expect(question).toContainText('Будет удалён у всех участников: «Хор». Из остальных чатов вы выйдете.');
  await question.getByRole('button', { name: 'Удалить' }).click();
  for (const name of ['Хор', 'Оркестр']) await expect(row(gleb, name)).toHaveCount(0);
  await gleb.getByRole('tab', { name: /^Все/ }).click();
  // The chat that was selected first but went out of sight must have survived the deletion.
  await expect(person).toBeVisible();
});

test('in a long list, the keyboard goes on where it was, wherever the user has scrolled', async ({
  openAs,
  service,
}) => {
  // The route below can replace the list only if it comes as an HTTP answer.
  await service.listOverHttpOnly();
  const vera = await openAs('vera', { path: '/health' });
  await vera.context().route(/\/api\/chat\/chats\?/, async (route) => {
    const response = await route.fetch();
    const body = (await response.json()) as { chats: object[] };
    // Ids run from 900000 to 900599. The titles are all alike, so rows can be told apart by id
    // alone.
    const chats = Array.from({ length: 600 }, (_, index) => ({ id: 900_000 + index, type: 'group', title: 'Тишина' }));
    await route.fulfill({ response, json: { ...body, chats } });
  });
  await vera.goto('/m');
  const rows = vera.locator('[data-chat-id]');
  await expect(rows.nth(9)).toBeVisible();
  // The fourth and fifth rows. The focus starts on the third, so one arrow press leads to the
  // first of these two. Their ids are noted now, because positions among the drawn rows change
  // with scrolling.
  const [here, next] = await rows.evaluateAll((all) => all.slice(3, 5).map((one) => one.getAttribute('data-chat-id')));
  const chat = (id: string | null = '') => vera.locator(`[data-chat-id="${id}"]`);
  await rows.nth(2).focus();
  await vera.keyboard.press('ArrowDown');
  await expect(chat(here)).toBeFocused();

  // The wheel scrolls what is under the mouse, so the mouse has to be over the list.
  await chat(here).hover();
  for (let turn = 0; turn < 10; turn += 1) await vera.mouse.wheel(0, 2500);
  await expect(chat(here)).not.toBeInViewport();
  // Far out of sight, the row must still exist in the document, since a removed element loses the
  // focus.
  await expect(chat(here)).toBeFocused();
  // The arrow goes on from the focused row, not from the rows in sight, and brings the list back
  // to it.
  await vera.keyboard.press('ArrowDown');
  await expect(chat(next)).toBeFocused();
  await expect(chat(next)).toBeInViewport();
  // The rows around it are there again.
  await expect(rows.nth(10)).toBeInViewport();
});

test('the top of a long list is there before the device has read all of it', async ({ openAs, service }) => {
  await found(service, 'Чай', 'gleb', 'vera');
  const vera = await openAs('vera', { path: '/health' });
  await service.listOverHttpOnly();
  let hasAnswer = true;
  await vera.context().route(/\/api\/chat\/chats\?/, async (route) => {
    if (!hasAnswer) return; // The page never hears from the service.
    const response = await route.fetch();
    const { chats, ...rest } = (await response.json()) as { chats: object[] };
    // These go behind the real chats, which keeps 'Чай' near the top. With at least that one chat
    // there are more than 250, the number the check below waits for.
    const others = Array.from({ length: 250 }, (_, index) => ({ id: 900_000 + index, type: 'group', title: 'Тишина' }));
    await route.fulfill({ response, json: { ...rest, chats: [...chats, ...others] } });
  });
  const countStored = () =>
    vera.evaluate(async () => {
      const { name = '' } =
        (await indexedDB.databases()).find((database) => database.name?.startsWith('chat-list')) ?? {};
      const opening = indexedDB.open(name);
      await new Promise((resolve) => opening.addEventListener('success', resolve));
      const counting = opening.result.transaction('chats').objectStore('chats').count();
      await new Promise((resolve) => counting.addEventListener('success', resolve));
      // An open connection could block the page from upgrading or deleting its database.
      opening.result.close();
      return counting.result;
    });
  await vera.goto('/m');
  await expect(row(vera, 'Чай')).toBeVisible();
  await expect.poll(countStored).toBeGreaterThan(250);

  // From now on requests for the list stay open without an answer, so what appears after a reload
  // comes from the device.
  hasAnswer = false;
  // Runs before the page's own scripts on each later load. The first rows must therefore come from
  // a read that doesn't use getAll.
  await vera.addInitScript(() => {
    IDBObjectStore.prototype.getAll = () => {
      throw new Error('The test allows no reading of whole lists.');
    };
  });
  await vera.reload();
  await row(vera, 'Чай').click();
  await expect(vera.locator('.main-pane header')).toContainText('Чай');
  await vera.waitForTimeout(500); // The opened chat is alone in the store. It must not replace the stored list.
  // The second reload shows what the store holds after a chat was opened without an answer from
  // the service. The 'Тишина' rows must still be in it.
  await vera.reload();
  await expect(row(vera, 'Чай')).toBeVisible();
  await expect(row(vera, 'Тишина')).not.toHaveCount(0);
  await expect(vera.locator('.main-pane header')).toContainText('Чай');
});

test('pictures that did not load in an outage appear after it', async ({ openAs }) => {
  const page = await openAs('anna');
  const picture = row(page, 'Лев Ольшанский').locator('img[alt="ЛО"]');
  await expect(picture).toBeVisible();
  await page.route('**/media/**', (route) => route.abort());
  await page.reload();
  await expect(row(page, 'Лев Ольшанский')).toBeVisible();
  // A picture that failed is taken out of the row altogether, so coming back means a new attempt
  // and not just a repaint.
  await expect(picture).toHaveCount(0);
  await page.context().setOffline(true);
  // Freed while still offline, so that the pictures can be reached by the time the page notices
  // the connection.
  await page.unroute('**/media/**');
  await page.context().setOffline(false);
  await expect(picture).toBeVisible();
});

test('pictures appear after an outage, although their requests fail only then', async ({ openAs }) => {
  const page = await openAs('anna');
  const picture = row(page, 'Лев Ольшанский').locator('img[alt="ЛО"]');
  await expect(picture).toBeVisible();
  const failures: (() => void)[] = [];
  let isOut = true;
  await page.route('**/media/**', async (route) => {
    if (!isOut) return route.fallback();
    // Holds the request until its entry in the list is called. It has neither loaded nor failed
    // before that.
    await new Promise<void>((fail) => failures.push(fail));
    await route.abort();
  });
  await page.reload();
  // The element is there but still waiting, unlike after a failure, when it is gone.
  await expect(picture).toHaveCount(1);
  isOut = false;
  await passOutage(page);
  // The failures arrive when the outage is already over, so no later return of the connection will
  // prompt another attempt.
  for (const fail of failures) fail();
  // The element existed all along, so its presence would prove nothing. This attribute tells that
  // the picture has loaded.
  await expect(picture).toHaveAttribute('data-loaded', '');
});
