/** What a page shows of a group is still true after others have changed it, also while the page was away. */

import type { Page } from '@playwright/test';
import { button, editor } from '../support/app-parts.ts';
import { expect, test } from '../support/fixtures.ts';
import type { ServiceControl } from '../support/service-control.ts';

const profileOf = (page: Page) => page.getByRole('complementary', { name: /^Профиль/ });

/**
 * Makes olshansky the owner and the given users members; without logins he is alone in the group.
 * The ids are kept by login, as text, and turned into numbers for the request.
 */
async function createGroup(service: ServiceControl, ...logins: string[]) {
  const ids = Object.fromEntries(await Promise.all(logins.map(async (login) => [login, await service.idOf(login)])));
  const memberIds = Object.values(ids).map(Number);
  const { chat } = await service.as('olshansky', 'POST /chats/group', { title: 'Стройка', memberIds });
  const chatId = String((chat as { id: number }).id);
  // The tilde stands for the path of the group: with chat 12, "DELETE ~/members/7" becomes "DELETE
  // /chats/12/members/7". These calls go to the service as olshansky and not through the page
  // under test.
  const change = (call: string, body?: object) => service.as('olshansky', call.replace('~', `/chats/${chatId}`), body);
  return { chatId, ids, change };
}

/** Does something while the page has no network. */
async function whileAway(page: Page, service: ServiceControl, work: () => Promise<unknown>): Promise<void> {
  // Offline comes before the sockets are dropped, so the page cannot connect again and hear of the
  // work. The work itself can still reach the service, as its calls do not use the network of the
  // page.
  await page.context().setOffline(true);
  await service.dropSockets();
  await work();
  await page.context().setOffline(false);
}

async function openSettings(page: Page): Promise<void> {
  await button(page, 'Действия с чатом').click();
  await page.getByRole('menuitem', { name: 'Настройки чата' }).click();
}

test('the settings of a group show what others have changed, also while the page was away', async ({
  openAs,
  service,
}) => {
  const { chatId, ids, change } = await createGroup(service, 'anna', 'igor', 'pavel');
  for (const kind of ['topics', 'statuses']) {
    // The labels are created one after the other, which fixes their order.
    for (const title of ['Кровля', 'Окна']) await change(`POST ~/${kind}`, { title });
  }
  const page = await openAs('olshansky', { path: `/m/${chatId}` });
  await openSettings(page);
  await button(page, /^Темы/).click();
  // Matches the bins of topics and of statuses, so the same locator counts whichever section is
  // open.
  const bins = page.getByTitle(/^Удалить (тему|статус)$/);
  // Deletes the first entry that the service lists, without touching the page. The reply holds its
  // list under the name of the kind, "topics" or "statuses".
  const removeFirst = async (kind: string) => {
    const [label] = (await change(`GET ~/${kind}`))[kind] as { id: number }[];
    await change(`DELETE ~/${kind}/${label?.id}`);
  };
  await expect(bins).toHaveCount(2);
  // The list can move under the press, so the question names the topic.
  await bins.first().click();
  // The first bin belongs to "Окна", although this topic was created second.
  await expect(page.getByRole('dialog', { name: 'Окна' })).toContainText('Удалить тему чата?');
  await button(page, 'Отмена').click();
  await removeFirst('topics');
  await expect(bins).toHaveCount(1);
  await page.keyboard.press('Escape');
  await button(page, /^Статусы/).click();
  await expect(bins).toHaveCount(2);
  await removeFirst('statuses');
  await expect(bins).toHaveCount(1);
  // The first status went while the page was connected. This one goes during a break, so the page
  // has to find out about it after its return.
  await whileAway(page, service, () => removeFirst('statuses'));
  await expect(bins).toHaveCount(0);

  await page.keyboard.press('Escape');
  await button(page, /^Участники/).click();
  const members = page.getByRole('dialog').getByRole('listitem');
  // Three invited members and the owner.
  await expect(members).toHaveCount(4);
  // One break holds both a removal and a new role, so the page must catch up with who is in the
  // list as well as with what its rows say.
  await whileAway(page, service, async () => {
    await change(`DELETE ~/members/${ids.igor}`);
    await change(`PATCH ~/members/${ids.anna}`, { role: 'admin' });
  });
  await expect(members).toHaveCount(3);
  await expect(members.filter({ hasText: 'Анна' })).toContainText('Админ');

  await page.keyboard.press('Escape');
  // One Escape leaves the section of members, the other closes the settings, which are then opened
  // again without a network.
  await page.keyboard.press('Escape');
  await whileAway(page, service, async () => {
    await openSettings(page);
    await expect(page.getByRole('alert')).toContainText('Не удалось загрузить участников');
    // The list cannot be loaded now, but the number is known from before: four members less igor.
    await expect(button(page, /^Участники/)).toContainText('3');
  });
  // The error has to go away by itself once the network is back, with nothing pressed and the
  // settings still open.
  await expect(page.getByRole('alert')).toHaveCount(0);
  await button(page, /^Участники/).click();
  await expect(members).toHaveCount(3);
});

test('who is no longer an admin returns from the invites to the settings', async ({ openAs, service }) => {
  const { chatId, ids, change } = await createGroup(service, 'anna');
  await change(`PATCH ~/members/${ids.anna}`, { role: 'admin' });
  const page = await openAs('anna', { path: `/m/${chatId}` });
  await openSettings(page);
  await button(page, /^Ссылки-приглашения/).click();
  await expect(button(page, 'Создать ссылку')).toBeVisible();
  await change(`PATCH ~/members/${ids.anna}`, { role: 'member' });
  // This button belongs to the first view of the settings, so seeing it means that the section of
  // invites has been left.
  await expect(button(page, /^Участники/)).toBeVisible();
});

test('an open list of invites counts who has come in by them', async ({ openAs, service }) => {
  const { chatId, change } = await createGroup(service);
  // The token serves twice: anna joins by it, and the question before the deletion has to show it.
  const token = String(((await change('POST ~/invites')).invite as { token: string }).token);
  const page = await openAs('olshansky', { path: `/m/${chatId}` });
  await openSettings(page);
  await button(page, /^Ссылки-приглашения/).click();
  await expect(page.getByText('использований: 0')).toBeVisible();
  await service.as('anna', `POST /invites/${token}/join`);
  await expect(page.getByText('использований: 1')).toBeVisible();
  // The list can move under the press, so the question names the link.
  await page.getByTitle('Удалить ссылку').click();
  await expect(page.getByRole('dialog', { name: 'Подтвердите действие' })).toContainText(token);
});

test('nobody is offered as a member after their removal', async ({ openAs, service }) => {
  const { chatId, ids, change } = await createGroup(service, 'anna', 'igor', 'pavel');
  const page = await openAs('olshansky', { path: `/m/${chatId}` });
  const offered = page.getByRole('option');
  await editor(page).fill('@');
  // One option for each member of the group, the owner included: four now, three without igor, two
  // without pavel.
  await expect(offered).toHaveCount(4);
  await change(`DELETE ~/members/${ids.igor}`);
  await expect(offered).toHaveCount(3);
  // Closes the suggestions, so that the removal during the break has to be known when they open
  // anew.
  await editor(page).fill('');
  await whileAway(page, service, () => change(`DELETE ~/members/${ids.pavel}`));
  await expect(page.getByText('группа • 2 участника')).toBeVisible();
  // The header already knows of two members. The extra second lets a late reply arrive, which must
  // not bring pavel back.
  await page.waitForTimeout(1000);
  await editor(page).fill('@');
  await expect(offered).toHaveCount(2);

  await page.getByRole('heading', { name: 'Стройка' }).click();
  const row = profileOf(page).getByRole('button', { name: 'Участники' });
  await expect(row).toContainText('2 участника');
  await row.click();
  await expect(profileOf(page).getByText('Анна')).toBeVisible();
  await change(`DELETE ~/members/${ids.anna}`);
  await expect(profileOf(page).getByText('Анна')).toHaveCount(0);
  await expect(profileOf(page).getByText('1 участник').first()).toBeVisible();
});

test('the members of an open group are read once after a break, and not with every list of chats', async ({
  openAs,
  service,
}) => {
  const { chatId, change } = await createGroup(service, 'anna');
  // A public group is read over the socket only for its members.
  await change('PATCH ~', { visibility: 'public' });
  // The page starts at the login address so that the listener is in place before the group is
  // opened; it would miss a socket that existed earlier.
  const page = await openAs('olshansky', { path: '/login' });
  let lists = 0;
  let readings = 0;
  page.on('websocket', (socket) =>
    socket.on('framesent', ({ payload }) => {
      // Frames are told apart by their JSON text. The closing quote after the id limits the second
      // count to the group itself: "/chats/12/members" and "/chats/123" do not count for chat 12.
      lists += Number(payload.includes('"path":"/chats?'));
      readings += Number(payload.includes(`"path":"/chats/${chatId}"`));
    }),
  );
  await page.goto(`/m/${chatId}`);
  await expect(editor(page)).toBeVisible();
  await page.waitForTimeout(3000); // Long enough for what is read at the start.
  // What was read while the page was starting does not count; from here on, the return from the
  // break accounts for one reading.
  readings = 0;
  await whileAway(page, service, () => change('PATCH ~', { title: 'Ремонт' }));
  await expect(page.getByRole('heading', { name: 'Ремонт' })).toBeVisible();
  lists = 0;
  // The event makes the page ask for the list of chats again without a real break. The count of
  // readings is not reset before it, so the one from the break must remain the only one.
  await page.evaluate(() => void dispatchEvent(new Event('online')));
  await expect.poll(() => lists).toBeGreaterThan(0);
  await page.waitForTimeout(1000); // Long enough for another reading.
  expect(readings).toBe(1);
});

test('who is removed from a group cannot go on reading who its members are', async ({ openAs, service }) => {
  const { chatId, ids, change } = await createGroup(service, 'anna', 'igor', 'pavel');
  const page = await openAs('igor', { path: `/m/${chatId}` });
  await page.getByRole('heading', { name: 'Стройка' }).click();
  await profileOf(page).getByRole('button', { name: 'Участники' }).click();
  await expect(profileOf(page).getByText('Анна')).toBeVisible();
  await change(`DELETE ~/members/${ids.igor}`);
  await expect(profileOf(page)).toHaveCount(0);
});

test('a removed member leaves the profile of the group, also beside a bot with the same number', async ({
  openAs,
  service,
}) => {
  const { chatId, ids, change } = await createGroup(service, 'anna', 'igor');
  let botId = 0;
  // Creates bots until their number reaches that of anna: if hers were 3, the bots would get 1, 2
  // and 3. The counter keeps their usernames apart.
  for (let count = 0; botId < Number(ids.anna); count += 1) {
    const { bot } = await service.as('olshansky', 'POST /bots', { name: 'Сторож', username: `guard_${count}` });
    botId = (bot as { id: number }).id;
  }
  // The loop also ends when a bot gets a higher number than anna. Then the test has to stop here,
  // because the clash of numbers would not exist.
  expect(String(botId)).toBe(ids.anna);
  await change('POST ~/members', { memberIds: [{ id: botId, type: 'bot' }] });
  const page = await openAs('igor', { path: `/m/${chatId}` });
  await page.getByRole('heading', { name: 'Стройка' }).click();
  await profileOf(page).getByRole('button', { name: 'Участники' }).click();
  const members = profileOf(page).getByRole('region', { name: 'Участники' });
  await expect(members.getByText('Анна')).toBeVisible();
  await change(`DELETE ~/members/${ids.anna}`);
  await expect(members.getByText('Анна')).toHaveCount(0);
  // The bot has the same number as anna, so a removal that went by the number alone would have
  // taken it away, too.
  await expect(members.getByText('Сторож')).toBeVisible();
});
