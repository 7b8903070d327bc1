import { PushVendor } from '../../../service/testing/push-vendor.ts';
import { expect, test } from '../support/fixtures.ts';
import { subscribeAt } from '../support/push-subscription.ts';
import { PushWorker } from '../support/push-worker.ts';

let vendor: PushVendor;
test.beforeAll(async () => {
  vendor = await PushVendor.start();
});
test.afterAll(() => vendor.close());

test('a message reaches a browser whose user looks elsewhere, and a click opens its chat', async ({
  openAs,
  service,
  visits,
}) => {
  visits.onBegin = (context) => subscribeAt(vendor, context);
  const page = await openAs('igor', { worker: true });
  const worker = await PushWorker.of(page);
  await expect
    .poll(async () => (await service.as('igor', 'POST /push/test')).results)
    .toEqual([{ provider: 'webpush', ok: true, status: 201 }]);

  const { chat } = (await service.as('igor', 'POST /chats/private', { userId: 2 })) as { chat: { id: number } };
  const body = 'Ты где?';
  await service.as('olshansky', `POST /chats/${chat.id}/messages`, { clientId: 'pending-push', body });
  const { content } = await vendor.next((push) => push.content.notification?.body === body);
  await worker.deliver(content);
  await expect.poll(async () => (await worker.shown()).map((one) => one.body)).toEqual([body]);

  expect(await worker.click('Лев Ольшанский')).toEqual([]);
  await expect(page.getByRole('textbox', { name: 'Сообщение' })).toBeVisible();
  await expect(page).toHaveURL(new RegExp(`/m/${chat.id}`));
});
