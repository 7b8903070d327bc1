import { expect, test } from '../support/fixtures.ts';
import { PushWorker } from '../support/push-worker.ts';

test('a push is shown once, without secrets, and not while its chat is open', async ({ openAs, service }) => {
  const page = await openAs('olshansky', { worker: true });
  const worker = await PushWorker.of(page);
  await page.locator('.list-pane').getByText('Семья', { exact: true }).click();
  await expect(page.getByRole('textbox', { name: 'Сообщение' })).toBeVisible();
  const openChatId = new URL(page.url()).pathname.split('/').pop() ?? '';
  await expect
    .poll(() =>
      page.evaluate(async () => {
        const entry = await (await caches.open('talchat-sw-state-v1')).match('/__talchat_active_chat__');
        return (await entry?.text()) ?? '';
      }),
    )
    .toContain(`"${openChatId}"`);

  const message = (chatId: string, messageId: number, more = {}) => ({
    data: { type: 'message', chatId, messageId, senderId: 999, ...more },
    notification: { title: `Чат ${chatId}`, body: 'Привет' },
  });
  await worker.deliver(message(openChatId, 1));
  await worker.deliver(message('7001', 2));
  await worker.deliver(message('7001', 2));
  await worker.deliver(message('7002', 3, { chatKind: 'secret' }));
  await worker.deliver({ data: { type: 'message', chatId: '7003' }, notification: { title: 'Без метки' } });
  // A message of digits may arrive as a number.
  const code = { data: { type: 'message', chatId: '7005' }, notification: { title: 'Код', body: 1234 } };
  await worker.deliver(JSON.stringify({ talchatWebPush: '1', ...code }));
  await worker.deliver('{"data": {"chatId": "7004"}}');
  await worker.deliver('broken');
  await expect.poll(async () => (await worker.shown()).length).toBe(4);
  // A page is in front and plays the sound itself.
  expect(await worker.shown()).toEqual(
    expect.arrayContaining([
      { title: 'Чат 7001', body: 'Привет', tag: 'chat-7001', silent: true },
      { title: 'Чат 7002', body: 'Новое сообщение', tag: 'chat-7002', silent: true },
      { title: 'Код', body: '1234', tag: 'chat-7005', silent: true },
      { title: 'Без метки', body: 'Новое сообщение', tag: 'chat-7003', silent: true },
    ]),
  );

  // An alert is shown in any case, and only its own cancel message removes it.
  // The clock of this device is three hours ahead of the service.
  const at = Date.now() - 3 * 3_600_000;
  const alert = { type: 'emergency_alert', alertId: 'a1', source: 'user', at, expiresAt: at + 1_800_000 };
  await service.put('alerts', 'a1', { id: 'a1', source: 'user', title: 'Тревога', content: 'Приезжай', at: '' });
  await worker.deliver({ data: { ...alert, alertId: 'a0' }, notification: { title: 'Поздно' } });
  await worker.deliver({ data: { ...alert, chatId: openChatId }, notification: { title: 'Тревога' } });
  await expect.poll(async () => (await worker.shown()).map(({ title }) => title)).toContain('Тревога');
  await worker.deliver({ data: { type: 'emergency_cancel' } });
  await worker.deliver({ data: { type: 'emergency_cancel', alertId: 'emergency:a1' } });
  await expect.poll(async () => (await worker.shown()).map(({ title }) => title)).not.toContain('Тревога');
  expect(await worker.shown()).toHaveLength(4);
  await service.put('alerts', 'a1');

  // Only the service can tell that an alert came too late.
  await service.disturb({ path: '^/emergency-alerts/pending', status: 503 });
  await worker.deliver({ data: { ...alert, alertId: 'a2' }, notification: { title: 'Без ответа' } });
  await expect.poll(async () => (await worker.shown()).map(({ title }) => title)).toContain('Без ответа');
});

test('a click on a notification leads an open page to its target, or opens a new page', async ({ openAs }) => {
  const page = await openAs('anna', { worker: true, path: '/u/igor' });
  const worker = await PushWorker.of(page);
  const handedOver = (kind: string) =>
    page.evaluate(async (name) => {
      const entry = await (await caches.open('talchat-sw-state-v1')).match(`/__talchat_handed_over__/${name}`);
      return entry ? ((await entry.json()) as { text: string }).text : null;
    }, kind);

  await worker.deliver({ data: { type: 'security', noticeBody: 'Новый вход' }, notification: { title: 'Вход' } });
  await expect.poll(async () => (await worker.shown()).length).toBe(1);
  await page.evaluate(() => Object.assign(window, { isSamePage: true }));
  expect(await worker.click('Вход')).toEqual([]);
  await expect(page).toHaveURL(/\/m/);
  expect(await page.evaluate(() => 'isSamePage' in window)).toBe(true);

  const outside = 'https://site.example/news';
  await worker.deliver({ data: { type: 'news', actionUrl: outside }, notification: { title: 'Новости' } });
  await expect.poll(async () => (await worker.shown()).length).toBe(1);
  expect(await worker.click('Новости')).toEqual([outside]);
  expect(await handedOver('action')).toBeNull();
});

test('without a network there is a waiting page, and media that were seen before', async ({ openAs }) => {
  const page = await openAs('anna', { worker: true });
  await PushWorker.of(page);
  const isShown = () =>
    page.evaluate(async () => {
      const image = new Image();
      image.src = '/icons/icon-192.png';
      await image.decode();
      return image.naturalWidth > 0;
    });
  // Copies are kept as soon as the worker knows the user.
  await expect
    .poll(
      async () => (await isShown()) && page.evaluate(async () => Boolean(await caches.match('/icons/icon-192.png'))),
    )
    .toBe(true);
  await page.context().setOffline(true);
  expect(await isShown()).toBe(true);
  await page.reload();
  await expect(page.getByRole('heading', { name: 'Нет соединения' })).toBeVisible();
  await expect(page).toHaveTitle('Нет соединения · Таво.Чат');
  await page.context().setOffline(false);
  await expect(page.locator('.list-pane')).toBeVisible();

  await page.getByRole('button', { name: 'Настройки', exact: true }).click();
  await page.getByRole('button', { name: /^Аккаунт/ }).click();
  await page.getByRole('button', { name: /^Выйти/ }).click();
  await page.getByRole('button', { name: 'Выйти', exact: true }).last().click();
  // The sign-in page shows pictures of people too.
  await page.waitForURL('**/identity/**', { waitUntil: 'load' });
  const left = await page.evaluate(async () => {
    const names = await caches.keys();
    const entries = await Promise.all(names.map(async (name) => (await caches.open(name)).keys()));
    return entries.flat().map(({ url }) => url);
  });
  expect(left.filter((url) => url.includes('/v2/media/'))).toEqual([]);
});

test('only the worker can make an address show a notice or an alert', async ({ openAs, service }) => {
  const page = await openAs('anna', { worker: true });
  const worker = await PushWorker.of(page);
  await page.goto('about:blank');
  const source = { type: 'emergency_alert', alertId: 'a7', source: 'system' };
  await worker.deliver({ data: source, notification: { title: 'Паводок', body: 'Поднимитесь на второй этаж' } });
  await worker.deliver({ data: { type: 'security' }, notification: { title: 'Новый вход', body: 'С телефона' } });
  await expect.poll(async () => (await worker.shown()).length).toBe(2);

  const [notice = ''] = await worker.click('Новый вход');
  await page.goto(service.url + notice);
  await expect(page.getByRole('dialog').getByText('С телефона')).toBeVisible();
  await page.goto(service.url + notice);
  await expect(page.locator('.list-pane')).toBeVisible();
  await expect(page).toHaveURL(/\/m$/);
  await expect(page.getByRole('dialog')).toHaveCount(0);

  await page.goto('about:blank');
  const [alert = ''] = await worker.click('Паводок');
  await page.goto(service.url + alert);
  await expect(page.getByText('Поднимитесь на второй этаж')).toBeVisible();
});
