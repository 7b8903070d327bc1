/*
 * Checks how a reader finds older messages: by search, by date filter, by topic, and by pressing a
 * quote or a pinned message. Numbered records are written through the service, so that a test can
 * name the exact message that must be in view. Replies are then delayed or refused with disturb,
 * and the page has to keep to the latest choice of the reader and tell a failure from an empty
 * result. Most checks wait for a visible change before the next step, because a check made too
 * early could pass on the old state.
 */
import type { Page } from '@playwright/test';
import { expect, test } from '../support/fixtures.ts';
import { composer, createTopic, openGroup, record, rows, writeRecords } from './message-log.ts';

const field = (page: Page) => page.getByPlaceholder('Поиск в чате…');
/**
 * Holds the place and the total, such as 2/3, or a text while there is no result to count.
 */
const count = (page: Page) => page.locator('search output');
const calendarOf = (page: Page) => page.getByRole('dialog', { name: 'Фильтр по дате' });

/** The calendar stays open, because the next pick would make a range of both days. */
async function pickDay(page: Page, daysAgo: number): Promise<void> {
  await page.getByRole('button', { name: 'Фильтр по дате' }).click();
  const day = new Date(Date.now() - daysAgo * 86_400_000);
  // One step back is enough for the few days used here: on the 3rd, five days ago lies in the
  // previous month.
  const isThisMonth = day.getMonth() === new Date().getMonth();
  if (!isThisMonth) await calendarOf(page).getByRole('button', { name: 'Предыдущий месяц' }).click();
  await calendarOf(page)
    .getByRole('button', { name: new RegExp(`^${day.getDate()} `) })
    .click();
}

/**
 * Closing the calendar after one pick leaves the filter at a single day.
 */
async function showOneDay(page: Page, daysAgo: number): Promise<void> {
  await pickDay(page, daysAgo);
  await calendarOf(page).getByRole('button', { name: 'Закрыть' }).click();
}

test('the search leads through a long history, and starts again only for new words', async ({ openAs, service }) => {
  const chatId = await openGroup(service, ['anna', 'igor']);
  // Of the 190 records, 60, 120 and 180 get the extra words, which gives the three results below.
  const bodyOf = (number: number) => ({ body: `Запись ${number}.${number % 60 === 0 ? ' Видели выдру #озеро' : ''}` });
  await writeRecords(service, 'anna', chatId, [1, 190], bodyOf);
  const plan = { kind: 'file', url: 'https://files.example/1', name: 'Смета на лодку, май.pdf' };
  await service.as('anna', `POST /chats/${chatId}/messages`, { clientId: 'pending-plan', attachments: [plan] });
  const page = await openAs('igor', { path: `/m/${chatId}` });

  // The answer for the first words arrives last.
  await service.disturb({ path: `/chats/${chatId}/messages/search`, delayMs: 1500 });
  // The code of the search bar comes half a second late, so the typing starts before the field
  // exists. The letters must still end up in it.
  await page.route(/ConversationSearchBar.*js/, (route) => setTimeout(() => void route.continue(), 500));
  await page.getByRole('button', { name: 'Поиск в чате' }).click();
  await page.keyboard.type('Запись');
  await expect(field(page)).toHaveValue('Запись');
  await expect(count(page)).toHaveText('…');
  // Gives the first search time to leave before the words change.
  await page.waitForTimeout(500);
  await field(page).fill('выдру');
  await expect(count(page)).toHaveText('1/3');
  await expect(record(page, 180)).toBeInViewport();
  // By now the delayed answer has come too. It matches far more than three records, so the count
  // would change if it were accepted.
  await page.waitForTimeout(1500);
  await expect(count(page)).toHaveText('1/3');

  // Results run from the newest to the oldest and wrap at both ends: Enter goes from 60 back to
  // 180, and Shift+Enter from 180 to 60.
  for (const [key, number, place] of [
    ['Enter', 120, '2/3'],
    ['Enter', 60, '3/3'],
    ['Enter', 180, '1/3'],
    ['Shift+Enter', 60, '3/3'],
  ] as const) {
    await field(page).press(key);
    await expect(record(page, number)).toBeInViewport();
    await expect(count(page)).toHaveText(place);
  }

  await page.keyboard.press('Escape');
  await expect(field(page)).toHaveCount(0);
  await record(page, 60).getByText('#озеро').click();
  await expect(field(page)).toHaveValue('#озеро');
  // The reader pressed the tag at record 60, but a new search starts at the newest result, 180.
  await expect(count(page)).toHaveText('1/3');
  await field(page).fill('лодк');
  await expect(count(page)).toHaveText('1/1');
  await expect(page.locator('search mark')).toHaveText('лодк');
  await field(page).press('Enter');
  await expect(page.getByText('Смета на лодку, май.pdf').last()).toBeInViewport();

  // A name that was copied on a Mac has two characters for "й".
  await field(page).fill('май'.normalize('NFD'));
  await expect(page.locator('search mark')).toHaveText('май');

  // The last result is not the first message with this word.
  const note = page.getByText('Показаны последние 100');
  await expect(note).toHaveCount(0);
  await field(page).fill('запись');
  await expect(count(page)).toHaveText('1/100');
  // One step back from the first result wraps to the hundredth. Counting down from 190, that is
  // record 91.
  await field(page).press('Shift+Enter');
  await expect(record(page, 91)).toBeInViewport();
  await expect(note).toBeInViewport({ ratio: 1 });
});

test('a search that fails does not say that there is nothing', async ({ openAs, service }) => {
  const chatId = await openGroup(service, ['anna', 'igor']);
  await writeRecords(service, 'anna', chatId, [1, 90], (number) => ({ body: `Запись ${number}.` }));
  const page = await openAs('igor', { path: `/m/${chatId}` });
  await expect(record(page, 90)).toBeVisible();
  // The three outcomes must stay distinct: no answer, one result, and nothing found. The full stop
  // in the words keeps "Запись 8." from matching record 80.
  await service.disturb({ path: `/chats/${chatId}/messages/search`, status: 503, times: 99 });
  await page.getByRole('button', { name: 'Поиск в чате' }).click();
  await field(page).fill('Запись 7.');
  await expect(count(page)).toHaveText('Нет ответа');
  await service.calm();
  await field(page).fill('Запись 8.');
  await expect(count(page)).toHaveText('1/1');
  await field(page).fill('Запись 800');
  await expect(count(page)).toHaveText('Не найдено');
});

test('only the picked days are shown, new messages are announced, and the chat continues around the days', async ({
  openAs,
  service,
}) => {
  const page = await openAs('olshansky');
  await page.getByText('Мастерская «Ольха»').first().click();
  await expect(rows(page).last()).toBeInViewport();
  const chatId = page.url().split('/').pop() ?? '';

  await pickDay(page, 5);
  await expect(calendarOf(page).getByText('Выберите вторую дату')).toBeVisible();
  const first = rows(page).filter({ hasText: 'Павильоны открывают в 9:00' });
  await expect(rows(page).first()).toContainText('Павильоны открывают в 9:00');
  // Taken before anything new is written, as the number that must not change while the filter is
  // on.
  const length = await rows(page).count();
  await calendarOf(page).getByRole('button', { name: 'Закрыть' }).click();

  await service.as('marina', `POST /chats/${chatId}/messages`, { body: 'Пока вы читали старое' });
  // The id of the old message is not known here, so a search by another member supplies it.
  const { results } = await service.as(
    'marina',
    `GET /chats/${chatId}/messages/search?q=${encodeURIComponent('Павильоны открывают')}`,
  );
  await service.as('marina', `POST /messages/${(results as { id: number }[])[0]?.id}/reactions`, { reaction: '🔥' });
  // The reaction was sent after the new message. Once it shows, the page is receiving updates, and
  // an unchanged number of rows means that the message was held back by the filter.
  await expect(first.getByRole('button', { name: /🔥/ })).toBeVisible();
  await expect(rows(page)).toHaveCount(length);

  await page.getByRole('button', { name: 'Отключить фильтр по дате' }).click();
  await expect(rows(page).filter({ hasText: 'Пока вы читали старое' })).toHaveCount(1);
  // Without the filter the rows around that day come back, but the reader must keep their place
  // instead of landing at the end.
  await expect(first).toBeInViewport();

  // Sending a message has to leave the filter, or the writer would not see their own words among
  // those of five days ago.
  await showOneDay(page, 5);
  await composer(page).fill('Моё видно сразу');
  await page.keyboard.press('Enter');
  await expect(rows(page).last()).toContainText('Моё видно сразу');
  await expect(rows(page).last()).toBeInViewport();

  // So does a pressed notification.
  await showOneDay(page, 5);
  // Makes sure that the filter is in force again; otherwise the check after the event could pass
  // without the event doing anything.
  await expect(rows(page).last()).not.toContainText('Моё видно сразу');
  await page.evaluate((id) => dispatchEvent(new CustomEvent('chat-notif-click', { detail: { chatId: id } })), chatId);
  await expect(rows(page).last()).toContainText('Моё видно сразу');
});

test('new messages are announced even if the last one was deleted while only one day is shown', async ({
  openAs,
  service,
}) => {
  const chatId = await openGroup(service, ['anna', 'igor']);
  // Writes a single record, as a range with equal ends, and returns its id for the later deletion.
  const write = async (number: number) => (await writeRecords(service, 'anna', chatId, [number, number])).get(number);
  await write(1);
  const second = await write(2);
  const page = await openAs('igor', { path: `/m/${chatId}` });
  await expect(record(page, 2)).toBeInViewport();

  await showOneDay(page, 0);
  await service.as('anna', `DELETE /messages/${second}`, { scope: 'all' });
  // The deletion must have reached the page before the third record is written, because the case
  // is about a newest message that is already gone.
  await expect(record(page, 2)).toHaveCount(0);
  const third = await write(3);
  await page.getByRole('button', { name: 'Показать новые сообщения' }).click();
  await expect(record(page, 3)).toBeInViewport();

  // The same situation again, but this time the reader writes a message instead of pressing the
  // button.
  await showOneDay(page, 0);
  await service.as('anna', `DELETE /messages/${third}`, { scope: 'all' });
  await expect(record(page, 3)).toHaveCount(0);
  await composer(page).fill('Моё видно сразу');
  await page.keyboard.press('Enter');
  await expect(rows(page).last()).toContainText('Моё видно сразу');
});

test('the picked days stay when the reader changes the topic', async ({ openAs, service }) => {
  const page = await openAs('olshansky');
  const chat = page.getByRole('group', { name: 'Мастерская «Ольха»' });
  const chatId = (await chat.getAttribute('data-chat-id')) ?? '';
  const { topics } = (await service.as('igor', `GET /chats/${chatId}/topics`)) as { topics: Record<string, unknown>[] };
  const topicId = topics.find(({ title }) => title === 'Стенд')?.id;
  // Records 1 to 60 go into the topic and 61 to 120 do not; spreading false adds no property. The
  // newest messages are therefore outside the topic.
  const bodyOf = (number: number) => ({ body: `Запись ${number}.`, ...(number <= 60 && { topicId }) });
  await writeRecords(service, 'igor', chatId, [1, 120], bodyOf);
  await page.reload();
  await chat.click();
  await expect(record(page, 120)).toBeInViewport();

  await showOneDay(page, 5);
  // Both messages are from the picked day, but just this one belongs to the topic. The pair shows
  // that the topic and the day filter apply together.
  const plan = rows(page).filter({ hasText: 'Схема здесь' });
  const purchase = rows(page).filter({ hasText: 'Две банки белой' });
  await expect(purchase).toHaveCount(1);
  await page.getByRole('button', { name: 'Стенд', exact: true }).click();
  await expect(purchase).toHaveCount(0);
  await expect(plan).toHaveCount(1);
  await page.getByRole('button', { name: 'Все', exact: true }).click();
  await expect(purchase).toHaveCount(1);

  // Without a line, nobody knows whether the topic has messages of that day.
  await page.context().setOffline(true);
  await page.getByRole('button', { name: 'Стенд', exact: true }).click();
  await expect(page.getByText('Не удалось загрузить сообщения')).toBeVisible();
  // Checked after the error is visible, since the wrong text would also be absent while the page
  // is still loading.
  await expect(page.getByText('За выбранный период сообщений нет')).toHaveCount(0);
  await page.context().setOffline(false);
  // Nothing is pressed after the connection returns, so the page has to load the day by itself.
  await expect(plan).toHaveCount(1);
});

test('a quoted message is not called missing while the service has too much to do', async ({ openAs, service }) => {
  const chatId = await openGroup(service, ['anna', 'igor']);
  const ids = await writeRecords(service, 'anna', chatId, [1, 120]);
  await service.as('anna', `POST /chats/${chatId}/messages`, { body: 'Об этом', replyToId: ids.get(1) });
  const page = await openAs('igor', { path: `/m/${chatId}` });
  const quote = rows(page).filter({ hasText: 'Об этом' }).getByText('Запись 1.');

  // Refuses the requests that load messages around a given one, which the press on the quote
  // needs. The first press must report the connection, and the second must work once the service
  // answers.
  await service.disturb({ path: 'around=', status: 429, times: 9 });
  await quote.click();
  await expect(page.getByText('Нет связи с сервером')).toBeVisible();
  await service.calm();
  await quote.click();
  // The quote itself also has these words.
  await expect(record(page, 1).first()).toBeInViewport();
});

test('a late answer does not take the reader away from what they have chosen since', async ({ openAs, service }) => {
  const chatId = await openGroup(service, ['anna', 'igor']);
  const topicId = await createTopic(service, chatId, 'Груши');
  // The pinned record 1 lies outside the topic, which holds 91 to 120. A late jump to it would
  // therefore visibly leave the topic.
  const ids = await writeRecords(service, 'anna', chatId, [1, 90]);
  await writeRecords(service, 'anna', chatId, [91, 120], (number) => ({ body: `Запись ${number}.`, topicId }));
  const { chat } = await service.as('anna', 'POST /chats/channel', { title: 'Сад', commentsEnabled: true });
  const channelId = String((chat as { id: number }).id);
  await service.as('anna', `POST /chats/${channelId}/members`, { memberIds: [Number(await service.idOf('igor'))] });
  const postIds = await writeRecords(service, 'anna', channelId, [1, 90]);
  await service.as('anna', `POST /chats/${chatId}/pins/${ids.get(1)}`, { pinned: true, scope: 'all' });
  await service.as('anna', `POST /chats/${channelId}/pins/${postIds.get(1)}`, { pinned: true, scope: 'all' });

  /** Presses the pinned message on a slow line, and something else before it has come. */
  const changeMind = async (page: Page, choose: () => Promise<void>) => {
    // The jump is held far longer than the test needs, so its answer comes when letGo is called
    // and not by chance.
    await service.disturb({ path: 'around=', delayMs: 60_000, times: 2 });
    await page.getByRole('button', { name: /^Закреплённое/ }).click();
    // The request has to be on its way before the other choice is made.
    await page.waitForTimeout(300);
    await choose();
    await service.calm();
    await service.letGo();
    // Gives the late answer time to move the view. Without this pause the checks after each call
    // could pass before any harm was done.
    await page.waitForTimeout(700);
  };
  const page = await openAs('igor', { path: `/m/${chatId}` });
  await expect(record(page, 120)).toBeInViewport();
  const pears = page.getByRole('button', { name: 'Груши', exact: true });
  await changeMind(page, () => pears.click());
  await expect(pears).toHaveAttribute('aria-pressed', 'true');
  await expect(record(page, 120)).toBeInViewport();

  await page.goto(`/m/${channelId}`);
  await expect(record(page, 90)).toBeInViewport();
  // Leaves the end of the channel, so that there is a button for scrolling down.
  await page.keyboard.press('PageUp');
  await changeMind(page, () => page.getByRole('button', { name: 'Прокрутить вниз' }).click());
  await expect(record(page, 90)).toBeInViewport();
  await changeMind(page, () => record(page, 90).getByRole('button', { name: 'комментари' }).click());
  await expect(page.getByText('Напишите первый комментарий')).toBeVisible();
  // The same press works again.
  await page.keyboard.press('Escape');
  // Without a delay the press must reach record 1. This shows that the earlier jumps were dropped
  // because of the newer choice, and not because the button does nothing.
  await page.getByRole('button', { name: /^Закреплённое/ }).click();
  await expect(record(page, 1)).toBeInViewport();
});
