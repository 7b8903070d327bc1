/*
 * Exercises chats, topics, pins, blocking and group membership through the real interface, with
 * accounts acting side by side. Each test prepares its data by calling the service as some
 * account, then opens pages as the same or other accounts and checks what they show. Changes made
 * through the service while a page is open test live updates, so the page must be showing the
 * relevant view before the change is sent. Checks that something is absent pass immediately on a
 * page that has not caught up, which is why many of them follow a wait or a positive check.
 */
import type { Page } from '@playwright/test';
import { article, button, editor, row } from '../support/app-parts.ts';
import { expect, test } from '../support/fixtures.ts';

const messages = (page: Page) => page.getByRole('log', { name: 'Сообщения' });
/**
 * The casts check nothing at run time: a reply without the key throws here on reading id, rather
 * than sending an undefined id into a later path.
 */
const idOf = (reply: Record<string, unknown>, key: string) => (reply[key] as { id: number }).id;

test('a visitor reads a public channel, and becomes a member by subscribing', async ({ openAs, service }) => {
  // The remainder keeps at most eight digits of the clock, so 1700000012345 gives birds12345. Runs
  // close together get different logins, and values repeat only after about 28 hours.
  const login = `birds${Date.now() % 1e8}`;
  const made = await service.as('anna', 'POST /chats/channel', { title: 'Птицы у реки', description: '', login });
  const chatId = idOf(made, 'chat');
  await service.as('anna', `PATCH /chats/${chatId}`, { visibility: 'public' });
  await service.as('anna', `POST /chats/${chatId}/messages`, {
    body: 'Прилетели свиристели',
    clientId: `pending-${login}`,
  });

  const page = await openAs('vera', { path: `/c/${login}` });
  await button(page, 'Открыть').click();
  await expect(messages(page)).toContainText('Прилетели свиристели');
  await button(page, 'Подписаться').click();
  await expect(button(page, 'Подписаться')).toHaveCount(0);
  await expect(messages(page)).toContainText('Прилетели свиристели');
  await expect(row(page, 'Птицы у реки')).toBeVisible();

  // Sent while the page is open, so the text has to arrive without a reload. The clientId differs
  // from that of the first message.
  await service.as('anna', `POST /chats/${chatId}/messages`, { body: 'И снегири', clientId: `pending-2-${login}` });
  await expect(messages(page)).toContainText('И снегири');
  await page.reload();
  await expect(page.getByRole('heading', { name: 'Птицы у реки' })).toBeVisible();
  await expect(button(page, 'Подписаться')).toHaveCount(0);

  // An answer without the channel says nothing about the membership.
  await page.route(/\/public\/chats\/\d+$/, (route) => route.fulfill({ json: {} }));
  // Registered before the reload and awaited after it, because a wait that begins later could miss
  // the response.
  const answer = page.waitForResponse(/\/public\/chats\/\d+$/);
  await page.reload();
  await answer;
  // The response has arrived, but the page may not have acted on it yet. A count of zero would
  // pass at once, so this pause gives a wrongly shown editor time to appear.
  await page.waitForTimeout(500);
  await expect(editor(page)).toHaveCount(0);
});

test('a bot answers after it was started', async ({ openAs, service }) => {
  const page = await openAs('vera');
  await button(page, 'Поиск').click();
  await page.getByRole('textbox', { name: 'Поиск' }).fill('Мелочи');
  await page
    .getByRole('region', { name: 'Глобальный поиск' })
    .getByRole('button', { name: /Мелочи/ })
    .click();
  await expect(editor(page)).toHaveCount(0);
  await button(page, 'Запустить').click();
  await expect(messages(page)).toContainText('Здравствуйте, Вера');
  // The exact match ignores longer messages that merely contain the command, and the count of one
  // also catches a command sent twice.
  await expect(messages(page).getByText('/start', { exact: true })).toHaveCount(1);
  await expect(row(page, 'Мелочи')).toBeVisible();

  // The owner of a bot is a member of its chat from the start. This chat is still empty.
  const username = `bot${Date.now() % 1e8}`;
  const { chatId } = (await service.as('vera', 'POST /bots', { name: 'Эхо', username })).bot as { chatId: number };
  await row(page, 'Эхо').click();
  // The closing anchor keeps chat 12 from being accepted when the address ends in 123.
  await expect(page).toHaveURL(new RegExp(`/m/${chatId}$`));
  await button(page, 'Запустить').click();
  await expect(messages(page).getByText('/start', { exact: true })).toHaveCount(1);
  await expect(editor(page)).toBeVisible();
});

test('a topic shows only its own messages, from its creation to its deletion', async ({ openAs, service }) => {
  const { data } = await service.as('igor', 'GET /me');
  const memberIds = [idOf(data as Record<string, unknown>, 'user')];
  const chatId = idOf(await service.as('anna', 'POST /chats/group', { title: 'Сад', memberIds }), 'chat');
  await service.as('anna', `POST /chats/${chatId}/topics`, { title: 'Яблони', color: '#00A500' });

  const anna = await openAs('anna', { path: `/m/${chatId}` });
  await button(anna, 'Действия с чатом').click();
  await anna.getByRole('menuitem', { name: 'Настройки чата' }).click();
  await anna.getByRole('button', { name: /^Темы/ }).click();
  await anna.getByPlaceholder('Название темы').fill('Груши');
  await button(anna, 'Создать тему').click();
  // One topic came from the service and one from the form, so two delete buttons show that the new
  // topic was saved beside the old one.
  await expect(anna.getByTitle('Удалить тему')).toHaveCount(2);
  await anna.getByRole('dialog').getByRole('button', { name: 'Назад' }).click();
  await button(anna, 'Закрыть').click();

  const igor = await openAs('igor', { path: `/m/${chatId}` });
  // Leaves the page in the chosen topic. Waiting for the text to show keeps the next call from
  // switching topics while a message is still on its way.
  const write = async (page: Page, topic: string, text: string) => {
    await button(page, topic).click();
    await editor(page).fill(text);
    await editor(page).press('Enter');
    await expect(messages(page)).toContainText(text);
  };
  // Igor chooses the topic before anything is written, so the messages reach him live and must be
  // filtered as they arrive.
  await button(igor, 'Яблони').click();
  await write(anna, 'Груши', 'Дюшес');
  await write(anna, 'Все', 'Обо всём');
  await write(anna, 'Яблони', 'Белый налив');
  // This message was written last, so seeing it suggests the other two have had their chance to
  // arrive. Without this check, the next one would pass on an empty list.
  await expect(messages(igor)).toContainText('Белый налив');
  await expect(messages(igor)).not.toContainText(/Дюшес|Обо всём/);
  await button(igor, 'Все').click();
  for (const text of ['Дюшес', 'Обо всём', 'Белый налив']) await expect(messages(igor)).toContainText(text);

  // Igor goes back into the topic so that it is deleted while he is viewing it.
  await button(igor, 'Яблони').click();
  const { topics } = (await service.as('anna', `GET /chats/${chatId}/topics`)) as { topics: Record<string, unknown>[] };
  const apples = topics.find(({ title }) => title === 'Яблони');
  await service.as('anna', `DELETE /chats/${chatId}/topics/${String(apples?.id)}`);
  await expect(button(igor, 'Яблони')).toHaveCount(0);
  // This text was written outside the topic, so its appearance proves that the view fell back to
  // the whole chat. The next check shows that the messages of the deleted topic went with it.
  await expect(messages(igor)).toContainText('Обо всём');
  await expect(messages(igor)).not.toContainText('Белый налив');
});

test('the bar of pinned messages begins with the latest pin, and shows their latest text', async ({
  openAs,
  service,
}) => {
  const chatId = idOf(await service.as('anna', 'POST /chats/group', { title: 'Двор', memberIds: [] }), 'chat');
  // Ids in the order of pinning, so pinned[1] is the latest pin. The loop awaits each request in
  // turn to keep that order.
  const pinned: number[] = [];
  for (const body of ['Уборка в субботу', 'Ключ у вахтёра']) {
    const clientId = `pending-${pinned.length}-${chatId}`;
    const id = idOf(await service.as('anna', `POST /chats/${chatId}/messages`, { body, clientId }), 'message');
    await service.as('anna', `POST /chats/${chatId}/pins/${id}`, { pinned: true, scope: 'all' });
    pinned.push(id);
  }
  const page = await openAs('anna', { path: `/m/${chatId}` });
  await expect(button(page, 'Закреплённое 1/2 Ключ у вахтёра')).toBeVisible();
  // The first loads must finish before chat requests start to fail. The pattern below covers
  // /chats and /chats/12, with or without a query, but not deeper paths such as
  // /chats/12/messages.
  await page.waitForLoadState('networkidle');
  // The edit event alone must update the bar, because an open chat is not loaded again.
  await service.disturb({ path: '^/chats(/\\d+)?(\\?|$)', method: 'GET', status: 503, times: 100 });
  await service.as('anna', `PATCH /messages/${pinned[1]}`, { body: 'Ключ у соседей' });
  await expect(button(page, 'Закреплённое 1/2 Ключ у соседей')).toBeVisible();
  // Going back moves from the latest pin, 1/2, to the older one, 2/2.
  await button(page, 'Предыдущее').click();
  await expect(button(page, 'Закреплённое 2/2 Уборка в субботу')).toBeVisible();
  // Removes the pin that is not on display. One pin remains, so the label loses its counter.
  await service.as('anna', `POST /chats/${chatId}/pins/${pinned[1]}`, { pinned: false, scope: 'all' });
  await expect(button(page, 'Закреплённое Уборка в субботу')).toBeVisible();
});

test('the user can write to a person again after unblocking them', async ({ openAs, service }) => {
  const { data } = await service.as('gleb', 'GET /me');
  const userId = idOf(data as Record<string, unknown>, 'user');
  const chatId = idOf(await service.as('olga', 'POST /chats/private', { userId }), 'chat');
  await service.as('olga', `POST /chats/${chatId}/messages`, { body: 'Завтра зайду', clientId: 'pending-olga' });
  await service.as('olga', `POST /users/${userId}/block`, { blocked: true });

  const page = await openAs('olga', { path: `/m/${chatId}` });
  await expect(page.getByText('Вы заблокировали этого пользователя.')).toBeVisible();
  await expect(editor(page)).toHaveCount(0);
  // A locator is looked up anew at each use, so this one serves both openings of the menu.
  const edit = page.getByRole('menuitem', { name: 'Редактировать' });
  await article(page, 'Завтра зайду').click({ button: 'right' });
  // Proves that the menu is open; otherwise the missing edit item below could just mean that no
  // menu had appeared yet.
  await expect(page.getByRole('menuitem', { name: 'Копировать текст' })).toBeVisible();
  await expect(edit).toHaveCount(0);
  await page.keyboard.press('Escape');
  await button(page, 'Разблокировать').click();
  await expect(editor(page)).toBeVisible();
  await article(page, 'Завтра зайду').click({ button: 'right' });
  await expect(edit).toBeVisible();
});

test('the keyboard goes on where a button has disappeared', async ({ openAs, service }) => {
  const memberIds = [Number(await service.idOf('igor')), Number(await service.idOf('marina'))];
  const { chat } = await service.as('anna', 'POST /chats/group', { title: 'Озеро', memberIds });
  const page = await openAs('anna', { path: `/m/${(chat as { id: number }).id}` });
  // The code that watches the focus comes with the stories.
  await page.getByRole('region', { name: 'Истории' }).waitFor();
  // Pressing Enter on a locator focuses it first, so the whole path runs by keyboard and focus has
  // a known place before each button vanishes.
  await button(page, 'Действия с чатом').press('Enter');
  await page.getByRole('menuitem', { name: 'Настройки чата' }).press('Enter');
  const section = page.getByRole('dialog').getByRole('button', { name: /^Участники/ });
  await section.press('Enter');
  await button(page, 'Назначить админом: Игорь Ладогин').press('Enter');
  await button(page, 'Продолжить').press('Enter');
  // The promote button is gone after confirmation, and focus must land on the button that took its
  // place in the same row.
  await expect(button(page, 'Снять с роли: Игорь Ладогин')).toBeFocused();
  await button(page, 'Удалить: Игорь Ладогин').press('Enter');
  await button(page, 'Продолжить').press('Enter');
  // Here the whole row disappears, so focus moves to the next member, Marina.
  await expect(button(page, 'Марина Снежина @marina')).toBeFocused();
  await button(page, 'Назад').press('Enter');
  await expect(section).toBeFocused();
});

test('a list does not move while its rows disappear elsewhere', async ({ openAs, service }) => {
  const logins = ['igor', 'marina', 'olshansky', 'dasha', 'gleb', 'vera'];
  // Promise.all keeps the order of the logins, so memberIds[0] is Igor whichever lookup finishes
  // first.
  const memberIds = await Promise.all(logins.map(async (login) => Number(await service.idOf(login))));
  const { chat } = await service.as('anna', 'POST /chats/group', { title: 'Озеро', memberIds });
  const { id } = chat as { id: number };
  const page = await openAs('anna', { path: `/m/${id}` });
  // The low window makes the member list overflow, so there is something to scroll.
  await page.setViewportSize({ width: 1280, height: 400 });
  await page.getByRole('region', { name: 'Истории' }).waitFor();
  await button(page, 'Действия с чатом').press('Enter');
  await page.getByRole('menuitem', { name: 'Настройки чата' }).press('Enter');
  await page
    .getByRole('dialog')
    .getByRole('button', { name: /^Участники/ })
    .press('Enter');

  await button(page, 'Удалить: Игорь Ладогин').focus();
  // Wheel events go to whatever lies under the mouse, so the pointer must be over the list before
  // scrolling. Focus stays in Igor's row, which scrolls out of view.
  await button(page, 'Удалить: Игорь Ладогин').hover();
  await page.mouse.wheel(0, 2000);
  const last = page.getByRole('button', { name: /^Удалить: / }).last();
  // A ratio of 1 demands that the whole button is visible, which confirms that the list has
  // reached its end before the row is removed.
  await expect(last).toBeInViewport({ ratio: 1 });
  await service.as('anna', `DELETE /chats/${id}/members/${memberIds[0]}`);
  await expect(button(page, 'Марина Снежина @marina')).toBeFocused();
  // Focus has moved to a row near the top, which could have pulled the list up with it. The last
  // button must still be fully visible.
  await expect(last).toBeInViewport({ ratio: 1 });
});

test('whoever loses the open group learns why, but not whoever has left or deleted it', async ({ openAs, service }) => {
  const memberIds = await Promise.all(['igor', 'marina', 'gleb'].map((login) => service.idOf(login).then(Number)));
  const id = idOf(await service.as('anna', 'POST /chats/group', { title: 'Пристань', memberIds }), 'chat');
  const open = (login: string) => openAs(login, { path: `/m/${id}` });
  const pages = await Promise.all([open('anna'), open('igor'), open('marina'), open('gleb')]);
  const [anna, igor, marina, gleb] = pages;
  // Everyone must have the chat open before the first removal, since the test is about losing an
  // open group.
  for (const page of pages) await expect(editor(page)).toBeVisible();
  const reason = (page: Page) => page.getByText('Чат удалён, или вы больше не его участник');
  const told: string[] = [];
  // Starts watching in the background, so even a notice that shows briefly is recorded, which a
  // single check at the end would miss. The empty second handler absorbs the rejection when the
  // notice never appears, as nothing awaits this promise.
  const noteReason = (page: Page, name: string) =>
    void reason(page)
      .waitFor({ timeout: 90_000 })
      .then(
        () => told.push(name),
        () => {},
      );
  for (const [page, name] of [
    [anna, 'anna'],
    [marina, 'marina'],
  ] as const) {
    noteReason(page, name);
    // The news of the deletion overtakes the answer.
    await page.route(new RegExp(`/chats/${id}(/members.*)?(\\?.*)?$`), async (route) => {
      // Only deletions are delayed. The fetch lets the service carry out the deletion at once,
      // while the page gets the answer 1.5 seconds later, after the live event has had time to
      // arrive.
      if (route.request().method() !== 'DELETE') return route.continue();
      const response = await route.fetch();
      await page.waitForTimeout(1500);
      await route.fulfill({ response });
    });
  }

  // Igor is removed by someone else, so he must be told why the chat closed.
  await service.as('anna', `DELETE /chats/${id}/members/${memberIds[0]}`);
  await expect(reason(igor)).toBeVisible();
  await row(marina, 'Пристань').click({ button: 'right' });
  await marina.getByRole('menuitem', { name: 'Выйти' }).click();
  await button(marina, 'Выйти').click();
  await expect(editor(marina)).toHaveCount(0);
  await button(anna, 'Действия с чатом').click();
  await anna.getByRole('menuitem', { name: 'Настройки чата' }).click();
  await button(anna, 'Удалить группу').click();
  await button(anna, 'Продолжить').click();
  // Gleb was still a member when Anna deleted the group, so he gets the notice while she must not.
  await expect(reason(gleb)).toBeVisible();
  await expect(editor(anna)).toHaveCount(0);
  await anna.waitForTimeout(1000); // Long enough for the answer that the group is gone.
  // Comparing the names rather than a count makes a failure show who was told by mistake.
  expect(told).toEqual([]);
});
