import type { Page } from '@playwright/test';
import { article, editor, openChat, row } from '../support/app-parts.ts';
import { expect, test } from '../support/fixtures.ts';

/** Sends a picture over a slow connection: the code that stores its message is still loading. */
async function sendSlowly(page: Page, text: string, answer: 'late' | 'none'): Promise<void> {
  await page.route(/queue-operations/, async (route) => {
    await page.waitForTimeout(6000);
    await (answer === 'none' ? route.abort() : route.continue()).catch(() => undefined);
  });
  await page.getByRole('button', { name: 'Прикрепить' }).click();
  await page.locator('input[type=file]').last().setInputFiles('service/demo/files/photos/sea.webp');
  await editor(page).fill(text);
  await editor(page).press('Enter');
}

test('texts that two devices write in one chat at the same time are both kept', async ({ openAs, service }) => {
  const devices = await Promise.all([openAs('olshansky'), openAs('olshansky')]);
  const texts = ['Лодка течёт', 'Вёсла у меня'];
  for (const device of devices) await openChat(device, 'Глеб Осокин');
  await service.disturb({ method: 'PUT', path: '/draft$', delayMs: 1500 });
  await service.disturb({ method: 'PUT', path: '/draft$', status: 503 });
  await Promise.all(
    devices.map((device, index) => editor(device).pressSequentially(texts[index] ?? '', { delay: 60 })),
  );
  for (const device of devices) {
    for (const text of texts) await expect(editor(device)).toHaveValue(new RegExp(text));
    await openChat(device, 'Марина Снежина');
    await openChat(device, 'Глеб Осокин');
    await expect.poll(async () => (await editor(device).inputValue()).split('\n').length).toBe(2);
  }
  const [desk, phone] = devices;
  await editor(desk).press('Enter');
  await expect(editor(phone)).toHaveValue('');
});

/** What keeps a device from its service. Each returns what ends it. */
const ABSENCES = {
  'a closed lid': async (laptop: Page) => {
    const debug = await laptop.context().newCDPSession(laptop);
    await debug.send('Debugger.enable');
    await debug.send('Debugger.pause');
    return () => debug.send('Debugger.resume');
  },
  'a lost line': async (laptop: Page) => {
    await laptop.context().setOffline(true);
    return () => laptop.context().setOffline(false);
  },
};

for (const [name, leave] of Object.entries(ABSENCES)) {
  test(`after ${name}, a text joins what the other device has written meanwhile`, async ({ openAs, service }) => {
    const [laptop, phone] = await Promise.all([openAs('olshansky'), openAs('olshansky', { phone: true })]);
    for (const device of [laptop, phone]) await openChat(device, 'Глеб Осокин');
    // On a slow machine, the text would arrive before the laptop is away.
    await service.disturb({ method: 'PUT', path: '/draft$', drop: true, times: 9 });
    await editor(laptop).pressSequentially('Я скоро');
    const comeBack = await leave(laptop);
    await service.calm();
    await service.dropSockets('olshansky');
    await editor(phone).pressSequentially('Буду в восемь');
    await phone.waitForTimeout(5000);
    await service.disturb({ method: 'GET', path: '^/chats(?:\\?|$)', delayMs: 4000, times: 9 });
    await comeBack();
    const both = 'Буду в восемь\nЯ скоро';
    for (const device of [laptop, phone]) await expect(editor(device)).toHaveValue(both);
    await phone.waitForTimeout(5000); // The slow list has arrived.
    for (const device of [laptop, phone]) await expect(editor(device)).toHaveValue(both);
    await phone.getByRole('button', { name: 'Отправить' }).click();
    for (const device of [laptop, phone]) await expect(editor(device)).toHaveValue('');
  });
}

test('nobody sends unseen what another device has added to a long text', async ({ openAs, service }) => {
  const phone = await openAs('olshansky', { phone: true });
  await openChat(phone, 'Глеб Осокин');
  const chatId = /\d+/.exec(new URL(phone.url()).pathname)?.[0];
  const writeOnLaptop = (text: string) => service.as('olshansky', `PUT /chats/${chatId}/draft`, { text });
  const letter = Array.from({ length: 12 }, (_, index) => `Строка ${index + 1}`).join('\n');

  // Below the own words, it is in sight.
  for (const text of [letter, `${letter}\nЭто не для Глеба`]) {
    await writeOnLaptop(text);
    await expect(editor(phone)).toHaveValue(text);
  }
  const hiddenBelow = () =>
    editor(phone).evaluate((field) => field.scrollHeight - field.clientHeight - Math.ceil(field.scrollTop));
  await expect.poll(hiddenBelow).toBeLessThanOrEqual(0);

  // Above them, it is not: the laptop has written without a line, and comes back in the middle of the letter.
  await service.disturb({ method: 'PUT', path: '/draft$', delayMs: 60_000 });
  await editor(phone).fill(letter);
  const isTold = expect(phone.getByText('добавлен текст с другого устройства')).toBeVisible();
  await writeOnLaptop('И это не для Глеба');
  await expect(editor(phone)).toHaveValue(`И это не для Глеба\n${letter}`);
  await isTold;
});

test('an answer ends when another device sends its text, and a changed text outlives its deleted message', async ({
  openAs,
  service,
}) => {
  const [desk, phone] = await Promise.all([openAs('olshansky'), openAs('olshansky')]);
  for (const device of [desk, phone]) await openChat(device, 'Глеб Осокин');
  await editor(desk).fill('Как договорились');
  await editor(desk).press('Enter');
  await expect(article(phone, 'Как договорились')).toBeVisible();
  const isAnswering = desk.getByRole('button', { name: 'Отменить ответ' });
  const choose = async (entry: string) => {
    await article(desk, 'Как договорились').click({ button: 'right' });
    await desk.getByRole('menuitem', { name: entry }).click();
  };
  await choose('Ответить');
  await expect(isAnswering).toBeVisible();
  await editor(desk).pressSequentially('Да');
  await expect(editor(phone)).toHaveValue('Да');
  await expect(isAnswering).toBeVisible();
  await editor(phone).press('Enter');
  await expect(editor(desk)).toHaveValue('');
  await expect(isAnswering).toHaveCount(0);

  // The same while a message is being edited.
  await choose('Ответить');
  await editor(desk).pressSequentially('Жду');
  await expect(editor(phone)).toHaveValue('Жду');
  await choose('Редактировать');
  await editor(phone).press('Enter');
  await expect(article(desk, 'Жду')).toBeVisible();
  await editor(desk).press('Escape');
  await expect(editor(desk)).toHaveValue('');
  await expect(isAnswering).toHaveCount(0);

  await editor(desk).press('ArrowUp');
  await expect(editor(desk)).toHaveValue('Жду');
  await editor(desk).pressSequentially(', в восемь');
  const chatId = /\d+/.exec(new URL(desk.url()).pathname)?.[0];
  const { messages } = await service.as('olshansky', `GET /chats/${chatId}/messages?limit=1`);
  const [last] = (messages as { id: number }[]).slice(-1);
  await service.as('olshansky', `DELETE /messages/${last?.id}?scope=all`);
  for (const device of [desk, phone]) await expect(editor(device)).toHaveValue('Жду, в восемь');
  await expect(desk.getByRole('button', { name: 'Отменить редактирование' })).toHaveCount(0);
});

test('whoever sends a text on the laptop finds an empty field on the phone half a second later', async ({ openAs }) => {
  const [laptop, phone] = await Promise.all([openAs('olshansky'), openAs('olshansky', { phone: true })]);
  for (const device of [laptop, phone]) await openChat(device, 'Глеб Осокин');
  await editor(laptop).fill('Приеду утром');
  await expect(editor(phone)).toHaveValue('Приеду утром');
  await editor(laptop).press('Enter');
  await expect(article(phone, 'Приеду утром')).toBeVisible();
  await phone.waitForTimeout(400);
  await editor(phone).pressSequentially('Или вечером', { delay: 50 });
  for (const device of [laptop, phone]) await expect(editor(device)).toHaveValue('Или вечером');
  await phone.waitForTimeout(1500);
  for (const device of [laptop, phone]) await expect(editor(device)).toHaveValue('Или вечером');
});

test('a word that a phone is composing stays whole when the text of another device arrives', async ({ openAs }) => {
  const [laptop, phone] = await Promise.all([openAs('olshansky'), openAs('olshansky', { phone: true })]);
  for (const device of [laptop, phone]) await openChat(device, 'Глеб Осокин');
  const keyboard = await phone.context().newCDPSession(phone);
  const compose = (text: string) =>
    keyboard.send('Input.imeSetComposition', { text, selectionStart: text.length, selectionEnd: text.length });
  await editor(phone).tap();
  for (const [half, word, other] of [
    ['сло', 'слово', 'Привет'],
    ['де', 'дело', 'Пока'],
  ] as const) {
    await compose(half);
    await editor(laptop).fill(other);
    await expect(editor(phone)).toHaveValue(new RegExp(other));
    // One word grows letter by letter, the other one is chosen from the keyboard's suggestions.
    if (half === 'сло') await compose('слов');
    await keyboard.send('Input.insertText', { text: word });
    await expect(editor(phone)).toHaveValue(new RegExp(`^${word}$`, 'm'));
    await editor(phone).fill('');
    await expect(editor(laptop)).toHaveValue('');
  }
});

test('a second tab does not take a text that is being sent for a draft', async ({ openAs }) => {
  const [first, phone] = await Promise.all([openAs('olshansky'), openAs('olshansky')]);
  await openChat(phone, 'Глеб Осокин');
  await openChat(first, 'Глеб Осокин');
  await sendSlowly(first, 'Вид с мыса', 'late');
  const second = await first.context().newPage();
  await second.goto(first.url());
  await expect(article(phone, 'Вид с мыса')).toHaveCount(1);
  await second.waitForTimeout(1500); // Long enough for a draft to reach the service.
  for (const page of [first, second, phone]) await expect(editor(page)).toHaveValue('');
});

test('two tabs write on in one draft of a secret chat, which is never stored readable', async ({ openAs, service }) => {
  const { chat } = await service.as('anna', 'POST /secret-chats', { userId: await service.idOf('igor') });
  const path = `/m/${(chat as { id: number }).id}`;
  const page = await openAs('anna', { path });
  const tab = await page.context().newPage();
  await tab.goto(path);
  await expect(editor(tab)).toBeVisible();
  await editor(page).fill('Ключ под');
  await expect(editor(tab)).toHaveValue('Ключ под');
  await editor(tab).press('End');
  await editor(tab).pressSequentially(' ковриком');
  await expect(editor(page)).toHaveValue('Ключ под ковриком');
  await page.reload();
  await expect(editor(page)).toHaveValue('Ключ под ковриком');
  expect(await page.evaluate(() => JSON.stringify(localStorage))).not.toContain('Ключ');
});

const previewSwitch = (page: Page) => page.getByText('Показывать предпросмотр ссылки');

/** Makes a link of a word, without a preview. */
async function addPlainLink(page: Page, word: string): Promise<void> {
  await addLink(page, word, () => previewSwitch(page).click());
}

async function addLink(page: Page, word: string, choose: () => Promise<unknown>): Promise<void> {
  await editor(page).fill(word);
  await editor(page).press('Control+a');
  await page.getByTitle('Добавить ссылку').click();
  await page.getByLabel('Адрес').fill('https://chat.example/poster');
  await choose();
  await page.getByRole('button', { name: 'Добавить', exact: true }).click();
}

test('a link that should have no card gets none at the second attempt to send it either', async ({
  openAs,
  service,
}) => {
  const page = await openAs('olshansky');
  await openChat(page, 'Глеб Осокин');
  await addPlainLink(page, 'афиша');
  const text = await editor(page).inputValue();
  await sendSlowly(page, text, 'none');
  await expect(page.getByText('Текст и вложения сохранены в поле ввода')).toBeVisible();

  await page.unrouteAll({ behavior: 'ignoreErrors' });
  await editor(page).press('Enter');
  const stored = async () => {
    const { messages } = await service.as('gleb', `GET /chats/${page.url().split('/').pop()}/messages`);
    return (messages as Record<string, unknown>[]).find(({ body }) => body === text);
  };
  await expect.poll(stored).toMatchObject({ linkPreviewDisabled: true });
});

test('the address of a link stays in its dialog when the other person writes first', async ({ openAs, service }) => {
  const page = await openAs('igor', { path: `/m/peer:${await service.idOf('gleb')}` });
  await editor(page).fill('афиша');
  await editor(page).press('Control+a');
  await page.getByTitle('Добавить ссылку').click();
  await page.getByLabel('Адрес').fill('https://chat.example/poster');
  const { chat } = await service.as('gleb', 'POST /chats/private', { userId: Number(await service.idOf('igor')) });
  const first = { body: 'Едем в субботу?', clientId: 'pending-gleb' };
  await service.as('gleb', `POST /chats/${(chat as { id: number }).id}/messages`, first);
  await expect(row(page, 'Глеб Осокин')).toBeVisible();
  await page.getByRole('button', { name: 'Добавить', exact: true }).click();
  await expect(article(page, 'Едем в субботу?')).toBeVisible();
  await expect(editor(page)).toHaveValue('[афиша](https://chat.example/poster)');
});

test('a file that waits in an empty chat is still there when the other person has written first', async ({
  openAs,
  service,
}) => {
  const page = await openAs('igor', { path: `/m/peer:${await service.idOf('gleb')}` });
  await page.getByRole('button', { name: 'Прикрепить' }).click();
  await page.locator('input[type=file]').last().setInputFiles('service/demo/files/photos/sea.webp');
  const files = page.getByRole('list', { name: 'Вложения' });
  await expect(files).toBeVisible();
  await openChat(page, 'Лев Ольшанский');
  await expect(files).toHaveCount(0);
  const { chat } = await service.as('gleb', 'POST /chats/private', { userId: Number(await service.idOf('igor')) });
  const first = { body: 'Едем в субботу?', clientId: 'pending-gleb' };
  await service.as('gleb', `POST /chats/${(chat as { id: number }).id}/messages`, first);
  await expect(row(page, 'Глеб Осокин')).toBeVisible();
  await page.waitForTimeout(500); // Until then, a press means the chat that stood there before.
  await openChat(page, 'Глеб Осокин');
  await expect(article(page, 'Едем в субботу?')).toBeVisible();
  await expect(files).toBeVisible();
});

test('a letter whose reader deletes the chat waits for them, but only on the device where it was written', async ({
  openAs,
  service,
}) => {
  const [laptop, phone] = await Promise.all([openAs('olshansky'), openAs('olshansky', { phone: true })]);
  for (const device of [laptop, phone]) await openChat(device, 'Глеб Осокин');
  await editor(laptop).fill('Дорогой Глеб');
  await laptop.getByRole('button', { name: 'Прикрепить' }).click();
  await laptop.locator('input[type=file]').last().setInputFiles('service/demo/files/photos/sea.webp');
  const files = laptop.getByRole('list', { name: 'Вложения' });
  await expect(files).toBeVisible();
  await expect(editor(phone)).toHaveValue('Дорогой Глеб');
  const userId = await service.idOf('gleb');
  const loseChat = async () => {
    await service.as('gleb', `DELETE /chats/${laptop.url().split('/').pop()}`);
    await expect(editor(laptop)).toHaveCount(0);
    await laptop.evaluate((id) => dispatchEvent(new CustomEvent('chat-open-user', { detail: { userId: id } })), userId);
  };
  await loseChat();
  await expect(editor(laptop)).toHaveValue('Дорогой Глеб');
  await expect(files).toBeVisible();
  await editor(laptop).press('Enter');
  await expect(article(laptop, 'Дорогой Глеб')).toBeVisible();
  await expect(row(phone, 'Глеб Осокин')).toBeVisible();
  await phone.waitForTimeout(500); // Until then, a press means the chat that stood there before.
  await openChat(phone, 'Глеб Осокин');
  await expect(article(phone, 'Дорогой Глеб')).toBeVisible();
  await expect(editor(phone)).toHaveValue('');

  // So does a correction that was begun.
  await editor(laptop).press('ArrowUp');
  await expect(editor(laptop)).toHaveValue('Дорогой Глеб');
  await editor(laptop).fill('Дорогой Глеб Ильич');
  await loseChat();
  await expect(editor(laptop)).toHaveValue('Дорогой Глеб Ильич');
});

test('a letter waits for its reader who deletes the chat while another one is open', async ({ openAs, service }) => {
  const page = await openAs('olshansky');
  await openChat(page, 'Глеб Осокин');
  await editor(page).fill('Дорогой Глеб');
  const chatId = page.url().split('/').pop();
  await openChat(page, 'Анна Вересова');
  await service.as('gleb', `DELETE /chats/${chatId}`);
  await expect(row(page, 'Глеб Осокин')).toHaveCount(0);
  const { chat } = await service.as('gleb', 'POST /chats/private', { userId: Number(await service.idOf('olshansky')) });
  await service.as('gleb', `POST /chats/${(chat as { id: number }).id}/messages`, { body: 'Я удалил чат по ошибке' });
  await expect(row(page, 'Глеб Осокин')).toBeVisible();
  await page.waitForTimeout(500); // Until then, a press means the chat that stood there before.
  await openChat(page, 'Глеб Осокин');
  await expect(editor(page)).toHaveValue('Дорогой Глеб');
});

test('a letter stands once in a chat that a list of the service has lacked', async ({ openAs, service }) => {
  const page = await openAs('olshansky');
  await openChat(page, 'Глеб Осокин');
  const chatId = page.url().split('/').pop();
  await editor(page).fill('Дорогой Глеб');
  await expect.poll(() => service.changesBy('olshansky')).toContain(`PUT /chats/${chatId}/draft`);
  await openChat(page, 'Анна Вересова');

  await service.listOverHttpOnly();
  const lists = /\/chats\?/;
  await page.route(lists, async (route) => {
    const response = await route.fetch();
    const { chats } = (await response.json()) as { chats: { id: number }[] };
    await route.fulfill({ response, json: { chats: chats.filter(({ id }) => String(id) !== chatId) } });
  });
  await service.dropSockets('olshansky');
  await expect(row(page, 'Глеб Осокин')).toHaveCount(0);
  await page.unroute(lists);
  await service.dropSockets('olshansky');
  await expect(row(page, 'Глеб Осокин')).toBeVisible();
  await page.evaluate((id) => dispatchEvent(new CustomEvent('chat-open-id', { detail: { chatId: id } })), chatId);
  await expect(editor(page)).toHaveValue('Дорогой Глеб');
});

test('how a link and an album should look belongs to them alone, also after a look into another chat', async ({
  openAs,
  service,
}) => {
  const page = await openAs('olshansky');
  await openChat(page, 'Глеб Осокин');
  const path = `GET /chats/${page.url().split('/').pop()}/messages`;
  const isPlain = async (text: string) => {
    const { messages } = await service.as('gleb', path);
    const message = (messages as Record<string, unknown>[]).find(({ body }) => body === text);
    return message && message.linkPreviewDisabled === true;
  };
  const send = async (text: string) => {
    await editor(page).fill(text);
    await editor(page).press('Enter');
  };

  // A link that was removed again says nothing about the next one. An edit cannot change how a link looks.
  await addPlainLink(page, 'афиша');
  await send('https://chat.example/a');
  await expect.poll(() => isPlain('https://chat.example/a')).toBe(false);
  await editor(page).press('ArrowUp');
  await addLink(page, 'афиша', () => expect(previewSwitch(page)).toHaveCount(0));
  await editor(page).press('Escape');
  await send('[план](https://chat.example/b)');
  await expect.poll(() => isPlain('[план](https://chat.example/b)')).toBe(false);

  const addAlbum = async () => {
    await page.getByRole('button', { name: 'Прикрепить' }).click();
    const photos = ['sea', 'cat'].map((name) => `service/demo/files/photos/${name}.webp`);
    await page.locator('input[type=file]').first().setInputFiles(photos);
    await page.getByRole('button', { name: 'Добавить выбранное · 2' }).click();
  };
  await addAlbum();
  const slider = page.getByRole('button', { name: /^Отправить медиагруппу/ });
  await slider.click();
  await addPlainLink(page, 'афиша');
  const text = await editor(page).inputValue();
  await openChat(page, 'Марина Снежина');
  await openChat(page, 'Глеб Осокин');
  await expect(slider).toHaveAttribute('aria-pressed', 'true');
  await editor(page).press('Enter');
  await expect.poll(() => isPlain(text)).toBe(true);
  // Once it is sent, the next visit begins anew.
  await openChat(page, 'Марина Снежина');
  await openChat(page, 'Глеб Осокин');
  await addAlbum();
  await expect(slider).toHaveAttribute('aria-pressed', 'false');
});

test('a message that could not be sent does not mix with the one that is being edited', async ({ openAs }) => {
  const page = await openAs('olshansky');
  await openChat(page, 'Ольга Лунина');
  await editor(page).fill('Ключи у вахтёра');
  await editor(page).press('Enter');
  await sendSlowly(page, 'Вид с мыса', 'none');
  await expect(async () => {
    await editor(page).press('ArrowUp');
    await expect(editor(page)).toHaveValue('Ключи у вахтёра', { timeout: 500 });
  }).toPass();
  await expect(page.getByText('Текст и вложения сохранены в поле ввода')).toBeVisible();
  await expect(editor(page)).toHaveValue('Ключи у вахтёра');
  await editor(page).press('Escape');
  await expect(editor(page)).toHaveValue('Вид с мыса');
  await expect(page.getByRole('list', { name: 'Вложения' }).getByRole('listitem')).toHaveCount(1);
});
