/** The sign-in inside the phone shell, where the app keeps the tokens of several accounts. */

import type { Page } from '@playwright/test';
import { simulateShell } from '../../../src/platform/testing/simulated-shell.ts';
import { app, button, openChat } from '../support/app-parts.ts';
import { expect, test } from '../support/fixtures.ts';
import { usePasscode } from '../support/passcode.ts';
import type { ServiceControl } from '../support/service-control.ts';

/**
 * The name must match exactly, because "Войти по QR-коду" begins with the same word.
 */
const signInButton = (page: Page) => page.getByRole('button', { name: 'Войти', exact: true });
/** A page cannot answer while it gives way to that of another account. */
const readUser = (page: Page) =>
  page
    .evaluate(() => (JSON.parse(localStorage.getItem('chat-current-user') ?? '{}') as { username?: string }).username)
    .catch(() => undefined);

/** The link by which the identity service returns to the app. */
async function createSignInLink(service: ServiceControl, login: string): Promise<string> {
  const { user } = (await service.as(login, 'GET /me')).data as { user: { id: number } };
  const form = new URLSearchParams({ user: String(user.id), redirect_uri: 'talchat://auth' });
  // `fetch` cannot follow a link with the scheme of the app. With "manual" it stops at the
  // redirect, and the link can be read from the `location` header.
  const reply = await fetch(`${service.url}/identity/`, { method: 'POST', body: form, redirect: 'manual' });
  return reply.headers.get('location') ?? '';
}

test('a link from the identity service signs in once, and only after the user has asked for it', async ({
  visits,
  service,
}) => {
  const context = await visits.begin({ phone: true });
  const shell = await simulateShell(context);
  const page = await context.newPage();
  await page.goto('/');
  await expect(signInButton(page)).toBeVisible();

  // Another app opens its own link. The user must not be signed in to that account.
  const exchanges: string[] = [];
  page.on('request', (request) => {
    if (request.url().endsWith('/auth/exchange')) exchanges.push(request.postData() ?? '');
  });
  // Nobody has pressed "Войти" yet, so the app must drop this link and not exchange it.
  await shell.openUrl(await createSignInLink(service, 'gleb'));
  await signInButton(page).click();
  await expect.poll(() => shell.phone.inAppBrowserUrl).toContain('/identity/?redirect_uri=talchat%3A%2F%2Fauth');
  const link = await createSignInLink(service, 'anna');
  await shell.openUrl(link);
  await expect(app(page)).toBeVisible();
  expect(await readUser(page)).toBe('anna');
  // The app has to close the browser that it opened for the sign-in.
  expect(shell.phone.inAppBrowserUrl).toBeUndefined();

  shell.phone.launchUrl = link; // The phone reports this link at every start.
  await page.reload();
  await expect(app(page)).toBeVisible();
  // Three links were delivered: Gleb's, Anna's, and Anna's again at the restart. Only the second
  // may lead to an exchange.
  expect(exchanges).toHaveLength(1);
});

test('the link can start the app, and a known user needs no network', async ({ visits, service }) => {
  const context = await visits.begin({ phone: true });
  const shell = await simulateShell(context);
  const page = await context.newPage();
  await page.goto('/');
  await signInButton(page).click();
  // The app has to remember over the restart that the user asked to sign in, so the press must
  // have taken effect before the reload.
  await expect.poll(() => shell.phone.inAppBrowserUrl).toBeTruthy();
  // The reload stands for a cold start: the link is now what launched the app, and no event brings
  // it.
  shell.phone.launchUrl = await createSignInLink(service, 'igor');
  await page.reload();
  await expect(app(page)).toBeVisible();
  await expect.poll(() => readUser(page)).toBe('igor');

  // The answer is both late and an error, so the app can only open with what it keeps on the
  // device.
  await service.disturb({ path: '^/me$', delayMs: 60_000, status: 500 });
  await page.reload();
  await expect(app(page)).toBeVisible();
});

test('after a refused permission, the user opens the phone’s settings and the camera is tried again', async ({
  visits,
}) => {
  const context = await visits.begin({ phone: true });
  const shell = await simulateShell(context);
  shell.phone.permissions.camera = 'denied';
  const page = await context.newPage();
  await page.goto('/');
  await page.getByRole('button', { name: 'Войти по QR-коду' }).click();
  await expect(page.getByText('Нет доступа к камере')).toBeVisible();
  await page.getByRole('button', { name: 'Настройки' }).click();
  await expect.poll(() => shell.calls).toContainEqual(expect.objectContaining({ method: 'openSettings' }));

  shell.phone.permissions.camera = 'granted';
  // Going to the settings and coming back is a pause and a resume for the app. On the return it
  // has to ask for the camera once more.
  await shell.pause();
  await shell.resume();
  await expect(page.getByText('Камера недоступна')).toBeVisible(); // This device has no camera.
});

test('a second account does not change the first one', async ({ openShellAs, service }) => {
  const { page, shell } = await openShellAs('marina');
  const tokens = () => [...shell.phone.secureStore].filter(([key]) => key.startsWith('chat-auth-token:account:'));
  await expect.poll(tokens).toHaveLength(1);
  // The default keeps this from throwing when the list is empty; the token is then undefined.
  const [[, marinasToken] = []] = tokens();

  await page.goto('/login');
  // Asks for a sign-in and returns the link without opening it, so a test can change the account
  // in between.
  const signInAs = async (login: string) => {
    const link = await createSignInLink(service, login);
    await signInButton(page).click();
    await expect.poll(() => shell.phone.inAppBrowserUrl).toBeTruthy();
    return link;
  };
  // A blocked account cannot be used, so it must not replace a working one.
  const blockedLink = await signInAs('gorod007');
  // Locked only after the link was made, so the link is a real one and the refusal comes when it
  // is used.
  await service.as('gorod007', 'POST /account/emergency-lock', { confirm: 'LOCK_ACCOUNT' });
  await shell.openUrl(blockedLink);
  await expect(page.getByText('Экстренная блокировка')).toBeVisible();
  await page.getByRole('button', { name: 'Понятно' }).click();
  expect(await readUser(page)).toBe('marina');

  await shell.openUrl(await signInAs('pavel'));
  await expect(app(page)).toBeVisible();
  await expect.poll(() => readUser(page)).toBe('pavel');
  await expect.poll(tokens).toHaveLength(2);
  // The token must be the very same as before: the second account is added beside the first and
  // does not replace it.
  expect(tokens().map(([, token]) => token)).toContain(marinasToken);
});

async function openAccounts(page: Page): Promise<void> {
  await page.getByRole('navigation').getByRole('button', { name: 'Меню' }).click();
  await button(page, 'Настройки').last().click();
  await page.getByRole('button', { name: /^Аккаунт/ }).click();
}

test('another account starts anew: without the lock, the chats and the live position of the first one', async ({
  openAs,
  openShellAs,
  service,
}) => {
  // This group has no other members, so its title in the list would show that Anna's chats are
  // still there.
  await service.as('anna', 'POST /chats/group', { title: 'Только Аннино', memberIds: [] });
  const lev = await openAs('olshansky');
  await openChat(lev, 'Анна Вересова');
  const { page, shell } = await openShellAs('gleb');
  const hasAccount = () =>
    [...shell.phone.secureStore.keys()].some((key) => key.startsWith('chat-auth-token:account:'));
  // The token of the first account must be stored before the next sign-in, as the test changes
  // back to this account later.
  await expect.poll(hasAccount).toBe(true);
  await page.goto('/login');
  await signInButton(page).click();
  await expect.poll(() => shell.phone.inAppBrowserUrl).toBeTruthy();
  await shell.openUrl(await createSignInLink(service, 'anna'));
  await expect.poll(() => readUser(page)).toBe('anna');
  await usePasscode(page, { shell });
  for (const digit of '1234') await button(page, digit).click();
  await openChat(page, 'Лев Ольшанский');
  await button(page, 'Прикрепить').click();
  await button(page, 'Место').click();
  await page.getByRole('checkbox', { name: 'Онлайн-геолокация' }).check();
  await button(page, '1 час').click();
  await page.getByRole('button', { name: 'Начать передачу геопозиции' }).click();
  await expect.poll(() => shell.phone.liveLocations.size).toBe(1);

  await page.keyboard.press('Escape');
  await openAccounts(page);
  const change = button(page, 'Войти');
  await page.waitForTimeout(500); // The page asks for its own user first.
  // The first attempt to change fails while the profile is loading.
  await service.disturb({ path: '^/me$', status: 500 });
  await change.click();
  await button(page, 'Сменить').click();
  await expect(page.getByText('Аккаунт выбран, но профиль не загрузился')).toBeVisible();
  await button(page, 'Понятно').click();
  // A change that fails must leave everything as it was: the user is still Anna, and her position
  // is still being sent.
  expect([await readUser(page), shell.phone.liveLocations.size]).toEqual(['anna', 1]);

  await change.click();
  await button(page, 'Сменить').click();
  await expect.poll(() => readUser(page)).toBe('gleb');
  await expect(page.locator('.list-pane')).toContainText('Город у реки');
  await expect(page.getByRole('dialog', { name: 'Приложение заблокировано' })).toBeHidden();
  await expect(page.locator('.list-pane')).not.toContainText('Только Аннино');
  // The change must end the sending on the phone, and Lev must be told of it too. Otherwise Anna's
  // position would go on under another account.
  expect(shell.phone.liveLocations.size).toBe(0);
  await expect(lev.getByRole('article').last()).toContainText('Передача завершена');

  await openAccounts(page);
  await page.waitForTimeout(500);
  // Unlike the error 500 above, 401 means that the account needs a new sign-in. It is then no
  // longer offered, and Gleb stays signed in.
  await service.disturb({ path: '^/me$', status: 401 });
  await button(page, 'Войти').click();
  await expect(page.getByText('Войдите в этот аккаунт заново')).toBeVisible();
  await button(page, 'Понятно').click();
  await expect(button(page, 'Войти')).toHaveCount(0);
  expect(await readUser(page)).toBe('gleb');
});

test('a key store that is closed at the start signs nobody out', async ({ openShellAs }) => {
  const { page, shell } = await openShellAs('marina');
  await expect(app(page)).toBeVisible();
  // Reading fails although the tokens are still there. The app must not take this for a user who
  // has signed out.
  shell.answer('SecureStore', 'get', () => {
    throw new Error('Locked');
  });
  await page.reload();
  await expect(signInButton(page)).toBeVisible();
  const { secureStore } = shell.phone;
  // The store answers from the same entries as before, so the app can only open if it has not
  // deleted them.
  shell.answer('SecureStore', 'get', (options) => ({
    value: secureStore.get((options as { key: string }).key) ?? null,
  }));
  await shell.resume();
  await expect(app(page)).toBeVisible();

  // Nor does one that first does not answer at all. Nobody has to leave the app and come back.
  let isOpen = false;
  // `isOpen` is read anew at each call. A call made before the store opens is never answered, so
  // the app has to give up waiting and ask again by itself.
  shell.answer('SecureStore', 'get', (options) =>
    isOpen ? { value: secureStore.get((options as { key: string }).key) ?? null } : new Promise(() => {}),
  );
  await page.reload();
  await expect(page.getByText('Проверяем…')).toBeVisible();
  isOpen = true;
  await expect(app(page)).toBeVisible();
});
