import type { Page } from '@playwright/test';
import { expect, test } from '../support/fixtures.ts';

const messageField = (page: Page) => page.getByRole('textbox', { name: 'Сообщение' });

test('a phone gets messages for all its accounts, and a tap opens the message in the right one', async ({
  openShellAs,
  service,
}) => {
  const idOf = async (login: string) => {
    const { data } = (await service.as(login, 'GET /me')) as { data: { user: { id: number } } };
    return String(data.user.id);
  };
  const [glebsId, glebsToken] = await Promise.all([idOf('gleb'), service.signIn('gleb')]);
  const { page, shell } = await openShellAs('marina', {
    prepare: ({ phone }) => phone.secureStore.set(`chat-auth-token:account:${glebsId}`, glebsToken),
  });
  await expect(page.locator('.list-pane')).toBeVisible();
  await page.evaluate((id) => {
    const accounts = JSON.parse(localStorage.getItem('chat-auth-accounts') ?? '[]') as object[];
    localStorage.setItem('chat-auth-accounts', JSON.stringify([...accounts, { id, name: 'Глеб', lastUsedAt: 1 }]));
  }, glebsId);
  await page.reload();
  await expect.poll(() => shell.phone.pushAccounts).toContain(glebsId);
  expect(shell.phone.pushAccounts).toHaveLength(2);

  // An alert for the other account is shown too, and closed for that account.
  await service.as('gleb', 'PUT /privacy', { emergencyAlertsVisibility: 'everyone' });
  const { alert } = (await service.as('vera', 'POST /emergency-alerts', {
    recipientId: glebsId,
    requestId: 'r1',
    templateId: 'other',
    title: 'Пробита лодка',
    description: 'Нужен насос',
  })) as { alert: { id: string } };
  await shell.receivePush({ id: 'a1', data: { ...alert, alertId: alert.id, recipientUserId: glebsId } });
  await page.getByRole('button', { name: 'Отключить тревогу' }).click();
  await expect.poll(() => service.as('gleb', 'GET /emergency-alerts/pending')).toEqual({ alerts: [] });
  // The phone has been off for five hours.
  const at = Date.now() - 5 * 3_600_000;
  const late = { ...alert, alertId: 'user:late', id: 'user:late', at, expiresAt: at + 1_800_000 };
  const isAsked = page.waitForResponse('**/emergency-alerts/pending');
  await shell.receivePush({ id: 'a2', data: { ...late, recipientUserId: glebsId } });
  await isAsked;
  await page.waitForTimeout(500);
  await expect(page.getByRole('alertdialog')).toBeHidden();

  const { chat } = (await service.as('gleb', 'POST /chats/private', { userId: 2 })) as { chat: { id: number } };
  const data = {
    type: 'message',
    chatId: String(chat.id),
    messageId: '9007199254740993',
    recipientUserId: glebsId,
    senderId: '2',
    multiAccount: '1',
    accountLabel: 'Глеб',
  };
  const push = { id: 'p1', title: 'Лев Ольшанский', body: 'Лодка готова', data };
  await shell.receivePush(push);
  // The phone's list also contains the reminders of notes.
  const shown = () => shell.phone.notifications.filter(({ schedule }) => !schedule);
  await expect.poll(shown).toMatchObject([{ title: 'Лев Ольшанский · Глеб', body: 'Лодка готова' }]);
  const [{ id = 0 } = {}] = shown();
  expect(id > 0 && id < 2 ** 31).toBe(true);

  // Messages for the active account also come over the socket.
  const marinas = { ...push, id: 'p2', data: { ...data, recipientUserId: await idOf('marina') } };
  await shell.receivePush(marinas);
  await shell.tapPush(push);
  await expect(messageField(page)).toBeVisible();
  await expect(page).toHaveURL(new RegExp(`/m/${chat.id}`));
  expect(await page.evaluate(() => localStorage.getItem('chat-active-account-id'))).toBe(glebsId);
  const userOnScreen = () => page.evaluate(() => JSON.parse(localStorage.getItem('chat-current-user') ?? '{}').id);
  await expect.poll(userOnScreen).toBe(glebsId);
  expect(shown()).toHaveLength(1);

  // Reading a chat or signing out removes only the notifications of that account.
  shell.phone.deliveredPushes = [push, marinas];
  await shell.dispatch('chat-app-resume', undefined);
  await expect.poll(() => shell.phone.deliveredPushes).toEqual([marinas]);
  shell.phone.deliveredPushes = [push, marinas];
  await page.goto('/m');
  await page.getByRole('navigation').getByRole('button', { name: 'Меню' }).click();
  await page.getByRole('button', { name: 'Настройки', exact: true }).last().click();
  await page.getByRole('button', { name: /^Аккаунт/ }).click();
  await page.getByRole('button', { name: 'Выйти' }).first().click();
  await page.getByRole('button', { name: 'Выйти' }).last().click();
  await expect.poll(() => shell.phone.deliveredPushes).toEqual([marinas]);
});
