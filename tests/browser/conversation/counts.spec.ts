/*
 * Follows unread counts through three places that may differ for a while: the page title, the chat
 * list and the count kept by the service. Many tests clear Igor's old messages first, let Anna
 * write numbered records, and then compare what his page has shown with what counts as read.
 * Delayed answers, failures and cut connections bring the parts out of step, and a second page
 * stands for another device. Where a count has to stay as it is, the test first waits for a fixed
 * time, because such a check would also pass before anything had happened.
 */
import type { Page } from '@playwright/test';
import { list } from '../support/app-parts.ts';
import { expect, test } from '../support/fixtures.ts';
import { usePasscode } from '../support/passcode.ts';
import type { ServiceControl } from '../support/service-control.ts';
import { createTopic, log, openGroup, read, record, writeRecords } from './message-log.ts';

/** The chat with this last message. The text itself cannot be clicked: most of it is hidden. */
const chatRow = (page: Page, text: string) => list(page).getByRole('group').filter({ hasText: text });

test('after leaving a chat, only messages that the user has not seen count as unread', async ({ openAs, service }) => {
  await service.as('igor', 'POST /dev/read-all'); // The title counts the unread messages of all chats.
  const chatId = await openGroup(service, ['anna', 'igor']);
  const ids = await writeRecords(service, 'anna', chatId, [1, 90]);
  const page = await openAs('igor', { path: `/m/${chatId}` });
  await expect(record(page, 90)).toBeInViewport();
  // Seeing the newest record is enough to make all ninety read, although most of them were never
  // on screen.
  await expect(page).toHaveTitle('Таво.Чат');

  // Now the chat opens at an old place, with 70 records after it that were read before. Leaving
  // from here must not turn them back into unread ones.
  await page.goto(`/m/${chatId}?message=${ids.get(20)}`);
  await expect(record(page, 20)).toBeInViewport();
  await read(page, 2, 200);
  await page.keyboard.press('Escape');
  await expect(page.getByText('Выберите чат')).toBeVisible();
  await expect(page).toHaveTitle('Таво.Чат');

  await chatRow(page, 'Запись 90.').click();
  await expect(record(page, 90)).toBeInViewport();
  // Igor scrolls up, so that records 91 and 92 arrive below his view.
  await read(page, 3, -300);
  await writeRecords(service, 'anna', chatId, [91, 92]);
  // Waiting for the 2 makes sure that both records have arrived before the chat is closed. The
  // title must then show the same number.
  await expect(page.getByRole('button', { name: 'Прокрутить вниз' })).toHaveText('2');
  await page.keyboard.press('Escape');
  await expect(page).toHaveTitle('(2) Таво.Чат');
});

test('what arrives in sight counts as read also while an old message is looked for', async ({ openAs, service }) => {
  const chatId = await openGroup(service, ['anna', 'igor']);
  const ids = await writeRecords(service, 'anna', chatId, [1, 90]);
  // Record 91 answers record 1, so its row contains a quote of that old message which can be
  // clicked.
  await writeRecords(service, 'anna', chatId, [91, 91], () => ({ body: 'Запись 91.', replyToId: ids.get(1) }));
  const unread = async () => ((await service.as('igor', `GET /chats/${chatId}`)).chat as Unread).unreadCount;
  const page = await openAs('igor', { path: `/m/${chatId}` });
  await expect.poll(unread).toBe(0);

  // The request for the messages around record 1 stays open, so the page keeps searching while the
  // end of the chat is still on screen.
  await service.disturb({ path: 'around=', delayMs: 60_000, times: 9 });
  await record(page, 91).getByText('Запись 1.').click();
  await expect(page.getByText('Загружаем историю...')).toBeVisible();
  await writeRecords(service, 'anna', chatId, [92, 92]);
  await expect(record(page, 92)).toBeInViewport();
  await expect.poll(unread).toBe(0);
});

test('unread messages that still have to load do not count as read, whatever arrives meanwhile', async ({
  openAs,
  service,
}) => {
  const chatId = await openGroup(service, ['anna', 'igor']);
  await writeRecords(service, 'anna', chatId, [1, 2]);
  const unread = async () => ((await service.as('igor', `GET /chats/${chatId}`)).chat as Unread).unreadCount;
  // Counts the read marks that Igor's pages have sent. The caller compares two results, since
  // earlier marks are included.
  const countMarks = async () => (await service.changesBy('igor')).filter((change) => change.endsWith('/read')).length;
  const page = await openAs('igor', { path: `/m/${chatId}` });
  await expect.poll(unread).toBe(0);
  // Closing the chat makes the click further down a new opening, with only records 1 and 2 loaded.
  await page.keyboard.press('Escape');

  await page.context().setOffline(true);
  await service.dropSockets('igor');
  await writeRecords(service, 'anna', chatId, [3, 30]);
  // The list may tell of record 30, but the history that would bring records 3 to 30 is held back.
  await service.disturb({ login: 'igor', path: 'messages', delayMs: 60_000, times: 99 });
  await page.context().setOffline(false);
  await chatRow(page, 'Запись 30.').click();
  await expect(record(page, 2)).toBeInViewport();
  // One late mark is allowed within the second. More would mean that the page repeats its mark
  // while it waits for the history.
  const marks = await countMarks();
  await page.waitForTimeout(1000); // Long enough for several read marks.
  expect((await countMarks()) - marks).toBeLessThan(2);

  let last = 30;
  // A record that is written before the socket is back does not arrive live, so each round writes
  // a new one with the next number. `last` ends as the number of the record that was finally seen.
  await expect(async () => {
    last += 1;
    await writeRecords(service, 'anna', chatId, [last, last]);
    await expect(record(page, last)).toBeInViewport({ timeout: 2000 }); // The socket may still be connecting.
  }).toPass();
  await page.waitForTimeout(1000); // Long enough for a read mark to be sent.
  // Only records 1 and 2 count as read. If `last` is 31, the 29 records from 3 to 31 stay unread.
  // Record 31 is in sight, but a mark up to it would also cover records that were never shown.
  expect(await unread()).toBe(last - 2);
  // Once the history arrives, the gap before the newest record closes and the mark may move to the
  // end.
  await service.calm();
  await service.letGo();
  await expect(record(page, 30)).toBeInViewport();
  await expect.poll(unread).toBe(0);
});

test('messages that were read offline stay read when the service is available again', async ({ openAs, service }) => {
  await service.as('igor', 'POST /dev/read-all');
  const chatId = await openGroup(service, ['anna', 'igor']);
  await writeRecords(service, 'anna', chatId, [501, 503]);
  const page = await openAs('igor');
  await expect(page).toHaveTitle('(3) Таво.Чат');
  // The service refuses the mark twice, so the first repetition fails as well.
  await service.disturb({ path: `/chats/${chatId}/read`, status: 503, times: 2 });
  await chatRow(page, 'Запись 503.').click();
  await expect(record(page, 503)).toBeInViewport();
  // The time starts to run before the chat is closed and is awaited only after the title was
  // checked. The title must change at once, without the service having accepted anything.
  const secondTry = page.waitForTimeout(4000);
  await page.keyboard.press('Escape');
  await expect(page).toHaveTitle('Таво.Чат');
  await secondTry;

  // The event tells the page that the network is back, which is a reason to send the refused mark
  // again.
  await page.evaluate(() => window.dispatchEvent(new Event('online')));
  const otherDevice = await openAs('igor');
  // The title has no number before the list is loaded either, so the row has to be there first.
  // This page knows only what the service tells it, so a plain title proves that the mark has
  // arrived.
  await expect(otherDevice.locator('.list-pane').getByText('Запись 503.')).toBeVisible();
  await expect(otherDevice).toHaveTitle('Таво.Чат');
});

test('a message in sight becomes read when the service is well again, though the user does nothing', async ({
  openAs,
  service,
}) => {
  const chatId = await openGroup(service, ['anna', 'igor']);
  await writeRecords(service, 'anna', chatId, [701, 701]);
  const unread = async () => ((await service.as('igor', `GET /chats/${chatId}`)).chat as Unread).unreadCount;
  const page = await openAs('igor');
  // From here on the test can move the timers of the page forward. The clock is installed before
  // the chat is opened, so that the timers of the repeated marks belong to it.
  await page.clock.install();
  await service.disturb({ path: `/chats/${chatId}/read`, status: 503, times: 99 });
  await chatRow(page, 'Запись 701.').click();
  await expect(record(page, 701)).toBeInViewport();
  await page.waitForTimeout(5000); // Long enough for the second try.
  await service.calm();
  // Fifteen seconds pass in the page without a real wait. No click and no `online` event helps, so
  // the page must try again by itself.
  await page.clock.runFor(15_000);
  await expect.poll(unread).toBe(0);
});

test('if a page closes before it could report read messages, the next page reports them', async ({
  openAs,
  service,
}) => {
  await service.as('igor', 'POST /dev/read-all');
  const chatId = await openGroup(service, ['anna', 'igor']);
  await writeRecords(service, 'anna', chatId, [601, 602]);
  const page = await openAs('igor');
  await expect(page).toHaveTitle('(2) Таво.Чат');
  await service.disturb({ path: `/chats/${chatId}/read`, status: 503 });
  await chatRow(page, 'Запись 602.').click();
  // The page already counts the messages as read, although the service has refused the mark.
  await expect(page).toHaveTitle('Таво.Чат');
  // Loading a new page throws away all memory and timers of the old one. The mark can only be sent
  // if it was kept somewhere that outlives the page.
  await page.goto('/m');
  await expect
    .poll(async () => ((await service.as('igor', `GET /chats/${chatId}`)) as { chat: object }).chat)
    .toMatchObject({ unreadCount: 0 });
});

test('messages that arrive behind the passcode lock stay unread until it opens', async ({ openAs, service }) => {
  await service.as('igor', 'POST /dev/read-all');
  const chatId = await openGroup(service, ['anna', 'igor']);
  const unread = async () => ((await service.as('igor', `GET /chats/${chatId}`)).chat as Unread).unreadCount;
  const page = await openAs('igor', { path: `/m/${chatId}` });
  await usePasscode(page);
  await expect(page.getByRole('heading', { name: 'Введите код-пароль' })).toBeVisible();
  // The chat stays in the document behind the lock, so its rows could pass for visible ones. That
  // is what makes a wrong read mark possible here.
  await expect(log(page)).toBeAttached();

  await writeRecords(service, 'anna', chatId, [1, 2]);
  // The title counts the messages even while the page is locked, which also shows that they have
  // arrived.
  await expect(page).toHaveTitle('(2) Таво.Чат');
  await page.waitForTimeout(1000); // Long enough for a read mark to be sent.
  expect(await unread()).toBe(2);
  await page.keyboard.type('1234');
  await expect(page).toHaveTitle('Таво.Чат');
  await expect.poll(unread).toBe(0);
});

/**
 * The one field that the tests read from a chat. The answers of the service are cast to it and not
 * checked, so a missing field shows up as a failed comparison.
 */
interface Unread {
  unreadCount: number;
}

test('reading one topic leaves the others unread, on every device', async ({ openAs, service }) => {
  await service.as('igor', 'POST /dev/read-all');
  const chatId = await openGroup(service, ['anna', 'igor']);
  const apples = await createTopic(service, chatId, 'Яблони');
  const pears = await createTopic(service, chatId, 'Груши');
  const page = await openAs('igor', { path: `/m/${chatId}` });
  // This page does not open the chat, so it learns what was read only by way of the service.
  const otherDevice = await openAs('igor');
  const topic = (name: string) => page.getByRole('button', { name, exact: true });
  await topic('Яблони').click();

  await writeRecords(service, 'anna', chatId, [1, 1], () => ({ body: 'Запись 1.', topicId: apples }));
  await expect(record(page, 1)).toBeInViewport();
  // The record has to arrive here first. Otherwise the plain title below could be the one from
  // before the message.
  await expect(otherDevice.locator('.list-pane').getByText('Запись 1.')).toBeVisible();
  await expect(otherDevice).toHaveTitle('Таво.Чат');

  await writeRecords(service, 'anna', chatId, [2, 2], () => ({ body: 'Запись 2.', topicId: pears }));
  await expect(page).toHaveTitle('(1) Таво.Чат');
  await writeRecords(service, 'anna', chatId, [3, 3], () => ({ body: 'Запись 3.', topicId: apples }));
  await expect(record(page, 3)).toBeInViewport();
  await page.waitForTimeout(1000); // Long enough for a read mark to be sent.
  await expect(page).toHaveTitle('(1) Таво.Чат');
  // The service keeps one position per chat, and it cannot pass record 2, which is unread. The
  // other device therefore counts records 2 and 3, while the page itself knows that record 3 was
  // seen and counts one.
  await expect(otherDevice).toHaveTitle('(2) Таво.Чат');

  // With record 2 read, nothing holds the position back any longer, and both titles lose their
  // number.
  await topic('Груши').click();
  await expect(record(page, 2)).toBeInViewport();
  await expect(page).toHaveTitle('Таво.Чат');
  await expect(otherDevice).toHaveTitle('Таво.Чат');
});

test('a topic that was read stays read when the list of chats comes late, again and after a reload', async ({
  openAs,
  service,
}) => {
  const chatId = await openGroup(service, ['anna', 'igor']);
  await service.as('igor', 'POST /dev/read-all');
  const apples = await createTopic(service, chatId, 'Яблони');
  const pears = await createTopic(service, chatId, 'Груши');
  await service.as('igor', `PATCH /chats/${chatId}/topics/all/visibility`, { hidden: true });
  // All messages of a topic share one text here: records 1 and 2 say 1, records 3 to 5 say 2.
  // Looking for record 2 therefore finds three rows, which is why `last()` is used below.
  await writeRecords(service, 'anna', chatId, [1, 2], () => ({ body: 'Запись 1.', topicId: apples }));
  await writeRecords(service, 'anna', chatId, [3, 5], () => ({ body: 'Запись 2.', topicId: pears }));

  // The lists arrive after the newer topic was read. They carry the count of the service, which
  // still includes that topic, and must not overwrite what the page knows: 5 - 3 = 2.
  await service.disturb({ path: '/chats\\?limit', delayMs: 3000, times: 2 });
  const page = await openAs('igor', { path: `/m/${chatId}` });
  await expect(record(page, 2).last()).toBeInViewport();
  await expect(page).toHaveTitle('(2) Таво.Чат');
  await page.evaluate(() => window.dispatchEvent(new Event('online')));
  await page.waitForTimeout(2000); // Long enough for the next list.
  await expect(page).toHaveTitle('(2) Таво.Чат');
  // A new page gets the same list again, so what was read in the topic has to survive the reload.
  await page.goto('/m');
  await expect(page.locator('.list-pane').getByText('Запись 2.')).toBeVisible();
  await page.waitForTimeout(2000);
  await expect(page).toHaveTitle('(2) Таво.Чат');

  await chatRow(page, 'Запись 2.').click();
  await expect(record(page, 2).last()).toBeInViewport();
  // The older topic was the last obstacle. Now the position can move behind all five messages, and
  // the service counts none as well.
  await page.getByRole('button', { name: 'Яблони', exact: true }).click();
  await expect(page).toHaveTitle('Таво.Чат');
  const unread = async () => ((await service.as('igor', `GET /chats/${chatId}`)).chat as Unread).unreadCount;
  await expect.poll(unread).toBe(0);
});

test('a group is read when its topics were read on separate visits', async ({ openAs, service }) => {
  const chatId = await openGroup(service, ['anna', 'igor']);
  const apples = await createTopic(service, chatId, 'Яблони');
  const pears = await createTopic(service, chatId, 'Груши');
  await createTopic(service, chatId, 'Сливы'); // The group opens with the newest topic.
  await service.as('igor', `PATCH /chats/${chatId}/topics/all/visibility`, { hidden: true });
  await writeRecords(service, 'anna', chatId, [1, 1], () => ({ body: 'Запись 1.', topicId: apples }));
  await writeRecords(service, 'anna', chatId, [2, 2], () => ({ body: 'Запись 2.', topicId: pears }));
  const unread = async () => ((await service.as('igor', `GET /chats/${chatId}`)).chat as Unread).unreadCount;

  const page = await openAs('igor', { path: `/m/${chatId}` });
  await page.getByRole('button', { name: 'Груши', exact: true }).click();
  await expect(record(page, 2)).toBeInViewport();
  await page.waitForTimeout(1000); // Long enough for a read mark to be sent.
  // Record 2 was read, but the older record 1 was not. A mark up to record 2 would cover both, so
  // the service still has to count two.
  expect(await unread()).toBe(2);

  // The service cannot tell at once what the other topics have.
  await service.disturb({ path: `^/chats/${chatId}/messages\\?limit=50$`, login: 'igor', status: 502, times: 99 });
  // The second visit sees only record 1. The page must still know that the other topic was read on
  // the first visit, or the group would never become read.
  await page.reload();
  await page.getByRole('button', { name: 'Яблони', exact: true }).click();
  await expect(record(page, 1)).toBeInViewport();
  await page.waitForTimeout(1000);
  // The user does nothing more. The page has to ask again by itself and report the group as read
  // once the answers come.
  await service.calm();
  await expect.poll(unread).toBe(0);
});

test('a group is read when the only unseen message was deleted in another topic', async ({ openAs, service }) => {
  await service.as('igor', 'POST /dev/read-all');
  const chatId = await openGroup(service, ['anna', 'igor']);
  const apples = await createTopic(service, chatId, 'Яблони');
  const pears = await createTopic(service, chatId, 'Груши');
  await service.as('igor', `PATCH /chats/${chatId}/topics/all/visibility`, { hidden: true });
  const unseen = await writeRecords(service, 'anna', chatId, [1, 1], () => ({ body: 'Запись 1.', topicId: apples }));
  await writeRecords(service, 'anna', chatId, [2, 2], () => ({ body: 'Запись 2.', topicId: pears }));
  const page = await openAs('igor', { path: `/m/${chatId}` });
  // The newest topic opens first, so record 2 is seen and record 1 is not.
  await expect(record(page, 2)).toBeInViewport();
  await expect(page).toHaveTitle('(1) Таво.Чат');
  await page.goto('/m');
  await expect(page).toHaveTitle('(1) Таво.Чат');
  // No chat is open when the unseen record disappears. Record 2 could not be reported as read
  // while record 1 lay before it, so the page now has to do this from the list.
  await service.as('anna', `DELETE /messages/${unseen.get(1)}?scope=all`, { scope: 'all' });
  await expect(page).toHaveTitle('Таво.Чат');
  const unread = async () => ((await service.as('igor', `GET /chats/${chatId}`)).chat as Unread).unreadCount;
  await expect.poll(unread).toBe(0);
});

test('a group that was marked as unread stays so when its messages were deleted', async ({ openAs, service }) => {
  await service.as('igor', 'POST /dev/read-all');
  const chatId = await openGroup(service, ['anna', 'igor']);
  const topics = [await createTopic(service, chatId, 'Яблони'), await createTopic(service, chatId, 'Груши')];
  await service.as('igor', `PATCH /chats/${chatId}/topics/all/visibility`, { hidden: true });
  // The numbers start at 1 and the array at 0: record 1 goes to the first topic, record 2 to the
  // second.
  const ids = await writeRecords(service, 'anna', chatId, [1, 2], (number) => ({
    body: `Запись ${number}.`,
    topicId: topics[number - 1],
  }));
  const page = await openAs('igor', { path: `/m/${chatId}` });
  await expect(record(page, 2)).toBeInViewport();
  await expect(page).toHaveTitle('(1) Таво.Чат');
  // Igor has no page of the app open during the deletions, so none can react to them before the
  // group is marked.
  await page.goto('about:blank');
  for (const id of ids.values()) await service.as('anna', `DELETE /messages/${id}?scope=all`, { scope: 'all' });
  // With both messages gone, the 1 in the title stands for Igor's own mark. The next page finds no
  // unread message, which must not lead it to report the group as read.
  await service.as('igor', `PATCH /chats/${chatId}`, { markUnread: true });
  await page.goto('/m');
  await expect(page.locator('.list-pane')).toContainText('Журнал');
  await page.waitForTimeout(2000); // Long enough for a read mark to be sent.
  await expect(page).toHaveTitle('(1) Таво.Чат');
});

test('a group that opens with one of its topics leaves the others unread', async ({ openAs, service }) => {
  await service.as('igor', 'POST /dev/read-all');
  const chatId = await openGroup(service, ['anna', 'igor']);
  const apples = await createTopic(service, chatId, 'Яблони');
  const pears = await createTopic(service, chatId, 'Груши');
  await service.as('igor', `PATCH /chats/${chatId}/topics/all/visibility`, { hidden: true });
  await writeRecords(service, 'anna', chatId, [1, 1], () => ({ body: 'Запись 1.', topicId: pears }));
  await writeRecords(service, 'anna', chatId, [2, 2], () => ({ body: 'Запись 2.', topicId: apples }));

  // Until the service has told of the topics, the messages of all of them are on screen.
  await service.disturb({ path: `/chats/${chatId}/topics`, delayMs: 1000 });
  const page = await openAs('igor', { path: `/m/${chatId}` });
  await expect(page.getByRole('button', { name: 'Груши', exact: true })).toHaveAttribute('aria-pressed', 'true');
  await expect(record(page, 1)).toBeInViewport();
  // Record 2 may have been on screen for a moment before the topics were known. It must not count
  // as read for that, so the title keeps its 1.
  await expect(record(page, 2)).toHaveCount(0);
  await expect(page).toHaveTitle('(1) Таво.Чат');
  await page.getByRole('button', { name: 'Яблони', exact: true }).click();
  await expect(page).toHaveTitle('Таво.Чат');

  // Somebody begins a new topic.
  const plums = await createTopic(service, chatId, 'Сливы');
  await writeRecords(service, 'anna', chatId, [3, 3], () => ({ body: 'Запись 3.', topicId: plums }));
  await writeRecords(service, 'anna', chatId, [4, 4], () => ({ body: 'Запись 4.', topicId: apples }));
  await expect(record(page, 4)).toBeInViewport();
  await page.waitForTimeout(1000); // Long enough for a read mark to be sent.
  // Record 4 was seen in the open topic, while record 3 waits in the new one. The count of 1
  // belongs to record 3.
  await expect(page).toHaveTitle('(1) Таво.Чат');
  await page.getByRole('button', { name: 'Сливы', exact: true }).click();
  await expect(record(page, 3)).toBeInViewport();
  await expect(page).toHaveTitle('Таво.Чат');
});

test('what people write outside of topics stays unread for those who see only topics', async ({ openAs, service }) => {
  await service.as('igor', 'POST /dev/read-all');
  const chatId = await openGroup(service, ['anna', 'igor']);
  const apples = await createTopic(service, chatId, 'Яблони');
  const pears = await createTopic(service, chatId, 'Груши');
  // With the view of all messages and one topic hidden, a single topic is left that Igor can open.
  for (const hidden of ['all', pears]) {
    await service.as('igor', `PATCH /chats/${chatId}/topics/${hidden}/visibility`, { hidden: true });
  }
  await writeRecords(service, 'anna', chatId, [1, 1], () => ({ body: 'Запись 1.', topicId: pears }));
  const outside = await writeRecords(service, 'anna', chatId, [2, 2]);
  await writeRecords(service, 'anna', chatId, [3, 3], () => ({ body: 'Запись 3.', topicId: apples }));
  const page = await openAs('igor', { path: `/m/${chatId}` });
  await expect(record(page, 3)).toBeInViewport();
  // Record 3 is seen, and the 1 stands for record 2, which belongs to no topic. Record 1 lies in
  // the topic that Igor has hidden himself and does not count.
  await expect(page).toHaveTitle('(1) Таво.Чат');
  const { chat } = await service.as('igor', `GET /chats/${chatId}`);
  // The position must stay before record 2, even though the later record 3 was read. If the id
  // were missing, the comparison with 0 would fail.
  expect(Number((chat as { lastReadMessageId: number }).lastReadMessageId)).toBeLessThan(outside.get(2) ?? 0);
});

test('a deleted topic takes its unread messages out of the count', async ({ openAs, service }) => {
  await service.as('igor', 'POST /dev/read-all');
  const chatId = await openGroup(service, ['anna', 'igor']);
  const topicId = await createTopic(service, chatId, 'Груши');
  await writeRecords(service, 'anna', chatId, [1, 3], (number) => ({ body: `Запись ${number}.`, topicId }));
  await writeRecords(service, 'anna', chatId, [4, 4]);
  const page = await openAs('igor');
  await expect(page).toHaveTitle('(4) Таво.Чат');
  // The last list of the start would bring the count, too.
  await page.waitForTimeout(2500);
  // Three of the four unread messages go with the topic, and 4 - 3 = 1 remains. The page has to
  // work this out when it hears of the deletion.
  await service.as('anna', `DELETE /chats/${chatId}/topics/${topicId}`);
  await expect(page).toHaveTitle('(1) Таво.Чат');
});

test('a group that the user has marked as unread is read when one of its topics is opened', async ({
  openAs,
  service,
}) => {
  await service.as('igor', 'POST /dev/read-all');
  const chatId = await openGroup(service, ['anna', 'igor']);
  const apples = await createTopic(service, chatId, 'Яблони');
  await service.as('igor', `PATCH /chats/${chatId}/topics/all/visibility`, { hidden: true });
  await writeRecords(service, 'anna', chatId, [1, 1], () => ({ body: 'Запись 1.', topicId: apples }));
  // The message is read before the mark is set, so the 1 in the title stands for the mark alone.
  // Opening the topic shows nothing new, and still the mark has to go.
  await service.as('igor', 'POST /dev/read-all');
  await service.as('igor', `PATCH /chats/${chatId}`, { markUnread: true });

  const page = await openAs('igor');
  await expect(page).toHaveTitle('(1) Таво.Чат');
  await chatRow(page, 'Запись 1.').click();
  await expect(record(page, 1)).toBeInViewport();
  await expect(page).toHaveTitle('Таво.Чат');
  await expect
    .poll(async () => ((await service.as('igor', `GET /chats/${chatId}`)) as { chat: object }).chat)
    .toMatchObject({ unreadCount: 0 });
});

test('an empty chat that was marked as unread on another device is read when it is opened', async ({
  openAs,
  service,
}) => {
  await service.as('igor', 'POST /dev/read-all');
  const { chat } = await service.as('igor', 'POST /chats/private', { userId: Number(await service.idOf('olga')) });
  const { id } = chat as { id: number };
  // There is no message in this chat that could come into sight or to which a read position could
  // point. The opening itself must clear the mark.
  await service.as('igor', `PATCH /chats/${id}`, { markUnread: true });
  const page = await openAs('igor');
  await expect(page).toHaveTitle('(1) Таво.Чат');
  await page.locator('.list-pane').getByText('Ольга').click();
  await expect(page).toHaveTitle('Таво.Чат');
  const unread = async () => ((await service.as('igor', `GET /chats/${id}`)).chat as Unread).unreadCount;
  await expect.poll(unread).toBe(0);
});

test('a mark as unread goes when one opens the chat, also if no message on screen can be decrypted', async ({
  openAs,
  service,
}) => {
  const { chat } = await service.as('anna', 'POST /secret-chats', { userId: await service.idOf('igor') });
  const { id } = chat as { id: number };
  await writeRecords(service, 'anna', String(id), [1, 20], () => ({ body: 'E2EE:AAAA' }));
  // First the twenty messages become read, then the mark is set. The title therefore counts one
  // and not twenty.
  await service.as('igor', 'POST /dev/read-all');
  await service.as('igor', `PATCH /chats/${id}`, { markUnread: true });
  const page = await openAs('igor');
  await expect(page).toHaveTitle('(1) Таво.Чат');
  await page.locator('.list-pane').getByRole('group', { name: 'Анна Вересова' }).first().click();
  await expect(page).toHaveTitle('Таво.Чат');
});

test('a post that appears in a short channel counts as viewed', async ({ openAs, service }) => {
  const { chat } = await service.as('vera', 'POST /chats/channel', { title: 'Прогулки' });
  const { id } = chat as { id: number };
  await service.as('vera', `PATCH /chats/${id}`, { visibility: 'public' });
  await service.as('igor', `POST /chats/${id}/join`);
  const page = await openAs('igor', { path: `/m/${id}` });
  await expect(log(page)).toBeVisible();
  await page.waitForTimeout(4000); // Long enough for the views of the opening.
  // The post comes while the channel is already open and needs no scrolling, so its arrival alone
  // has to count as a view.
  await writeRecords(service, 'vera', String(id), [1, 1]);
  const views = async () => {
    const { messages } = (await service.as('vera', `GET /chats/${id}/messages`)) as { messages: { views?: number }[] };
    return messages.at(-1)?.views;
  };
  await expect.poll(views).toBe(1);
});

/** The list of all chats would bring the true counts, too. */
const holdLists = (service: ServiceControl) =>
  service.disturb({ method: 'GET', path: '^/chats(?:\\?|$)', delayMs: 60_000, times: 99 });

test('a chat that is marked as unread right after it was opened stays unread', async ({ openAs }) => {
  const page = await openAs('olshansky');
  const row = page.locator('.list-pane').getByRole('group', { name: 'Глеб Осокин', exact: true });
  await row.click({ button: 'right' });
  // The menu is opened once beforehand, because its code comes over the network. The second
  // opening below is then fast enough.
  await page.getByRole('menuitem', { name: 'Отметить непрочитанным' }).hover();
  await page.keyboard.press('Escape');
  // Quicker than a test could press from outside.
  await row.evaluate(async (element: HTMLElement) => {
    const findSoon = async (selector: string, text = '') => {
      for (;;) {
        const found = [...document.querySelectorAll<HTMLElement>(selector)].find((one) =>
          one.textContent.includes(text),
        );
        if (found) return found;
        // `requestAnimationFrame` gets the `resolve` function as its callback, so this waits for
        // one frame. The loop has no limit of its own; if nothing turns up, the time limit of the
        // test ends it.
        await new Promise(requestAnimationFrame);
      }
    };
    element.click();
    await findSoon('[role=article]');
    // React listens at the root of the page, so the event has to bubble to reach its handler.
    element.dispatchEvent(new MouseEvent('contextmenu', { bubbles: true, cancelable: true }));
    const entry = await findSoon('[role=menuitem]', 'Отметить непрочитанным');
    await new Promise((resolve) => setTimeout(resolve, 50));
    entry.click();
  });
  await page.waitForTimeout(1000); // Long enough for a read mark to be sent.
  // The opening leads to a read mark, and the user's mark follows a moment later. A late read mark
  // must not remove it.
  await expect(row).toContainText('Непрочитано');
});

/** Marks the only group in the list while the device has no network. */
async function markOffline(page: Page, service: ServiceControl, mark: string): Promise<void> {
  await page.locator('.list-pane').getByRole('group', { name: 'Журнал' }).click({ button: 'right' });
  const entry = page.getByRole('menuitem', { name: mark });
  await expect(entry).toBeVisible(); // The code of the menu comes over the network.
  await page.context().setOffline(true);
  // The login is fixed, so the page that is passed in has to be one of Igor's.
  await service.dropSockets('igor');
  await entry.click();
  await page.waitForTimeout(4000); // Long enough for the first attempts to fail.
}

test('a late reading leaves the mark as unread that another device has set since', async ({ openAs, service }) => {
  await service.as('igor', 'POST /dev/read-all');
  const chatId = await openGroup(service, ['anna', 'igor']);
  await writeRecords(service, 'anna', chatId, [1, 1]);
  const page = await openAs('igor');
  await expect(page).toHaveTitle('(1) Таво.Чат');
  await markOffline(page, service, 'Отметить прочитанным');
  await expect(page).toHaveTitle('Таво.Чат');
  // The other device first reads everything and then sets its mark. The mark is thus newer than
  // the reading that still waits on the offline page, and the count of 1 comes from nothing else.
  await service.as('igor', 'POST /dev/read-all');
  await service.as('igor', `PATCH /chats/${chatId}`, { markUnread: true });
  // The held path matches `/chats` and `/chats?limit=50`, but not `/chats/5/read`. Marks can still
  // be sent, while the new title has to come from something other than a fresh list.
  await holdLists(service);
  await page.context().setOffline(false);
  await expect(page).toHaveTitle('(1) Таво.Чат');
  await page.waitForTimeout(1000); // Long enough for a read mark to be sent.
  expect((await service.as('igor', `GET /chats/${chatId}`)).chat).toMatchObject({ unreadCount: 1 });
});

test('a late mark as unread yields to what another device has read since', async ({ openAs, service }) => {
  await service.as('igor', 'POST /dev/read-all');
  const chatId = await openGroup(service, ['anna', 'igor']);
  const page = await openAs('igor');
  await expect(page.locator('.list-pane').getByRole('group', { name: 'Журнал' })).toBeVisible();
  await markOffline(page, service, 'Отметить непрочитанным');
  await expect(page).toHaveTitle('(1) Таво.Чат');
  // The new message is written after the offline mark was set, and reading it elsewhere is the
  // later decision. When the page is back, its waiting mark has to give way.
  await writeRecords(service, 'anna', chatId, [1, 1]);
  await service.as('igor', 'POST /dev/read-all');
  await holdLists(service);
  await page.context().setOffline(false);
  await expect(page).toHaveTitle('Таво.Чат');
});
