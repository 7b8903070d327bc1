/** The sign-in inside the phone shell, where the app keeps the tokens of several accounts. */

import type { Page } from '@playwright/test';
import { simulateShell } from '../../../src/platform/testing/simulated-shell.ts';
import type { CoreClient } from '../support/core-client.ts';
import { expect, test } from '../support/core-client.ts';
import type { ServiceControl } from '../support/service-control.ts';

const app = (page: Page) => page.locator('.app-root');
const signInButton = (page: Page) => page.getByRole('button', { name: 'Войти', exact: true });
const readUser = (page: Page) =>
  page.evaluate(
    () => (JSON.parse(localStorage.getItem('chat-current-user') ?? '{}') as { username?: string }).username,
  );

/** The link by which the identity service returns to the app. */
async function createSignInLink(service: ServiceControl, login: string): Promise<string> {
  const { user } = (await service.as(login, 'GET /me')).data as { user: { id: number } };
  const form = new URLSearchParams({ user: String(user.id), redirect_uri: 'talchat://auth' });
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
  await shell.openUrl(await createSignInLink(service, 'gleb'));
  await signInButton(page).click();
  await expect.poll(() => shell.phone.inAppBrowserUrl).toContain('/identity/?redirect_uri=talchat%3A%2F%2Fauth');
  const link = await createSignInLink(service, 'anna');
  await shell.openUrl(link);
  await expect(app(page)).toBeVisible();
  expect(await readUser(page)).toBe('anna');
  expect(shell.phone.inAppBrowserUrl).toBeUndefined();

  shell.phone.launchUrl = link; // The phone reports this link at every start.
  await page.reload();
  await expect(app(page)).toBeVisible();
  expect(exchanges).toHaveLength(1);
});

test('the link can start the app, and a known user needs no network', async ({ visits, service }) => {
  const context = await visits.begin({ phone: true });
  const shell = await simulateShell(context);
  const page = await context.newPage();
  await page.goto('/');
  await signInButton(page).click();
  await expect.poll(() => shell.phone.inAppBrowserUrl).toBeTruthy();
  shell.phone.launchUrl = await createSignInLink(service, 'igor');
  await page.reload();
  await expect(app(page)).toBeVisible();
  await expect.poll(() => readUser(page)).toBe('igor');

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
  await shell.pause();
  await shell.resume();
  await expect(page.getByText('Камера недоступна')).toBeVisible(); // This device has no camera.
});

test('a second account does not change the first one', async ({ openShellAs, service }) => {
  const { page, shell } = await openShellAs('marina');
  const tokens = () => [...shell.phone.secureStore].filter(([key]) => key.startsWith('chat-auth-token:account:'));
  await expect.poll(tokens).toHaveLength(1);
  const [[, marinasToken] = []] = tokens();

  await page.goto('/login');
  const signInAs = async (login: string) => {
    const link = await createSignInLink(service, login);
    await signInButton(page).click();
    await expect.poll(() => shell.phone.inAppBrowserUrl).toBeTruthy();
    return link;
  };
  // A blocked account cannot be used, so it must not replace a working one.
  const blockedLink = await signInAs('gorod007');
  await service.as('gorod007', 'POST /account/emergency-lock', { confirm: 'LOCK_ACCOUNT' });
  await shell.openUrl(blockedLink);
  await expect(page.getByText('Экстренная блокировка')).toBeVisible();
  await page.getByRole('button', { name: 'Понятно' }).click();
  expect(await readUser(page)).toBe('marina');

  await shell.openUrl(await signInAs('pavel'));
  await expect(app(page)).toBeVisible();
  await expect.poll(() => readUser(page)).toBe('pavel');
  await expect.poll(tokens).toHaveLength(2);
  expect(tokens().map(([, token]) => token)).toContain(marinasToken);
});

test('switching accounts also switches everything that belongs to them', async ({ openCoreAs, service }) => {
  const client = await openCoreAs('anna', { inShell: true });
  const anna = await remember(client);
  await client.call('account/auth-token', 'prepareForNewAccountLogin');
  await client.call('account/auth-token', 'setAuthToken', await service.signIn('gleb'));
  const gleb = await remember(client);
  await switchTo(client, anna.id);
  const annasChats = await client.chats();

  await switchTo(client, gleb.id);
  expect(await client.call('stores/signed-in-user', 'getSignedInUserId')).toBe(gleb.id);
  const shownChats = await client.chats();
  const glebsChats = await client.call<{ id: string }[]>('api/chats-api', 'getChatsHttp');
  expect(glebsChats).not.toEqual(annasChats);
  // His own list may have arrived already.
  expect(shownChats.filter((shown) => !glebsChats.some(({ id }) => id === shown.id))).toEqual([]);

  // Calls, shared positions and uploads must end only when the account changes.
  const endings = await client.page.evaluateHandle(async () => {
    const { onSignOut } = await import('/src/core/session.ts' as string);
    const kinds: string[] = [];
    onSignOut((kind: string) => void kinds.push(kind));
    return kinds;
  });
  await service.disturb({ path: '^/me$', status: 500 });
  await expect(switchTo(client, anna.id)).rejects.toThrow('профиль не загрузился');
  expect(await endings.jsonValue()).toEqual([]);
  expect(await client.call('stores/signed-in-user', 'getSignedInUserId')).toBe(gleb.id);
  expect(await whoAmI(client)).toMatchObject({ id: gleb.id });

  await service.disturb({ path: '^/me$', status: 401 });
  await expect(switchTo(client, anna.id)).rejects.toThrow('Войдите в этот аккаунт заново');
  expect(await client.call('account/stored-accounts', 'listStoredAccounts')).toEqual([
    expect.objectContaining({ id: gleb.id }),
  ]);
  expect(await whoAmI(client)).toMatchObject({ id: gleb.id });
});

const switchTo = (client: CoreClient, accountId: string) =>
  client.call('../auth/switch-account', 'switchAccount', accountId);

const whoAmI = async (client: CoreClient) =>
  (await client.call<{ user: { id: string } }>('../auth/auth-api', 'getMe')).user;

async function remember(client: CoreClient): Promise<{ id: string }> {
  const user = await whoAmI(client);
  await client.call('account/auth-token', 'rememberCurrentAccount', user);
  return user;
}
