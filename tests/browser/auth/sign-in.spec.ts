/** Who can sign in, and what each user then sees. */

import type { BrowserContext, Page } from '@playwright/test';
import { app, editor } from '../support/app-parts.ts';
import { expect, test } from '../support/fixtures.ts';

/**
 * Without the exact match the name would also fit «Войти по QR-коду», which stands on the same
 * screen.
 */
const signInButton = (page: Page) => page.getByRole('button', { name: 'Войти', exact: true });
/** A page cannot answer while it gives way to that of the next user. */
const signedInLogin = (page: Page) =>
  page
    .evaluate(
      () => (JSON.parse(localStorage.getItem('chat-current-user') ?? 'null') as { username?: string })?.username,
    )
    .catch(() => undefined);

/**
 * Two pages take part: the first button leads from the app to the identity page, and the second
 * picks the account there.
 */
async function chooseAccount(page: Page, login: string) {
  await signInButton(page).click();
  await page.getByRole('button', { name: `@${login}` }).click();
}

/**
 * The requests of a context share the cookies of its pages, so the service answers for the user
 * who is signed in there. The result is undefined if no session is marked as the current one.
 */
async function ownSessionId({ request }: BrowserContext): Promise<number | undefined> {
  const reply = await (await request.get('/api/chat/sessions')).json();
  const { sessions } = (reply.data ?? reply) as { sessions: { id: number; current: boolean }[] };
  return sessions.find(({ current }) => current)?.id;
}

test('a new user signs in on the identity page, and signing out ends only this session', async ({ visits }) => {
  // Each visit has its own cookies, so the same account gets two separate sessions.
  const [home, work] = [await visits.begin(), await visits.begin()];
  const pages = [await home.newPage(), await work.newPage()] as const;
  for (const page of pages) {
    await page.goto('/');
    await chooseAccount(page, 'anna');
    await expect(app(page)).toBeVisible();
    await page.reload();
    await expect(app(page)).toBeVisible();
  }

  // The first browser ends the session of the second. The sign-in button then has to appear there
  // without a reload, and the reload after it proves that the session itself is gone, not just the
  // screen.
  await home.request.delete(`/api/chat/sessions/${await ownSessionId(work)}`);
  await expect(signInButton(pages[1])).toBeVisible();
  await pages[1].reload();
  await expect(signInButton(pages[1])).toBeVisible();
  // The session that gave the order must have survived it.
  await pages[0].reload();
  await expect(app(pages[0])).toBeVisible();
});

test('a browser that blocks cookies is named as the reason why nobody can sign in', async ({ visits }) => {
  const page = await (await visits.begin()).newPage();
  // The script runs before those of the page, so even their first access to the storage fails. A
  // getter that throws acts like a browser that blocks the data of the site.
  await page.addInitScript(() => {
    const get = () => {
      throw new DOMException('', 'SecurityError');
    };
    Object.defineProperty(window, 'localStorage', { get });
  });
  await page.goto('/');
  await expect(signInButton(page)).toBeVisible();
  await expect(page.getByText('пока браузер блокирует cookie этого сайта')).toBeVisible();
});

test('the requested page opens after the sign-in, if it belongs to the app', async ({ visits }) => {
  const page = await (await visits.begin()).newPage();
  await page.goto('/login?next=/invite/abc');
  await expect(page).toHaveTitle('Вход в Таво.Чат · Таво.Чат');
  await chooseAccount(page, 'igor');
  await expect(page).toHaveURL('/invite/abc');

  // The address begins with a slash like a path of the app, but a browser reads two slashes as the
  // start of another host. A check for the first slash alone would let it through.
  await page.goto('/login?next=//elsewhere.example/');
  await chooseAccount(page, 'igor');
  await expect(app(page)).toBeVisible();
  expect(new URL(page.url()).pathname).not.toContain('elsewhere');
});

test('the next user of a browser finds no data of the previous one', async ({ visits, service }) => {
  const context = await visits.begin();
  const page = await context.newPage();
  const readChatNames = () => page.locator('.list-pane').innerText();
  // Signs in through the cookies of the context, without a page. What an earlier user left in the
  // storage of the browser stays there, and the second sign-in below relies on that.
  await context.request.post('/__control/sign-in', { data: { login: 'marina' } });
  await page.goto('/m');
  const { chat } = await service.as('marina', 'POST /chats/group', { title: 'Только Маринино', memberIds: [] });
  expect(chat).toBeTruthy();
  // The chat has to be seen first; otherwise its absence later would prove nothing.
  await expect.poll(readChatNames).toContain('Только Маринино');

  await context.request.post('/__control/sign-in', { data: { login: 'gleb' } });
  await page.reload();
  // Waits until the page has taken over the new user. Without this the next check could pass on a
  // list that is merely empty while the page loads.
  await expect.poll(() => signedInLogin(page)).toBe('gleb');
  await expect.poll(readChatNames).not.toContain('Только Маринино');
});

for (const { when, fault } of [
  { when: 'answers late', fault: { delayMs: 3000 } },
  { when: 'fails for a while', fault: { status: 500 } },
]) {
  test(`a page sends nothing in the name of the user who signs in on another tab while the service ${when}`, async ({
    visits,
    service,
  }) => {
    const context = await visits.begin();
    const { data } = await service.as('gleb', 'GET /me');
    // The second user is a member of the group as well, so a message sent in that name would be
    // accepted and show up in the chat.
    const memberIds = [(data as { user: { id: number } }).user.id];
    const { chat } = await service.as('marina', 'POST /chats/group', { title: 'Общий', memberIds });
    const chatId = (chat as { id: number }).id;
    await context.request.post('/__control/sign-in', { data: { login: 'marina' } });
    const page = await context.newPage();
    await page.goto(`/m/${chatId}`);
    await editor(page).fill('От Марины');
    await page.waitForTimeout(1000);

    // In this order, because a page that asks in between would already hear of Gleb.
    await service.disturb({ path: '^/me$', ...fault });
    await context.request.post('/__control/sign-in', { data: { login: 'gleb' } });
    // The wait begins before the sockets are dropped, because losing the connection is what makes
    // the page ask who is signed in.
    const isHeard = page.waitForRequest('**/api/chat/me');
    await service.dropSockets('marina');
    await isHeard;
    // At this moment the page still shows the first user, while the cookies already belong to the
    // second and the question about it has no good answer yet.
    await editor(page).press('Enter');
    // The pause is shorter than the delay of 3000 ms, so in the late case the text is looked for
    // while the page is still in doubt.
    await page.waitForTimeout(2500);
    const readTexts = async () => {
      const { messages } = await service.as('marina', `GET /chats/${chatId}/messages?limit=50`);
      return JSON.stringify(messages);
    };
    expect(await readTexts()).not.toContain('От Марины');

    await service.calm();
    // With the service well again, the page has to find the change of user without a reload and
    // close the chat of the previous one.
    await expect.poll(() => signedInLogin(page)).toBe('gleb');
    await expect(page.getByText('Выберите чат')).toBeVisible();
    expect(await readTexts()).not.toContain('От Марины');
    await context.request.post('/__control/sign-in', { data: { login: 'marina' } });
    await page.goto(`/m/${chatId}`);
    // The unsent message was kept for its author. It goes out only now, when that user is back and
    // asks for it.
    await page.getByRole('button', { name: 'Повторить' }).click();
    await expect.poll(readTexts).toContain('От Марины');
  });
}

test.describe('while the service', () => {
  test('is slow, the app waits; after a failure, a known user can continue', async ({ visits, service }) => {
    const context = await visits.begin();
    const page = await context.newPage();
    // The delay of a second gives the test time to see the waiting text before the app opens.
    await service.disturb({ path: '^/me$', delayMs: 1000 });
    await context.request.post('/__control/sign-in', { data: { login: 'vera' } });
    await page.goto('/m');
    await expect(page.getByText('Проверяем…')).toBeVisible();
    await expect(app(page)).toBeVisible();

    // The two faults differ: first the service answers with an error, then the connection breaks
    // without an answer. A user who is already known gets into the app in both cases.
    await service.disturb({ path: '^/me$', status: 500 });
    await page.reload();
    await expect(app(page)).toBeVisible();
    await service.disturb({ path: '^/me$', drop: true });
    await page.reload();
    await expect(app(page)).toBeVisible();
  });

  test('does not answer, nobody has to sign in, and the page finds the session by itself', async ({ visits }) => {
    const context = await visits.begin();
    await context.request.post('/__control/sign-in', { data: { login: 'vera' } });
    const page = await context.newPage();
    // The request is stopped in the browser, so this page has never heard who its user is.
    await page.route('**/api/chat/me', (route) => route.abort());
    await page.goto('/m');
    await expect(page.getByRole('alert')).toContainText('Нет связи с сервером');
    // Checked after the alert is there, since an empty page has no sign-in button either.
    await expect(signInButton(page)).toHaveCount(0);
    await page.unroute('**/api/chat/me');
    // No reload comes before this, so the page has to repeat its question by itself.
    await expect(app(page)).toBeVisible();
  });

  test('refuses the session, no data of its user stays on screen', async ({ openAs, service }) => {
    const page = await openAs('olga');
    await expect(app(page)).toBeVisible();
    await service.disturb({ path: '^/me$', status: 401, times: 99 });
    await page.reload();
    await expect(signInButton(page)).toBeVisible();
    // The stored record of the user has to be gone too, not just the screen: a missing record
    // reads as undefined.
    expect(await signedInLogin(page)).toBeUndefined();
  });

  test('is out of reach behind a proxy that forbids everything, nobody who is in has to sign in', async ({
    openAs,
    service,
  }) => {
    const page = await openAs('olga');
    await expect(app(page)).toBeVisible();
    await service.disturb({ path: '^/me$', status: 403, times: 99 });
    let isRefused = false;
    // The flag keeps its value once a refusal was seen, whatever answers follow.
    page.on('response', (answer) => (isRefused ||= answer.url().endsWith('/api/chat/me') && answer.status() === 403));
    // Each try sends another focus event, because a single one need not lead to a request. The
    // polling stops at the first refusal.
    const returnToPage = async () => {
      await page.evaluate(() => window.dispatchEvent(new Event('focus')));
      return isRefused;
    };
    await expect.poll(returnToPage).toBe(true);
    // The app was visible all along, so the check after this would pass at once. The pause gives
    // the page time to react to the refusal in the wrong way.
    await page.waitForTimeout(500);
    await expect(app(page)).toBeVisible();
  });

  test('blocks the account, the user sees why and until when', async ({ openAs }) => {
    const page = await openAs('nina');
    await expect(app(page)).toBeVisible();
    // A time near midday keeps the date the same in distant time zones: it is 09:30 in UTC and
    // 23:30 at UTC+14, both on 9 May.
    const ban = { typeLabel: 'Временная блокировка', reasonLabel: 'Спам', expiresAt: '2030-05-09T12:30:00+03:00' };
    const answer = { message: 'Аккаунт заблокирован', data: { blocked: true, bans: [ban] } };
    await page.route('**/api/chat/me', (route) => route.fulfill({ status: 423, json: answer }));
    await page.reload();
    const notice = page.getByRole('alertdialog', { name: 'Доступ ограничен' });
    await expect(notice).toContainText('Временная блокировка');
    await expect(notice).toContainText('9 мая 2030 г.');
    // The ban carries no further explanation, so its label must not stand there with nothing after
    // it.
    await expect(notice).not.toContainText('Пояснение');

    // Once the block is lifted a reload is enough; the notice must not be remembered.
    await page.unroute('**/api/chat/me');
    await page.reload();
    await expect(app(page)).toBeVisible();
  });
});
