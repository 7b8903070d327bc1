/*
 * Drives the forwarding dialog in a browser page and checks, on the page or by asking the service,
 * what reached the target chats. A test prepares groups and numbered records through the service,
 * opens a page on the source chat, brings up the dialog from a message's menu or from a selection,
 * and presses target chats. Faults are registered with service.disturb before the press that they
 * are to hit, and a request held by a long delay goes on after service.letGo. The helpers keep no
 * state of their own: they act on whatever dialog the page shows, so a test has to close one
 * before it works on the list behind it.
 */
import type { Page } from '@playwright/test';
import { expect, test } from '../support/fixtures.ts';
import type { ServiceControl } from '../support/service-control.ts';
import { composer, openGroup, record, rows, writeRecords } from './message-log.ts';

/**
 * A locator is looked up anew at each use, so this may be called before the dialog is open or
 * while its content changes. A click or a check of one element fails if two dialogs are open at
 * once.
 */
const dialog = (page: Page) => page.getByRole('dialog');

async function forward(page: Page, number: number) {
  await record(page, number).click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Переслать' }).click();
}

/**
 * The first message starts the selection through its menu. After that a plain click on another
 * message adds it, so this order cannot be turned round. The dialog is left open for the caller.
 */
async function forwardSelected(page: Page, first: number, ...others: number[]) {
  await record(page, first).click({ button: 'right' });
  for (const name of ['Ещё действия', 'Выбрать сообщение']) await page.getByRole('menuitem', { name }).click();
  for (const number of others) await record(page, number).click();
  // Messages have a button of the same name, so the last match is taken. The pattern is bound only
  // to the start of the name, which leaves room for anything after the word.
  await page
    .getByRole('button', { name: /^Переслать/ })
    .last()
    .click();
}

/**
 * Narrows the list before pressing, and fill replaces an earlier search, so several calls in a row
 * work in one dialog. The name matches as a part of the button's name, and the click fails if two
 * buttons match. The dialog stays open.
 */
async function chooseChat(page: Page, name: string) {
  await dialog(page).getByPlaceholder('Поиск чатов').fill(name);
  await dialog(page).getByRole('button', { name }).click();
}

/**
 * Asks in the name of the person whose id is wanted, so no search for the login is needed. The
 * cast checks nothing at run time.
 */
async function userIdOf(service: ServiceControl, login: string): Promise<number> {
  const { data } = await service.as(login, 'GET /me');
  return (data as { user: { id: number } }).user.id;
}

test('a message is forwarded to several chats, with or without its author', async ({ openAs, service }) => {
  const chatId = await openGroup(service, ['anna', 'igor']);
  await writeRecords(service, 'igor', chatId, [1, 2]);
  // The time in the titles keeps groups of an earlier run from matching. Both may get the same
  // number, and then the first word still tells them apart.
  const [near, far] = [`Ближний ${Date.now()}`, `Дальний ${Date.now()}`];
  for (const title of [near, far]) await service.as('anna', 'POST /chats/group', { title, memberIds: [] });
  const anna = await openAs('anna', { path: `/m/${chatId}` });

  await forward(anna, 2);
  // Without a number of times, the fault hits one request. The first press on the chat is refused,
  // and the same press repeated below goes through.
  await service.disturb({ path: '/messages/forward', status: 403, message: 'Сюда пересылать нельзя' });
  await chooseChat(anna, near);
  await expect(dialog(anna).getByText('Сюда пересылать нельзя')).toBeVisible();
  await chooseChat(anna, near);
  await expect(dialog(anna).getByRole('button', { name: near }).locator('svg')).toBeVisible();
  // Ticked between the two chats: the first has already got the message with its author, and only
  // the second gets it without.
  await dialog(anna).getByText('Скрыть отправителя').click();
  await chooseChat(anna, far);
  // Counts the chats that got the message. The refused attempt does not count, so three presses
  // give 2.
  await expect(dialog(anna).getByText('Отправлено: 2')).toBeAttached();
  await dialog(anna).getByRole('button', { name: 'Закрыть' }).click();

  await anna.waitForTimeout(300); // Before, a press would be meant for the list from before the forwarding.
  await anna.getByText(near).first().click();
  // With a list of texts, it is enough that one of the rows contains the words; the other rows may
  // say anything.
  await expect(rows(anna)).toContainText(['Переслано от']);
  await anna.getByText(far).first().click();
  // Waits until the message is there. The next check expects nothing to be found and would also
  // pass on a list that is still empty.
  await expect(record(anna, 2)).toHaveCount(1);
  await expect(rows(anna).filter({ hasText: 'Переслано от' })).toHaveCount(0);
});

test('the login or the size tells namesakes apart, where one press forwards to them', async ({ openAs, service }) => {
  const chatId = await openGroup(service, ['olshansky', 'igor']);
  await writeRecords(service, 'igor', chatId, [1, 1]);
  const memberIds = [await userIdOf(service, 'igor')];
  // Makes three groups of one title: one with its owner alone, one with a second member, and one
  // that also has a login. The owner counts as a member, so the first two are told apart as 1 and
  // 2 members, and the third by its login.
  for (const more of [{ memberIds: [] }, { memberIds }, { memberIds, login: 'hike.g' }])
    await service.as('olshansky', 'POST /chats/group', { title: 'Поход', ...more });
  // From here on two people have the same name, and only their logins differ.
  await service.as('igor', 'PATCH /profile', { username: 'Анна Вересова' });
  const page = await openAs('olshansky', { path: `/m/${chatId}` });
  await forward(page, 1);
  const chats = dialog(page).getByRole('button');
  await expect(chats.filter({ hasText: 'Анна Вересова' })).toContainText(['@anna', '@igor']);
  await expect(chats.filter({ hasText: /^.*Поход.*1 участник$/ })).toHaveCount(1);
  await expect(chats.filter({ hasText: /^.*Поход.*2 участника$/ })).toHaveCount(1);
  await expect(chats.filter({ hasText: /^.*Поход.*@hike.g$/ })).toHaveCount(1);
  // The pattern ends with the name: a person without a namesake is shown with nothing after it.
  await expect(chats.filter({ hasText: /Марина Снежина$/ })).toHaveCount(1);
});

test('long names of groups that differ at their end can be told apart', async ({ openAs, service }) => {
  const chatId = await openGroup(service, ['anna', 'igor']);
  await writeRecords(service, 'igor', chatId, [1, 1]);
  // The titles are alike up to their last two words, so a name cut off at its end would look the
  // same for both.
  const titles = ['с учителем', 'без учителя'].map((end) => `Родители 3 «Б» класса, школа № 1253, ${end}`);
  for (const title of titles) await service.as('anna', 'POST /chats/group', { title, memberIds: [] });
  const page = await openAs('anna', { path: `/m/${chatId}` });
  await forward(page, 1);
  for (const title of titles) {
    const name = dialog(page).getByText(title, { exact: true });
    // Text that is cut off is wider inside than the box that shows it. A difference of 0 means
    // that the whole title has room.
    expect(await name.evaluate(({ scrollWidth, clientWidth }) => scrollWidth - clientWidth)).toBe(0);
  }
});

test('a message is forwarded to the saved messages, although they were never opened', async ({ openAs, service }) => {
  const chatId = await openGroup(service, ['pavel', 'igor']);
  await writeRecords(service, 'igor', chatId, [1, 1]);
  const page = await openAs('pavel', { path: `/m/${chatId}` });
  await forward(page, 1);
  await chooseChat(page, 'Избранное');
  await expect(dialog(page).getByRole('button', { name: 'Избранное' }).locator('svg').last()).toBeVisible();
  // The chat did not exist before the press, so this count also shows that it was created on the
  // way.
  await expect(dialog(page).getByText('Отправлено: 1')).toBeAttached();
  await page.keyboard.press('Escape');
  await page.waitForTimeout(500); // Until then, a press means the chat that stood there before.
  await page.locator('.list-pane').getByRole('group', { name: 'Избранное' }).click();
  await expect(record(page, 1)).toContainText('Переслано от');
});

test('a message is forwarded to a secret chat as a new one, which the service cannot read', async ({
  openAs,
  service,
}) => {
  const [anna, igor] = [await openAs('anna'), await openAs('igor')];
  const hasKey = async (login: string) => {
    const { user } = await service.as('anna', `GET /users/${await userIdOf(service, login)}`);
    return Boolean((user as { publicKey?: string }).publicKey);
  };
  // Igor's page publishes his key in its own time after it has opened. The secret chat is created
  // only once the key can be seen by Anna.
  await expect.poll(() => hasKey('igor')).toBe(true);
  const { chat } = await service.as('anna', 'POST /secret-chats', { userId: await userIdOf(service, 'igor') });
  const secretId = (chat as { id: number }).id;
  const chatId = await openGroup(service, ['anna', 'igor']);
  const attachments = [{ kind: 'photo', url: '/media/none.jpg', uploadId: 'first-sending' }];
  await writeRecords(service, 'igor', chatId, [1, 2]);
  // Anna writes the third record herself and gives it a photo. The first two come from Igor.
  await writeRecords(service, 'anna', chatId, [3, 3], () => ({ body: 'Запись 3.', attachments }));
  await anna.goto(`/m/${chatId}`);

  // Pairs of a record's number and whether its author is to be hidden. A new dialog is opened for
  // each pair, so the choice made for record 2 has to be gone again for record 3.
  for (const [number, isHidden] of [
    [1, false],
    [2, true],
    [3, false],
  ] as const) {
    await forward(anna, number);
    if (isHidden) await dialog(anna).getByText('Скрыть отправителя').click();
    await dialog(anna).getByPlaceholder('Поиск чатов').fill('Игорь');
    // Only the lock tells it from the ordinary chat with the same person.
    await dialog(anna).getByRole('button', { name: 'Секретный чат' }).click();
    await expect(dialog(anna).getByText('Отправлено: 1')).toBeAttached();
    await anna.keyboard.press('Escape');
  }

  await igor.goto(`/m/${secretId}`);
  // Waits for the later two records before anything is counted. Record 1 is checked below together
  // with its introduction.
  for (const number of [2, 3]) await expect(record(igor, number)).toHaveCount(1);
  const introduced = rows(igor).filter({ hasText: 'Переслано от' });
  // One of three has an introduction: record 1 names Igor, record 2 was sent with its author
  // hidden, and record 3 is Anna's own.
  await expect(introduced).toHaveCount(1);
  await expect(introduced).toContainText(/Переслано от Игорь Ладогин:\s*Запись 1\./);
  const { messages } = await service.as('anna', `GET /chats/${secretId}/messages`);
  // The last message stored is record 3, the one with the photo.
  const sent = (messages as { body: string; attachments: object[] }[]).at(-1);
  // What the service has stored starts with the mark of an encrypted text instead of the record's
  // words, while the photo is still attached to it.
  expect(sent?.body).toMatch(/^E2EE:/);
  expect(sent?.attachments).toHaveLength(1);
});

test('on a slow line, every pressed chat gets the message, also after the dialog was closed', async ({
  openAs,
  service,
}) => {
  const chatId = await openGroup(service, ['anna', 'igor']);
  await writeRecords(service, 'igor', chatId, [1, 1]);
  const titles = ['Класс А', 'Класс Б', 'Класс В'];
  const ids: number[] = [];
  for (const title of titles) {
    const { chat } = await service.as('anna', 'POST /chats/group', { title, memberIds: [] });
    ids.push((chat as { id: number }).id);
  }
  const anna = await openAs('anna', { path: `/m/${chatId}` });
  await forward(anna, 1);
  // Holds one request. The other two chats wait behind it, which is why all three show the dots
  // below.
  await service.disturb({ path: '/messages/forward', delayMs: 60_000 });
  for (const name of titles) await dialog(anna).getByRole('button', { name }).click();
  for (const name of titles) await expect(dialog(anna).getByRole('button', { name })).toContainText('…');
  await anna.keyboard.press('Escape');
  // Whoever comes back sees no marks, and presses once more.
  await forward(anna, 1);
  // This chat is still waiting from the first dialog when it is pressed again. The second press
  // must not add a second message.
  await dialog(anna).getByRole('button', { name: 'Класс В' }).click();
  await service.letGo();
  // The new dialog counts its own press and not the three from the dialog before, hence 1 and not
  // 3.
  await expect(dialog(anna).getByText('Отправлено: 1')).toBeAttached();
  for (const id of ids) {
    const { messages } = await service.as('anna', `GET /chats/${id}/messages`);
    // Looks for the record by the start of its text, so other entries in the group do not count. A
    // length of 1 in each group means that nothing was lost and nothing sent twice.
    const bodies = (messages as { body: string }[]).filter(({ body }) => body.startsWith('Запись 1.'));
    expect(bodies).toHaveLength(1);
  }
});

test('whoever has closed the dialog hears of all chats that do not get the message', async ({ openAs, service }) => {
  const chatId = await openGroup(service, ['anna', 'igor']);
  await writeRecords(service, 'igor', chatId, [1, 1]);
  const titles = ['Альты', 'Басы', 'Сопрано', 'Теноры', 'Хор'];
  for (const title of titles) await service.as('anna', 'POST /chats/group', { title, memberIds: [] });
  const anna = await openAs('anna', { path: `/m/${chatId}` });
  await forward(anna, 1);
  // The two faults together cover the five chats: the first request is held and then refused, and
  // the next four are refused at once. Since the first is held, the dialog can be closed before
  // any refusal has come.
  await service.disturb({ path: '/messages/forward', delayMs: 60_000, status: 403, message: 'Нельзя' });
  await service.disturb({ path: '/messages/forward', status: 403, message: 'Нельзя', times: 4 });
  for (const name of titles) await dialog(anna).getByRole('button', { name }).click();
  await anna.keyboard.press('Escape');
  await service.letGo();
  // One notice names the five chats in the order in which they were pressed, joined by commas.
  await expect(anna.getByText(`Не удалось переслать сообщение: ${titles.join(', ')}`)).toBeVisible();
});

test('the other selected messages can be forwarded when one of them is deleted meanwhile', async ({
  openAs,
  service,
}) => {
  const chatId = await openGroup(service, ['anna', 'igor']);
  const ids = await writeRecords(service, 'igor', chatId, [1, 3]);
  const anna = await openAs('anna', { path: `/m/${chatId}` });
  await forwardSelected(anna, 1, 2, 3);
  await expect(dialog(anna)).toHaveAccessibleName('Переслать 3 сообщений');
  await service.as('igor', `DELETE /messages/${ids.get(2)}?scope=all`);
  // The new number shows that the deletion has reached the page. Choosing a chat earlier could
  // still send the id of the deleted message.
  await expect(dialog(anna)).toHaveAccessibleName('Переслать 2 сообщений');
  await chooseChat(anna, 'Лев Ольшанский');
  // This counts chats, not messages: two messages sent to one chat give 1.
  await expect(dialog(anna).getByText('Отправлено: 1')).toBeAttached();
});

test('a message whose deletion was refused is forwarded with the others', async ({ openAs, service }) => {
  const chatId = await openGroup(service, ['anna', 'igor']);
  await writeRecords(service, 'anna', chatId, [1, 2]);
  const { chat } = await service.as('anna', 'POST /chats/group', { title: 'Архив класса', memberIds: [] });
  const anna = await openAs('anna', { path: `/m/${chatId}` });
  await forward(anna, 1);
  await expect(dialog(anna)).toBeVisible();
  await anna.keyboard.press('Escape');
  // The refusal lasts for up to nine requests, so an attempt that is repeated is refused as well.
  await service.disturb({ method: 'DELETE', path: '^/messages', status: 400, message: 'Удалять нельзя', times: 9 });
  await record(anna, 1).click({ button: 'right' });
  await anna.getByRole('menuitem', { name: 'Удалить' }).click();
  await dialog(anna)
    .getByRole('button', { name: /^Удалить/ })
    .first()
    .click();
  // The refusal must have arrived before the messages are selected, because record 1 has to be
  // there again to be clicked.
  await expect(anna.getByText('Удалять нельзя')).toBeVisible();
  await forwardSelected(anna, 1, 2);
  await chooseChat(anna, 'Архив класса');
  await expect(dialog(anna).getByText('Отправлено: 1')).toBeAttached();
  const { messages } = await service.as('anna', `GET /chats/${(chat as { id: number }).id}/messages?limit=2`);
  // The list must have exactly two entries in this order. Each needs to contain its record's words
  // and may have more around them.
  expect(messages).toMatchObject([1, 2].map((number) => ({ body: expect.stringContaining(`Запись ${number}.`) })));
});

test('while chats wait for their turn, each tells in its own place what has become of it', async ({
  openAs,
  service,
}) => {
  const chatId = await openGroup(service, ['pavel', 'igor']);
  const ids = await writeRecords(service, 'igor', chatId, [1, 2]);
  await service.as('pavel', 'POST /chats/group', { title: 'Закрытый клуб', memberIds: [] });
  const page = await openAs('pavel', { path: `/m/${chatId}` });
  await forwardSelected(page, 1, 2);
  const closed = dialog(page).getByRole('button', { name: 'Закрытый клуб' });
  const saved = dialog(page).getByRole('button', { name: 'Избранное' });
  // Holds the request for the closed group and refuses it in the end. The saved messages, pressed
  // second, have to wait meanwhile.
  await service.disturb({ path: '/messages/forward', delayMs: 60_000, status: 403, message: 'Сюда нельзя' });
  await closed.click();
  await saved.click();
  // Its chat is created first, and then waits.
  await expect(page.locator('.list-pane').getByText('Избранное')).toBeAttached();
  await expect(saved).toContainText('…');
  // Measured while the chat is waiting and compared at the end: neither the refusal above nor the
  // new mark may move the button under the pointer.
  const place = await saved.boundingBox();
  await service.as('igor', `DELETE /messages/${ids.get(1)}?scope=all`);
  // With one of two messages left, the title has no number any more. The change must be seen
  // before the held request goes on, so that it happens during the wait.
  await expect(dialog(page)).toHaveAccessibleName('Переслать сообщение');
  await service.letGo();
  await expect(closed).toContainText('Сюда нельзя');
  await expect(saved.getByText('Отправлено')).toBeVisible();
  expect(await saved.boundingBox()).toEqual(place);
});

test('the browser asks before it closes a page that is forwarding a message', async ({ openAs, service }) => {
  const chatId = await openGroup(service, ['anna', 'igor']);
  await writeRecords(service, 'igor', chatId, [1, 2]);
  const title = `Медленный ${Date.now()}`;
  await service.as('anna', 'POST /chats/group', { title, memberIds: [] });
  const anna = await openAs('anna', { path: `/m/${chatId}` });
  // Each of the two forwardings is held, and both dialogs are closed while their requests are
  // still open.
  await service.disturb({ path: '/messages/forward', delayMs: 60_000, times: 2 });
  for (const number of [1, 2]) {
    await forward(anna, number);
    await chooseChat(anna, title);
    await anna.keyboard.press('Escape');
  }
  // Lets one request go. Record 1 arrives and record 2 stays under way, so the page still has a
  // reason to ask.
  await service.letGo(1);
  await expect(anna.locator('.list-pane').getByRole('group', { name: title })).toContainText('Запись 1.');
  // Starts to listen before the reload that causes the question. The reload is not awaited at once
  // either, because it cannot end until the question is answered.
  const question = anna.waitForEvent('dialog');
  const leaving = anna.reload();
  await (await question).accept();
  await leaving;
});

// Makes one test for each fault in saving an edit: an answer that does not come, and an answer
// that reports a failure.
for (const [fault, what] of [
  [{ delayMs: 60_000 }, 'still being saved'],
  [{ status: 503 }, 'to be sent once more'],
] as const) {
  test(`a message is forwarded as it stands in the chat, also while that text is ${what}`, async ({
    openAs,
    service,
  }) => {
    const chatId = await openGroup(service, ['anna', 'igor']);
    await writeRecords(service, 'anna', chatId, [1, 1]);
    const title = `Свежий ${Date.now()}`;
    const { chat } = await service.as('anna', 'POST /chats/group', { title, memberIds: [] });
    const anna = await openAs('anna', { path: `/m/${chatId}` });
    await record(anna, 1).click({ button: 'right' });
    await anna.getByRole('menuitem', { name: 'Редактировать' }).click();
    // Set after the editor is open and before Enter, so that it hits the request which saves the
    // edit.
    await service.disturb({ method: 'PATCH', path: '/messages/', ...fault });
    await composer(anna).fill('Запись 1. Исправлена');
    await composer(anna).press('Enter');
    await forward(anna, 1);
    await chooseChat(anna, title);
    await anna.waitForTimeout(500); // The old text would be there by now.
    await service.letGo();
    await expect(dialog(anna).getByRole('button', { name: title }).locator('svg')).toBeVisible();
    const { messages } = await service.as('anna', `GET /chats/${(chat as { id: number }).id}/messages?limit=1`);
    // The group's latest message must have the edited text exactly; the old one, or an addition to
    // it, fails.
    expect(messages).toEqual([expect.objectContaining({ body: 'Запись 1. Исправлена' })]);
  });
}

test('an unsent message cannot be forwarded', async ({ openAs, service }) => {
  const chatId = await openGroup(service, ['anna', 'igor']);
  const page = await openAs('anna', { path: `/m/${chatId}` });
  // The pattern ends after the chat's own list of messages, so other requests are not hit. Five
  // refusals leave room for repeated attempts.
  await service.disturb({ path: `/chats/${chatId}/messages$`, method: 'POST', status: 403, times: 5 });
  await composer(page).fill('Запись 1.');
  await composer(page).press('Enter');
  // Waits until sending has failed for good from the writer's view. Before that, the message would
  // only be on its way.
  await expect(record(page, 1).getByText('Повторить')).toBeVisible();
  await forward(page, 1);
  // The dialog does open for an unsent message, and the reason appears once a chat is pressed.
  // Which chat it is does not matter, so the first match will do.
  await dialog(page).getByRole('button', { name: 'Журнал' }).first().click();
  await expect(dialog(page).getByText('Сообщение ещё не отправлено')).toBeVisible();
});
