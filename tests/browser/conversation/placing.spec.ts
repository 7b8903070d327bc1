/*
 * Checks where the message list stands while messages arrive, grow, change or disappear, and while
 * the reader scrolls, leaves and returns. A typical test writes numbered records through the
 * service, opens the chat as a reader, measures one record with placeOf, causes an event and
 * measures again; a shift of less than one or two pixels counts as none. Records are addressed by
 * their number, and the maps from writeRecords lead from that number to the id that the service
 * needs. Where a slide has to be caught under way, --motion is stretched to 60 seconds after the
 * page has loaded, since a new document loses the setting.
 */
import { expect, test } from '../support/fixtures.ts';
import type { Page } from '@playwright/test';
import type { ServiceControl } from '../support/service-control.ts';
import { log, mixedRecord, openGroup, placeOf, read, record, writeRecords } from './message-log.ts';

/** The distance between the middle of a record and the middle of the list. */
async function offCentre(page: Page, number: number): Promise<number> {
  // The top is measured from the upper edge of the list, and room is the height of the list. With
  // top 250, height 100 and room 600, the middle of the record is at 300, as is that of the list,
  // and the result is 0.
  const { top, height, room } = await placeOf(page, number);
  return Math.abs(top + height / 2 - room / 2);
}

/** Makes a record higher, like a picture that loads late. */
const grow = (page: Page, number: number) => record(page, number).evaluate((row) => (row.style.paddingTop = '150px'));

/**
 * Comments are switched on because the test needs their button below each post. The records differ
 * in height, so a wrong place on return would show.
 */
async function openMixedChannel(service: ServiceControl, count: number) {
  const { chat } = await service.as('vera', 'POST /chats/channel', { title: 'Прогулки', commentsEnabled: true });
  const chatId = String((chat as { id: number }).id);
  return { chatId, ids: await writeRecords(service, 'vera', chatId, [1, count], mixedRecord) };
}

const down = (page: Page) => page.getByRole('button', { name: 'Прокрутить вниз' });
/**
 * The list counts scrollTop from its end: 0 at the newest message and negative above it, hence the
 * absolute value. Without a parent the result is NaN, which fails each comparison made with it.
 */
const distanceFromEnd = (page: Page) =>
  log(page).evaluate(({ parentElement }) => Math.abs(parentElement?.scrollTop ?? NaN));

test('scrolling moves nothing else, whatever the heights of the messages', async ({ openAs, service }) => {
  const chatId = await openGroup(service, ['anna', 'igor']);
  await writeRecords(service, 'anna', chatId, [1, 120], mixedRecord);
  const page = await openAs('igor', { path: `/m/${chatId}` });
  await expect(record(page, 120)).toBeInViewport();
  // Small steps up, large steps up, then back down. A negative distance leads to older messages,
  // so heights that become known late are met from both directions.
  expect(await read(page, 60, -400)).toBeLessThan(2);
  expect(await read(page, 20, -1000)).toBeLessThan(2);
  expect(await read(page, 30, 700)).toBeLessThan(2);
});

test('a requested message stands in the middle, and the button leads to the end', async ({ openAs, service }) => {
  const chatId = await openGroup(service, ['anna', 'igor']);
  const ids = await writeRecords(service, 'anna', chatId, [1, 200], mixedRecord);
  const page = await openAs('igor', { path: `/m/${chatId}?message=${ids.get(60)}` });
  await expect(record(page, 60)).toBeInViewport();
  expect(await offCentre(page, 60)).toBeLessThan(2);

  // The message stays in the middle while others grow, but only until the reader scrolls.
  await grow(page, 59);
  // Record 59 stands directly above and has just grown, yet the middle has to hold without a new
  // request for the message.
  expect(await offCentre(page, 60)).toBeLessThan(2);
  await log(page).hover();
  await page.mouse.wheel(0, -200);
  // The wheel moves the list by 200, so 150 proves that the reader has left the middle and leaves
  // some tolerance. Polling is needed because the browser scrolls after the call has returned.
  await expect.poll(() => offCentre(page, 60)).toBeGreaterThan(150);
  const { top } = await placeOf(page, 60);
  // From here on the place that the reader chose counts, not the middle. Therefore the top is
  // compared before and after the growth of an earlier record.
  await grow(page, 50);
  expect(Math.abs((await placeOf(page, 60)).top - top)).toBeLessThan(2);

  await down(page).click();
  await expect(down(page)).toHaveCount(0);
  await placeOf(page, 200);
  expect(await distanceFromEnd(page)).toBe(0);
  await expect(record(page, 200)).toBeInViewport();
});

test('on the way to the end, messages may grow, and the reader may turn back', async ({ openAs, service }) => {
  const chatId = await openGroup(service, ['anna', 'igor']);
  await writeRecords(service, 'anna', chatId, [1, 60]);
  const page = await openAs('igor', { path: `/m/${chatId}` });
  await expect(record(page, 60)).toBeInViewport();
  await log(page).hover();
  await page.mouse.wheel(0, -2000);
  await down(page).click();
  // Grows a record near the end right after the click, so the way to the end gets longer while the
  // list is moving. It still has to finish at exactly 0.
  await grow(page, 59);
  await placeOf(page, 60);
  expect(await distanceFromEnd(page)).toBe(0);

  await page.mouse.wheel(0, -2000);
  await expect(down(page)).toBeVisible();
  // At this pace the list would be on its way for a minute, so the double click and the wheel
  // below both fall into the movement.
  await page.evaluate(() => document.documentElement.style.setProperty('--motion', '60s', 'important'));
  await down(page).dblclick();
  await expect(down(page)).toHaveCount(0);
  expect(await distanceFromEnd(page)).toBe(0);
  // The distance is 0 by now, and a turn of 100 alone could not bring it above 400. The list has
  // to stop where the reader sees it on its way, not jump to the end and scroll from there.
  await page.mouse.wheel(0, -100);
  await expect.poll(() => distanceFromEnd(page)).toBeGreaterThan(400);
  await expect(down(page)).toBeVisible();
});

test('closing the comments leads back to the same place in the channel', async ({ openAs, service }) => {
  const { chatId } = await openMixedChannel(service, 45);
  const page = await openAs('vera', { path: `/m/${chatId}` });
  await expect(record(page, 45)).toBeInViewport();
  for (const number of [30, 19, 10]) {
    // The name is matched as a part, so the button is found whatever ending the word takes after a
    // number.
    const comments = record(page, number).getByRole('button', { name: 'комментари' });
    await comments.scrollIntoViewIfNeeded();
    await placeOf(page, number);
    // The button stands at the end of a message, which may have grown. So wait until it can be pressed.
    await comments.click({ trial: true });
    // Measured only after the trial click, because that click may itself scroll the button into
    // view.
    const place = await placeOf(page, number);
    await comments.click();
    await expect(page.getByText('Напишите первый комментарий')).toBeVisible();
    await page.keyboard.press('Escape');
    await expect(comments).toBeVisible();
    expect(Math.abs((await placeOf(page, number)).top - place.top)).toBeLessThan(1);
  }
});

test('Page Up and Page Down scroll by one page', async ({ openAs, service }) => {
  const chatId = await openGroup(service, ['anna', 'igor']);
  await writeRecords(service, 'anna', chatId, [1, 40], mixedRecord);
  const page = await openAs('igor', { path: `/m/${chatId}` });
  await expect(record(page, 40)).toBeInViewport();
  const { room, top } = await placeOf(page, 40);
  // Nothing in the list has been clicked, so the keys have to work in a chat that was just opened.
  await page.keyboard.press('PageUp');
  // A page is a little less than the room, so that some lines stay in sight. In a room of 600,
  // record 40 has to move down by more than 420 and less than 600.
  await expect.poll(async () => (await placeOf(page, 40)).top - top).toBeGreaterThan(room * 0.7);
  expect((await placeOf(page, 40)).top - top).toBeLessThan(room);
  await page.keyboard.press('PageDown');
  await expect.poll(() => distanceFromEnd(page)).toBe(0);
});

test('a page that is turned while a new message slides in stays as it is', async ({ openAs, service }) => {
  const chatId = await openGroup(service, ['anna', 'igor']);
  await writeRecords(service, 'anna', chatId, [1, 40]);
  const page = await openAs('igor', { path: `/m/${chatId}` });
  await expect(record(page, 40)).toBeInViewport();
  await page.evaluate(() => document.documentElement.style.setProperty('--motion', '60s', 'important'));
  // Ten lines make the message high, so its slide covers a long way and a page turned in the
  // middle of it could easily end up elsewhere.
  await writeRecords(service, 'anna', chatId, [41, 41], () => ({ body: 'Запись 41.\n'.repeat(10) }));
  // Counts the animations of the list element itself. Those of elements inside it are not included
  // unless getAnimations is asked for the subtree.
  const slides = () => log(page).evaluate((content) => content.getAnimations().length);
  await expect.poll(slides).toBe(1);
  await page.keyboard.press('PageUp');
  // Ends the slide at once. Otherwise the record would be measured while it is still being moved,
  // and the comparison below would include the rest of the slide.
  await log(page).evaluate((content) => content.getAnimations().forEach((slide) => slide.finish()));
  const { top } = await placeOf(page, 34);
  await writeRecords(service, 'anna', chatId, [42, 42]);
  // Attached is enough here: the reader has turned the page, so the new message arrives below and
  // may not pull the list down.
  await expect(record(page, 42)).toBeAttached();
  expect(Math.abs((await placeOf(page, 34)).top - top)).toBeLessThan(2);
});

test('only messages that are written while the chat is open slide in', async ({ openAs, service }) => {
  const chatId = await openGroup(service, ['anna', 'igor']);
  await writeRecords(service, 'anna', chatId, [1, 40]);
  const page = await openAs('igor', { path: `/m/${chatId}` });
  await expect(record(page, 40)).toBeInViewport();
  await page.waitForTimeout(1000); // Until the opened chat is stored. The next page begins with what is there.
  await page.goto('about:blank');
  await writeRecords(service, 'anna', chatId, [41, 41]);
  // Holds back the answer with message 41, so the page first shows the stored messages up to 40
  // and there is time to slow the motion before 41 arrives.
  await service.disturb({ path: `/chats/${chatId}/messages`, delayMs: 60_000 });
  await page.goto(`/m/${chatId}`);
  await expect(record(page, 40)).toBeInViewport();
  await page.evaluate(() => document.documentElement.style.setProperty('--motion', '60s', 'important'));
  const slides = () => log(page).evaluate((content) => content.getAnimations().length);
  await service.letGo();
  await expect(record(page, 41)).toBeInViewport();
  // One look is enough: a slide of 60 seconds could not have ended yet. Message 42 then shows that
  // the count does notice a slide.
  expect(await slides()).toBe(0);
  await writeRecords(service, 'anna', chatId, [42, 42]);
  await expect.poll(slides).toBe(1);
});

test('a new message slides into a short chat at once, not when the list changes its height', async ({
  openAs,
  service,
}) => {
  const chatId = await openGroup(service, ['anna', 'igor']);
  await writeRecords(service, 'anna', chatId, [1, 2]);
  const page = await openAs('igor', { path: `/m/${chatId}` });
  await expect(record(page, 2)).toBeInViewport();
  await page.evaluate(() => document.documentElement.style.setProperty('--motion', '60s', 'important'));
  const slides = () => log(page).evaluate((content) => content.getAnimations().length);
  await writeRecords(service, 'anna', chatId, [3, 3]);
  await expect.poll(slides).toBe(1);
  // Clears the slide of message 3, so that one counted after the change of height would be a new
  // one.
  await log(page).evaluate((content) => content.getAnimations().forEach((slide) => slide.finish()));
  await page.setViewportSize({ width: 1280, height: 700 });
  await placeOf(page, 3);
  expect(await slides()).toBe(0);
});

test('a line marks the first unread message, even when the chat opens by its address', async ({ openAs, service }) => {
  const chatId = await openGroup(service, ['anna', 'igor']);
  const ids = await writeRecords(service, 'anna', chatId, [1, 4], mixedRecord);
  await service.as('igor', `POST /chats/${chatId}/read`, { messageId: ids.get(4) });
  const page = await openAs('igor', { path: `/m/${chatId}` });
  await expect(record(page, 4)).toBeInViewport();
  // The chat is stored as read on this device.
  await page.goto('about:blank');
  // Message 4 was the last one read, so 5 to 9 make the five unread ones. They are written while
  // no page is open and are missing from what the device has stored.
  await writeRecords(service, 'anna', chatId, [5, 9]);
  await page.goto(`/m/${chatId}`);
  await expect(log(page).getByText('5 непрочитанных')).toBeVisible();
});

test('no line marks an unread message while earlier ones are still missing', async ({ openAs, service }) => {
  const chatId = await openGroup(service, ['anna', 'igor']);
  const ids = await writeRecords(service, 'anna', chatId, [1, 130]);
  await service.as('igor', `POST /chats/${chatId}/read`, { messageId: ids.get(10) });
  // Matches only requests for older messages, so the newest ones still arrive. The line belongs
  // above record 11, and until that is loaded the page cannot know its place.
  await service.disturb({ path: `^/chats/${chatId}/messages\\?.*before=`, delayMs: 60_000, times: 99 });
  const page = await openAs('igor');
  await page.locator('.list-pane').getByText('Запись 130.').click();
  await expect(record(page, 130)).toBeInViewport();
  const line = log(page).getByText('120 непрочитанных');
  // 130 messages less the 10 that were read. Record 130 is in sight by now, so the list is not
  // empty when the line is looked for.
  await expect(line).toHaveCount(0);

  await service.calm();
  await service.letGo();
  await expect(async () => {
    await read(page, 5, -2000);
    await expect(line).toHaveCount(1, { timeout: 100 });
  }).toPass();
  // The next sibling has to be the first unread message. A line with the right number at the edge
  // of a loaded part would fail here.
  await expect(line.locator('xpath=following-sibling::*[1]')).toContainText('Запись 11.');
});

test('a reader who scrolls on is not taken back to the requested message', async ({ openAs, service }) => {
  const chatId = await openGroup(service, ['anna', 'igor']);
  const ids = await writeRecords(service, 'anna', chatId, [1, 45], mixedRecord);
  const page = await openAs('igor', { path: `/m/${chatId}` });
  await expect(record(page, 45)).toBeInViewport();
  // Closes the chat, so that the event below has to open it anew at message 30.
  await page.keyboard.press('Escape');
  await writeRecords(service, 'anna', chatId, [46, 46]);
  // The late answer is the point of the test: message 30 is shown before it comes, the reader
  // scrolls on, and its arrival a second later may not centre the message again.
  await service.disturb({ path: `/chats/${chatId}/messages`, delayMs: 1000 });
  const detail = { chatId, messageId: String(ids.get(30)) };
  await page.evaluate(
    (target) => window.dispatchEvent(new CustomEvent('chat-open-message', { detail: target })),
    detail,
  );
  await expect(record(page, 30)).toBeInViewport();
  await log(page).hover();
  await page.mouse.wheel(0, -200);
  await expect.poll(() => offCentre(page, 30)).toBeGreaterThan(150);
  // Longer than the delay of 1000 ms, so the held answer has been handled when the place is
  // checked again.
  await page.waitForTimeout(1500);
  expect(await offCentre(page, 30)).toBeGreaterThan(150);
});

test('what changed while the device was away is up to date wherever the user reads, and nothing jumps', async ({
  openAs,
  service,
}) => {
  const chatId = await openGroup(service, ['anna', 'igor']);
  const ids = new Map<number, number>();
  // Collects the ids over several calls, because edits and deletions further down refer to
  // messages of earlier rounds. A number has to be written before change may name it.
  const write = async (first: number, last: number) => {
    for (const [number, id] of await writeRecords(service, 'anna', chatId, [first, last])) ids.set(number, id);
  };
  const change = async (edited: number, deleted: number) => {
    await service.as('anna', `PATCH /messages/${ids.get(edited)}`, { body: `Запись ${edited}. Исправлено` });
    await service.as('anna', `DELETE /messages/${ids.get(deleted)}?scope=all`, { scope: 'all' });
  };
  await write(1, 60);
  const page = await openAs('igor', { path: `/m/${chatId}` });
  await expect(record(page, 60)).toBeInViewport();
  await record(page, 30).scrollIntoViewIfNeeded();
  const { top } = await placeOf(page, 30);

  await page.context().setOffline(true);
  // The live connection is cut as well, so the page has to catch up by itself once the network is
  // back.
  await service.dropSockets('igor');
  await change(31, 27);
  await write(61, 105);
  await page.context().setOffline(false);
  await expect(record(page, 31)).toContainText('Исправлено');
  await expect(record(page, 27)).toHaveCount(0);
  // Record 27 vanished above and record 31 changed below, so the reader's record is tested from
  // both sides.
  expect(Math.abs((await placeOf(page, 30)).top - top)).toBeLessThan(2);

  // The next page begins with the messages that are stored on the device.
  await page.goto('about:blank');
  await change(90, 87);
  // Another 45 messages put records 87 and 90 far above the end, where a reader meets them only
  // after scrolling.
  await write(106, 150);
  await service.disturb({ path: `/chats/${chatId}/messages`, delayMs: 1000 });
  await page.goto(`/m/${chatId}`);
  await expect(record(page, 150)).toBeInViewport();
  const scrollUp = async () => {
    await read(page, 3, -400);
    return record(page, 90).count();
  };
  // Each poll scrolls a little further, so the check itself drives the list up until record 90
  // exists.
  await expect.poll(scrollUp).toBe(1);
  await record(page, 91).scrollIntoViewIfNeeded();
  await expect(record(page, 90)).toContainText('Исправлено');
  await expect(record(page, 87)).toHaveCount(0);
});

test('an emptied chat finds everything that was written while the device was away', async ({ openAs, service }) => {
  const chatId = await openGroup(service, ['anna', 'igor']);
  const page = await openAs('igor', { path: `/m/${chatId}` });
  const all = log(page).getByRole('article');
  // A new group already holds one message. Once it is deleted, the page has no message left from
  // which it could ask for later ones.
  await expect(all).toHaveCount(1);
  const firstId = await all.getAttribute('data-msg-id');
  await service.as('anna', `DELETE /messages/${firstId}?scope=all`, { scope: 'all' });
  await expect(all).toHaveCount(0);

  await page.context().setOffline(true);
  await service.dropSockets('igor');
  await writeRecords(service, 'anna', chatId, [1, 70]);
  await page.context().setOffline(false);
  await expect(record(page, 70)).toBeInViewport();
  const scrollUp = async () => {
    await read(page, 3, -400);
    return record(page, 1).count();
  };
  // Record 70 was in sight and record 1 has to be reachable, so both ends of what was missed are
  // covered.
  await expect.poll(scrollUp).toBe(1);
});
