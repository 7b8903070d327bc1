/*
 * Follows standard web pushes from the subscription to the opened chat, with a simulated push
 * service shared by the whole file. Where a subscription is needed, `visits.onBegin` points the
 * new browser context at that service, so it has to be set before `openAs`. Pushes do not travel
 * to the browser by themselves here: a test takes the content from the vendor or writes it, and
 * hands it to the worker. The last test watches the subscription itself while a sign-out is
 * refused.
 */
import { PushVendor } from '../../../service/testing/push-vendor.ts';
import { expect, test } from '../support/fixtures.ts';
import { subscribeAt } from '../support/push-subscription.ts';
import { PushWorker } from '../support/push-worker.ts';

let vendor: PushVendor;
test.beforeAll(async () => {
  vendor = await PushVendor.start();
});
test.afterAll(() => vendor.close());

test('a push reaches a browser in the background, and a click opens its chat', async ({ openAs, service, visits }) => {
  visits.onBegin = (context) => subscribeAt(vendor, context);
  const page = await openAs('igor', { worker: true });
  const worker = await PushWorker.of(page);
  // The subscription reaches the service some time after the page opens, so the request is
  // repeated until its results list exactly one device. 201 is the usual answer of a push service
  // that has accepted a message.
  await expect
    .poll(async () => (await service.as('igor', 'POST /push/test')).results)
    .toEqual([{ provider: 'webpush', ok: true, status: 201 }]);

  const { chat } = (await service.as('igor', 'POST /chats/private', { userId: 2 })) as { chat: { id: number } };
  const body = 'Ты где?';
  await service.as('olshansky', `POST /chats/${chat.id}/messages`, { clientId: 'pending-push', body });
  // The test pushes from the polling above may be waiting at the vendor as well, so the right one
  // is picked by its text.
  const { content } = await vendor.next((push) => push.content.notification?.body === body);
  await worker.deliver(content);
  await expect.poll(async () => (await worker.shown()).map((one) => one.body)).toEqual([body]);

  // The click returns the addresses that the worker wants to open. None is expected, because the
  // page that is already open has to go to the chat itself.
  expect(await worker.click('Лев Ольшанский')).toEqual([]);
  await expect(page.getByRole('textbox', { name: 'Сообщение' })).toBeVisible();
  await expect(page).toHaveURL(new RegExp(`/m/${chat.id}`));
});

test('a button that was pressed while no page was open takes effect once, in the next page', async ({
  openAs,
  service,
}) => {
  const page = await openAs('igor', { worker: true });
  const worker = await PushWorker.of(page);
  const { chat } = (await service.as('igor', 'POST /chats/private', { userId: 3 })) as { chat: { id: number } };
  // The button names an endpoint, and `extra` holds what is sent there, so pressing it posts Уже
  // выхожу to the chat. The whole block travels as a string inside `data`.
  const block = {
    type: 'interactive_notification',
    title: 'Пора выходить?',
    buttons: [{ id: 'yes', title: 'Да', endpoint: `/chats/${chat.id}/messages`, confirmation: 'Ответили за вас' }],
    extra: { body: 'Уже выхожу' },
  };
  // Leaves no page of the app open, so the worker cannot pass the press on to one.
  await page.goto('about:blank');
  await worker.deliver({ data: { type: 'question', interactive_notification: JSON.stringify(block) } });
  await expect.poll(async () => (await worker.shown()).map(({ title }) => title)).toEqual(['Пора выходить?']);

  const [address = ''] = await worker.click('Пора выходить?', 'yes');
  expect(address).toBe('/m');
  // Does what the browser would do with the address returned by the click.
  await page.goto(service.url + address);
  await expect(page.getByText('Ответили за вас')).toBeVisible();
  // The second load must not carry out the press again. Waiting for the list lets the app start
  // before the messages are counted.
  await page.reload();
  await expect(page.locator('.list-pane')).toBeVisible();
  const { messages } = (await service.as('igor', `GET /chats/${chat.id}/messages`)) as { messages: { body: string }[] };
  expect(messages.filter(({ body }) => body === 'Уже выхожу')).toHaveLength(1);
});

test('pushes and uploads go on when the service refuses the sign-out', async ({ openAs, service, visits }) => {
  visits.onBegin = (context) => subscribeAt(vendor, context);
  const page = await openAs('igor', { worker: true });
  // Asks the browser and not the interface. A missing registration and a missing subscription both
  // give false.
  const isSubscribed = () =>
    page.evaluate(async () => {
      const registration = await navigator.serviceWorker.getRegistration('/push-worker.js');
      return Boolean(await registration?.pushManager.getSubscription());
    });
  await expect.poll(isSubscribed).toBe(true);
  await page.locator('.list-pane').getByRole('group', { name: 'Лев Ольшанский' }).click();
  // Keeps the upload unfinished for longer than the steps below take, so that the sign-out meets
  // it midway.
  await service.disturb({ path: '^/parts/', method: 'PUT', delayMs: 60_000 });
  await page.getByRole('button', { name: 'Прикрепить' }).click();
  // The wait is set up before the file is chosen, since the upload may begin before the message is
  // sent.
  const begun = page.waitForRequest((request) => request.method() === 'PUT' && request.url().includes('/parts/'));
  await page.locator('input[type=file]').last().setInputFiles('service/demo/files/photos/plan.webp');
  await page.getByRole('textbox', { name: 'Сообщение' }).fill('План дома');
  await page.keyboard.press('Enter');
  await begun;

  // The delay gives time to see the state in between, and the 503 that follows it is the refusal.
  await service.disturb({ path: '^/sessions/', method: 'DELETE', status: 503, delayMs: 60_000 });
  await page.getByRole('button', { name: 'Настройки', exact: true }).click();
  await page.getByRole('button', { name: /^Аккаунт/ }).click();
  await page.getByRole('button', { name: /^Выйти/ }).click();
  await page.getByRole('button', { name: 'Выйти', exact: true }).last().click();
  await expect(page.getByRole('button', { name: /^Выходим/ })).toBeDisabled();
  // The client gives up its subscription while the request is still waiting, so a refusal has
  // something to restore.
  await expect.poll(isSubscribed).toBe(false);
  // The held request is released long before its 60 seconds are over. The release is repeated
  // because it could come before the request has arrived, and the short timeout makes the next
  // attempt start soon.
  await expect(async () => {
    await service.letGo();
    await expect(page.getByText('Вы ещё не вышли')).toBeVisible({ timeout: 500 });
  }).toPass();
  await page.getByRole('button', { name: 'Понятно' }).click();
  await expect.poll(isSubscribed).toBe(true);
  // The message with the file has to be posted once: none would mean that the sign-out had stopped
  // the upload, and two that it was sent again.
  await expect
    .poll(async () => (await service.changesBy('igor')).filter((change) => /^POST .*messages$/.test(change)))
    .toHaveLength(1);
});
