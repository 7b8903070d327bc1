/** What was opened for a message still belongs to it when the message has changed meanwhile. */

import type { Page } from '@playwright/test';
import { button } from '../support/app-parts.ts';
import { expect, test } from '../support/fixtures.ts';
import type { ServiceControl } from '../support/service-control.ts';
import { composer, createTopic, openGroup, record, writeRecords } from './message-log.ts';

const dialog = (page: Page) => page.getByRole('dialog');
/**
 * Looks only inside the dialog, since other buttons on the page can bear the same word.
 */
const confirmDeletion = (page: Page) => dialog(page).getByRole('button', { name: 'Удалить' }).click();

/**
 * Clicks the items in turn, so a later name may belong to a submenu that the earlier one opens.
 * Without names it does nothing and leaves the menu open.
 */
async function choose(page: Page, ...items: string[]) {
  for (const name of items) await page.getByRole('menuitem', { name, exact: true }).click();
}

/**
 * Reads the chat as Igor, the other member, so a deletion counts only when it has reached the
 * service and holds for him as well. System messages are left out, so an emptied group yields
 * `[]`.
 */
async function textsIn(service: ServiceControl, chatId: string) {
  const { messages } = await service.as('igor', `GET /chats/${chatId}/messages`);
  return (messages as { body: string; system?: boolean }[]).flatMap(({ body, system }) => (system ? [] : body));
}

/** What the user does with an own message before it is sent, and afterwards. */
const COURSES: Record<string, { before?: (page: Page) => Promise<void>; after: (page: Page) => Promise<void> }> = {
  menu: {
    // Needs no `before`: the right click in the test has already opened the menu, and it stays
    // open while the message goes out.
    after: async (page) => {
      await choose(page, 'Удалить');
      await confirmDeletion(page);
    },
  },
  question: { before: (page) => choose(page, 'Удалить'), after: confirmDeletion },
  selection: {
    // Here the message is selected while it is still pending. The selection must follow it to its
    // final id, or the button would not count 1.
    before: (page) => choose(page, 'Ещё действия', 'Выбрать сообщение'),
    after: async (page) => {
      await button(page, 'Удалить (1)').click();
      await confirmDeletion(page);
    },
  },
};

for (const [name, { before, after }] of Object.entries(COURSES)) {
  test(`a message that goes out during its ${name} can still be taken back`, async ({ openAs, service }) => {
    const chatId = await openGroup(service, ['anna', 'igor']);
    const page = await openAs('anna', { path: `/m/${chatId}` });
    await writeSlowly(page, service, chatId);
    // The message still has its temporary id when the menu opens. By the time `after` runs,
    // `sendNow` has seen that id disappear, so whatever was opened must find the message under its
    // new one.
    await record(page, 1).click({ button: 'right' });
    await before?.(page);
    await sendNow(page, service, chatId);
    await after(page);
    await expect(record(page, 1)).toHaveCount(0);
    // The page alone is not enough: a message removed only there would still be readable for the
    // other member.
    await expect.poll(() => textsIn(service, chatId)).toEqual([]);
  });
}

test('a message that goes out while the user chooses a chat for it is forwarded', async ({ openAs, service }) => {
  const chatId = await openGroup(service, ['anna', 'igor']);
  const page = await openAs('anna', { path: `/m/${chatId}` });
  await writeSlowly(page, service, chatId);
  await record(page, 1).click({ button: 'right' });
  await choose(page, 'Переслать');
  // The forwarding dialog is already open and has to go on with the message under its final id.
  await sendNow(page, service, chatId);
  await dialog(page).getByRole('button', { name: 'Журнал' }).first().click();
  await expect(dialog(page).getByText('Отправлено: 1')).toBeAttached();
});

test('the first message to somebody is forwarded, although it creates its chat meanwhile', async ({
  openAs,
  service,
}) => {
  // A `peer:` path opens a conversation that has no chat yet; the first message creates it.
  const page = await openAs('pavel', { path: `/m/peer:${await service.idOf('gleb')}` });
  // Holds back the creation of the chat, so the message stays pending while the dialog opens.
  await service.disturb({ method: 'POST', path: '/chats/private$', delayMs: 60_000 });
  await composer(page).fill('Запись 1.');
  await composer(page).press('Enter');
  await record(page, 1).click({ button: 'right' });
  await choose(page, 'Переслать');
  await expect(dialog(page)).toBeVisible();
  await service.letGo();
  // The address changes from the peer to the number of the new chat. The dialog must survive this
  // change, and the message is forwarded only after its pending id is gone, too.
  await expect(page).toHaveURL(/\/m\/\d+$/);
  await expect(page.locator('[data-msg-id^="pending-"]')).toHaveCount(0);
  await dialog(page).getByRole('button', { name: 'Лев Ольшанский' }).click();
  await expect(dialog(page).getByText('Отправлено: 1')).toBeAttached();
});

test('a message that another device corrects while its menu is open is edited as it stands now', async ({
  openAs,
  service,
}) => {
  const chatId = await openGroup(service, ['anna', 'igor']);
  // The pair is the first and last number to write, so `[1, 1]` makes one message. The result
  // leads from each number to the id of its message.
  const ids = await writeRecords(service, 'anna', chatId, [1, 1]);
  const page = await openAs('anna', { path: `/m/${chatId}` });
  await record(page, 1).click({ button: 'right' });
  await service.as('anna', `PATCH /messages/${ids.get(1)}`, { body: 'Запись 1. Исправлена' });
  // Waits for the correction to reach the page while the menu is open. Otherwise the editor could
  // get the old text merely because it was quicker.
  await expect(record(page, 1)).toContainText('Исправлена');
  await choose(page, 'Редактировать');
  await expect(composer(page)).toHaveValue('Запись 1. Исправлена');
});

test('an answer shows what its author corrects meanwhile, and quotes no words that are gone', async ({
  openAs,
  service,
}) => {
  const chatId = await openGroup(service, ['anna', 'igor']);
  const ids = await writeRecords(service, 'igor', chatId, [1, 1], () => ({ body: 'Запись 1. Жду в пять' }));
  const correct = (body: string) => service.as('igor', `PATCH /messages/${ids.get(1)}`, { body });
  const page = await openAs('anna', { path: `/m/${chatId}` });
  const words = record(page, 1).getByText('Жду в пять');
  // Selects the words, so that the menu offers to quote just this part of the message.
  await words.evaluate((text) => getSelection()?.selectAllChildren(text));
  await words.click({ button: 'right' });
  await correct('Запись 1. Жду в шесть');
  await expect(record(page, 1)).toContainText('шесть');
  // The selected words no longer exist in the message. The quote has to show the present text
  // instead of the selection made before.
  await choose(page, 'Цитировать');
  // Every div around the cancel button matches. Outer ones come first in the document, so the last
  // is the innermost.
  const answer = page
    .locator('div')
    .filter({ has: button(page, 'Отменить ответ') })
    .last();
  await expect(answer).toContainText('Жду в шесть');
  // A second correction, now that the answer is already open: it has to follow changes and not
  // only start from the right text.
  await correct('Запись 1. Жду в семь');
  await expect(answer).toContainText('Жду в семь');
});

test('wherever a message is shown, it is corrected and deleted together with its original', async ({
  openAs,
  service,
}) => {
  const { data } = await service.as('vera', 'GET /me');
  const { chat } = await service.as('igor', 'POST /chats/private', {
    userId: (data as { user: { id: number } }).user.id,
  });
  const chatId = String((chat as { id: number }).id);
  const { message } = await service.as('igor', `POST /chats/${chatId}/messages`, { body: 'Счёт 1717' });
  const { id: original } = message as { id: number };
  // Puts 69 messages after the original, so it is far from the end of the chat. Only number 70
  // answers it and so shows its words next to the newest messages.
  const ids = await writeRecords(service, 'igor', chatId, [2, 70], (number) => ({
    body: `Запись ${number}.`,
    replyToId: number === 70 ? original : undefined,
  }));
  await service.as('igor', `POST /chats/${chatId}/important/${original}`, { important: true, scope: 'all' });
  // Another message is pinned first, so a pin is left over when the original is deleted.
  await service.as('igor', `POST /chats/${chatId}/pins/${ids.get(2)}`, { pinned: true, scope: 'all' });
  const page = await openAs('vera', { path: `/m/${chatId}` });
  await expect(record(page, 70)).toBeVisible();
  // Pinned only after the page has opened, so the bar must take the new pin from a live update.
  await service.as('igor', `POST /chats/${chatId}/pins/${original}`, { pinned: true, scope: 'all' });
  const pin = button(page, /^Закреплённое/);
  await expect(pin).toContainText('Счёт 1717');
  await button(page, 'Поиск в чате').click();
  await page.keyboard.type('Счёт');
  const hit = page.getByTitle('Загрузить и перейти к сообщению');
  await expect(hit).toContainText('Счёт 1717');
  await button(page, 'Действия с чатом').click();
  await choose(page, 'Важные сообщения');
  const important = page.getByRole('region', { name: 'Важные сообщения' }).getByRole('article');
  await expect(important).toContainText('Счёт 1717');

  await service.as('igor', `PATCH /messages/${original}`, { body: 'Счёт 7171' });
  // Four places show the same words: the answer that quotes them, the pin bar, the search hit and
  // the list of important messages. One correction has to reach them all.
  for (const copy of [record(page, 70), pin, hit, important]) await expect(copy).toContainText('Счёт 7171');
  await service.as('igor', `DELETE /messages/${original}?scope=all`);
  // The hit and the important entry stand for the message itself and vanish with it. The answer
  // and the pin bar remain, but may no longer show its words.
  for (const copy of [hit, important]) await expect(copy).toHaveCount(0);
  for (const copy of [record(page, 70), pin]) await expect(copy).not.toContainText('Счёт');
});

test('the next page deletes what the service had not deleted when the page was closed', async ({ openAs, service }) => {
  const chatId = await openGroup(service, ['anna', 'igor']);
  await writeRecords(service, 'anna', chatId, [1, 3], (number) => ({ body: `Запись ${number}.` }));
  const page = await openAs('anna', { path: `/m/${chatId}` });
  // One request hangs over the socket, and the other one over HTTP.
  const calls = { login: 'anna', path: '^/messages/' };
  // The first deletion is held on the socket. The second gets a 503 there, and its next try over
  // HTTP is held as well; the high `times` also covers repeated tries.
  await service.disturb({ ...calls, via: 'socket', delayMs: 60_000, drop: true });
  await service.disturb({ ...calls, via: 'socket', status: 503 });
  await service.disturb({ ...calls, via: 'http', delayMs: 60_000, drop: true, times: 99 });
  for (const [number, course] of [
    [1, COURSES.menu],
    [2, COURSES.selection],
  ] as const) {
    await record(page, number).click({ button: 'right' });
    await course?.before?.(page);
    await course?.after(page);
    // The message disappears from the page although the service has not carried out the deletion.
    await expect(record(page, number)).toHaveCount(0);
  }
  // Leaves the app, so nothing that lives only in the page's memory can finish the deletions.
  await page.goto('about:blank');
  await service.calm();
  // Without this check, the last one could pass although the deletions had already gone through
  // before the page was left.
  expect(await textsIn(service, chatId)).toHaveLength(3);
  // Opens the app without the chat, so pending deletions must be made up for without a visit to
  // it.
  await page.goto('/m');
  await expect.poll(() => textsIn(service, chatId)).toEqual(['Запись 3.']);
});

test('the menu and the dialogs of a message close when somebody else deletes it', async ({ openAs, service }) => {
  const chatId = await openGroup(service, ['anna', 'igor']);
  const page = await openAs('anna', { path: `/m/${chatId}` });
  // Kept in a constant because the loop recognises this case by identity; an equal array written
  // out again would not match.
  const selecting = ['Ещё действия', 'Выбрать сообщение'];
  for (const items of [[], ['Удалить'], ['Ещё действия', 'Назначить статус'], selecting]) {
    // Each round deletes its message, so the next one needs a new message and its new id.
    const ids = await writeRecords(service, 'igor', chatId, [1, 1]);
    await record(page, 1).click({ button: 'right' });
    await choose(page, ...items);
    if (items === selecting) await button(page, 'Удалить (1)').click();
    // With no item chosen, the menu itself is what has to close; in the other rounds it is the
    // dialog.
    const opened = items.length > 0 ? dialog(page) : page.getByRole('menu');
    await expect(opened).toBeVisible();
    await service.as('igor', `DELETE /messages/${ids.get(1)}?scope=all`);
    await expect(opened).toHaveCount(0);
  }
});

test('an answer outlasts a look at another topic, and ends with a message that was deleted during a break', async ({
  openAs,
  service,
}) => {
  const chatId = await openGroup(service, ['anna', 'igor']);
  const topicId = await createTopic(service, chatId, 'Яблони');
  // The message to be answered belongs to the topic, while the 59 that follow lie outside it.
  await writeRecords(service, 'anna', chatId, [1, 1], () => ({ body: 'Запись 1.', topicId }));
  const ids = await writeRecords(service, 'anna', chatId, [2, 60]);
  const page = await openAs('igor', { path: `/m/${chatId}` });
  const answer = button(page, 'Отменить ответ');
  await button(page, 'Яблони').click();
  await record(page, 1).click({ button: 'right' });
  await choose(page, 'Ответить');
  await button(page, 'Все').click();
  await expect(record(page, 60)).toBeInViewport();
  // The answered message is not in the list now. That must not be taken for a deletion, so the
  // answer stays open.
  await expect(record(page, 1)).toHaveCount(0);
  await expect(answer).toBeVisible();

  await record(page, 60).click({ button: 'right' });
  await choose(page, 'Ответить');
  await page.context().setOffline(true);
  // Closes the existing connection while no new one can be made. The page cannot hear of the
  // deletion as it happens and has to find out after it reconnects.
  await service.dropSockets('igor');
  await service.as('anna', `DELETE /messages/${ids.get(60)}?scope=all`);
  await page.context().setOffline(false);
  await expect(record(page, 60)).toHaveCount(0);
  await expect(answer).toHaveCount(0);
});

/** Writes a message that does not reach the service yet. */
async function writeSlowly(page: Page, service: ServiceControl, chatId: string) {
  // Only requests that send to this chat are held. The count leaves room for repeated tries, so
  // the message remains pending until `sendNow`.
  await service.disturb({ method: 'POST', path: `/chats/${chatId}/messages$`, delayMs: 60_000, times: 9 });
  await composer(page).fill('Запись 1.');
  await composer(page).press('Enter');
}

/**
 * The delay is lifted first, so a new try is not held again, and then the waiting requests are
 * released. The service must have the message exactly once, and the page must have dropped the
 * pending id, before the caller goes on.
 */
async function sendNow(page: Page, service: ServiceControl, chatId: string) {
  await service.calm();
  await service.letGo();
  await expect.poll(() => textsIn(service, chatId)).toEqual(['Запись 1.']);
  await expect(page.locator('[data-msg-id^="pending-"]')).toHaveCount(0);
}
