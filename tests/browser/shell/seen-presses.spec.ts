/** A press means what the user has seen, although news of others have moved it, or the first press of two. */

import type { Locator, Page } from '@playwright/test';
import { article, button, row } from '../support/app-parts.ts';
import { expect, test } from '../support/fixtures.ts';
import type { ServiceControl } from '../support/service-control.ts';

/**
 * The cast is not checked: a reply without this key throws here, before a wrong id can reach a
 * later request.
 */
const idIn = (reply: Record<string, unknown>, key: string) => (reply[key] as { id: number }).id;

/**
 * Creates a group as its owner and returns the id of the chat. The logins are first turned into
 * numeric ids, in the same order; without logins the group is created with an empty member list.
 */
async function found(service: ServiceControl, owner: string, title: string, logins: string[] = []): Promise<number> {
  const memberIds = await Promise.all(logins.map(async (login) => Number(await service.idOf(login))));
  return idIn(await service.as(owner, 'POST /chats/group', { title, memberIds }), 'chat');
}

/**
 * A tuple of fixed length can be spread into mouse.click as its two arguments.
 */
type Place = readonly [x: number, y: number];

/** The middle of a control that stands still. */
async function placeOf(control: Locator): Promise<Place> {
  // Hovering scrolls the control into view and waits until it has stopped moving. A box measured
  // earlier could belong to a place that the control is just leaving.
  await control.hover();
  const { x, y, width, height } = (await control.boundingBox()) ?? { x: 0, y: 0, width: 0, height: 0 };
  // A box at x 100 with a width of 40 gives 120. The result is a plain point and does not follow
  // the control afterwards.
  return [x + width / 2, y + height / 2];
}

/** As a person does: at the same place, wherever the control has gone meanwhile. */
async function pressTwice(page: Page, control: Locator): Promise<void> {
  // Measured once for both presses. A second lookup would follow the control and hide the very
  // mistake that these tests look for.
  const place = await placeOf(control);
  // The hand does not wait until a slow page has answered the first press.
  const first = page.mouse.click(...place);
  // The pause counts from the start of the first click, which is not awaited yet.
  await page.waitForTimeout(150);
  await Promise.all([first, page.mouse.click(...place)]);
  await page.waitForTimeout(600); // What the second press sends has arrived by now.
}

const POLL = { question: 'Что сажаем?', options: ['Мяту', 'Укроп', 'Тархан'] };
/**
 * The name is matched in part, so the answer is still found when its button holds more text, as it
 * may after a vote.
 */
const answer = (page: Page, text: string) => article(page, POLL.question).getByRole('button', { name: text });

test('a double press votes for no neighbour, although the first vote brings a new button', async ({
  openAs,
  service,
}) => {
  const id = await found(service, 'dasha', 'Сад', ['igor']);
  // A vote that cannot be changed makes a stray second press on a neighbour matter.
  await service.as('igor', `POST /chats/${id}/polls`, { ...POLL, allowRevote: false });
  const page = await openAs('dasha', { path: `/m/${id}` });
  await pressTwice(page, answer(page, 'Укроп'));
  // A list of patterns also checks the number: exactly one button may be pressed, and its text
  // must begin with this answer.
  await expect(article(page, POLL.question).getByRole('button', { pressed: true })).toHaveText([/^Укроп/]);
});

test('a double press ticks an answer once, and the next answer can be ticked at once', async ({ openAs, service }) => {
  const id = await found(service, 'dasha', 'Сад', ['igor']);
  await service.as('igor', `POST /chats/${id}/polls`, { ...POLL, multiple: true, allowRevote: false });
  const page = await openAs('dasha', { path: `/m/${id}` });
  const [x, y] = await placeOf(answer(page, 'Мяту'));
  // The answers stand below each other, so only the height of the next one is needed. With middles
  // at 200 and 240, the presses land at 206, 198 and 228: the second is 8 pixels from the first
  // and counts as its double, the third is 30 pixels further down and must count on its own.
  const [, next] = await placeOf(answer(page, 'Укроп'));
  // The second press of two is seldom at quite the same place.
  for (const at of [y + 6, y - 2, next - 12]) await page.mouse.click(x, at);
  await expect(article(page, POLL.question).getByRole('button', { pressed: true })).toHaveText([/^Мяту/, /^Укроп/]);
});

test('a press on a chat opens it also when another chat has just taken its place', async ({ openAs, service }) => {
  const names = ['Пруд', 'Луг', 'Роща', 'Овраг'];
  const ids = new Map<string, number>();
  for (const name of names) ids.set(name, await found(service, 'igor', name, ['vera']));
  // The messages go out one after another, so the chats end up in a known order, the latest on
  // top: Овраг, Роща, Луг, Пруд.
  for (const [name, id] of ids) await service.as('igor', `POST /chats/${id}/messages`, { body: `Это ${name}` });
  const page = await openAs('vera');
  // The clock is replaced before the reload, so that the app starts with timers that the test
  // controls.
  await page.clock.install();
  await page.reload();
  // Sends a message and returns only when the row has visibly moved. Without this wait, the next
  // press could come before the news and would prove nothing.
  const write = async (name: string) => {
    const before = await row(page, name).boundingBox();
    await service.as('igor', `POST /chats/${ids.get(name)}/messages`, { body: 'Скорее сюда' });
    await expect.poll(async () => (await row(page, name).boundingBox())?.y).not.toBe(before?.y);
  };
  const place = await placeOf(row(page, 'Роща'));
  // Time stands still on the page. So the presses come at once, also on a slow machine.
  await page.clock.pauseAt(Date.now() + 60_000);
  await write('Пруд');
  // Пруд has gone to the top and pushed Овраг to where Роща stood. Both the menu and the opening
  // must still mean Роща.
  await page.mouse.click(...place, { button: 'right' });
  await expect(page.getByRole('menu', { name: 'Роща' })).toBeVisible();
  await page.keyboard.press('Escape');
  await page.mouse.click(...place);
  await expect(page).toHaveURL(new RegExp(`/m/${ids.get('Роща')}$`));

  // Whoever answers and goes on at once has not seen their own chat move up either.
  await page.clock.runFor(400);
  // The order is now Пруд, Овраг, Роща, Луг. The answer typed below goes to Роща, which moves to
  // the top and leaves Пруд at this place, yet the press must open Овраг.
  const next = await placeOf(row(page, 'Овраг'));
  await page.keyboard.type('Иду');
  await page.keyboard.press('Enter');
  await expect.poll(async () => (await row(page, 'Овраг').boundingBox())?.y).toBeGreaterThan(next[1]);
  await page.mouse.click(...next);
  await expect(page).toHaveURL(new RegExp(`/m/${ids.get('Овраг')}$`));

  // Whoever has had the time to look means what stands there now.
  await write('Луг');
  await page.clock.runFor(400);
  // The 400 ms that have passed since the move make the new order the seen one, so the place is
  // measured afresh.
  await page.mouse.click(...(await placeOf(row(page, 'Пруд'))));
  await expect(page).toHaveURL(new RegExp(`/m/${ids.get('Пруд')}$`));

  // Whoever has moved a chat goes on with the one that now stands there, also at once.
  const gap = await placeOf(row(page, 'Пруд'));
  // Opens the menu of whatever chat stands in the gap, not of a chat looked up by name.
  const choose = async (name: string) => {
    await page.mouse.click(...gap, { button: 'right' });
    await page.getByRole('menuitem', { name }).click();
  };
  await choose('Архивировать');
  await expect(row(page, 'Пруд')).toHaveCount(0);
  // From Луг, Роща, Пруд, Овраг the third has gone, so Овраг has moved up into the gap.
  await page.mouse.click(...gap);
  await expect(page).toHaveURL(new RegExp(`/m/${ids.get('Овраг')}$`));
  await choose('Закрепить');
  // Pinning lifts Овраг above the gap, and Роща slides down into it. The wait makes sure of that
  // before the last press.
  await expect.poll(async () => (await placeOf(row(page, 'Овраг')))[1]).toBeLessThan(gap[1]);
  await page.mouse.click(...gap, { button: 'right' });
  await expect(page.getByRole('menu', { name: 'Роща' })).toBeVisible();
});

test('a double press archives the selected chats, and opens none of the others', async ({ openAs }) => {
  const page = await openAs('olshansky');
  await page.locator('.list-pane').getByRole('group', { name: 'Соседи, дом 14' }).click({ button: 'right' });
  for (const name of ['Ещё действия', 'Выбрать чат']) await page.getByRole('menuitem', { name }).click();
  await pressTwice(page, button(page, 'В архив (1)'));
  // An address that ends in /m has no chat id, so the second press has opened none of the chats
  // that moved up.
  await expect(page).toHaveURL(/\/m$/);
});

/** A screen reader presses a control, and no place. Each browser imitates a mouse for it in its own way. */
const pressByReader = (control: Locator, browser: string) =>
  control.evaluate((element, isChromium) => {
    // The two imitations differ here: one names its pointer a mouse, the other leaves the type
    // empty.
    const pointer = { pointerId: 1, pointerType: isChromium ? 'mouse' : '', bubbles: true, cancelable: true };
    // No coordinates are set, so they are 0 in each event. Whoever handles the press must go by
    // the element and not by the point.
    const send = (type: string, detail = 0) => element.dispatchEvent(new PointerEvent(type, { ...pointer, detail }));
    // In the other case the click comes alone, with no pointerdown before it that could tell what
    // was pressed.
    if (isChromium) for (const type of ['pointerdown', 'pointerup']) send(type);
    send('click', 1);
  }, browser === 'Chromium');

for (const browser of ['Chromium', 'Firefox']) {
  test(`a screen reader in ${browser} presses what it has named, also right after news`, async ({
    openAs,
    service,
  }) => {
    const id = await found(service, 'dasha', 'Сад', ['igor']);
    const other = await found(service, 'dasha', 'Луг', ['igor']);
    const write = (chat: number, body: string) => service.as('igor', `POST /chats/${chat}/messages`, { body });
    await service.as('igor', `POST /chats/${id}/polls`, POLL);
    await write(other, 'Сено');
    const page = await openAs('dasha');
    await page.clock.install();
    await page.reload();
    await row(page, 'Луг').click();
    await expect(page).toHaveURL(new RegExp(`/m/${other}$`));

    // Time stands still on the page. So all presses come right after the news.
    await page.clock.pauseAt(Date.now() + 60_000);
    await write(id, 'Яблони');
    // The news must have reached the list before the press, or the press would not come right
    // after it.
    await expect(row(page, 'Сад')).toContainText('Яблони');
    await pressByReader(row(page, 'Сад'), browser);
    await expect(page).toHaveURL(new RegExp(`/m/${id}$`));
    await expect(answer(page, 'Укроп')).toBeInViewport();
    // Three lines make the message tall enough to move the poll just before its answer is pressed.
    await write(id, 'Груши\n'.repeat(3));
    await expect(article(page, 'Груши')).toBeInViewport();
    await pressByReader(answer(page, 'Укроп'), browser);
    await expect(answer(page, 'Укроп')).toHaveAttribute('aria-pressed', 'true');

    await page.clock.resume();
    await button(page, 'Новое сообщение').click();
    await pressByReader(button(page, /^Новая группа/), browser);
    await expect(page.getByRole('dialog', { name: 'Новая группа' })).toBeVisible();
  });
}

test('the chats to share with keep their places when somebody writes', async ({ openShellAs, service }) => {
  const { page, shell } = await openShellAs('olshansky');
  // The ordinary list serves as a witness: it shows when the news has arrived on the page.
  const listed = page.locator('.list-pane').getByRole('group');
  await expect(listed.first()).toBeVisible();
  await shell.dispatch('chatShareReceived', 'Ключ под ковриком');
  // Buttons without visible text, such as those with only an icon, are left out of the comparison.
  const offered = page.getByRole('dialog', { name: 'Переслать в чат' }).getByRole('button').filter({ hasText: /\S/ });
  await expect(offered.first()).toBeVisible();
  const names = await offered.allInnerTexts();
  const { chat } = await service.as('timur', 'POST /chats/private', { userId: await service.idOf('olshansky') });
  await service.as('timur', `POST /chats/${(chat as { id: number }).id}/messages`, { body: 'Где ключ?' });
  // Only after the message is in the list does an unchanged order in the dialog mean anything.
  await expect(listed.filter({ hasText: 'Где ключ?' })).toHaveCount(1);
  expect(await offered.allInnerTexts()).toEqual(names);
});

test('a press in the open chat votes for no answer that a new message has moved there', async ({ openAs, service }) => {
  const id = await found(service, 'dasha', 'Сад', ['igor']);
  const write = (body: string) => service.as('igor', `POST /chats/${id}/messages`, { body });
  await write('Грядки готовы\n'.repeat(20)); // Fills the screen, so that the next message moves all others.
  const options = ['Мяту', 'Укроп', 'Тархан', 'Лук', 'Чеснок', 'Редис', 'Базилик', 'Салат'];
  // Several answers may be ticked, so each press that counts adds one to the number of pressed
  // buttons below.
  await service.as('igor', `POST /chats/${id}/polls`, { ...POLL, options, anonymous: true, multiple: true });
  const page = await openAs('dasha', { phone: true });
  await page.clock.install();
  await page.goto(`/m/${id}`);
  const text = await placeOf(article(page, POLL.question).getByText(POLL.question));
  const [x, y] = await placeOf(answer(page, 'Тархан'));
  const last = await placeOf(answer(page, 'Салат'));
  // Returns the text of the button at a point, or an empty text where there is none. It tells what
  // a finger would hit now, whatever stood there before.
  const answerAt = (...place: Place) =>
    page.evaluate(([left, top]) => document.elementFromPoint(left, top)?.closest('button')?.textContent ?? '', place);
  const voted = article(page, POLL.question).getByRole('button', { pressed: true });

  await page.clock.pauseAt(Date.now() + 60_000);
  // touchscreen.tap puts the finger down and lifts it in one go. Holding it while a message
  // arrives takes the browser's own protocol.
  const finger = await page.context().newCDPSession(page);
  await finger.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [{ x, y }] });
  await write('Только не укроп\n'.repeat(6));
  // Both patterns need at least one character, so an empty text keeps them waiting. The first
  // wants some button where the question stood, the second a button other than Тархан under the
  // finger.
  await expect.poll(() => answerAt(...text)).toMatch(/./);
  await expect.poll(() => answerAt(x, y)).toMatch(/^(?!Тархан)./);
  // The list names the fingers still on the screen, so it is empty when the only one is lifted.
  await finger.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
  await page.touchscreen.tap(x, y);
  await page.touchscreen.tap(...text);
  // Two quick taps at one place could also be taken for a double tap on the message, so the check
  // below asks the service about reactions too.
  for (let tap = 0; tap < 2; tap += 1) await page.touchscreen.tap(...last);
  // Gives a wrong vote the time to appear; a count of 0 would otherwise be met at once.
  await page.waitForTimeout(300);
  await expect(voted).toHaveCount(0);
  expect((await service.changesBy('dasha')).filter((change) => /react/.test(change))).toEqual([]);

  // Whoever has had the time to look means what stands there now.
  await page.clock.runFor(250);
  await page.touchscreen.tap(x, y);
  await expect(voted).toHaveCount(1);

  // An iPhone leads a tap beside a small control to it.
  await page.clock.runFor(250);
  // The finger goes down on the message, but the click arrives at the answer. The two targets
  // differ without any news having moved them, so this vote must count.
  await article(page, POLL.question).dispatchEvent('pointerdown');
  await answer(page, 'Мяту').dispatchEvent('click', { detail: 1 });
  await expect(voted).toHaveCount(2);
});

test('a double press takes back one reaction, and sends the button of a bot once', async ({ openAs, service }) => {
  const id = await found(service, 'vera', 'Сад', ['igor']);
  const message = idIn(await service.as('igor', `POST /chats/${id}/messages`, { body: 'Яблони' }), 'message');
  await service.as('vera', `POST /messages/${message}/reactions`, { reaction: '👍' });
  // Her own 👍 disappears when it is taken back, and 🔥 may slide to its place. A second press that
  // counted would add her to it.
  await service.as('igor', `POST /messages/${message}/reactions`, { reaction: '🔥' });
  const bot = idIn(await service.as('vera', 'POST /bots/melochi/join'), 'chat');
  // The command makes the bot answer with the buttons that are pressed below.
  await service.as('vera', `POST /chats/${bot}/messages`, { body: '/start' });

  const page = await openAs('vera', { path: `/m/${id}` });
  await pressTwice(page, article(page, 'Яблони').getByRole('button', { name: '👍' }));
  await expect(article(page, 'Яблони').getByRole('button', { name: '👍' })).toHaveCount(0);
  await expect(article(page, 'Яблони').getByRole('button', { name: '🔥' })).toHaveAttribute('aria-pressed', 'false');

  await page.goto(`/m/${bot}`);
  await pressTwice(page, button(page, /Монетка/));
  // The page could look the same after two presses, so the requests that the service has received
  // are counted.
  expect((await service.changesBy('vera')).filter((change) => /buttons/.test(change))).toHaveLength(1);
});

test('a double press chooses one person, and takes out one', async ({ openAs, service }) => {
  const id = await found(service, 'anna', 'Озеро');
  const page = await openAs('anna');
  await button(page, 'Новое сообщение').click();
  await button(page, /^Новая группа/).click();
  const dialog = page.getByRole('dialog');
  const chosen = dialog.getByRole('list', { name: 'Выбранные участники' }).getByRole('listitem');
  await dialog.getByPlaceholder('Добавить участников').fill('ма');
  const people = dialog.getByRole('button', { name: /@/ });
  // Each pair gives the position of the person to press and the number chosen afterwards. A second
  // press that counted would take the person out again or choose a neighbour, and the number would
  // be wrong.
  for (const [place, count] of [
    [1, 1],
    [2, 2],
  ] as const) {
    await pressTwice(page, people.nth(place));
    await expect(chosen).toHaveCount(count);
  }
  // The next person may move to the place of the one taken out. If both presses counted, 0 would
  // be left and not 1.
  await pressTwice(page, chosen.first().getByRole('button'));
  await expect(chosen).toHaveCount(1);

  await page.goto(`/m/${id}`);
  await button(page, 'Действия с чатом').click();
  await page.getByRole('menuitem', { name: 'Настройки чата' }).click();
  await dialog.getByRole('button', { name: /^Участники/ }).click();
  await dialog.getByRole('button', { name: 'Добавить' }).click();
  await dialog.getByPlaceholder('Поиск пользователей').fill('ма');
  await expect(people.nth(2)).toBeVisible(); // The owner is listed below those who were found.
  // On a line of the usual speed, the list is still there at the second press.
  await service.disturb({ method: 'POST', path: '/members$', delayMs: 400, times: 9 });
  await pressTwice(page, people.first());
  await expect(dialog.getByRole('button', { name: /^Удалить: / })).toHaveCount(1);
  // One row could also come from two requests for the same person, so the service is asked as
  // well.
  expect((await service.changesBy('anna')).filter((change) => /POST .*members/.test(change))).toHaveLength(1);

  // The list of members may move under the press, so the question names whom it is about.
  const removal = dialog.getByRole('button', { name: /^Удалить: / });
  // The label is the verb followed by the name, so without its beginning only the name is left. It
  // must be read before the press, which opens the question.
  const name = (await removal.getAttribute('aria-label'))?.replace('Удалить: ', '') ?? '';
  await removal.click();
  await expect(page.getByRole('dialog', { name })).toContainText('Удалить участника из чата?');
});

test('a double press hides one notification, and takes one file out of a story', async ({ openAs, service }) => {
  for (const title of ['Первая', 'Вторая', 'Третья']) await service.notify('vera', { title, body: 'Новость' });
  const page = await openAs('vera');
  await button(page, 'Уведомления, 3').click();
  const hide = page.getByRole('region', { name: 'Сегодня' }).getByTitle('Скрыть');
  await expect(hide).toHaveCount(3);
  // The entries below move up when the first is hidden, which brings another hide button under the
  // mouse. With 3 entries, 2 must remain.
  await pressTwice(page, hide.first());
  await expect(hide).toHaveCount(2);

  await page.goto('/m');
  await page.getByRole('button', { name: 'Меню', description: 'Ещё' }).click();
  await page.getByText('Создать историю').click();
  const dialog = page.getByRole('dialog', { name: 'Новая история' });
  const files = ['heron', 'lake', 'forest'].map((name) => `service/demo/files/photos/${name}.webp`);
  await dialog.getByLabel('Файлы').setInputFiles(files);
  const removal = dialog.getByRole('button', { name: /^Убрать/ });
  await expect(removal).toHaveCount(3);
  await pressTwice(page, removal.first());
  // The same rule holds for the files: one is gone, and the one that may have taken its place
  // stays.
  await expect(removal).toHaveCount(2);
});

test('a press in the inbox hides no notification that has just come, and a double press reads only one', async ({
  openAs,
  service,
}) => {
  for (const title of ['Первая', 'Вторая', 'Третья']) await service.notify('vera', { title });
  const page = await openAs('vera');
  await page.clock.install();
  await page.goto('/m');
  await button(page, 'Уведомления, 3').click();
  const entries = page.getByRole('region', { name: 'Сегодня' });
  const hide = entries.getByTitle('Скрыть');
  await expect(hide).toHaveCount(3);
  // Both places are measured while three entries are shown. The fourth one changes what stands
  // there.
  const places = [await placeOf(hide.first()), await placeOf(hide.last())];
  // Time hardly goes on. So the presses come at once, also on a slow machine.
  await page.clock.pauseAt(Date.now() + 60_000);
  await service.notify('vera', { title: 'Четвёртая' });
  // Each round moves the page's clock by only 5 ms, enough in small steps for the new entry to
  // appear, but too little for the user to count as having looked.
  await expect(async () => {
    await page.clock.runFor(5);
    expect(await hide.count()).toBe(4);
  }).toPass();
  for (const place of places) await page.mouse.click(...place);
  await page.getByRole('tab', { name: 'Новые' }).click();
  await expect(page.getByRole('tab', { name: 'Новые' })).toHaveAttribute('aria-selected', 'true');
  await page.clock.resume();
  // Checked with time running again, so that a late effect of the two presses would show as well.
  await expect(hide).toHaveCount(4);

  // Under this tab a read entry leaves the list, and the next may move under the mouse. From 4
  // entries, 3 must remain.
  await pressTwice(page, entries.getByText('Третья'));
  await expect(hide).toHaveCount(3);
});
