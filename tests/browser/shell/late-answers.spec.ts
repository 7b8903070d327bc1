/** Answers of a slow service overtake each other. Whatever comes last, a person's devices show what is true now. */

import type { Page } from '@playwright/test';
import { button, editor, list, row } from '../support/app-parts.ts';
import { expect, test } from '../support/fixtures.ts';
import type { ServiceControl } from '../support/service-control.ts';

/**
 * Menu entries are found by their role, so a button with the same label elsewhere does not match.
 */
const menuItem = (page: Page, name: string) => page.getByRole('menuitem', { name });

/**
 * Founds a chat directly on the service and returns its id as a string, ready for addresses. The
 * empty member list is only a default: fields given in "chat" come later in the object and win.
 */
async function found(service: ServiceControl, login: string, kind: 'group' | 'channel', chat: object) {
  const reply = await service.as(login, `POST /chats/${kind}`, { memberIds: [], ...chat });
  return String((reply.chat as { id: number }).id);
}

/** Keeps back the next answer to a read over HTTP. The service has given it already, so it grows old. */
async function holdAnswer(page: Page, path: RegExp) {
  // The executor of a promise runs at once, so the real function has replaced this empty one
  // before anything can call it. The same holds for "isGiven".
  let release = () => {};
  const isReleased = new Promise<void>((resolve) => (release = resolve));
  let isGiven = () => {};
  const given = new Promise<void>((resolve) => (isGiven = resolve));
  await page.route(
    path,
    async (route) => {
      // The order matters: the request goes to the service first and the waiting comes after it.
      // The answer therefore shows the state at the time of the read, however much changes until
      // its release.
      const response = await route.fetch();
      isGiven();
      await isReleased;
      await route.fulfill({ response });
    },
    { times: 1 },
  );
  // Started before anything is released, so the response can't be missed. Releasing resolves only
  // when the page has received the whole body, after which the test can look for its effects.
  const arrival = page.waitForResponse(path);
  return { given, release: async () => (release(), void (await (await arrival).finished())) };
}

/**
 * Opens the context menu of a chat and presses one entry. It does not wait for the result, which
 * is left to the caller.
 */
async function choose(page: Page, name: string, label: string) {
  await row(page, name).click({ button: 'right' });
  await menuItem(page, label).click();
}

/** Whether the chat stands at the top, although another one is newer. */
const isOnTop = async (page: Page, name: string) =>
  (await list(page).getByRole('group').first().getAttribute('aria-label')) === name;

test('an old chat list takes back neither a pin nor its end, on both devices of a person', async ({
  openAs,
  service,
}) => {
  await found(service, 'vera', 'group', { title: 'Сад' });
  // Created second, so "Чай" is the newer chat. "Сад" can then stand on top only while it is
  // pinned.
  await found(service, 'vera', 'group', { title: 'Чай' });
  await service.listOverHttpOnly();
  const [desk, phone] = await Promise.all([openAs('vera'), openAs('vera')]);
  const devices = [desk, phone];
  for (const device of devices) await expect(row(device, 'Сад')).toBeVisible();
  // Makes both devices read the list and holds both answers. The holds are set up before the
  // "online" event that sets off the reads, and the function returns only when both answers exist.
  // What it returns lets them go together.
  const askForList = async () => {
    const answers = await Promise.all(devices.map((device) => holdAnswer(device, /\/api\/chat\/chats\?/)));
    for (const device of devices) await device.evaluate(() => dispatchEvent(new Event('online')));
    await Promise.all(answers.map(({ given }) => given));
    return () => Promise.all(answers.map(({ release }) => release()));
  };

  // In the first round the held lists know nothing of the pin, in the second they still contain
  // it. The change is made on a different device each time, so the other one learns of it from the
  // service.
  for (const [device, label, isPinned] of [
    [desk, 'Закрепить', true],
    [phone, 'Открепить', false],
  ] as const) {
    const bringOldList = await askForList();
    await choose(device, 'Сад', label);
    // Both devices must show the new state before the old list is released. Otherwise the old
    // answer would not be late.
    for (const each of devices) await expect.poll(() => isOnTop(each, 'Сад')).toBe(isPinned);
    await bringOldList();
    for (const each of devices) {
      // When all goes well nothing changes on the screen, so there is no event to wait for. The
      // pause gives the old list time to do its damage.
      await each.waitForTimeout(500);
      expect(await isOnTop(each, 'Сад')).toBe(isPinned);
    }
  }
});

test('all selected chats are deleted, even if the page closes at once', async ({ openAs, service }) => {
  const titles = ['Первый', 'Второй', 'Третий'];
  // Created one after another and not in parallel, which keeps their order fixed.
  for (const title of titles) await found(service, 'gleb', 'group', { title });
  const gleb = await openAs('gleb');
  await row(gleb, 'Первый').click({ button: 'right' });
  await menuItem(gleb, 'Ещё действия').click();
  await menuItem(gleb, 'Выбрать чат').click();
  await expect(button(gleb, 'Удалить (1)')).toBeVisible();
  // The first chat was selected by the menu entry itself, and a click would deselect it again.
  for (const title of titles.slice(1)) await row(gleb, title).click();
  // Slows down each of the three deletions, so that none of them is finished when the page closes.
  await service.disturb({ method: 'DELETE', path: '^/chats/', delayMs: 1000, times: 3 });
  await button(gleb, 'Удалить (3)').click();
  await gleb.getByRole('dialog').getByRole('button', { name: 'Удалить', exact: true }).click();
  await expect(row(gleb, 'Первый')).toHaveCount(0);
  // The row vanishes at once, ahead of the service's answers. Closing here leaves the page no time
  // to send deletions one by one.
  await gleb.close();
  const left = async () => {
    const { chats } = (await service.as('gleb', 'GET /chats')) as { chats: { title: string }[] };
    return chats.filter(({ title }) => titles.includes(title)).length;
  };
  // Asked of the service and polled, as the page is gone and the deletions still take their
  // second. Other chats of the account are not counted.
  await expect.poll(left).toBe(0);
});

test('a topic that is created slowly appears, although its settings are closed', async ({ openAs, service }) => {
  const chatId = await found(service, 'anna', 'group', { title: 'Сад' });
  // One topic exists beforehand, so the list of topics is already shown when the second one
  // arrives.
  await service.as('anna', `POST /chats/${chatId}/topics`, { title: 'Яблони', color: '#00A500' });
  const anna = await openAs('anna', { path: `/m/${chatId}` });
  await button(anna, 'Действия с чатом').click();
  await menuItem(anna, 'Настройки чата').click();
  await anna.getByRole('button', { name: /^Темы/ }).click();
  await anna.getByPlaceholder('Название темы').fill('Груши');
  await service.disturb({ method: 'POST', path: '/topics$', delayMs: 3000 });
  await button(anna, 'Создать тему').click();
  // Both the section and the dialog are closed within the three seconds of the delay, so nothing
  // of the form is left to receive the answer.
  await anna.getByRole('dialog').getByRole('button', { name: 'Назад' }).click();
  await button(anna, 'Закрыть').click();
  // The old topic should be there first. The new one must join it without a reload once the slow
  // answer comes.
  await expect(button(anna, 'Яблони')).toBeVisible();
  await expect(button(anna, 'Груши')).toBeVisible();
});

test('an old page of a public channel does not show a deleted post', async ({ openAs, service }) => {
  // A login for a public channel has to be free. The last eight digits of the time differ from run
  // to run: 1700000012345 gives "dvor12345".
  const login = `dvor${Date.now() % 1e8}`;
  const chatId = await found(service, 'anna', 'channel', { title: 'Двор', login, description: '' });
  const post = async (body: string) => {
    const { message } = await service.as('anna', `POST /chats/${chatId}/messages`, { body });
    return (message as { id: number }).id;
  };
  const wrongId = await post('Вода будет в среду');
  await post('Воду дадут в четверг');
  const anna = await openAs('anna');
  await expect(row(anna, 'Двор')).toBeVisible();
  // Set before the channel is opened, so that the first public page of its messages is the one
  // held back.
  const answer = await holdAnswer(anna, /\/public\/chats\/[^/]+\/messages/);
  await row(anna, 'Двор').click();
  // The held page now contains both posts. Only after this may the first one be deleted, or the
  // answer would not be outdated.
  await answer.given;
  await service.as('anna', `DELETE /messages/${wrongId}?scope=all`);
  // Leaves time for the news of the deletion to reach the page before the old answer does.
  await anna.waitForTimeout(500);
  const messages = anna.getByRole('log', { name: 'Сообщения' });
  // Starts watching before the release, so that even a brief return of the post is noticed. The
  // good outcome is that this wait runs into its timeout.
  const isBack = messages.getByText('Вода будет в среду').waitFor({ timeout: 4000 });
  await answer.release();
  // Shows that the old page was really used. Without this, an empty chat would pass the test as
  // well.
  await expect(messages).toContainText('Воду дадут в четверг');
  await expect(isBack).rejects.toThrow('Timeout');
});

test('an old page of messages undoes neither a vote nor a reaction', async ({ openAs, service }) => {
  const id = await found(service, 'dasha', 'group', { title: 'Сад' });
  const dasha = await openAs('dasha', { path: `/m/${id}` });
  await expect(editor(dasha)).toBeVisible();
  await service.as('dasha', `POST /chats/${id}/polls`, { question: 'Что сажаем?', options: ['Мяту', 'Укроп'] });
  const poll = dasha.getByRole('article').filter({ hasText: 'Что сажаем?' });
  const vote = poll.getByRole('button', { name: /^Мяту/ });
  await expect(vote).toBeVisible();
  // After each new message, the newest page is read once more.
  const page = await holdAnswer(dasha, new RegExp(`/chats/${id}/messages\\?`));
  // This message only serves to set off the new read that is held above. The held page contains
  // the poll without a vote or a reaction.
  await service.as('dasha', `POST /chats/${id}/messages`, { body: 'Голосуем' });
  await page.given;
  await vote.click();
  // The single vote makes up all of them, hence 100%.
  await expect(vote).toContainText('100%');
  // A double click on the message gives the thumbs-up, whose button the next lines look for.
  await poll.getByText('Что сажаем?').dblclick();
  const reaction = poll.getByRole('button', { name: '👍' });
  await expect(reaction).toHaveAttribute('aria-pressed', 'true');
  // The changes are joined by line breaks, and the "m" flag lets "$" match at the end of each
  // line. Both addresses must occur, in whatever order they were sent.
  const isSaved = async () => {
    const changes = (await service.changesBy('dasha')).join('\n');
    return /votes$/m.test(changes) && /reactions$/m.test(changes);
  };
  // Vote and reaction have to be stored before the old page is released, so that it contradicts a
  // finished change and not a pending one.
  await expect.poll(isSaved).toBe(true);
  // This text would appear if the poll fell back to its state without votes. Both watchers start
  // before the release and are expected to time out.
  const isVoteGone = poll.getByText('· 0 голосов').waitFor({ timeout: 2000 });
  const isReactionGone = reaction.waitFor({ state: 'detached', timeout: 2000 });
  await page.release();
  await expect(isVoteGone).rejects.toThrow('Timeout');
  await expect(isReactionGone).rejects.toThrow('Timeout');
});

test('a late jump to a message of another topic leaves the user in the topic in which they write', async ({
  openAs,
  service,
}) => {
  const id = await found(service, 'dasha', 'group', { title: 'Сад' });
  const create = async (title: string) => {
    const { topic } = await service.as('dasha', `POST /chats/${id}/topics`, { title, color: '#00A500' });
    return (topic as { id: number }).id;
  };
  const say = async (body: string, topicId: number) => {
    const { message } = await service.as('dasha', `POST /chats/${id}/messages`, { body, topicId });
    return (message as { id: number }).id;
  };
  // Elements of an array are awaited in order, so the topic of the apples is created before that
  // of the pears.
  const [apples, pears] = [await create('Яблони'), await create('Груши')];
  const oldId = await say('Груши созрели', pears);
  for (let count = 0; count < 60; count += 1) await say('Ещё ведро', pears); // So that the first one is not loaded.
  // The only message among the apples is a link to the oldest one among the pears. Following it
  // means changing the topic as well as loading old messages.
  await say(`Смотри: ${service.url}/m/${id}?message=${oldId}`, apples);

  const dasha = await openAs('dasha', { path: `/m/${id}` });
  await button(dasha, 'Яблони').click();
  const link = dasha.getByRole('article').getByRole('link');
  const field = editor(dasha);
  // The same slow jump is made twice. In the first round the user types after the click and must
  // stay among the apples, in the second they do nothing and are taken to the pears.
  for (const isWriting of [true, false]) {
    // Slows the read of the messages around the target by two seconds, which leaves room for
    // typing before the jump can take place.
    await service.disturb({ path: 'around=', delayMs: 2000 });
    await link.click();
    if (isWriting) await field.pressSequentially('Буду');
    if (isWriting) await expect(dasha.getByText('Нет связи с сервером')).toBeVisible();
    // The link stands in one topic and its target in the other, so what is visible tells which
    // topic is open.
    await expect(isWriting ? link : dasha.getByText('Груши созрели')).toBeVisible();
  }
});

test('read notices stay read while a slow service learns of it', async ({ openAs, service }) => {
  for (const title of ['Первая новость', 'Вторая новость']) await service.notify('timur', { title });
  const timur = await openAs('timur');
  // The number in the label means that both notices have arrived and are unread, so the click also
  // waits for them.
  await button(timur, 'Уведомления, 2').click();
  // The service will count the notices as unread for three more seconds. A list read in that time
  // therefore contradicts what the user has just done.
  await service.disturb({ method: 'POST', path: '/read-all$', delayMs: 3000 });
  await button(timur, 'Прочитать все').click();
  await expect(timur.getByTitle('Не прочитано')).toHaveCount(0);
  // Waiting begins before the click, so that a quick answer is not missed.
  const reload = timur.waitForResponse(/\/system-notifications\?/);
  await button(timur, 'Обновить').click();
  await (await reload).finished();
  // The answer is complete but may not be drawn yet, and a look taken too early would prove
  // nothing.
  await timur.waitForTimeout(300);
  await expect(timur.getByText('Первая новость')).toBeVisible();
  // Counts once, without the retrying of "toHaveCount". A retry could wait until the slow change
  // is done and hide that the notices were unread in between.
  expect(await timur.getByTitle('Не прочитано').count()).toBe(0);
  expect(await timur.getByText('Всё прочитано').count()).toBe(1);
});

test('what is refused after its page was left is told, with the reason', async ({ openAs, service }) => {
  const page = await openAs('dasha');
  const { chat } = await service.as('dasha', 'POST /chats/group', { title: 'Сад', memberIds: [] });
  const { id } = chat as { id: number };
  await service.as('dasha', `POST /chats/${id}/messages`, { body: 'Поливаем в среду' });
  await service.as('dasha', `POST /chats/${id}/polls`, {
    question: 'Что сажаем?',
    options: ['Мяту', 'Укроп'],
    allowRevote: true,
  });
  // Steers the app through its own window events and not through clicks, so each change below can
  // start from whatever page the last one ended on.
  const open = (name: string, detail: object) =>
    page.evaluate(([event, target]) => void window.dispatchEvent(new CustomEvent(event, { detail: target })), [
      name,
      detail,
    ] as const);
  const openSection = (section: string) => open('chat-open-section', { section });
  const openGroup = () => open('chat-open-id', { chatId: String(id) });
  // The events reach only listeners that exist already, so the app must have been drawn first.
  await expect(page.getByRole('navigation')).toBeVisible();

  // Each entry names the address whose change is refused, the title of the message expected for it
  // and the steps that make the change. The steps end with the sending and wait for no result.
  const changes: [path: string, title: string, change: () => Promise<void>][] = [
    [
      '^/messages/',
      'Не удалось сохранить сообщение',
      async () => {
        await openGroup();
        await page.getByRole('article').filter({ hasText: 'в среду' }).click({ button: 'right' });
        await page.getByRole('menuitem', { name: 'Редактировать' }).click();
        await editor(page).fill('Поливаем в пятницу');
        await page.keyboard.press('Enter');
      },
    ],
    [
      '/votes',
      'Не удалось проголосовать',
      async () => {
        await openGroup();
        await button(page, /^Мяту/).click();
      },
    ],
    [
      '^/business/settings',
      'Не удалось сохранить настройки бизнеса',
      async () => {
        await openSection('business');
        await page.getByLabel('Категория').fill('Питомник');
        await button(page, 'Сохранить всё').click();
      },
    ],
    [
      '^/folders',
      'Не удалось создать папку',
      async () => {
        await openSection('folders');
        await page.getByRole('textbox', { name: 'Новая папка' }).fill('Растения');
        await button(page, 'Создать папку').click();
      },
    ],
    [
      '^/profile',
      'Не удалось сохранить изменения',
      async () => {
        await openSection('account');
        await button(page, /^Имя/).click();
        await page.getByRole('textbox', { name: 'Отображаемое имя' }).fill('Дарья');
        await page.keyboard.press('Enter');
      },
    ],
  ];
  for (const [path, title, change] of changes) {
    // The long delay keeps the refusal back until the test lets it go, which happens only after
    // the page was left.
    const refusal = { path, status: 409, message: 'Сейчас нельзя', delayMs: 60_000 };
    // The entries differ in their HTTP method, so the same refusal is set for all three and the
    // path alone decides.
    for (const method of ['POST', 'PATCH', 'PUT']) await service.disturb({ ...refusal, method });
    await change();
    await button(page, 'Лента').click();
    // The feed must be open before the refusal arrives, so that the form which sent the change can
    // no longer report it.
    await expect(page.getByRole('heading', { name: 'Лента' })).toBeVisible();
    const toast = page.getByTitle('Скрыть').filter({ hasText: title });
    // Letting go is repeated together with the check, because a first call may come before the
    // request has reached the service. The short timeout keeps each attempt brief.
    await expect(async () => {
      await service.letGo();
      await expect(toast).toContainText(refusal.message, { timeout: 500 });
    }).toPass();
    // Ends the round's disturbances. Refusals for the methods that were not used would otherwise
    // remain while the next entry runs.
    await service.calm();
  }
});
