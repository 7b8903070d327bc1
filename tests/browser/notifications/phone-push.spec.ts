import { editor } from '../support/app-parts.ts';
import { expect, test } from '../support/fixtures.ts';
import { usePasscode } from '../support/passcode.ts';
import { openWithSecondAccount, userOnScreen } from '../support/phone-accounts.ts';

test('the page about alerts tells each right as soon as the phone has answered', async ({ openShellAs }) => {
  const { page } = await openShellAs('gleb', {
    path: '/settings/emergency',
    prepare: ({ answer }) => answer('AndroidAccess', 'check', () => new Promise(() => {})),
  });
  await expect(page.getByText('Проверка...')).toHaveCount(3);
  await expect(page.getByRole('button', { name: 'Настроено' })).toHaveCount(1);
});

test('a phone gets messages for all its accounts, and a tap opens the message in the right one', async ({
  openShellAs,
  service,
}) => {
  const { page, shell, secondId: glebsId } = await openWithSecondAccount({ openShellAs, service }, 'marina', 'gleb');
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
  const marinas = { ...push, id: 'p2', data: { ...data, recipientUserId: await service.idOf('marina') } };
  await shell.receivePush(marinas);
  await shell.tapPush(push);
  await expect(editor(page)).toBeVisible();
  await expect(page).toHaveURL(new RegExp(`/m/${chat.id}`));
  expect(await page.evaluate(() => localStorage.getItem('chat-active-account-id'))).toBe(glebsId);
  await expect.poll(() => userOnScreen(page)).toBe(glebsId);
  expect(shown()).toHaveLength(1);

  // Reading a chat removes only the notifications of that account. So does signing out, with those that name none.
  shell.phone.deliveredPushes = [push, marinas];
  await shell.dispatch('chat-app-resume', undefined);
  await expect.poll(() => shell.phone.deliveredPushes).toEqual([marinas]);
  const { recipientUserId: _, ...nameless } = data;
  const others = [nameless, { ...nameless, to_user_id: glebsId }].map((one, at) => ({
    ...push,
    id: `o${at}`,
    data: one,
  }));
  shell.phone.deliveredPushes = [push, ...others, marinas];
  await page.goto('/m');
  // Hours later, nobody remembers whose notification that was.
  await expect(page.locator('.list-pane')).toContainText('В сети (Глеб Осокин)');
  await page.getByRole('navigation').getByRole('button', { name: 'Меню' }).click();
  await page.getByRole('button', { name: 'Настройки', exact: true }).last().click();
  await page.getByRole('button', { name: /^Аккаунт/ }).click();
  await page.getByRole('button', { name: 'Выйти' }).first().click();
  await page.getByRole('button', { name: 'Выйти' }).last().click();
  await expect.poll(() => shell.phone.deliveredPushes).toEqual([marinas]);
  expect(shown()).toEqual([]);
  // The app closes itself when everything is put away.
  await expect.poll(() => shell.calls.map(({ method }) => method)).toContain('exitApp');

  // She is still signed in on this phone.
  await page.goto('/');
  await expect(page.getByRole('button', { name: 'Войти', exact: true })).toBeVisible();
  await shell.tapPush(marinas);
  await expect.poll(() => userOnScreen(page)).toBe(marinas.data.recipientUserId);
});

test('an iPhone shows no messages of a user who has signed out', async ({ openShellAs }) => {
  const { page, shell } = await openShellAs('gleb', { platform: 'ios', path: '/settings/account' });
  shell.phone.deliveredPushes = [
    { id: 'p1', title: 'Лев Ольшанский', body: 'Лодка готова', data: { type: 'message' } },
  ];
  await page.getByRole('button', { name: 'Выйти' }).first().click();
  await page.getByRole('button', { name: 'Выйти' }).last().click();
  await expect.poll(() => shell.phone.deliveredPushes).toEqual([]);
});

test('a message for an account that cannot open yet never opens in the name of another one', async ({
  openShellAs,
  service,
}) => {
  const { page, shell, secondId: glebsId } = await openWithSecondAccount({ openShellAs, service }, 'marina', 'gleb');
  const marinasId = await service.idOf('marina');
  const { chat } = (await service.as('marina', 'POST /chats/group', {
    title: 'Регата',
    memberIds: [Number(glebsId)],
  })) as { chat: { id: number } };
  const data = { type: 'message', chatId: String(chat.id), messageId: '1', recipientUserId: glebsId };
  const failure = page.getByText('Другой аккаунт не открылся');
  await expect(page.locator('.list-pane').getByRole('group', { name: 'Регата' })).toBeVisible();

  // Who writes meanwhile, or follows another notification, is left alone.
  const ownChat = page.locator('.list-pane').getByRole('group', { name: 'Лев Ольшанский' });
  await page.waitForTimeout(300); // Before, a press would be meant for the list from before the new group.
  await ownChat.click();
  await expect(editor(page)).toBeVisible();
  const ownData = { type: 'message', chatId: /\/m\/(\d+)/.exec(page.url())?.[1], recipientUserId: marinasId };
  for (const goOn of [() => editor(page).fill('Как только'), () => shell.tapPush({ id: 'p0', data: ownData })]) {
    await shell.setConnected(false);
    await shell.tapPush({ id: 'p1', data });
    await expect(failure).toBeVisible();
    await goOn();
    await shell.setConnected(true);
    await page.waitForTimeout(6000);
    await expect(editor(page)).toHaveValue('Как только');
    expect(await userOnScreen(page)).toBe(marinasId);
    await expect(failure).toBeHidden();
  }

  await shell.setConnected(false);
  await shell.tapPush({ id: 'p2', data });
  await expect(failure).toBeVisible();
  await expect(page).not.toHaveURL(new RegExp(`/m/${chat.id}`));
  await shell.setConnected(true);
  await expect.poll(() => userOnScreen(page)).toBe(glebsId);
  await expect(page).toHaveURL(new RegExp(`/m/${chat.id}`));
});

test('the last tap counts, however slowly another account opens, and costs no file without a question', async ({
  openShellAs,
  service,
}) => {
  const { page, shell, secondId: glebsId } = await openWithSecondAccount({ openShellAs, service }, 'marina', 'gleb');
  const marinasId = await service.idOf('marina');
  const make = async (title: string) => {
    const group = { title, memberIds: [Number(glebsId)] };
    const { chat } = (await service.as('marina', 'POST /chats/group', group)) as { chat: { id: number } };
    return String(chat.id);
  };
  const [regattaId, harbourId] = [await make('Регата'), await make('Причал')];
  const tap = (chatId: string, recipientUserId: string) =>
    shell.tapPush({ id: 'p1', data: { type: 'message', chatId, messageId: '1', recipientUserId } });
  const slowly = () => service.disturb({ login: 'gleb', path: '^/me$', delayMs: 60_000 });

  await slowly();
  await tap(regattaId, glebsId);
  await expect(page.getByText('Открываем другой аккаунт')).toBeVisible();
  await tap(harbourId, marinasId);
  await expect(page).toHaveURL(new RegExp(`/m/${harbourId}`));
  await service.letGo();
  await expect(page.getByText('Открываем другой аккаунт')).toBeHidden();
  await page.waitForTimeout(1500);
  expect(await userOnScreen(page)).toBe(marinasId);

  await slowly();
  await tap(harbourId, glebsId);
  await tap(regattaId, glebsId);
  await expect(async () => {
    await service.letGo();
    expect(await userOnScreen(page)).toBe(glebsId);
  }).toPass();
  await expect(page).toHaveURL(new RegExp(`/m/${regattaId}`));

  await page.getByRole('button', { name: 'Прикрепить' }).click();
  await page.locator('input[type=file]').last().setInputFiles('service/demo/files/photos/cat.webp');
  await expect(page.getByRole('list', { name: 'Вложения' })).toBeVisible();
  await tap(harbourId, marinasId);
  const question = page.getByRole('dialog', { name: 'Подтвердите действие' });
  await expect(question).toContainText('выбранные файлы пропадут');
  await question.getByRole('button', { name: 'Отмена' }).click();

  // A file that is under way would wait until its sender returns.
  await service.disturb({ path: '^/(?:parts|upload)', delayMs: 60_000 });
  const isUploading = page.waitForRequest(/\/(?:parts|upload)/);
  await page.getByRole('button', { name: 'Отправить', exact: true }).click();
  await isUploading;
  await tap(harbourId, marinasId);
  await expect(question).toContainText('Отправка файлов прервётся.');
  await question.getByRole('button', { name: 'Перейти' }).click();
  await expect.poll(() => userOnScreen(page)).toBe(marinasId);
});

test('a tap counts also while the page is leaving its account', async ({ openShellAs, service }) => {
  const { page, shell, secondId: glebsId } = await openWithSecondAccount({ openShellAs, service }, 'marina', 'gleb');
  const marinasId = await service.idOf('marina');
  const memberIds = [Number(glebsId)];
  const { chat } = (await service.as('marina', 'POST /chats/group', { title: 'Регата', memberIds })) as {
    chat: { id: number };
  };
  const tap = (recipientUserId: string) =>
    shell.tapPush({ id: 'p1', data: { type: 'message', chatId: String(chat.id), messageId: '1', recipientUserId } });

  // Before the other account opens, the service has to take her last note.
  await service.disturb({ path: '/notes$', method: 'POST', delayMs: 60_000 });
  await shell.dispatch('open-notes', {});
  await page.getByTitle('Новая заметка').click();
  const isSending = page.waitForRequest((request) => request.url().endsWith('/notes') && request.method() === 'POST');
  const isAccepted = page.waitForResponse(
    async (response) => response.url().endsWith('/me') && (await response.text()).includes('"gleb"'),
  );
  await page.getByRole('textbox', { name: 'Текст заметки' }).fill('Сменить замок');
  await tap(glebsId);
  await Promise.all([isSending, isAccepted]);
  await tap(marinasId);
  await expect(page).toHaveURL(new RegExp(`/m/${chat.id}`));
  await page.waitForTimeout(5000); // Longer than a page waits before it leaves.
  expect(await userOnScreen(page)).toBe(marinasId);
});

test('a tap opens its account although the one in use wants no pushes, and although the app is locked', async ({
  openShellAs,
  service,
}) => {
  const { page, shell, secondId: glebsId } = await openWithSecondAccount({ openShellAs, service }, 'marina', 'gleb');
  const marinasId = await service.idOf('marina');
  await service.as('gleb', 'PUT /settings', { extendedSettings: { mobileNotifications: false } });
  const tap = (recipientUserId: string) =>
    shell.tapPush({ id: 'p1', data: { type: 'message', chatId: '1', messageId: '1', recipientUserId } });
  await tap(glebsId);
  await expect.poll(() => userOnScreen(page)).toBe(glebsId);
  await tap(marinasId);
  await expect.poll(() => userOnScreen(page)).toBe(marinasId);

  await usePasscode(page, { shell });
  const lock = page.getByRole('dialog', { name: 'Приложение заблокировано' });
  await expect(lock).toBeVisible();
  // The tap waits until the page listens. After that, it needs no more code from the network.
  await tap(marinasId);
  await shell.setConnected(false);
  await tap(glebsId);
  await expect(page.getByText('Другой аккаунт не открылся')).toBeAttached();
  for (const digit of '1234') await lock.getByRole('button', { name: digit, exact: true }).click();
  await expect(lock).toBeHidden();
  await shell.setConnected(true);
  await expect.poll(() => userOnScreen(page)).toBe(glebsId);
});

test('a reminder of another account is shown once, although the phone and the service both ring', async ({
  openShellAs,
  service,
}) => {
  const { page, shell, secondId: glebsId } = await openWithSecondAccount({ openShellAs, service }, 'olshansky', 'gleb');
  const paint = () => shell.phone.notifications.filter(({ body }) => body === 'Купить морилку');
  await expect.poll(paint).toHaveLength(1);
  const data = { type: 'message', chatId: '1', messageId: '1', recipientUserId: glebsId };
  await shell.tapPush({ id: 'p1', data });
  await expect.poll(() => userOnScreen(page)).toBe(glebsId);

  const [{ title = '', body = '', extra = {} } = {}] = paint();
  await shell.receivePush({ id: 'p2', title, body, data: extra });
  // What is shown now waits for no time.
  await expect.poll(() => paint().map(({ schedule }) => schedule)).toEqual([undefined]);
});
