/*
 * Checks how a group with topics behaves on Igor's page while Anna, or the service itself, changes
 * things behind it. Most tests start from `openTopics`, where no joint view exists and a message
 * is seen only in its own topic. The pressed state of a topic's button tells which topic is open,
 * and `record` finds a message by its number. Where a message was filed is asked from the service
 * by `topicId`, because the screen could show it in the right place without its being stored
 * there. Faults and breaks are set before the step that should meet them.
 */
import type { Page } from '@playwright/test';
import { expect, test } from '../support/fixtures.ts';
import type { ServiceControl } from '../support/service-control.ts';
import { composer, createTopic, openGroup, record, rows, writeRecords } from './message-log.ts';

/**
 * Playwright matches names by part and ignores case unless told otherwise. `exact` keeps a short
 * name such as "Все" from finding other buttons that merely contain it.
 */
const topic = (page: Page, name: string) => page.getByRole('button', { name, exact: true });

/** A group whose messages Igor sees only topic by topic. It opens with "Груши". */
async function openTopics(service: ServiceControl) {
  const chatId = await openGroup(service, ['anna', 'igor']);
  const apples = await createTopic(service, chatId, 'Яблони');
  const pears = await createTopic(service, chatId, 'Груши');
  // Hiding the joint view forces the page to choose a topic, and a text written without one has to
  // be given a home. A test that needs the button "Все" builds its group without this step.
  await service.as('igor', `PATCH /chats/${chatId}/topics/all/visibility`, { hidden: true });
  return { chatId, apples, pears };
}

test('what is written before the topics have come stays in sight, also after a refusal and a reload', async ({
  openAs,
  service,
}) => {
  const { chatId, pears } = await openTopics(service);
  // Two refusals leave a stretch in which the page knows no topics. The text is written and sent
  // in that stretch, so it cannot have a topic yet.
  await service.disturb({ method: 'GET', path: `/chats/${chatId}/topics`, status: 502, times: 2 });
  const page = await openAs('igor', { path: `/m/${chatId}` });
  await composer(page).fill('Дюшес');
  await composer(page).press('Enter');
  await expect(rows(page)).toContainText(['Дюшес']);
  await expect(topic(page, 'Груши')).toHaveAttribute('aria-pressed', 'true');
  // The same check as before the topics came, now with "Груши" open. It fails if the message
  // vanishes when the view changes to the topic.
  await expect(rows(page)).toContainText(['Дюшес']);
  // Asking with the id of "Груши" shows that the message was really filed there and was stored
  // once.
  const stored = async () => {
    const { messages } = await service.as('igor', `GET /chats/${chatId}/messages?topicId=${pears}`);
    return (messages as { body: string }[]).map(({ body }) => body);
  };
  await expect.poll(stored).toEqual(['Дюшес']);

  await page.reload();
  await expect(topic(page, 'Груши')).toHaveAttribute('aria-pressed', 'true');
  await expect(rows(page)).toContainText(['Дюшес']);
  // The group was opened before, so its topics are there at once, and stay when the service does not tell them again.
  await page.keyboard.press('Escape');
  // Set after the chat was left, so it meets the next opening and its repeats. From then on the
  // page can know the topics only from what it kept.
  await service.disturb({ method: 'GET', path: `/chats/${chatId}/topics`, status: 502, times: 99 });
  await page.locator('.list-pane').getByText('Дюшес').click();
  await expect(topic(page, 'Груши')).toHaveAttribute('aria-pressed', 'true');
  await composer(page).fill('Вильямс');
  await composer(page).press('Enter');
  await expect.poll(stored).toEqual(['Дюшес', 'Вильямс']);
  await expect(rows(page)).toContainText(['Дюшес', 'Вильямс']);
});

// One status is a refusal and the other a failure. Neither may lock the group, whatever the client
// makes of the difference.
for (const status of [403, 500]) {
  test(`a group whose topics are only answered by ${status} can be read and written into`, async ({
    openAs,
    service,
  }) => {
    const chatId = await openGroup(service, ['anna', 'igor']);
    await service.disturb({ method: 'GET', path: `/chats/${chatId}/topics`, status, times: 999 });
    await writeRecords(service, 'anna', chatId, [1, 2]);
    const page = await openAs('igor', { path: `/m/${chatId}` });
    const chat = async () => (await service.as('igor', `GET /chats/${chatId}`)).chat;
    // The count comes from the service. It falls from 2 to 0 only if the page shows the messages
    // as read without ever learning the topics.
    await expect.poll(chat).toMatchObject({ unreadCount: 0 });
    await composer(page).fill('Антоновка');
    await composer(page).press('Enter');
    await expect.poll(chat).toMatchObject({ lastMessage: { body: 'Антоновка' } });
  });
}

test('what was not sent before its topic was deleted goes to another topic', async ({ openAs, service }) => {
  const { chatId, apples, pears } = await openTopics(service);
  const page = await openAs('igor', { path: `/m/${chatId}` });
  await expect(topic(page, 'Груши')).toHaveAttribute('aria-pressed', 'true');
  // This refuses a single request, so the message stays on the page as not sent, still tied to
  // "Груши". The later press on it goes through.
  await service.disturb({ method: 'POST', path: `/chats/${chatId}/messages`, status: 400 });
  await composer(page).fill('Дюшес');
  await composer(page).press('Enter');
  const retry = page.getByTitle('Не отправлено — нажмите, чтобы повторить');
  await expect(retry).toBeVisible();
  await service.as('anna', `DELETE /chats/${chatId}/topics/${pears}`);
  // The retry must wait until the page knows that the topic is gone. Pressed earlier, it would
  // test a message whose topic still looks valid.
  await expect(topic(page, 'Груши')).toHaveCount(0);
  await retry.click();
  await expect(rows(page)).toContainText(['Дюшес']);
  // "Яблони" is the one topic left, so the message has to arrive there, and exactly once: the
  // expected array has one entry.
  await expect
    .poll(async () => (await service.as('igor', `GET /chats/${chatId}/messages?topicId=${apples}`)).messages)
    .toMatchObject([{ body: 'Дюшес' }]);
});

// The two cases learn of new messages in different ways: one by connecting again, the other by
// requests alone.
for (const isBlocked of [false, true]) {
  const line = isBlocked ? 'where no socket connects' : 'after a break of the line';
  test(`${line}, what came in another topic stays unread until somebody has seen it`, async ({ openAs, service }) => {
    const { chatId, apples, pears } = await openTopics(service);
    await writeRecords(service, 'anna', chatId, [1, 1], () => ({ body: 'Запись 1.', topicId: pears }));
    // Starting on the sign-in page leaves time to block the sockets before the chat opens. On the
    // chat's own page a connection could already stand.
    const page = await openAs('igor', { path: '/login' });
    if (isBlocked) await page.context().route(/socket\.io/, (route) => route.abort());
    const unread = async () => {
      const { chat } = await service.as('igor', `GET /chats/${chatId}`);
      return (chat as { unreadCount: number }).unreadCount;
    };
    await page.goto(`/m/${chatId}`);
    await expect(record(page, 1)).toBeVisible();
    await expect.poll(unread).toBe(0);

    if (!isBlocked) await page.context().setOffline(true);
    await service.dropSockets('igor');
    // Record 2 goes to the topic out of sight and record 3 to the open one. The unseen message is
    // thus the older of the two, which makes the counting below delicate.
    await writeRecords(service, 'anna', chatId, [2, 2], () => ({ body: 'Запись 2.', topicId: apples }));
    await writeRecords(service, 'anna', chatId, [3, 3], () => ({ body: 'Запись 3.', topicId: pears }));
    // The chat list comes two seconds late, so the messages can be on the screen before the counts
    // that belong to them.
    await service.disturb({ path: '^/chats\\?', method: 'GET', login: 'igor', times: 4, delayMs: 2000 });
    await page.context().setOffline(false);
    // With no socket, nothing tells the page that messages have come. The focus event stands for a
    // person who returns to the window.
    if (isBlocked) await page.evaluate(() => void window.dispatchEvent(new Event('focus')));
    await expect(record(page, 3)).toBeVisible();
    const row = page.locator('.list-pane').getByRole('group', { name: /^Журнал/ });
    // Two messages came and record 3 is in sight, so the row shows 2 − 1 = 1.
    await expect(row.getByText('1', { exact: true })).toBeVisible();
    // A read mark covers the older messages too. Marking record 3 would also clear record 2, which
    // nobody has seen, so the service must still count both. Once "Яблони" has been opened,
    // nothing older is unseen and the count can fall to 0.
    expect(await unread()).toBe(2);

    await topic(page, 'Яблони').click();
    await expect(record(page, 2)).toBeVisible();
    await expect.poll(unread).toBe(0);
  });
}

test('a topic that was deleted while the device was away gives way to another one', async ({ openAs, service }) => {
  const { chatId, apples, pears } = await openTopics(service);
  const page = await openAs('igor', { path: `/m/${chatId}` });
  await expect(topic(page, 'Груши')).toHaveAttribute('aria-pressed', 'true');
  // The topic is deleted while the page hears nothing, so no live event can tell it. It has to
  // notice the loss when it reads the topics again.
  await page.context().setOffline(true);
  await service.dropSockets('igor');
  await service.as('anna', `DELETE /chats/${chatId}/topics/${pears}`);
  await page.context().setOffline(false);
  await expect(topic(page, 'Груши')).toHaveCount(0);
  await composer(page).fill('Антоновка');
  await composer(page).press('Enter');
  await expect
    .poll(async () => (await service.as('igor', `GET /chats/${chatId}/messages?topicId=${apples}`)).messages)
    .toMatchObject([{ body: 'Антоновка' }]);
});

test('a link, a pin and a search result lead to their message in another topic, however far back', async ({
  openAs,
  service,
}) => {
  const { chatId, apples, pears } = await openTopics(service);
  // Fixes the topic first and returns the function that `writeRecords` calls with each number.
  const bodyOf = (topicId: number) => (number: number) => ({ body: `Запись ${number}.`, topicId });
  // The newest 60 records, 131 to 190, lie in "Груши", which opens first. Records 20, 40 and 99
  // are in the other topic and 91 to 170 places behind the newest.
  const ids = await writeRecords(service, 'anna', chatId, [1, 130], bodyOf(apples));
  await writeRecords(service, 'anna', chatId, [131, 190], bodyOf(pears));
  await service.as('anna', `POST /chats/${chatId}/pins/${ids.get(20)}`, { pinned: true, scope: 'all' });

  // The topics come after the message.
  await service.disturb({ method: 'GET', path: `/chats/${chatId}/topics`, delayMs: 2500 });
  const page = await openAs('igor', { path: `/m/${chatId}?message=${ids.get(40)}` });
  const isShown = async (number: number) => {
    await expect(topic(page, 'Яблони')).toHaveAttribute('aria-pressed', 'true');
    await expect(record(page, number)).toBeInViewport();
  };
  // Checked twice on purpose: first the record alone, which may be in sight before the topics
  // come, then again once its topic is pressed. The late arrival of the topics must not move the
  // view away.
  await expect(record(page, 40)).toBeInViewport();
  await isShown(40);

  const failure = page.getByText('Сообщение не найдено');
  // Watches in the background during the jumps that follow and catches the notice even if it shows
  // only briefly. Closing the page rejects the wait, which gives false, so the close has to come
  // before the result is awaited.
  const hasFailed = failure.waitFor().then(
    () => true,
    () => false,
  );
  await topic(page, 'Груши').click();
  await expect(record(page, 190)).toBeInViewport();
  await page.getByRole('button', { name: /^Закреплённое/ }).click();
  await isShown(20);

  // Each jump starts from "Груши" again, otherwise the record would already be in the open topic
  // and no change would be needed.
  await topic(page, 'Груши').click();
  await page.getByRole('button', { name: 'Поиск в чате' }).click();
  await page.getByPlaceholder('Поиск в чате…').fill('Запись 99.');
  // Enter has to wait for the result; pressed sooner, it would have nothing to lead to.
  await expect(page.locator('search output')).toHaveText('1/1');
  await page.keyboard.press('Enter');
  await isShown(99);
  await page.close();
  expect(await hasFailed).toBe(false);
});

test('an answer goes to the topic of its question, and a begun text waits in its own', async ({ openAs, service }) => {
  // Built by hand instead of with `openTopics`, because the joint view "Все" has to remain for the
  // end of the test.
  const chatId = await openGroup(service, ['anna', 'igor']);
  const apples = await createTopic(service, chatId, 'Яблони');
  await createTopic(service, chatId, 'Груши');
  await writeRecords(service, 'anna', chatId, [1, 1], () => ({ body: 'Запись 1.', topicId: apples }));
  const textsIn = async (topicId: number) => {
    const { messages } = await service.as('igor', `GET /chats/${chatId}/messages?topicId=${topicId}`);
    return (messages as { body: string }[]).map(({ body }) => body);
  };
  const page = await openAs('igor', { path: `/m/${chatId}` });
  await record(page, 1).hover();
  await page.getByRole('button', { name: 'Ответить' }).click();
  await composer(page).fill('Антоновка');
  await composer(page).press('Enter');
  // The answer is written without opening a topic, yet it has to be stored beside its question.
  await expect.poll(() => textsIn(apples)).toEqual(['Запись 1.', 'Антоновка']);

  await topic(page, 'Груши').click();
  await composer(page).fill('Дюшес');
  // Escape leaves the chat with the text unsent. Opening it from the list must return to "Груши",
  // where the text was begun.
  await page.keyboard.press('Escape');
  const row = page.locator('.list-pane').getByRole('group', { name: /^Журнал/ });
  await row.click();
  await expect(topic(page, 'Груши')).toHaveAttribute('aria-pressed', 'true');
  await page.reload();
  await expect(topic(page, 'Груши')).toHaveAttribute('aria-pressed', 'true');
  // A new page has its own session storage and shares the local storage. The topic of the begun
  // text must therefore not be remembered by the first tab alone.
  const nextStart = await page.context().newPage();
  await nextStart.goto(`/m/${chatId}`);
  await expect(topic(nextStart, 'Груши')).toHaveAttribute('aria-pressed', 'true');
  await nextStart.close();
  // With the text gone, nothing ties the chat to "Груши" any more, and the next opening falls back
  // to "Все".
  await composer(page).fill('');
  await page.keyboard.press('Escape');
  await row.click();
  await expect(topic(page, 'Все')).toHaveAttribute('aria-pressed', 'true');

  // A text from another device does not go to a topic that was only read here.
  await topic(page, 'Груши').click();
  await service.as('igor', `PUT /chats/${chatId}/draft`, { text: 'Для всех' });
  const laterStart = await page.context().newPage();
  await laterStart.goto(`/m/${chatId}`);
  await expect(composer(laterStart)).toHaveValue('Для всех');
  await expect(topic(laterStart, 'Все')).toHaveAttribute('aria-pressed', 'true');
});

test('a pressed notification leads to its message in another topic', async ({ openShellAs, service }) => {
  const { chatId, apples, pears } = await openTopics(service);
  await writeRecords(service, 'anna', chatId, [1, 30], () => ({ body: 'Запись.', topicId: pears }));
  const { page, shell } = await openShellAs('igor', { path: `/m/${chatId}` });
  await expect(topic(page, 'Груши')).toHaveAttribute('aria-pressed', 'true');
  const ids = await writeRecords(service, 'anna', chatId, [31, 32], (number) => ({
    body: `Запись ${number}.`,
    topicId: apples,
  }));
  await shell.tapPush({ id: 'p1', data: { type: 'message', chatId, messageId: String(ids.get(31)) } });
  await expect(topic(page, 'Яблони')).toHaveAttribute('aria-pressed', 'true');
  await expect(record(page, 31)).toBeInViewport();

  // So does one that starts the app while a text waits in another topic.
  await composer(page).fill('Антоновка');
  // Makes the next load look like a fresh start of the app, without what this tab remembered. The
  // text begun in "Яблони" still counts as waiting.
  await page.evaluate(() => sessionStorage.clear());
  const next = await writeRecords(service, 'anna', chatId, [33, 33], () => ({ body: 'Запись 33.', topicId: pears }));
  // "commit" returns as soon as the navigation has taken hold, without waiting for the page to
  // load. The press on the notification thus arrives while the app is starting, and record 33 in
  // "Груши" has to win over the waiting text.
  await page.goto('/m', { waitUntil: 'commit' });
  await shell.tapPush({ id: 'p2', data: { type: 'message', chatId, messageId: String(next.get(33)) } });
  await expect(record(page, 33)).toBeInViewport();
});
