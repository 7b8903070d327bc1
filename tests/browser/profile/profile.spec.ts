/*
 * These browser tests check the profile panel and what it shares with the chat list, the open chat
 * and the service. One helper resolves a login to a numeric id and dispatches a window event, and
 * the other returns a locator for the panel. That locator is evaluated afresh at each use, so one
 * variable follows whichever profile is open, even after a reload. Several tests change data
 * behind the page's back, through the service or a second signed-in user, and then expect the page
 * to catch up. A change is first seen to arrive on screen before the next step relies on it.
 */
import type { Page } from '@playwright/test';
import { expect, test } from '../support/fixtures.ts';

/**
 * The pattern matches the start of the accessible name, so the locator does not depend on whose
 * profile is open. Tests therefore keep using it after another person's profile has replaced the
 * first.
 */
const panelOf = (page: Page) => page.getByRole('complementary', { name: /^Профиль/ });

/** Opens a profile in the way a press on a name does. */
async function openProfile(page: Page, login: string) {
  // page.request shares cookies with the page, so the login is resolved for the user who is signed
  // in there.
  const reply = await page.request.get(`/api/chat/handles/${login}`);
  const userId = String(((await reply.json()) as { resolved: { userId: number } }).resolved.userId);
  // A DOM event is not kept for listeners that are added later. The heading of the chat list shows
  // that the app has started; an event sent earlier could be lost, and no panel would open.
  await page.locator('.list-pane').getByRole('heading', { name: 'Чаты' }).waitFor();
  await page.evaluate((id) => {
    window.dispatchEvent(new CustomEvent('chat-open-profile', { detail: { userId: id } }));
  }, userId);
  // The locator is returned without waiting for the panel, so the caller's first expectation or
  // click has to do the waiting.
  return panelOf(page);
}

test('a friend request sends a notice, and both disappear when the request is withdrawn', async ({ openAs }) => {
  const [olga, igor] = await Promise.all([openAs('olga'), openAs('igor', { phone: true })]);
  const profile = await openProfile(olga, 'igor');
  await profile.getByRole('button', { name: 'Добавить в друзья' }).click();
  const notice = igor.locator('.list-pane').getByText('Предлагает добавить вас в друзья');
  await expect(notice).toBeVisible();
  // The clock is replaced before this page opens the profile, so the timers that the panel starts
  // belong to the fake clock. Otherwise runFor below could not hurry the repeated reading.
  await igor.clock.install();
  const asker = await openProfile(igor, 'olga');
  await expect(asker.getByRole('button', { name: 'Принять заявку' })).toBeVisible();

  // The button that reports the sent request also withdraws it, after a question that the next
  // line confirms.
  await profile.getByRole('button', { name: 'Запрос отправлен' }).click();
  await olga.getByRole('button', { name: 'Продолжить' }).click();
  await expect(profile.getByRole('button', { name: 'Добавить в друзья' })).toBeVisible();
  await expect(notice).toHaveCount(0);
  // The open profile of the other person reads the friendship again now and then.
  await igor.clock.runFor(15_000);
  // The fake clock fires the timer, but the answer still travels in real time, so the new button
  // gets its own timeout.
  await expect(asker.getByRole('button', { name: 'Добавить в друзья' })).toBeVisible({ timeout: 5000 });
});

test('data that a person hides disappears from their profile and from this device', async ({ openAs }) => {
  const [lev, marina] = await Promise.all([openAs('olshansky'), openAs('marina')]);
  const profile = await openProfile(lev, 'marina');
  await expect(profile.getByText('+7 900 000-00-03')).toBeVisible();
  await marina.request.put('/api/chat/privacy', { data: { phoneVisibility: 'nobody' } });
  await profile.getByRole('button', { name: 'Назад' }).click();
  // The old panel has to be gone before the profile opens again. Otherwise the checks below could
  // look at the content from before the change.
  await expect(profile).toHaveCount(0);
  await openProfile(lev, 'marina');
  await expect(profile.getByText('+7 900 000-00-03')).toHaveCount(0);
  // Another part of the profile is still shown, so the missing number is not merely the sign of an
  // empty panel.
  await expect(profile.getByText('Подтверждённый')).toBeVisible();
  // The spread copies the stored entries into a plain object, so a single string holds every key
  // and value of localStorage. The number must not be left under any of them.
  const kept = await lev.evaluate(() => JSON.stringify({ ...localStorage }));
  expect(kept).not.toContain('000-00-03');
});

test('the links of a person are found in both forms of the answer', async ({ openAs }) => {
  const lev = await openAs('olshansky');
  // The route has to be in place before the profile opens, because it changes the answer that the
  // panel reads. The real service is still asked, and its status and headers are kept.
  await lev.route('**/get/user/*', async (route) => {
    const response = await route.fetch();
    const body = await response.json();
    // An answer { data: X } and a bare answer X both leave here as { data: { user: X } }, so the
    // page gets the nested form whichever one the service sends.
    await route.fulfill({ response, json: { data: { user: body.data ?? body } } });
  });
  const profile = await openProfile(lev, 'anna');
  await expect(profile.getByRole('button', { name: 'Сайт' })).toBeVisible();
});

test('a known profile is complete before the service answers', async ({ openAs, service }) => {
  const lev = await openAs('olshansky');
  const profile = await openProfile(lev, 'anna');
  const known = ['Сайт', 'День рождения', /Друзья$/].map((name) => profile.getByRole('button', { name }));
  // All three parts must be on screen once before the reload, so that the page has had the data
  // and could keep it.
  for (const part of known) await expect(part).toBeVisible();
  await lev.reload();
  // From here on, requests for users fail. What the second opening shows therefore has to come
  // from what the browser kept across the reload.
  await service.disturb({ path: '/user', times: 20, status: 503 });
  await openProfile(lev, 'anna');
  for (const part of known) await expect(part).toBeVisible();
  await service.calm();
});

test('a person whose name has not loaded can be neither blocked nor alarmed, until the service is back', async ({
  openAs,
  service,
}) => {
  const gleb = await openAs('gleb');
  // The count is high so that repeated attempts by the page go on failing while the checks below
  // run.
  await service.disturb({ path: '/user', times: 100, status: 503 });
  const profile = await openProfile(gleb, 'vera');
  await expect(profile.getByRole('alert')).toContainText('Не удалось загрузить профиль');
  // This comes after the alert on purpose: a panel that is still loading has none of these buttons
  // either, and the check would pass too early. One pattern covers blocking, alarms and
  // friendship.
  await expect(profile.getByRole('button', { name: /Заблокировать|тревог|дружб/ })).toHaveCount(0);
  await service.calm();
  // Nothing is pressed or reloaded after the service recovers, so the open panel has to try again
  // by itself.
  await expect(profile.getByRole('button', { name: 'Заблокировать' })).toBeVisible();
  await expect(profile.getByRole('alert')).toHaveCount(0);
});

test('a picture leads to its message in another chat, and the back button returns through the profiles', async ({
  openAs,
}) => {
  const lev = await openAs('olshansky');
  // Another chat is opened first, so that following the picture at the end has to switch chats.
  await lev.locator('.list-pane').getByText('Семья').first().click();
  const profile = await openProfile(lev, 'elena');
  // The press leads from one profile to a second one, and the same locator now finds the second.
  await profile.getByTitle('Открыть профиль').click();
  await expect(profile.getByRole('heading', { name: 'Сергей Ольшанский' })).toBeVisible();
  // Each Escape goes back one step: from the second profile to the first, then from the first to
  // no profile. The heading is awaited in between, so the second press cannot come before the
  // first has worked.
  await lev.keyboard.press('Escape');
  await expect(profile.getByRole('heading', { name: 'Елена Ольшанская' })).toBeVisible();
  await lev.keyboard.press('Escape');
  await expect(profile).toHaveCount(0);

  await openProfile(lev, 'anna');
  await profile.getByRole('button', { name: 'Медиа, файлы и ссылки' }).click();
  await profile.getByRole('tabpanel').getByRole('button').first().click();
  await lev.getByRole('button', { name: 'Дополнительные действия' }).click();
  await lev.getByRole('menuitem', { name: 'Открыть в чате' }).click();
  // Going to the message must also close the profile, and the header below shows that the main
  // pane now holds the other chat.
  await expect(profile).toHaveCount(0);
  await expect(lev.locator('.main-pane header').getByText('Анна Вересова')).toBeVisible();
});

test('a person without a chat stays blocked until the user unblocks them', async ({ openAs }) => {
  const gleb = await openAs('gleb');
  const profile = await openProfile(gleb, 'vera');
  await profile.getByRole('button', { name: 'Заблокировать' }).click();
  await gleb.getByRole('button', { name: 'Продолжить' }).click();
  await expect(profile.getByText('Звонки недоступны: пользователь заблокирован')).toBeVisible();
  // The reload discards what the page held in memory, so the block must be known without it, and
  // without a chat that could carry it.
  await gleb.reload();
  await openProfile(gleb, 'vera');
  await profile.getByRole('button', { name: 'Разблокировать' }).click();
  await expect(profile.getByRole('button', { name: 'Аудиозвонок: Вера Климова' })).toBeEnabled();
});

test('somebody who was blocked on another device stays blocked without their chat', async ({ openAs, service }) => {
  const anna = await openAs('anna');
  await anna.locator('.list-pane').getByText('Марина Снежина').last().click();
  const marina = await service.idOf('marina');
  // The block goes straight to the service under the same account, as it would from another
  // device. The page has to learn of it while its chat is open.
  await service.as('anna', `POST /users/${marina}/block`, { blocked: true });
  await expect(anna.getByText('Вы заблокировали этого пользователя.')).toBeVisible();
  const { chats } = (await service.as('anna', 'GET /chats')) as { chats: { id: number; peer?: { id: number } }[] };
  // A peer is optional in the list of chats, hence the question mark. Its id is a number while
  // idOf gives a string, so the two are compared as strings.
  const chat = chats.find(({ peer }) => String(peer?.id) === marina);
  // The other person deletes the chat, which takes it away from the page as well. The block must
  // outlive it.
  await service.as('marina', `DELETE /chats/${chat?.id}`);
  await expect(anna.getByText('Выберите чат')).toBeVisible();
  const profile = await openProfile(anna, 'marina');
  await expect(profile.getByRole('button', { name: 'Разблокировать' })).toBeVisible();
  // The chat no longer exists, so the address names the person instead of a chat id.
  await anna.goto(`/m/peer:${marina}`);
  await anna.getByRole('button', { name: 'Разблокировать' }).click();
  await expect(anna.getByRole('textbox', { name: 'Сообщение' })).toBeVisible();
  await anna.reload();
  await expect(anna.getByRole('textbox', { name: 'Сообщение' })).toBeVisible();
});

test('a chat that is deleted from its profile closes', async ({ openAs }) => {
  const gleb = await openAs('gleb');
  const profile = await openProfile(gleb, 'nina');
  // Without a chat there is nothing to delete, so the button is missing until the friend request
  // below.
  await expect(profile.getByRole('button', { name: 'Удалить чат' })).toHaveCount(0);
  await profile.getByRole('button', { name: 'Добавить в друзья' }).click();
  // The friend request has created a chat by its notice.
  await profile.getByRole('button', { name: 'Удалить чат' }).click();
  await gleb.getByRole('button', { name: 'Удалить у всех' }).click();
  await expect(profile).toHaveCount(0);
  await expect(gleb.locator('.list-pane').getByText('Нина Фёдоровна')).toHaveCount(0);
});

test('a profile that stays open leads on after its chat was deleted and a friend request withdrawn elsewhere', async ({
  openAs,
  service,
}) => {
  const [olgaId, igorId] = [await service.idOf('olga'), await service.idOf('igor')];
  const { chat } = await service.as('olga', 'POST /chats/private', { userId: Number(igorId) });
  await service.as('olga', `POST /chats/${(chat as { id: number }).id}/messages`, { body: 'Здравствуйте' });
  const page = await openAs('igor');
  await expect(page.locator('.list-pane').getByText('Здравствуйте')).toBeVisible();
  // Any friendship between the two is ended first, so that the new request starts from a known
  // state.
  await page.request.post('/api/profile/friends/remove', { data: { user_id: Number(olgaId) } });
  const olga = await openAs('olga');
  // Both steps go out with the requester's own cookies and name the other person, so 'add' asks
  // for the friendship and 'remove' withdraws the request.
  const befriend = (step: string) =>
    olga.request.post(`/api/profile/friends/${step}`, { data: { user_id: Number(igorId) } });
  expect((await befriend('add')).ok()).toBe(true);
  const profile = await openProfile(page, 'olga');
  const accept = profile.getByRole('button', { name: 'Принять заявку' });
  await expect(accept).toBeVisible();
  // The request is withdrawn without touching the page, where the button to accept can still be
  // shown. Pressing it must end in a message and the button for strangers, not in a friendship.
  await befriend('remove');
  await accept.click();
  await expect(page.getByText('Заявка отозвана')).toBeVisible();
  await expect(profile.getByRole('button', { name: 'Добавить в друзья' })).toBeVisible();

  // The chat vanishes while the profile stays open. The button to open a chat must then lead to a
  // usable one instead of the deleted id.
  await service.as('igor', `DELETE /chats/${(chat as { id: number }).id}`);
  await expect(page.locator('.list-pane').getByText('Здравствуйте')).toHaveCount(0);
  await profile.getByRole('button', { name: 'Открыть чат' }).click();
  await page.getByRole('textbox', { name: 'Сообщение' }).fill('Добрый день');
  await page.keyboard.press('Enter');
  await expect(olga.locator('.list-pane').getByText('Добрый день')).toBeVisible();
});

test('what was begun in the profile of a deleted chat does not reach the next chat with the same person', async ({
  openAs,
  service,
}) => {
  const [olgaId, igorId] = await Promise.all([service.idOf('olga'), service.idOf('igor')]);
  // Starts a chat as the given user and puts a first message into it, so that it shows up in the
  // list. The id is returned for later calls on the same chat.
  const begin = async (login: string, kind: string, userId: string, body: string) => {
    const { chat } = await service.as(login, `POST ${kind}`, { userId: Number(userId) });
    const { id } = chat as { id: number };
    await service.as(login, `POST /chats/${id}/messages`, { body });
    return id;
  };
  const first = await begin('olga', '/chats/private', igorId, 'Привет');
  // One hour ahead, 3,600,000 ms, so the message is still waiting when the question about the
  // history is asked.
  const scheduledAt = new Date(Date.now() + 3600_000).toISOString();
  await service.as('olga', `POST /chats/${first}/messages`, { body: 'Ты уже дома?', scheduledAt });
  const page = await openAs('olga');
  const profile = await openProfile(page, 'igor');
  await profile.getByRole('button', { name: 'Очистить историю' }).click();
  const question = page.getByRole('dialog', { name: 'Очистить историю?' });
  await expect(question).toContainText('Запланированные сообщения останутся');
  // The chat is deleted and replaced by a new one with the same person while the question is open.
  // If the question stayed, confirming it could clear the wrong chat.
  await service.as('igor', `DELETE /chats/${first}`);
  await begin('igor', '/chats/private', olgaId, 'Начнём сначала');
  await expect(page.locator('.list-pane').getByText('Начнём сначала')).toBeVisible();
  await expect(question).toHaveCount(0);

  const { chat } = await service.as('olga', 'POST /secret-chats', { userId: Number(igorId) });
  const secretId = (chat as { id: number }).id;
  await expect(page.locator(`[data-chat-id="${secretId}"]`)).toBeVisible();
  await page.waitForTimeout(500); // Until then, a press means the chat that stood there before.
  await page.locator(`[data-chat-id="${secretId}"]`).click();
  await page.getByRole('heading', { name: /Секретный чат/ }).click();
  await expect(profile.getByText('Сквозное шифрование')).toBeVisible();
  // The answer to the deletion is held back for a minute, so the profile has to close without
  // waiting for it.
  await service.disturb({ method: 'DELETE', path: `/chats/${secretId}`, delayMs: 60_000 });
  await profile.getByRole('button', { name: 'Удалить чат' }).click();
  // The title of this dialog does not tell which chat is meant, so the text that marks a secret
  // chat is required too.
  const deletion = page.getByRole('dialog', { name: 'Удалить чат?' }).filter({ hasText: '(секретный чат)' });
  await deletion.getByRole('button', { name: 'Удалить у всех' }).click();
  await expect(profile).toHaveCount(0);
});
