/*
 * Plays whole scenes in real browser pages, often with several users at once, and checks what a
 * reader of a chat sees and can do. A test prepares its chat through `service`, which acts for a
 * user by login, then opens pages with `openAs` and looks at rows, marks and menus. Most messages
 * carry a running number in their text, so `record` can find one of them and `numbersOf` can
 * reveal gaps or a wrong order. Where timing matters, `service.disturb` delays or fails requests
 * until `letGo` or `calm`. The test of redrawn rows mounts the conversation alone and counts
 * renderings inside the page.
 */
import { test as coreTest } from '../support/core-client.ts';
import { expect, test } from '../support/fixtures.ts';
import { composer, log, numbersOf, openGroup, read, record, rows, writeRecords } from './message-log.ts';

test('a message is read when it is seen, not when it arrives', async ({ openAs, service }) => {
  const chatId = await openGroup(service, ['anna', 'igor']);
  await writeRecords(service, 'anna', chatId, [1, 30]);
  const anna = await openAs('anna', { path: `/m/${chatId}` });
  const igor = await openAs('igor', { path: `/m/${chatId}` });
  // A locator is looked up anew at each check, so this means record 30 at first and record 31 as
  // soon as Anna has sent it.
  const readMark = rows(anna).last().locator('[class*="statusRead"]');
  await expect(record(igor, 30)).toBeInViewport();
  await expect(readMark).toBeVisible();

  // Igor scrolls away from the end, so that record 31 arrives below what he sees.
  await read(igor, 2, -300);
  await composer(anna).fill('Запись 31.');
  await composer(anna).press('Enter');
  const down = igor.getByRole('button', { name: 'Прокрутить вниз' });
  // The count on the button proves that record 31 has reached Igor's page. Without this, a missing
  // read mark could simply mean that nothing had arrived yet.
  await expect(down).toHaveText('1');
  await expect(rows(anna).last()).toContainText('Запись 31.');
  // A check for absence passes at once, so a wrong read mark first gets time to travel to Anna.
  await anna.waitForTimeout(600);
  await expect(readMark).toHaveCount(0);

  await down.click();
  await expect(record(igor, 31)).toBeInViewport();
  await expect(down).toHaveCount(0);
  await expect(readMark).toBeVisible();
});

test('who has read a message is asked anew each time, and never told from memory', async ({ openAs, service }) => {
  const memberIds = await Promise.all(['igor', 'marina'].map(async (login) => Number(await service.idOf(login))));
  const { chat } = await service.as('anna', 'POST /chats/group', { title: 'Сделка', memberIds });
  const { id } = chat as { id: number };
  await writeRecords(service, 'anna', String(id), [1, 1]);
  await service.as('igor', `POST /chats/${id}/read`);
  const anna = await openAs('anna', { path: `/m/${id}` });
  const readers = anna.getByRole('dialog', { name: 'Прочитали' });
  await record(anna, 1).getByRole('button', { name: 'Кто прочитал' }).click();
  await expect(readers.getByRole('listitem')).toContainText(['Игорь Ладогин']);
  await readers.getByRole('button', { name: 'Закрыть' }).click();

  // Marina reads while the dialog is closed, so a remembered list would lack her.
  await service.as('marina', `POST /chats/${id}/read`);
  // While the answer is held back, any name in the dialog could only come from the earlier
  // opening. That is why no list item may stand beside the loading text.
  await service.disturb({ path: '/seen$', delayMs: 60_000 });
  await record(anna, 1).getByRole('button', { name: 'Кто прочитал' }).click();
  await expect(readers).toContainText('Загрузка…');
  await expect(readers.getByRole('listitem')).toHaveCount(0);
  await service.letGo();
  await expect(readers.getByRole('listitem')).toContainText(['Игорь Ладогин', 'Марина Снежина']);
});

test('older pages load while the user scrolls up, and nothing jumps', async ({ openAs, service }) => {
  const chatId = await openGroup(service, ['anna', 'igor']);
  await writeRecords(service, 'anna', chatId, [1, 170]);
  const page = await openAs('igor', { path: `/m/${chatId}` });
  await expect(record(page, 170)).toBeInViewport();
  await expect(rows(page)).toHaveCount(50);
  expect(await read(page, 25, -400)).toBeLessThan(2);
  // The page starts with the newest 50 rows, so 120 more must come by scrolling. The full list
  // from 1 to 170 shows that no record was skipped, repeated or put in the wrong place.
  expect(await numbersOf(page)).toEqual(Array.from({ length: 170 }, (_, index) => index + 1));

  // Messages that arrive below or grow above the reader move nothing either.
  await read(page, 3, 400);
  // Record 2 has to be above the visible part before it grows, and the place of record 30 is
  // measured only after the scrolling is done.
  await expect(record(page, 2)).not.toBeInViewport();
  const place = await record(page, 30).boundingBox();
  await service.as('anna', `POST /chats/${chatId}/messages`, { body: 'Запись 171.' });
  await expect(record(page, 171)).toHaveCount(1);
  // Without a correction of the scroll position, record 30 would sink by these 300 pixels. Its box
  // is compared after both changes, the new message below and the taller row above.
  await record(page, 2).evaluate((row) => (row.style.paddingBottom = '300px'));
  expect(await record(page, 30).boundingBox()).toEqual(place);
});

test('a chat opens at the requested message, and all messages load on the way to the end', async ({
  openAs,
  service,
}) => {
  const chatId = await openGroup(service, ['anna', 'igor']);
  await writeRecords(service, 'anna', chatId, [1, 200]);
  const found = await service.as('igor', `GET /chats/${chatId}/messages/search?q=${encodeURIComponent('Запись 40.')}`);
  const [{ id }] = found.results as [{ id: number }];
  const page = await openAs('igor', { path: `/m/${chatId}?message=${id}` });
  await expect(record(page, 40)).toBeInViewport();
  const loaded = await numbersOf(page);
  // `sort` changes its array, so it gets a copy; otherwise the list would be compared with itself.
  // The comparison by number is needed because the default order is by text, which puts 100 before
  // 40.
  expect(loaded).toEqual([...loaded].sort((a, b) => a - b));
  // Record 100 is missing because only a part around record 40 has been loaded. The scroll to the
  // end therefore has a real gap to fill.
  expect(loaded).not.toContain(100);

  expect(await read(page, 3, -300)).toBeLessThan(2);
  expect(await read(page, 40, 400)).toBeLessThan(2);
  await expect(record(page, 200)).toBeInViewport();
  // How far the list reaches upwards depends on the scrolling, so the expected row starts at
  // whatever comes first. If that is 11, the length is 201 - 11 = 190 and the numbers run from 11
  // to 200. An empty list fails, because 0 to 200 would be expected.
  const [first = 0] = await numbersOf(page);
  expect(await numbersOf(page)).toEqual(Array.from({ length: 201 - first }, (_, index) => first + index));
});

test('Escape closes one thing at a time, and closing the comments leads back to their post', async ({
  openAs,
  service,
}) => {
  const { chat } = await service.as('vera', 'POST /chats/channel', { title: 'Прогулки', commentsEnabled: true });
  const chatId = (chat as { id: number }).id;
  for (let index = 1; index <= 20; index += 1) {
    await service.as('vera', `POST /chats/${chatId}/messages`, { body: `Запись ${index}.` });
  }
  const page = await openAs('vera', { path: `/m/${chatId}` });
  await record(page, 7).scrollIntoViewIfNeeded();
  const comments = record(page, 7).getByRole('button', { name: '0 комментариев' });
  const place = await comments.boundingBox();
  await comments.click();
  await expect(page.getByText('Напишите первый комментарий')).toBeVisible();
  await composer(page).fill('Первый');
  await composer(page).press('Enter');
  await rows(page).filter({ hasText: 'Первый' }).hover();
  await page.getByRole('button', { name: 'Ответить' }).click();
  const reply = page.getByRole('button', { name: 'Отменить ответ' });
  await expect(reply).toBeVisible();

  // Three things are open now: the reply, the comments and the channel. The three presses must
  // close them in this order, one each.
  await page.keyboard.press('Escape');
  await expect(reply).toHaveCount(0);
  await page.keyboard.press('Escape');
  // The new comment changes the name of the button, so the earlier locator would no longer find
  // it. Only the height on screen is compared, since the longer or shorter label may change the
  // width.
  const counted = record(page, 7).getByRole('button', { name: '1 комментарий' });
  expect((await counted.boundingBox())?.y).toBe(place?.y);
  await page.keyboard.press('Escape');
  await expect(page.getByText('Выберите чат')).toBeVisible();
});

test('who is writing below a post that somebody deletes keeps the words, and publishes them nowhere', async ({
  openAs,
  service,
}) => {
  const { chat } = await service.as('vera', 'POST /chats/channel', { title: 'Прогулки', commentsEnabled: true });
  const chatId = (chat as { id: number }).id;
  const ids = await writeRecords(service, 'vera', String(chatId), [1, 3]);
  const page = await openAs('vera', { path: `/m/${chatId}` });
  const gone = page.getByText('Публикация удалена');
  // Post 3 is deleted while the page is connected, post 2 while it is offline and can learn of it
  // only afterwards. Post 1 is kept for the edited comment at the end.
  for (const number of [3, 2]) {
    await record(page, number).getByRole('button', { name: '0 комментариев' }).click();
    await composer(page).pressSequentially('Не сюда');
    const isAway = number === 2;
    if (isAway) {
      await page.context().setOffline(true);
      // A socket that is already open may outlive `setOffline` and still deliver the deletion, so
      // it is cut as well.
      await service.dropSockets('vera');
    }
    await service.as('vera', `DELETE /messages/${ids.get(number)}?scope=all`, { scope: 'all' });
    if (isAway) await page.context().setOffline(false);
    await expect(gone).toBeVisible();
    // These keys go to whatever has the focus, as they would for somebody who types on without
    // looking. Filling a field by its locator would not show where they end up.
    await page.keyboard.type(' и не туда');
    await page.keyboard.press('Enter');
    // The exact text proves that the words from before the deletion are kept and the later ones
    // were not added.
    await expect(page.getByRole('blockquote')).toHaveText('Не сюда');
    await expect(composer(page)).toHaveCount(0);
    await page.getByRole('button', { name: 'Назад' }).click();
    // If the draft moved into the field of the channel, the next Enter would publish a comment as
    // a post.
    await expect(composer(page)).toHaveValue('');
    await expect(record(page, number)).toHaveCount(0);
  }
  await expect(log(page).getByText('туда')).toHaveCount(0);

  await record(page, 1).getByRole('button', { name: '0 комментариев' }).click();
  await composer(page).fill('Мой вопрос');
  await composer(page).press('Enter');
  // The key press is repeated together with the check, because a press that came before the
  // comment was sent has no later effect.
  await expect(async () => {
    await composer(page).press('ArrowUp'); // Only a sent message can be edited.
    await expect(composer(page)).toHaveValue('Мой вопрос', { timeout: 500 });
  }).toPass();
  // The sent comment and its unfinished edit differ, so the quote below shows which of them was
  // kept: the edit.
  await composer(page).fill('Мой ответ');
  await service.as('vera', `DELETE /messages/${ids.get(1)}?scope=all`, { scope: 'all' });
  await expect(page.getByRole('blockquote')).toHaveText('Мой ответ');
});

test('a comment stays below its post, even if the post is slow and the other comments cannot be loaded', async ({
  openAs,
  service,
}) => {
  const { chat } = await service.as('vera', 'POST /chats/channel', { title: 'Прогулки', commentsEnabled: true });
  const path = `/chats/${(chat as { id: number }).id}/messages`;
  const page = await openAs('vera', { path: `/m/${(chat as { id: number }).id}` });
  await service.disturb({ method: 'POST', path: `${path}$`, delayMs: 60_000, times: 9 });
  await composer(page).fill('Запись 1.');
  await composer(page).press('Enter');
  const comments = record(page, 1).getByRole('button', { name: '0 комментариев' });
  await expect(comments).toBeDisabled();
  // The click on the comments further down waits until the button is enabled, so it also checks
  // that the button wakes up once the post is stored.
  await service.calm();
  await service.letGo();

  // The comments are first held back and then fail. Half of the text is typed before the failure
  // and half after it.
  await service.disturb({ path: '/comments', delayMs: 60_000, status: 500, message: 'Сбой', times: 9 });
  await comments.click();
  await composer(page).pressSequentially('Только');
  await expect(async () => {
    await service.letGo(); // The page asks again by another way.
    await expect(page.getByText('Сбой')).toBeVisible({ timeout: 500 });
  }).toPass();
  // Nothing focuses the field again. If the failure rebuilt it, these words would be lost and the
  // complete text would never appear in the log.
  await page.keyboard.type(' сюда');
  await page.keyboard.press('Enter');
  await expect(log(page).getByText('Только сюда')).toBeVisible();
  await page.getByRole('button', { name: 'Назад' }).click();
  await expect(record(page, 1).getByRole('button', { name: '1 комментарий' })).toBeVisible();
  await expect(log(page).getByText('сюда')).toHaveCount(0);
});

test('comments opened by a link leave the posts unread, and closing them leads to their post', async ({
  openAs,
  service,
}) => {
  const { chat } = await service.as('vera', 'POST /chats/channel', { title: 'Прогулки', commentsEnabled: true });
  const { id: chatId } = chat as { id: number };
  const { data } = await service.as('igor', 'GET /me');
  await service.as('vera', `POST /chats/${chatId}/members`, {
    memberIds: [(data as { user: { id: number } }).user.id],
  });
  // With `parentMessageId` this writes a comment below that post, without it a post.
  const write = async (body: string, parentMessageId?: number) => {
    const { message } = await service.as('vera', `POST /chats/${chatId}/messages`, { body, parentMessageId });
    return (message as { id: number }).id;
  };
  const postId = await write('Запись 1.');
  // Seventy posts are more than the 50 rows with which a chat opens. Post 1 is therefore not among
  // the newest ones, and closing the comments has to load the posts around it.
  for (let index = 2; index <= 70; index += 1) await write(`Запись ${index}.`);
  await write('Ответ', postId);

  const page = await openAs('igor', { path: `/m/${chatId}?comments=${postId}` });
  // An array demands exactly as many rows as it has entries, so a single post among the comments
  // would fail here.
  await expect(rows(page)).toHaveText([/Ответ/]);
  await page.waitForTimeout(600);
  const unread = async () => {
    const { chats } = await service.as('igor', 'GET /chats');
    return (chats as { id: number; unreadCount: number }[]).find(({ id }) => id === chatId)?.unreadCount;
  };
  expect(await unread()).toBe(70);
  await page.getByRole('button', { name: 'Назад' }).click();
  await expect(record(page, 1)).toBeInViewport();
  // The number of posts that fit on the screen is not fixed, so it is enough that the count falls.
  await expect.poll(unread).toBeLessThan(70);
});

coreTest('a new message draws its own row and no other', async ({ openCoreAs, service }) => {
  const chatId = await openGroup(service, ['anna', 'igor']);
  await writeRecords(service, 'anna', chatId, [1, 49]);
  await service.as('igor', `POST /chats/${chatId}/messages`, { body: 'Запись 50.' });
  const { page } = await openCoreAs('igor');
  // `evaluate` passes one value into the page, hence the pair of name and arguments. The import
  // runs in the browser, and `as string` keeps TypeScript from resolving the path itself.
  const call = (name: string, ...values: unknown[]) =>
    page.evaluate(
      async ([fn, given]) => {
        const parts = (await import('/tests/browser/conversation/conversation-parts.tsx' as string)) as Record<
          string,
          Function
        >;
        return parts[fn]?.(...given) as unknown;
      },
      [name, values] as const,
    );
  await call('show', chatId);
  await expect(record(page, 50)).toBeInViewport();
  await call('watchMessages', chatId);
  // Watching replaces every loaded message by a new object, so all fifty rows are drawn once more.
  // This proves that the watch works, and taking the ids empties the set for the real check.
  await expect.poll(async () => ((await call('takeDrawn')) as string[]).length).toBe(50);

  await service.as('anna', `POST /chats/${chatId}/messages`, { body: 'Запись 51.' });
  await expect(record(page, 51)).toBeInViewport();
  // After this time the message is marked as read, and the search for missed messages has ended.
  await page.waitForTimeout(1500);
  // Record 51 came after the watch began and is not wrapped, so its own drawing is not noted. Any
  // id here would be one of the fifty old rows.
  expect(await call('takeDrawn')).toEqual([]);
});

test('a message has its actions, and so has a selection', async ({ openAs, service }) => {
  const chatId = await openGroup(service, ['anna', 'igor']);
  await writeRecords(service, 'anna', chatId, [1, 3]);
  const page = await openAs('igor', { path: `/m/${chatId}` });
  const bar = page.getByRole('toolbar');
  const menu = page.getByRole('menu');
  const pick = (name: string) => menu.getByRole('menuitem', { name }).click();

  await record(page, 2).click({ button: 'right' });
  await expect(menu).toHaveAccessibleName(/^Сообщение от Анна.*, Запись 2\./);
  // Anna wrote this message, so Igor is not offered to edit it.
  await expect(menu.getByRole('menuitem', { name: 'Редактировать' })).toHaveCount(0);
  await pick('Поставить реакцию 🔥');
  await expect(menu).toHaveCount(0);
  await expect(record(page, 2).getByRole('button', { pressed: true })).toBeVisible();
  await page.waitForTimeout(200); // Before, a press would be meant for what stood there before the reaction.

  await record(page, 2).hover();
  await record(page, 2).getByRole('button', { name: 'Ещё' }).click();
  await pick('Ответить');
  await expect(page.getByRole('button', { name: 'Отменить ответ' })).toBeVisible();

  await record(page, 1).press('Shift+F10');
  await pick('Ещё действия');
  await pick('Выбрать сообщение');
  // The user may unselect the only message to select others.
  await record(page, 1).click();
  // With nothing selected the mode stays on, but there is nothing to forward. Selecting record 1
  // again and then record 3 gives the two in the heading below.
  await expect(page.getByRole('heading', { name: 'Выбор сообщений' })).toBeVisible();
  await expect(bar.getByRole('button', { name: 'Переслать' })).toBeDisabled();
  await record(page, 1).click();
  await record(page, 3).click();
  await expect(page.getByRole('heading', { name: 'Выбрано: 2' })).toBeVisible();
  await bar.getByRole('button', { name: 'Копировать' }).click();
  await expect(page.getByText('Скопировано')).toBeVisible();
  await expect(composer(page)).toBeVisible();
});

test('of many links, those in sight get their cards first', async ({ openAs, service }) => {
  const chatId = await openGroup(service, ['anna', 'igor']);
  const linkOf = (number: number) => ({ body: `${number % 2 ? 'https://' : ''}olha.example/${number}` });
  await writeRecords(service, 'anna', chatId, [1, 30], linkOf);
  const page = await openAs('anna');
  const asked: number[] = [];
  // The requests are noted but never answered, so those first asked for keep their places and no
  // others follow. The match becomes a number by way of its text: an address that ends in 27 gives
  // 27, and one without a number gives 0, which fails the check below.
  await page.route('**/api/og?*', (route) => void asked.push(Number(/\d+$/.exec(route.request().url()))));
  await page.goto(`/m/${chatId}`);
  await expect.poll(() => asked.length).toBe(2);
  expect(Math.min(...asked)).toBeGreaterThan(20);
});

test('a large emoji without a picture stands where its picture would', async ({ openAs, service }) => {
  const chatId = await openGroup(service, ['anna', 'igor']);
  await writeRecords(service, 'anna', chatId, [1, 1], () => ({ body: '🫪' }));
  const page = await openAs('igor', { path: `/m/${chatId}` });
  const emoji = page.getByRole('article').getByText('🫪', { exact: true });
  // The range measures the drawn character itself. The box of the element may be wider and would
  // hide a shift.
  const middle = await emoji.evaluate((text) => {
    const letters = document.createRange();
    letters.selectNodeContents(text);
    const { left, width } = letters.getBoundingClientRect();
    return left + width / 2;
  });
  const place = (await emoji.locator('..').boundingBox()) ?? { x: 0, width: 0 };
  expect(Math.abs(middle - place.x - place.width / 2)).toBeLessThan(2);
});

test('marked words keep their emojis, wherever they are copied to', async ({ openAs, service }) => {
  const chatId = await openGroup(service, ['anna', 'igor']);
  const body = '😀 Запись 1. Ура 🎉\n👍🏽 и всё';
  await writeRecords(service, 'anna', chatId, [1, 1], () => ({ body }));
  const page = await openAs('igor', { path: `/m/${chatId}` });
  await page.context().grantPermissions(['clipboard-read']);
  const text = record(page, 1).locator('[data-selectable-text]');
  const { x, y, width, height } = (await text.boundingBox()) ?? { x: 0, y: 0, width: 0, height: 0 };
  await page.mouse.move(x + 1, y + 5);
  await page.mouse.down();
  await page.mouse.move(x + width - 1, y + height - 5, { steps: 3 });
  await page.mouse.up();
  await page.keyboard.press('Control+c');
  // A letter shows what is copied in the colours of this page.
  const forLetters = await page.evaluate(async () => {
    const [copy] = await navigator.clipboard.read();
    return (await copy?.getType('text/html'))?.text();
  });
  expect(forLetters).toContain('🎉');
  // A space or a quote must stand before `color`, so that `background-color: transparent` does not
  // count. Transparent letters would be invisible in a mail.
  expect(forLetters).not.toMatch(/[ "]color: (transparent|rgba\(0, 0, 0, 0\))/);
  await text.click({ button: 'right', position: { x: 30, y: 5 } });
  await page.getByRole('menuitem', { name: 'Цитировать' }).click();
  await composer(page).press('Control+v');
  await expect(composer(page)).toHaveValue(body);

  await page.goto('/m?open=notes');
  await page.getByTitle('Новая заметка').click();
  const note = page.getByRole('textbox', { name: 'Текст заметки' });
  await expect(note).toBeFocused();
  await note.press('Control+v');
  // The note keeps its lines in separate elements, whose joined text has no line break between
  // them.
  await expect(note).toHaveText(body.replace('\n', ''));
  await expect(page.getByText('Картинки в заметки не вставляются')).toHaveCount(0);
});
