import type { Page } from '@playwright/test';
import type { ServiceControl } from '../support/service-control.ts';
import { createTopic, openGroup } from '../conversation/message-log.ts';
import { article, button } from '../support/app-parts.ts';
import { clickNotification, notificationsOf, putInBack, standInForDesktop } from '../support/background-tab.ts';
import { expect, test } from '../support/fixtures.ts';
import { PushWorker } from '../support/push-worker.ts';
import type { Visits } from '../support/visits.ts';

/**
 * Messages are announced as soon as the page is connected and idle. It then counts its notifications for the second
 * time, and reports its device.
 */
const isListening = (page: Page) => {
  let counts = 0;
  const isSecondCount = (url: string) => url.includes('unread-count') && (counts += 1) === 2;
  return Promise.all([
    page.waitForResponse((response) => isSecondCount(response.url())),
    page.waitForResponse(/client\/device/),
  ]);
};

/** Creates a private chat in which `from` writes to `to`. */
async function openLine(service: ServiceControl, from: string, to: string) {
  const { user } = (await service.as(to, 'GET /me')).data as { user: { id: number } };
  const { chat } = (await service.as(from, 'POST /chats/private', { userId: user.id })) as { chat: { id: number } };
  const write = async (body: string, options = {}) => {
    const sent = { clientId: `pending-${body}`, body, ...options };
    const { message } = await service.as(from, `POST /chats/${chat.id}/messages`, sent);
    return (message as { id: number }).id;
  };
  return { chatId: chat.id, write };
}

/** Opens Vera's only tab, and puts it in the background. */
async function openInBack(visits: Visits): Promise<Page> {
  const context = await visits.begin();
  await standInForDesktop(context);
  await context.request.post('/__control/sign-in', { data: { login: 'vera' } });
  const page = await context.newPage();
  await Promise.all([isListening(page), page.goto('/m')]);
  await putInBack(page);
  return page;
}

test('when all tabs are in the background, one of them notifies about a message until it is read', async ({
  visits,
  service,
}) => {
  const { chatId, write } = await openLine(service, 'igor', 'vera');
  const context = await visits.begin();
  await standInForDesktop(context);
  await context.request.post('/__control/sign-in', { data: { login: 'vera' } });
  const tabs = [await context.newPage(), await context.newPage()] as const;
  for (const tab of tabs) {
    await Promise.all([isListening(tab), tab.goto('/m')]);
    await putInBack(tab);
  }
  const shown = async () => (await Promise.all(tabs.map(notificationsOf))).flat();

  const first = await write('Первое');
  await expect.poll(shown).toMatchObject([{ title: 'Игорь Ладогин', body: 'Первое', isOpen: true }]);
  await service.as('vera', `POST /chats/${chatId}/read`, { messageId: first });
  await expect.poll(shown).toMatchObject([{ isOpen: false }]);

  // While a tab is in front, no tab shows a notification.
  await putInBack(tabs[0], false);
  await write('Второе');
  await tabs[0].getByText('Второе').first().waitFor();
  await putInBack(tabs[0]);
  await write('Третье');
  // Either tab may speak.
  await expect.poll(async () => (await shown()).map(({ body }) => body).toSorted()).toEqual(['Первое', 'Третье']);

  const speaker = (await notificationsOf(tabs[0])).at(-1)?.isOpen ? tabs[0] : tabs[1];
  await clickNotification(speaker);
  await expect(speaker).toHaveURL(new RegExp(`/m/${chatId}$`));
});

test('a notification shows what its author corrects, and disappears with its chat', async ({ visits, service }) => {
  const { chatId, write } = await openLine(service, 'igor', 'vera');
  const page = await openInBack(visits);
  const id = await write('Жду в пять');
  await expect.poll(() => notificationsOf(page)).toMatchObject([{ body: 'Жду в пять', isOpen: true }]);
  await service.as('igor', `PATCH /messages/${id}`, { body: 'Жду в шесть' });
  const corrected = { body: 'Жду в шесть', isSilent: true };
  await expect.poll(() => notificationsOf(page)).toMatchObject([{ isOpen: false }, { ...corrected, isOpen: true }]);
  await service.as('igor', `DELETE /chats/${chatId}/messages`);
  await expect.poll(() => notificationsOf(page)).toMatchObject([{ isOpen: false }, { isOpen: false }]);
});

test('a page in the background follows what the user has asked for on another device', async ({ visits, service }) => {
  const { write } = await openLine(service, 'igor', 'vera');
  const wish = (extendedSettings: object) => service.as('vera', 'PUT /settings', { extendedSettings });
  const page = await openInBack(visits);

  await wish({ notificationSound: false });
  await write('Вечером');
  const evening = { body: 'Вечером', isSilent: true };
  await expect.poll(() => notificationsOf(page)).toMatchObject([evening]);
  await wish({ doNotDisturbUntil: new Date(Date.now() + 3_600_000).toISOString() });
  const isAsked = page.waitForResponse(/\/me$/);
  await write('Ночью');
  await isAsked;
  await wish({});
  await write('Утром');
  await expect.poll(() => notificationsOf(page)).toMatchObject([evening, { body: 'Утром', isSilent: false }]);
});

test('a message makes a sound, unless it is in sight or sent without notification', async ({ visits, service }) => {
  const { write } = await openLine(service, 'igor', 'vera');
  const context = await visits.begin();
  await standInForDesktop(context);
  await context.request.post('/__control/sign-in', { data: { login: 'vera' } });
  const page = await context.newPage();
  await Promise.all([isListening(page), page.goto('/m')]);
  const signals = await page.evaluateHandle(() => {
    const heard: string[] = [];
    const { start } = OscillatorNode.prototype;
    OscillatorNode.prototype.start = function (when) {
      heard.push('tone');
      start.call(this, when);
    };
    navigator.vibrate = () => heard.push('vibration') > 0;
    return heard;
  });
  // Browsers let only pages sound that were touched.
  await page.locator('.app-root').click({ position: { x: 5, y: 5 } });

  await write('Тихое', { silent: true });
  await page.getByText('Тихое').first().waitFor();
  expect(await signals.jsonValue()).toEqual([]);
  await write('Громкое');
  await expect.poll(() => signals.jsonValue()).toEqual(['tone', 'vibration']);

  const chatId = await openGroup(service, ['anna', 'vera']);
  const [road, stage] = [await createTopic(service, chatId, 'Дорога'), await createTopic(service, chatId, 'Сцена')];
  const announce = (body: string, topicId: number) =>
    service.as('anna', `POST /chats/${chatId}/messages`, { clientId: `pending-${body}`, body, topicId });
  await page.evaluate((id) => dispatchEvent(new CustomEvent('chat-open-id', { detail: { chatId: id } })), chatId);
  await button(page, 'Сцена').click();
  await announce('Свет готов', stage);
  await expect(article(page, 'Свет готов')).toBeVisible();
  expect(await signals.jsonValue()).toHaveLength(2);
  await announce('Выезд в шесть', road);
  await expect.poll(() => signals.jsonValue()).toHaveLength(4);

  await putInBack(page);
  await write('Тихо пришло', { silent: true });
  await expect.poll(() => notificationsOf(page)).toMatchObject([{ body: 'Тихо пришло', isSilent: true }]);
  await write('Громко пришло');
  await expect.poll(() => notificationsOf(page)).toMatchObject([{ isSilent: true }, { isSilent: false }]);
});

test('the list of notifications follows the settings, and an answer from there reaches the other person', async ({
  openAs,
  service,
}) => {
  const { chatId, write } = await openLine(service, 'igor', 'dasha');
  const page = await openAs('dasha', { worker: true, path: '/u/igor' });
  await Promise.all([isListening(page), page.goto('/m')]);
  const worker = await PushWorker.of(page);
  await page.evaluate(() => dispatchEvent(new CustomEvent('chat-open-section', { detail: { section: 'notif' } })));
  await expect(page.getByText('Уведомлений пока нет')).toBeVisible();

  await write('Слышно');
  await expect(page.getByText('1 уведомление')).toBeVisible();
  await page.getByRole('switch', { name: 'Превью сообщения' }).click();
  await write('Без текста');
  await expect(page.getByText('Новое сообщение', { exact: true })).toBeVisible();
  await page.getByRole('button', { name: /Режим тишины/ }).click();
  await page.getByRole('button', { name: '1 час' }).click();
  await expect(page.getByText('ещё 1 ч')).toBeVisible();
  await write('Тишина');
  await page.getByRole('button', { name: /Режим тишины/ }).click();
  await page.getByRole('button', { name: 'Выключить' }).click();
  await write('Снова слышно');
  await expect(page.getByText('3 уведомления')).toBeVisible();

  const block = {
    type: 'interactive_notification',
    notification_id: 'poll-1',
    buttons: [{ id: 'no', title: 'Отказаться', endpoint: '/nowhere' }],
    click: { screen: 'settings', route: '/settings/notif' },
    input: { endpoint: '/notifications/reply', placeholder: 'Ваш ответ' },
    extra: { chat_id: String(chatId) },
  };
  await worker.deliver({
    data: { type: 'question', interactive_notification: JSON.stringify(block) },
    notification: { title: 'Идёте завтра?', body: 'Сбор в десять' },
  });
  await expect.poll(async () => (await worker.shown()).map(({ title }) => title)).toContain('Идёте завтра?');
  await page.getByRole('navigation').getByRole('button', { name: 'Меню' }).click();
  await page.getByRole('button', { name: 'Сервисы' }).click();
  await expect(page.getByRole('dialog', { name: 'Сервисы' })).toBeVisible();
  await worker.click('Идёте завтра?');
  await expect(page.getByRole('dialog')).toHaveCount(0);
  await expect(page.getByText('Сбор в десять')).toBeVisible();
  await page.getByRole('button', { name: 'Отказаться' }).click();
  await expect(page.getByText('Не удалось выполнить действие')).toBeVisible();
  await page.getByPlaceholder('Ваш ответ').fill('Иду!');
  await page.getByRole('button', { name: 'Отправить' }).click();
  await expect(page.getByText('Ответ отправлен')).toBeVisible();
  const { messages } = await service.as('igor', `GET /chats/${chatId}/messages`);
  expect((messages as { body: string }[]).map(({ body }) => body)).toContain('Иду!');
});
