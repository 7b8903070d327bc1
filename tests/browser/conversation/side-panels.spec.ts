/*
 * Checks two side panels of a chat, the important messages and the scheduled ones, from the press
 * in the menu to the state that the service keeps. Each test prepares its messages through
 * `service.as` in the saved chat from `openSaved`, then opens the page and the panel with
 * `openPanel`. `service.disturb` has to stand before the press that it should hit. A delay of a
 * minute outlasts the checks, which leaves time to look at the page while a request is still under
 * way. Where the screen alone proves too little, the test asks the service as well.
 */
import type { Page } from '@playwright/test';
import { expect, test } from '../support/fixtures.ts';
import type { ServiceControl } from '../support/service-control.ts';
import { record, writeRecords } from './message-log.ts';

/** The saved messages of a person. This chat has both lists. */
async function openSaved(service: ServiceControl, login: string): Promise<string> {
  const { chat } = await service.as(login, 'POST /chats/saved');
  return String((chat as { id: number }).id);
}

/**
 * The menu item and the region that it opens share one accessible name, so a single argument
 * serves both. The result is a locator, which searches anew at each use; that is why a test can
 * later expect `panel` to have the count 0.
 */
async function openPanel(page: Page, name: string) {
  await page.getByRole('button', { name: 'Действия с чатом' }).click();
  await page.getByRole('menuitem', { name }).click();
  return page.getByRole('region', { name });
}

/**
 * Taking off a mark and deleting a scheduled message both ask first, so a press on either button
 * has no effect on the service until this follows.
 */
const confirm = (page: Page) => page.getByRole('button', { name: 'Продолжить' }).click();

test('a press on an important message leads to its place, and its mark can be removed', async ({ openAs, service }) => {
  const chatId = await openSaved(service, 'vera');
  // The pair is a range with both ends included, and the map leads from a record's number to its
  // message id. Among 120 records, number 7 lies far from the newest ones, so seeing it in the
  // viewport later is evidence of a jump.
  const ids = await writeRecords(service, 'vera', chatId, [1, 120]);
  for (const number of [7, 110]) {
    await service.as('vera', `POST /chats/${chatId}/important/${ids.get(number)}`, { important: true, scope: 'me' });
  }
  const page = await openAs('vera', { path: `/m/${chatId}` });
  const panel = await openPanel(page, 'Важные сообщения');
  await expect(panel.getByText('2 сообщ.')).toBeVisible();

  // The fault names the id of record 110, so `.last()` has to be that row. It strikes once: the
  // first press shows the service's own words in the panel, and the same press again succeeds,
  // taking the count from 2 to 1.
  await service.disturb({ path: `/important/${ids.get(110)}`, status: 500, message: 'Сервер отдыхает' });
  await panel.getByRole('button', { name: 'Убрать из важных' }).last().click();
  await confirm(page);
  await expect(panel.getByText('Сервер отдыхает')).toBeVisible();
  await panel.getByRole('button', { name: 'Убрать из важных' }).last().click();
  await confirm(page);
  await expect(panel.getByText('1 сообщ.')).toBeVisible();

  // The answer is held back so that the panel is already gone when the removal fails. The failure
  // then has to appear as a notice on the page, since the panel can no longer show it.
  await service.disturb({ path: `/important/${ids.get(7)}`, status: 500, message: 'Сервер отдыхает', delayMs: 60_000 });
  await panel.getByRole('button', { name: 'Убрать из важных' }).click();
  await confirm(page);
  await panel.getByText('Запись 7.').click();
  await expect(panel).toHaveCount(0);
  await expect(record(page, 7)).toBeInViewport();
  // Releasing once could come too early, before the request is being held. Both steps are
  // therefore repeated together, and the limit of 500 ms keeps a round without the notice short.
  await expect(async () => {
    await service.letGo();
    await expect(page.getByTitle('Скрыть')).toContainText('Не удалось снять отметку', { timeout: 500 });
  }).toPass();
});

test('a hashtag in an important message opens the search of the chat in sight', async ({ openAs, service }) => {
  const chatId = await openSaved(service, 'vera');
  const { message } = await service.as('vera', `POST /chats/${chatId}/messages`, { body: 'Вёсла в сарае #лодка' });
  const { id } = message as { id: number };
  await service.as('vera', `POST /chats/${chatId}/important/${id}`, { important: true, scope: 'me' });
  const page = await openAs('vera', { path: `/m/${chatId}` });
  const panel = await openPanel(page, 'Важные сообщения');
  await panel.getByText('#лодка').click();
  // The panel has to give way, because the search belongs to the chat behind it. The tag arrives
  // in the field with its # sign.
  await expect(panel).toHaveCount(0);
  await expect(page.getByPlaceholder('Поиск в чате')).toHaveValue('#лодка');
});

test('a break of the line leaves the important messages where somebody reads them', async ({ openAs, service }) => {
  const chatId = await openSaved(service, 'vera');
  const ids = await writeRecords(service, 'vera', chatId, [1, 20]);
  for (const id of ids.values()) {
    await service.as('vera', `POST /chats/${chatId}/important/${id}`, { important: true, scope: 'me' });
  }
  const page = await openAs('vera', { path: `/m/${chatId}` });
  const panel = await openPanel(page, 'Важные сообщения');
  // Seeing record 20 first means that the panel has loaded and taken its first position. Scrolling
  // to record 3 before that could be undone by the opening itself.
  await expect(panel.getByText('Запись 20.')).toBeInViewport();
  await panel.getByText('Запись 3.').scrollIntoViewIfNeeded();
  // The page goes offline before its sockets are dropped, otherwise it could connect again at once
  // and receive record 21 live. Written in between, the record can reach the page only after the
  // break.
  await page.context().setOffline(true);
  await service.dropSockets('vera');
  await writeRecords(service, 'vera', chatId, [21, 21]);
  await page.context().setOffline(false);
  await expect(record(page, 21)).toBeVisible();
  await page.waitForTimeout(2000); // Long enough for what is read again after a break.
  await expect(panel.getByText('Запись 3.')).toBeInViewport();
});

test('a scheduled message can be deleted until it is sent', async ({ openAs, service }) => {
  const chatId = await openSaved(service, 'timur');
  // `inMs` counts from the moment of the call. The client id is built from the body, so two
  // messages with different bodies get different ids.
  const schedule = async (body: string, inMs: number) => {
    const scheduledAt = new Date(Date.now() + inMs).toISOString();
    await service.as('timur', `POST /chats/${chatId}/messages`, { body, scheduledAt, clientId: `pending-${body}` });
  };
  const page = await openAs('timur', { path: `/m/${chatId}` });
  await schedule('Завтра', 86_400_000);
  // Twelve seconds leave time to open the panel and see both messages waiting. The other one is a
  // day away and stays scheduled for the whole test.
  await schedule('Вот-вот', 12_000);
  const panel = await openPanel(page, 'Запланированные');
  await expect(panel.getByText('2 сообщ.')).toBeVisible();

  const sent = page.getByRole('log').getByRole('article').filter({ hasText: 'Вот-вот' });
  // From here the message is in the chat, yet its row may still be in the panel. The press on the
  // first row aims at that moment, and the dialog's text confirms that it hit the message already
  // sent.
  await expect(sent).toHaveCount(1);
  await panel.getByRole('button', { name: 'Удалить' }).first().click();
  await expect(page.getByRole('dialog')).toContainText('Вот-вот');
  await confirm(page);
  await expect(page.getByText('Сообщение уже отправлено')).toBeVisible();
  // Without `.first()` this press needs exactly one button, so it also shows that the row of the
  // sent message has left the panel.
  await panel.getByRole('button', { name: 'Удалить' }).click();
  await confirm(page);
  await expect(panel.getByText('Нет запланированных сообщений')).toBeVisible();
  // The refused deletion must not take the sent message out of the chat either.
  await expect(sent).toHaveCount(1);
  const { messages } = await service.as('timur', `GET /chats/${chatId}/scheduled`);
  expect(messages).toEqual([]);
});

test('a scheduled message is not sent if the page was closed while it was being deleted', async ({
  openAs,
  service,
}) => {
  const chatId = await openSaved(service, 'timur');
  const scheduledAt = new Date(Date.now() + 86_400_000).toISOString();
  await service.as('timur', `POST /chats/${chatId}/messages`, { body: 'Доски к девяти', scheduledAt });
  const scheduled = async () => (await service.as('timur', `GET /chats/${chatId}/scheduled`)).messages;
  const page = await openAs('timur', { path: `/m/${chatId}` });
  const panel = await openPanel(page, 'Запланированные');
  // The deletion is held and then dropped, up to 99 times, so repeated attempts by this page do
  // not get through. The check for one remaining message relies on that.
  await service.disturb({ login: 'timur', path: '^/messages/', delayMs: 60_000, drop: true, times: 99 });
  await panel.getByRole('button', { name: 'Удалить' }).click();
  await confirm(page);
  // A disabled button shows that the deletion has begun. Leaving the page earlier could mean that
  // nothing had been started yet.
  await expect(panel.getByRole('button', { name: 'Удалить' })).toBeDisabled();
  await page.goto('about:blank');
  await service.calm();
  expect(await scheduled()).toHaveLength(1);
  // Nobody presses anything after this start. The list can become empty only if the wish to delete
  // outlived the first page and is carried out now.
  await page.goto('/m');
  await expect.poll(scheduled).toEqual([]);
});

test('a scheduled message that another page has deleted does not count as sent', async ({ openAs, service }) => {
  const chatId = await openSaved(service, 'timur');
  const scheduledAt = new Date(Date.now() + 86_400_000).toISOString();
  const clientId = 'pending-1';
  await service.as('timur', `POST /chats/${chatId}/messages`, { body: 'Доски к девяти', scheduledAt, clientId });
  const page = await openAs('timur', { path: `/m/${chatId}` });
  const panel = await openPanel(page, 'Запланированные');
  // The delay applies to one request, the deletion by the first page. The second page's attempt
  // passes it by.
  await service.disturb({ login: 'timur', path: '^/messages/', delayMs: 60_000 });
  await panel.getByRole('button', { name: 'Удалить' }).click();
  await confirm(page);
  await expect(panel.getByRole('button', { name: 'Удалить' })).toBeDisabled();
  // A page of the same context shares its storage, so it finds the unfinished deletion and
  // completes it. When the first page's request is released, the message is already gone, though
  // it was never sent.
  const second = await page.context().newPage();
  await second.goto('/m');
  await expect.poll(async () => (await service.as('timur', `GET /chats/${chatId}/scheduled`)).messages).toEqual([]);
  await service.letGo();
  await expect(panel.getByRole('button', { name: 'Удалить' })).toHaveCount(0);
  await page.waitForTimeout(500); // A notice goes by itself, so the test must not wait until there is none.
  expect(await page.getByText('Сообщение уже отправлено').count()).toBe(0);
});

test('on a phone, a held finger marks the text of a scheduled message', async ({ openAs, service }) => {
  const chatId = await openSaved(service, 'timur');
  const scheduledAt = new Date(Date.now() + 86_400_000).toISOString();
  await service.as('timur', `POST /chats/${chatId}/messages`, { body: 'Доски к девяти', scheduledAt });
  const page = await openAs('timur', { phone: true, path: `/m/${chatId}` });
  const panel = await openPanel(page, 'Запланированные');
  const text = panel.getByText('Доски к девяти');
  const { x, y } = (await text.boundingBox()) ?? { x: 0, y: 0 };
  // The finger has to stay down while the menu is asked for. Playwright's own tap lifts it at
  // once, so the touch goes through a DevTools session, which exists in Chromium only.
  const finger = await page.context().newCDPSession(page);
  await finger.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [{ x: x + 5, y: y + 5 }] });
  await page.waitForTimeout(500);
  // Simulated fingers mark nothing, so this does what a phone does: it marks the text and asks for a menu.
  const marked = await text.evaluate((words) => {
    window.getSelection()?.selectAllChildren(words);
    // `dispatchEvent` returns false when a handler has cancelled the event, so "no menu" means
    // that the app suppressed the phone's menu. The selection is read afterwards, which also
    // reveals a handler that clears it.
    const isOffered = words.dispatchEvent(new MouseEvent('contextmenu', { bubbles: true, cancelable: true }));
    return isOffered ? String(window.getSelection()) : 'no menu';
  });
  await finger.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
  expect(marked).toBe('Доски к девяти');
});
