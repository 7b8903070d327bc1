/** The address, the back buttons and a reload always match the screen. */

import type { Page } from '@playwright/test';
import { editor, list } from '../support/app-parts.ts';
import { expect, test } from '../support/fixtures.ts';
import type { ServiceControl } from '../support/service-control.ts';

/**
 * A chat as these tests handle it: the id as it stands in the address after /m/, such as "5" or
 * "peer:9001", and the name by which its row and its pane are recognized.
 */
interface Named {
  id: string;
  name: string;
}

/**
 * The part of the service's answer that is used here. The id is a number and becomes a string in
 * Named. Title and peer may each be missing, so findChat looks at both.
 */
interface ServiceChat {
  id: number;
  type: string;
  title?: string;
  peer?: { username?: string };
}

const toast = (page: Page, text: string) => page.getByRole('button', { name: text });
/**
 * exact keeps out chats whose names merely contain this one, and first() avoids an error when
 * several rows have the same name.
 */
const choose = (page: Page, { name }: Named) => list(page).getByRole('group', { name, exact: true }).first().click();
const rail = (page: Page, name: string) => page.getByRole('navigation').getByRole('button', { name, exact: true });

/** Checks that the chat is on screen and in the address. Without a chat, the list is at "/m". */
async function expectOpen(page: Page, chat: Named | null) {
  // The id is expected in its encoded form, so peer:9001 has to appear as /m/peer%3A9001.
  await expect(page).toHaveURL(chat ? `/m/${encodeURIComponent(chat.id)}` : '/m');
  // The second pattern looks ahead from the start of the class list and fails if chat-open stands
  // anywhere in it. So "shell" passes and "shell chat-open" does not.
  await expect(page.locator('.shell')).toHaveClass(chat ? /chat-open/ : /^(?!.*chat-open)/);
  if (chat) await expect(page.locator('.main-pane')).toContainText(chat.name);
}

/**
 * Closes something by "back". Its step in the history is then undone, which takes a busy machine longer than the next press of
 * a person.
 */
async function closeByBack(page: Page) {
  const readState = () => page.evaluate((): unknown => history.state);
  const state = await readState();
  await page.goBack();
  // toBe compares by identity, and evaluate returns a new copy of an object each time. The state
  // must therefore be a plain value, such as a number or null, for this poll to end.
  await expect.poll(readState).toBe(state);
}

/** Finds a chat of Lev by its title or the name of the other person. These tests use Lev's pages. */
async function findChat(service: ServiceControl, name: string): Promise<Named> {
  const { chats } = (await service.as('olshansky', 'GET /chats')) as { chats: ServiceChat[] };
  // Only the whole name counts, and the first match wins. The request is made as Lev because peer
  // is the other person as seen by the one who asks.
  const chat = chats.find(({ title, peer }) => [title, peer?.username].includes(name));
  // Stops the test at once with the missing name, instead of letting it run into a timeout at some
  // later step.
  if (!chat) throw new Error(`Нет чата «${name}»`);
  return { id: String(chat.id), name };
}

/** Creates a channel or group of another person with one message. */
async function createChat(service: ServiceControl, kind: 'channel' | 'group', title: string, login?: string) {
  // Each kind needs its own fields. A group starts without further members, so Lev is not in it,
  // which the test of refused addresses relies on.
  const members = kind === 'group' ? { memberIds: [] } : { description: '' };
  const { chat } = await service.as('vera', `POST /chats/${kind}`, { title, login, ...members });
  const id = String((chat as ServiceChat).id);
  const { message } = await service.as('vera', `POST /chats/${id}/messages`, { body: `Первое в «${title}»` });
  // The ids leave as strings because the tests put them into addresses and events.
  return { id, name: title, messageId: String((message as { id: number }).id) };
}

/**
 * Hands the app a request as a window event. The function runs in the browser and cannot see the
 * variables here, so name and detail travel as an argument and must be plain data. Nothing is
 * returned, so a test has to look at the screen for the result.
 */
const ask = (page: Page, event: string, detail: object) =>
  page.evaluate(([name, request]) => void window.dispatchEvent(new CustomEvent(name, { detail: request })), [
    event,
    detail,
  ] as const);

test('the open chat follows the address', async ({ openAs, service }) => {
  const [anna, igor] = [await findChat(service, 'Анна Вересова'), await findChat(service, 'Игорь Ладогин')];
  const page = await openAs('olshansky');
  await choose(page, anna);
  await expectOpen(page, anna);
  await page.reload();
  await expectOpen(page, anna);

  await choose(page, igor);
  await expectOpen(page, igor);
  // The menu lies over the chat, so the first step back may close only the menu. The second one
  // leaves the chat.
  await rail(page, 'Меню').click();
  await closeByBack(page);
  await expect(page.getByRole('dialog')).toHaveCount(0);
  await expectOpen(page, igor);
  await page.goBack();
  await expectOpen(page, null);
  await expect(list(page)).toContainText(anna.name);
  // A chat that was left by "back" does not return by "forward". Address and screen both stay at
  // the list.
  await page.goForward();
  await expectOpen(page, null);
});

test('the browser’s back button closes open things first and then leaves the app', async ({ openAs, service }) => {
  const anna = await findChat(service, 'Анна Вересова');
  const page = await openAs('olshansky', { phone: true });
  const dialogs = page.getByRole('dialog');
  await page.getByRole('button', { name: 'Новое сообщение' }).click();
  await expect(dialogs).toHaveCount(1);
  await closeByBack(page);
  await expect(dialogs).toHaveCount(0);
  await expectOpen(page, null);

  await rail(page, 'Меню').click();
  await page.getByRole('button', { name: 'Сервисы' }).click();
  await dialogs.getByRole('button', { name: 'Таво.Заметки' }).click();
  await expect(list(page)).toContainText('мысли, списки и напоминания');
  // Each step back removes one layer: first the chat of the service, which brings its dialog back,
  // and then the dialog itself.
  await closeByBack(page);
  await expect(dialogs.getByRole('button', { name: 'Таво.Заметки' })).toBeVisible();
  await closeByBack(page);
  await expect(dialogs).toHaveCount(0);
  await expectOpen(page, null);

  // A menu that was closed by Escape leaves no step in the history.
  await choose(page, anna);
  await page.getByRole('button', { name: 'Действия с чатом' }).click();
  await page.keyboard.press('Escape');
  await expect(page.getByRole('menu')).toHaveCount(0);
  await page.goBack();
  await expectOpen(page, null);
  await page.goBack();
  // The tab began at about:blank, so arriving there shows that neither the closed menu nor the
  // closed chat left a step behind.
  await expect(page).toHaveURL('about:blank');
  await page.goForward();
  await expectOpen(page, null);
});

test('an address opens its target, or else the list', async ({ openAs, service }) => {
  const anna = await findChat(service, 'Анна Вересова');
  const channel = await createChat(service, 'channel', 'Ветер', 'veter');
  const secret = await createChat(service, 'group', 'Только для своих');
  // The longer form with a message in it must end as plain /m/ with the id, which is what
  // expectOpen asks for.
  const page = await openAs('olshansky', { path: `/chats/${anna.id}?message=1` });
  await expectOpen(page, anna);

  for (const path of [`/m/${channel.id}`, `/c/veter/${channel.messageId}`]) {
    await page.goto(path);
    await expectOpen(page, channel);
  }
  for (const path of [`/m/${secret.id}`, '/m/nobody', '/chats', '/settings/privacy']) {
    await page.goto(path);
    // Waiting for a known row first makes sure that the list has been drawn. Otherwise the check
    // for no open chat could pass on a screen that is still starting.
    await expect(list(page)).toContainText(anna.name);
    await expectOpen(page, null);
  }
  await page.goto(`/m/${secret.id}?message=${secret.messageId}`);
  // When the address also names a message, the refusal is told in a toast and the list opens as
  // before.
  await expect(toast(page, 'Не удалось открыть — нет доступа или чат не найден')).toBeVisible();
  await expectOpen(page, null);

  await page.goto('/archve');
  // An unknown address shows a page with a link to the chats, unlike the paths above, which end at
  // the list by themselves.
  await page.getByRole('link', { name: 'К чатам' }).click();
  await expect(list(page)).toContainText(anna.name);

  // The shortcut of the installed app.
  await page.goto('/m?action=new-chat');
  await expect(page.getByRole('dialog', { name: 'Новый чат' })).toBeVisible();
  await expectOpen(page, null);
});

/**
 * Refuses whatever begins with /chats, /public or /handles but leaves /me alone, so the app still
 * learns who its user is. The huge number of times makes it last until calm() is called.
 */
const TROUBLE = { path: '^/(?:chats|public|handles)', status: 502, times: 1e9 };

test('what the app was opened with appears when a service in trouble is back', async ({
  openAs,
  openShellAs,
  service,
}) => {
  const channel = await createChat(service, 'channel', 'Прибой', 'priboy');
  const post = `/c/priboy/${channel.messageId}`;
  await service.disturb(TROUBLE);
  // The same channel is reached in three ways: by its id, by a link to a post, and by the link
  // with which the phone started the app. The trouble has to begin before any of them opens.
  const pages = await Promise.all([
    openAs('olshansky', { path: `/m/${channel.id}` }),
    openAs('olshansky', { path: post }),
    openShellAs('olshansky', { prepare: ({ phone }) => (phone.launchUrl = service.url + post) }).then(
      ({ page }) => page,
    ),
  ]);
  await pages[0].waitForTimeout(3000); // Long enough for several refusals.
  for (const page of pages) {
    // A count of zero is met at once by a page that has shown nothing yet, so this check means
    // something only after the pause above.
    await expect(page.getByText(/нет доступа|Не удалось открыть|Здесь пока пусто/)).toHaveCount(0);
  }
  await service.calm();
  // Nothing is pressed or reloaded after the service is back, so the app has to try again by
  // itself.
  for (const page of pages) await expectOpen(page, channel);
});

// Each entry holds the kind for the test's title, a function that builds the path, and a part of
// the expected notice. satisfies gives the functions the types of their parameters.
for (const [kind, linkTo, notice] of [
  ['a message', ({ id, messageId }) => `/m/${id}?message=${messageId}`, 'Ссылка на сообщение'],
  ['a post', ({ messageId }) => `/c/priboy/${messageId}`, 'Не удалось открыть сообщение по ссылке'],
  ['a name', () => '/c/priboy', '@priboy'],
] satisfies [string, (channel: { id: string; messageId: string }) => string, string][]) {
  test(`a pressed link to ${kind} never takes away the chat in which the user goes on writing`, async ({
    openAs,
    service,
  }) => {
    const anna = await findChat(service, 'Анна Вересова');
    const channel = await createChat(service, 'channel', 'Прибой', 'priboy');
    // Anna writes into her chat with Lev, so the link stands in the very chat that must stay open.
    await service.as('anna', `POST /chats/${anna.id}/messages`, { body: `Смотри: ${service.url}${linkTo(channel)}` });
    const page = await openAs('olshansky', { path: `/m/${anna.id}` });
    const link = page.getByRole('article').filter({ hasText: 'Смотри' }).getByRole('link');
    const field = editor(page);
    // Covers the same paths as TROUBLE, but holds the answer back for 60 seconds instead of
    // refusing.
    const silence = { path: TROUBLE.path, times: 1e9, delayMs: 60_000 };
    await expect(link).toBeVisible();

    // First case: the service refuses. The notice has to come within 3 seconds, and once the user
    // writes on, the link must not open although the service is well again.
    await service.disturb(TROUBLE);
    await link.click();
    await expect(toast(page, notice)).toBeVisible({ timeout: 3000 });
    await service.calm();
    await field.pressSequentially('Буду');
    await expect(toast(page, notice)).toHaveCount(0); // Long enough for another attempt.
    await expectOpen(page, anna);

    // Second case: the user writes while the link still waits for its answer. From then on a late
    // answer may change neither the open chat nor the text in the field.
    await service.disturb(silence);
    await link.click();
    await field.pressSequentially(' в восемь');
    await service.calm();
    await service.letGo();
    // expectOpen would pass at once because the chat is already there. The pause gives a late
    // opening the time to show itself.
    await page.waitForTimeout(1000);
    await expectOpen(page, anna);
    await expect(field).toHaveValue('Буду в восемь');

    // Third case: nobody writes, but the notice has already told the user that the link did not
    // open. An answer after that must not open it either.
    await service.disturb(silence);
    await link.click();
    await expect(toast(page, notice)).toBeVisible();
    await service.calm();
    await service.letGo();
    await page.waitForTimeout(1000);
    await expectOpen(page, anna);

    // Last case, as a counterpart: a single delay of 2 seconds, with no writing meanwhile, still
    // ends in the linked chat.
    await service.disturb({ ...silence, times: 1, delayMs: 2000 });
    await link.click();
    await expectOpen(page, channel);
  });
}

test('a link to a chat waits until the visitor has signed in', async ({ visits, service }) => {
  const anna = await findChat(service, 'Анна Вересова');
  // A visit begun without openAs has no user yet, so the address has to outlast the signing in.
  const page = await (await visits.begin()).newPage();
  await page.goto(`/m/${anna.id}`);
  await page.getByRole('button', { name: 'Войти', exact: true }).click();
  await page.getByRole('button', { name: '@olshansky' }).click();
  await expectOpen(page, anna);
});

test('links, handles and people can be opened from every page of the app', async ({ openAs, service }) => {
  const channel = await createChat(service, 'channel', 'Прибой', 'priboy');
  const { bot } = await service.as('vera', 'POST /bots', { name: 'Лоцман', username: 'lotsman_bot', description: '' });
  const page = await openAs('olshansky');
  // A window event is lost if nobody listens yet, so the list must be on screen before the first
  // request.
  await expect(list(page)).toContainText('Анна Вересова');

  // The handle is found in spite of the @ and the capital letter, since the channel was created as
  // priboy.
  await ask(page, 'chat-open-handle', { handle: '@Priboy', kind: 'chat' });
  await expectOpen(page, channel);
  await ask(page, 'chat-open-home', {});
  await expectOpen(page, null);
  await ask(page, 'chat-open-message', { chatId: channel.id, messageId: channel.messageId });
  await expectOpen(page, channel);
  await ask(page, 'chat-open-handle', { handle: 'anna', kind: 'chat' });
  await expectOpen(page, await findChat(service, 'Анна Вересова'));
  await ask(page, 'chat-open-channel-link', { url: new URL(`/c/priboy/${channel.messageId}`, page.url()).href });
  await expectOpen(page, channel);

  await ask(page, 'chat-open-handle', { handle: 'lotsman_bot', kind: 'chat' });
  // The id of this chat is not known to the test, so only the text of the pane is checked and not
  // the address.
  await expect(page.locator('.main-pane')).toContainText('Лоцман');
  expect(bot).toMatchObject({ name: 'Лоцман' });

  await ask(page, 'chat-open-handle', { handle: 'nobody_has_this' });
  await expect(toast(page, '@nobody_has_this')).toBeVisible();
});

test('a login opens the channel or person that has it now, also after a look at the former one', async ({
  openAs,
  service,
}) => {
  const channel = await createChat(service, 'channel', 'Прежняя волна', 'volna');
  const person = { statuses: [], settings: {}, privacy: {}, createdAt: new Date().toISOString() };
  await service.put('users', 9001, { ...person, id: 9001, login: 'taksist', username: 'Степан Извозов' });
  const page = await openAs('olshansky');
  await expect(list(page)).toContainText('Анна Вересова');
  await ask(page, 'chat-open-handle', { handle: 'volna', kind: 'chat' });
  await expectOpen(page, channel);
  await ask(page, 'chat-open-handle', { handle: 'taksist', kind: 'chat' });
  // The person is opened under peer: and the user's id, because the test knows no number of a chat
  // with them.
  await expectOpen(page, { id: 'peer:9001', name: 'Степан Извозов' });

  // Both logins have been opened once and now change hands: volna goes to a new channel, taksist
  // from user 9001 to 9002. An app that went by its earlier answers would open the former holders.
  await service.as('vera', `DELETE /chats/${channel.id}`);
  // User 9001 gives up the login before 9002 gets it, so that two people never hold it at once.
  await service.put('users', 9001, { ...person, id: 9001, login: 'izvozov', username: 'Степан Извозов' });
  await service.put('users', 9002, { ...person, id: 9002, login: 'taksist', username: 'Рустам Хозяев' });
  const next = await createChat(service, 'channel', 'Новая волна', 'volna');
  await ask(page, 'chat-open-handle', { handle: 'volna', kind: 'chat' });
  await expectOpen(page, next);
  await ask(page, 'chat-open-handle', { handle: 'taksist', kind: 'chat' });
  await expectOpen(page, { id: 'peer:9002', name: 'Рустам Хозяев' });
});

test('opening a person without a chat creates one that survives a reload', async ({ openAs, service }) => {
  const { users } = (await service.as('olshansky', 'GET /users/search?q=vera')) as { users: { id: number }[] };
  const vera = { id: `peer:${users[0]?.id}`, name: 'Вера Климова' };
  const page = await openAs('olshansky');
  await expect(list(page)).toContainText('Анна Вересова');
  await ask(page, 'chat-open-user', { userId: users[0]?.id });
  await expectOpen(page, vera);
  await page.reload();
  // The same address has to work in a freshly started page, where nothing is left in memory of the
  // request that opened it.
  await expectOpen(page, vera);
});

test('a chat closes when the user loses access to it', async ({ openAs, service }) => {
  // Vera looks up Lev's id because a group takes its members by number.
  const { users } = (await service.as('vera', 'GET /users/search?q=olshansky')) as { users: { id: number }[] };
  const body = { title: 'Ненадолго', memberIds: [users[0]?.id] };
  const { chat } = (await service.as('vera', 'POST /chats/group', body)) as { chat: ServiceChat };
  const page = await openAs('olshansky', { path: `/m/${chat.id}` });
  await expectOpen(page, { id: String(chat.id), name: 'Ненадолго' });
  // Nothing is done on Lev's own page, so the news that the chat is gone has to reach it from the
  // service.
  await service.as('vera', `DELETE /chats/${chat.id}`);
  await expectOpen(page, null);
});

test('at 767 px the chat covers the list, at 768 px both are side by side', async ({ openAs, service }) => {
  const anna = await findChat(service, 'Анна Вересова');
  const page = await openAs('olshansky');
  await page.setViewportSize({ width: 768, height: 800 });
  await choose(page, anna);
  await expectOpen(page, anna);
  await expect(list(page)).toBeVisible();
  // With both side by side, the archive replaces the list and closes the chat as one step, so a
  // single "back" restores the chat.
  await rail(page, 'Архив').click();
  await expect(page).toHaveURL('/m');
  await expect(list(page)).toContainText('Поход на Ладогу');
  await page.goBack();
  await expectOpen(page, anna);

  // One pixel less and the open chat covers the list, without a reload or a new choice.
  await page.setViewportSize({ width: 767, height: 800 });
  await expect(list(page)).toBeHidden();
  await page.goBack();
  await expect(list(page)).toBeVisible();
  await rail(page, 'Меню').click();
  await page.getByRole('dialog', { name: 'Меню' }).getByRole('button', { name: 'Архив' }).click();
  await expect(list(page)).toContainText('Поход на Ладогу');
  // The archive was reached through the menu, yet one step back is enough. The closed menu must
  // not cost a second one.
  await page.goBack();
  await expect(list(page)).toContainText(anna.name);
});

test('the settings lead back to the open chat step by step', async ({ openAs, service }) => {
  const anna = await findChat(service, 'Анна Вересова');
  const page = await openAs('olshansky');
  await choose(page, anna);
  // Walks the same way twice, by Escape and by "back": devices, settings, chat. The first round
  // must end with the chat open, because the second starts from there.
  for (const stepBack of [() => page.keyboard.press('Escape'), () => page.goBack()]) {
    await rail(page, 'Настройки').click();
    await page.getByRole('button', { name: /^Устройства/ }).click();
    await expect(page).toHaveURL('/settings/devices');
    await stepBack();
    await expect(page).toHaveURL('/settings');
    await stepBack();
    await expectOpen(page, anna);
  }
});

test('the phone’s back button closes one thing at a time and finally leaves the app', async ({
  openShellAs,
  service,
}) => {
  const anna = await findChat(service, 'Анна Вересова');
  const { page, shell } = await openShellAs('olshansky');
  // Counts as left as soon as the app has asked the phone to minimize it. The calls add up over
  // the whole test.
  const hasLeft = () => shell.calls.some(({ method }) => method === 'minimizeApp');
  await choose(page, anna);
  await expectOpen(page, anna);
  await shell.pressBack();
  await expectOpen(page, null);

  await rail(page, 'Меню').click();
  await page.getByRole('button', { name: 'Архив' }).last().click();
  // The menu is opened again on top of the archive, so the next two presses have separate things
  // to close: first the menu, then the archive.
  await rail(page, 'Меню').click();
  await shell.pressBack();
  await expect(page.getByRole('dialog', { name: 'Меню' })).toHaveCount(0);
  await expect(list(page)).toContainText('Поход на Ладогу');
  await shell.pressBack();
  await expect(list(page)).toContainText(anna.name);
  // As the calls add up, false here proves that none of the earlier presses left the app.
  expect(hasLeft()).toBe(false);
  await shell.pressBack();
  await expect.poll(hasLeft).toBe(true);
});

test('after a tap, no frame stands around the chat that the user has left, but the keys bring it back', async ({
  openShellAs,
}) => {
  const { page, shell } = await openShellAs('olshansky');
  const row = list(page).getByRole('group', { name: 'Анна Вересова' });
  await row.tap();
  const field = editor(page);
  await field.tap();
  // Typing counts as use of the keyboard, after which a browser may draw an outline around
  // whatever a script focuses next.
  await field.pressSequentially('Буду');
  await page.getByRole('button', { name: 'Отправить', exact: true }).tap();
  await expect(field).toBeFocused();
  await shell.pressBack();
  // The focus does return to the row, for the sake of the keys, but without a visible frame. The
  // arrow key then moves on from this row, and the frame appears.
  await expect(row).toBeFocused();
  await expect(row).toHaveCSS('outline-style', 'none');
  await page.keyboard.press('ArrowDown');
  await expect(list(page).locator('[data-chat-id]:focus')).toHaveCSS('outline-style', 'solid');
});

test('links from outside open in the phone’s app, each only once', async ({ openShellAs, service }) => {
  const [anna, igor] = [await findChat(service, 'Анна Вересова'), await findChat(service, 'Игорь Ладогин')];
  const { page, shell } = await openShellAs('olshansky');
  await expect(list(page)).toContainText(anna.name);
  await shell.openUrl(`talchat://chat/${anna.id}`);
  await expectOpen(page, anna);
  // The scheme is written with a capital on purpose, since case has no meaning there. This form
  // names the person by login instead of the chat by id.
  await shell.openUrl('Talchat://u/igor');
  await expectOpen(page, igor);
  // A link without an id must not keep the next one from opening. That one arrives as another
  // event and repeats the first address, which has to work again after Igor's chat.
  await shell.openUrl('talchat://chat/');
  await shell.dispatch('chatDeepLink', { url: `talchat://chat/${anna.id}` });
  await expectOpen(page, anna);

  shell.phone.launchUrl = `talchat://chat/${igor.id}`;
  await page.goto('/m');
  await expectOpen(page, igor);
  await shell.pressBack();
  // The phone may end the app in the background. The next start is then in a new tab.
  await page.evaluate(() => sessionStorage.clear());
  // The link to Igor was used at the previous start and must not open again. With the session
  // storage emptied, the app cannot learn that from there.
  await page.reload();
  await expect(list(page)).toContainText(anna.name);
  await expectOpen(page, null);

  // This link waits in the phone while the app is in the background and has to be picked up on its
  // return, without a new start.
  shell.phone.pendingLink = `talchat://chat/${anna.id}`;
  await shell.pause();
  await shell.resume();
  await expectOpen(page, anna);
});
