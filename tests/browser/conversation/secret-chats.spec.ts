/*
 * Plays secret chats through with several real pages, each with its own keys unless two tabs share
 * a context. The service holds one published key for each user, and a text can be read on the
 * device that wrote it and on one device of the other person. Therefore the tests poll
 * publishedKey before they let anyone write: a text sealed too early would be meant for another
 * key. What a device can read is then compared row by row. The tests of interrupted renewals send
 * them over HTTP, so that a route can stop the answer after the service has stored the key.
 */
import type { Locator, Page } from '@playwright/test';
import { expect, test } from '../support/fixtures.ts';
import type { ServiceControl } from '../support/service-control.ts';
import { composer, record, rows, writeRecords } from './message-log.ts';

async function openSecretChat(service: ServiceControl): Promise<string> {
  const { chat } = await service.as('anna', 'POST /secret-chats', { userId: await service.idOf('igor') });
  return `/m/${(chat as { id: number }).id}`;
}

async function publishedKey(service: ServiceControl, login: string): Promise<unknown> {
  // Yields undefined until the first device of the user has published a key, so a poll can wait
  // for a value or for a change.
  const { user } = await service.as(login, `GET /users/${await service.idOf(login)}`);
  return (user as { publicKey?: string }).publicKey;
}

async function write(page: Page, text: string): Promise<void> {
  await composer(page).fill(text);
  await composer(page).press('Enter');
  // Waits for the row before returning, so texts written one after another keep their order. An
  // edited last message passes this check in the same way.
  await expect(rows(page).last()).toContainText(text);
}

/** Waits for the texts of the open chat. "–" stands for one that cannot be decrypted. */
const expectTexts = (page: Page, texts: string) =>
  expect(rows(page)).toContainText(texts.split(' ').map((text) => (text === '–' ? '[Decryption failed]' : text)));

/** Two people on one device each. Anna has written "раз". */
async function openConversation(
  openAs: (login: string, look: { path: string }) => Promise<Page>,
  service: ServiceControl,
) {
  const path = await openSecretChat(service);
  const [anna, igor] = [await openAs('anna', { path }), await openAs('igor', { path })];
  // Anna may write only when Igor has a key, since her text is sealed for it.
  await expect.poll(() => publishedKey(service, 'igor')).toBeTruthy();
  await write(anna, 'раз');
  // A list of texts has to match the rows in number and order, so this also shows that there is no
  // other message.
  await expectTexts(igor, 'раз');
  return { anna, igor, path };
}

/** Sends the next renewals over HTTP, where a test can hold back or lose their answers. */
async function renewOverHttp(service: ServiceControl, times = 1): Promise<void> {
  // The refusal makes the page repeat the request over HTTP, which page.route can intercept,
  // unlike the frames of a socket. Each renewal uses up one refusal, so two tabs need times = 2.
  const message = 'Socket API route not found: PATCH /profile';
  await service.disturb({ via: 'socket', method: 'PATCH', path: '^/profile$', status: 404, message, times });
}

/** Opens the question before a renewal. Resolves with its button. */
async function askToRenew(page: Page): Promise<Locator> {
  // Stops before the confirmation, so that a test can prepare two tabs and then start both
  // renewals close together.
  await page.getByRole('button', { name: 'Настройки' }).click();
  await page.getByRole('button', { name: /^Безопасность/ }).click();
  await page.getByRole('button', { name: 'Обновить' }).click();
  return page.getByRole('button', { name: 'Продолжить' });
}

const renewKey = async (page: Page) => (await askToRenew(page)).click();

test('every device reads what was written from it or for it, also after another one has lost its key', async ({
  openAs,
  service,
}) => {
  test.slow(); // This test loads nine pages.
  const path = await openSecretChat(service);
  const openDevice = async (login: string) => {
    const before = await publishedKey(service, login);
    const page = await openAs(login, { path });
    // Waiting for the change fixes the order of publication: the laptop of each user comes after
    // the phone.
    await expect.poll(() => publishedKey(service, login)).not.toBe(before);
    return page;
  };
  const annaPhone = await openDevice('anna');
  const annaLaptop = await openDevice('anna');
  const igorPhone = await openDevice('igor');
  const igorLaptop = await openDevice('igor');

  await write(annaPhone, 'раз');
  await expectTexts(igorLaptop, 'раз');
  await write(igorLaptop, 'два');
  // Igor answers the device that wrote last. So "два" opens on Anna's phone, although her laptop
  // was the later one to publish a key.
  await expectTexts(annaPhone, 'раз два');
  await write(annaLaptop, 'три');
  await expectTexts(igorLaptop, 'раз два три');
  await write(igorPhone, 'четыре');
  // The laptop has no key for "раз", written on the phone, nor for "два", the answer to it. It
  // wrote "три" itself, and "четыре" answers that.
  await expectTexts(annaLaptop, '– – три четыре');

  // If the page still has the database open, the deletion waits until the reload closes it. The
  // laptop then starts without its old key.
  await igorLaptop.evaluate(() => void indexedDB.deleteDatabase('chat-e2ee'));
  await igorLaptop.reload();
  await write(igorLaptop, 'пять');
  await expectTexts(annaLaptop, '– – три четыре пять');
  // After a reload nothing is left in memory, so the rows below show what the stored keys can
  // open. Igor's laptop lost the key for its first three texts and reads only "пять".
  for (const page of [annaPhone, annaLaptop, igorPhone, igorLaptop]) await page.reload();
  await expectTexts(annaPhone, 'раз два – – –');
  await expectTexts(annaLaptop, '– – три четыре пять');
  await expectTexts(igorPhone, '– – – четыре –');
  await expectTexts(igorLaptop, '– – – – пять');
});

test('a message that only another device can read counts as read once it is seen there', async ({
  openAs,
  service,
}) => {
  const path = await openSecretChat(service);
  const laptop = await openAs('igor', { path });
  await expect.poll(() => publishedKey(service, 'igor')).toBeTruthy();
  const laptopKey = await publishedKey(service, 'igor');
  const phone = await openAs('igor', { phone: true });
  // The phone has published last and Igor has not written yet, so Anna's text will be sealed for
  // the phone.
  await expect.poll(() => publishedKey(service, 'igor')).not.toBe(laptopKey);

  const anna = await openAs('anna', { path });
  await write(anna, 'раз');
  await expectTexts(laptop, '–');
  await laptop.waitForTimeout(1000); // Long enough for a message in sight to become read.
  const chatOn = (page: Page) => page.locator('.list-pane').getByRole('group', { name: 'Анна Вересова' }).first();
  for (const page of [laptop, phone]) await expect(chatOn(page).getByRole('img', { name: '1 новое' })).toBeVisible();
  // The laptop has the message in sight but cannot show its text. Anna may therefore see it as
  // delivered only, and both devices still count it as new.
  await expect(rows(anna).last().getByLabel('Доставлено')).toBeVisible();
  await chatOn(phone).tap();
  await expectTexts(phone, 'раз');
  await expect(rows(anna).last().getByLabel('Прочитано')).toBeVisible();
  await expect(chatOn(laptop).getByRole('img', { name: '1 новое' })).toHaveCount(0);
});

test('a renewal that the page does not survive costs no message', async ({ openAs, service }) => {
  const { anna, igor, path } = await openConversation(openAs, service);
  const before = await publishedKey(service, 'anna');
  await renewOverHttp(service);
  // Passes the request on but never answers the page. The service has the new key, while the page
  // cannot know whether the renewal succeeded.
  await anna.route('**/api/chat/profile', async (route) => void (await route.fetch()));
  await renewKey(anna);
  await expect.poll(() => publishedKey(service, 'anna')).not.toBe(before);
  await write(igor, 'два');
  // In the other order, the browser would let the held request go on.
  await anna.goto(path);
  await anna.unroute('**/api/chat/profile');
  // "раз" needs the old key and "два" the new one. Both have to be on the device before the answer
  // comes, or one text would be lost here.
  await expectTexts(anna, 'раз два');
  await write(anna, 'три');
  await expectTexts(igor, 'раз два три');
  for (const page of [anna, igor]) {
    await page.reload();
    await expectTexts(page, 'раз два три');
  }
});

test('two tabs that renew the key at once keep the one that others write for', async ({ openAs, service }) => {
  const { anna, igor, path } = await openConversation(openAs, service);
  const before = await publishedKey(service, 'anna');
  // A tab of the same context shares the storage, and so the key, with the first page.
  const tab = await anna.context().newPage();
  await tab.goto('/m');
  await renewOverHttp(service, 2);
  let letGo = () => {};
  const answer = new Promise<void>((resolve) => (letGo = resolve));
  // Only the first tab is held back: its key reaches the service at once, but the page learns of
  // it only after letGo.
  await anna.route('**/api/chat/profile', async (route) => {
    const response = await route.fetch();
    await answer;
    await route.fulfill({ response });
  });
  const [first, second] = [await askToRenew(anna), await askToRenew(tab)];
  await first.click();
  await expect.poll(() => publishedKey(service, 'anna')).not.toBe(before);
  await second.click();
  await tab.waitForTimeout(2000); // Long enough for the second renewal, if it does not wait for the first.
  letGo();
  for (const page of [anna, tab]) await expect(page.getByRole('button', { name: 'Обновить' })).toBeEnabled();

  await write(igor, 'два');
  await anna.goto(path);
  // A completed renewal gives up the old key, hence the "–" for "раз". That "два" can be read
  // proves that the device kept the key published last.
  await expectTexts(anna, '– два');
});

test('an edited text is sealed, too, and polls, which cannot be, are not offered', async ({ openAs, service }) => {
  const { anna, igor, path } = await openConversation(openAs, service);
  await composer(anna).press('ArrowUp');
  await expect(composer(anna)).toHaveValue('раз');
  await write(anna, 'два');
  await expectTexts(igor, 'два');
  await expect(rows(anna).last()).toContainText('изменено');
  // Only the digits of the path are kept: "/m/42" becomes "42".
  const { messages } = await service.as('igor', `GET /chats/${path.replace(/\D/g, '')}/messages`);
  // The edit has to reach the service sealed as well, not as the plain "два".
  expect((messages as { body: string }[]).at(-1)?.body).toMatch(/^E2EE:/);
  await anna.getByRole('button', { name: 'Прикрепить' }).click();
  // Another entry has to be visible first. Without it, the absence of polls would also be
  // confirmed by a menu that has not opened yet.
  await expect(anna.getByText('Кружок', { exact: true })).toBeVisible();
  await expect(anna.getByText('Опрос', { exact: true })).toHaveCount(0);
});

test('the search finds old words, which the service never learns', async ({ openAs, service }) => {
  const { anna, igor, path } = await openConversation(openAs, service);
  await write(anna, 'Ключ под ковриком');
  await expectTexts(igor, 'раз Ключ');
  const chatId = path.replace(/\D/g, '');
  const plan = { kind: 'file', url: 'https://files.example/1', name: 'План погреба.pdf' };
  await service.as('anna', `POST /chats/${chatId}/messages`, { clientId: 'pending-plan', attachments: [plan] });
  // Pushes the sentence about the key far up, so that the search has to go beyond the newest
  // messages.
  await writeRecords(service, 'anna', chatId, [1, 120]);
  const asked: string[] = [];
  igor.on('request', (request) => asked.push(request.url()));
  // Both listeners are set before the reload, because a socket is reported only when it opens.
  // Requests and sent frames go into one list.
  igor.on('websocket', (socket) => socket.on('framesent', ({ payload }) => asked.push(String(payload))));
  await igor.reload();
  await expect(record(igor, 120)).toBeVisible();
  await igor.getByRole('button', { name: 'Поиск в чате' }).click();
  // Without a network, the hit can come only from what the page already has.
  await igor.context().setOffline(true);
  await igor.keyboard.type('Запись 120');
  await expect(igor.locator('search mark')).toHaveText('Запись 120');
  await igor.context().setOffline(false);
  await igor.getByRole('textbox', { name: 'Поиск в чате' }).fill('коврик');
  await expect(igor.locator('search output')).toHaveText('1/1');
  await igor.getByTitle('Загрузить и перейти к сообщению').click();
  await expect(rows(igor).filter({ hasText: 'Ключ под ковриком' })).toBeInViewport();
  // An empty list would let the next check pass without having examined anything.
  expect(asked.length).toBeGreaterThan(0);
  // In an address, Cyrillic letters are percent-encoded, so the word is looked for in both forms.
  const words = ['коврик', encodeURIComponent('коврик')];
  expect(asked.filter((request) => words.some((word) => request.includes(word)))).toEqual([]);

  await write(anna, 'Под ковриком пусто');
  // The new message joins the hits of a search that is already open, without typing again.
  await expect(igor.locator('search output')).toHaveText('2/2');
  await igor.getByRole('textbox', { name: 'Поиск в чате' }).fill('погреб');
  // This word occurs only in the name of the attached file, so names are searched as well as
  // texts.
  await expect(igor.locator('search mark')).toHaveText('погреб');
});

test('the notice in place of a lost text is not used as the text', async ({ openAs, service }) => {
  const { anna, igor, path } = await openConversation(openAs, service);
  const before = await publishedKey(service, 'anna');
  await renewKey(anna);
  await expect.poll(() => publishedKey(service, 'anna')).not.toBe(before);
  await expect(anna.getByRole('button', { name: 'Обновить' })).toBeEnabled();
  await anna.goto(path);
  await expectTexts(anna, '–');

  await composer(anna).press('ArrowUp');
  // If the arrow had put the notice into the field, Enter would now save it over the real text.
  // Igor's reload at the end shows that "раз" is still there and alone.
  await composer(anna).press('Enter');
  await rows(anna).last().click({ button: 'right' });
  await expect(anna.getByRole('menuitem', { name: 'Ответить' })).toBeVisible();
  // These entries would all use the text, which this device no longer has. Replying does not need
  // it and stays.
  await expect(anna.getByRole('menuitem', { name: /Редактировать|Копировать текст|Переслать|заметку/ })).toHaveCount(0);
  await anna.keyboard.press('Escape');
  await anna.getByRole('button', { name: 'Поиск в чате' }).click();
  await anna.keyboard.type('ключ');
  await expect(anna.locator('search output')).toHaveText('Не найдено');
  await igor.reload();
  await expectTexts(igor, 'раз');
});

test('a key that the service has refused at the start is published without the help of the user', async ({
  openAs,
  service,
}) => {
  // Refuses the first two attempts, so the key appears only if the page tries again by itself. The
  // test does nothing after opening it.
  await service.disturb({ method: 'PATCH', path: '^/profile$', status: 503, times: 2 });
  await openAs('igor');
  await expect.poll(async () => Boolean(await publishedKey(service, 'igor'))).toBe(true);
});
