/*
 * Drives the message composer in browser pages: sending, editing, drafts, scheduling, links, and
 * messages whose request was refused or whose answer got lost. Small helpers act through the
 * field, the log and the menus, as a user would. A test opens pages for one or two people, enters
 * a chat and, where it needs trouble, arranges the fault before it writes, since the fault has to
 * be waiting when the request leaves. The outcome is then read on the writer's page and often on a
 * recipient's, a second tab or another device, where counts of one or zero rule out both losses
 * and duplicates.
 */
import type { Page } from '@playwright/test';
import { editor, openChat, row } from '../support/app-parts.ts';
import { expect, test } from '../support/fixtures.ts';

/**
 * Searching only the log keeps the field and the previews in the chat list out of the counts that
 * the tests make.
 */
const message = (page: Page, text: string) => page.getByRole('log').getByText(text, { exact: true });
/**
 * Matches one button per failed message. A click needs exactly one match, so tests with several
 * failures narrow the result first.
 */
const retry = (page: Page) => page.getByRole('log').getByRole('button', { name: 'Повторить' });

async function write(page: Page, text: string): Promise<void> {
  // Filling replaces whatever the field holds. While a message is being edited, that is its old
  // text, and Enter then saves the change instead of sending a second message.
  await editor(page).fill(text);
  await editor(page).press('Enter');
}

/** Edits the newest message as soon as it has reached the service. */
async function editLast(page: Page, text: string): Promise<void> {
  // Both steps repeat together, because an ArrowUp that comes too early leaves the field without
  // the text. The short inner timeout makes a vain attempt end quickly.
  await expect(async () => {
    await editor(page).press('ArrowUp');
    await expect(editor(page)).toHaveValue(text, { timeout: 500 });
  }).toPass();
}

/**
 * Loses the answers to what a page writes: the service stores the messages, but the page hears nothing of it until the
 * returned function is called.
 */
async function loseAnswers(page: Page): Promise<() => Promise<void>> {
  // A routed socket that is never connected to the server opens for the page but stays mute.
  // Routing affects only sockets created later, hence the reload below.
  await page.routeWebSocket(/./, () => {});
  // Without this, socket.io could fall back to plain HTTP requests and still bring the news.
  await page.route(/socket\.io/, (route) => route.abort());
  await page.reload();
  const paths = /\/chats\/(\d+\/)?(messages|scheduled)/;
  await page.route(paths, async (route) => {
    // A POST to /chats/12/messages is passed on and then answered with 400. A GET of the same
    // address, or a bulk POST, gets 503 without reaching the service, so the page cannot discover
    // there what was stored.
    const isWritten = route.request().method() === 'POST' && !route.request().url().includes('bulk');
    if (isWritten) await route.fetch().catch(() => undefined);
    // After a refusal there are no further attempts.
    await route.fulfill({ status: isWritten ? 400 : 503, json: { message: 'Ответ потерян' } });
  });
  // Only the requests recover. The sockets stay mute even after another reload, so the page has to
  // learn the truth by asking.
  return () => page.unroute(paths);
}

async function deleteMessage(page: Page, text: string): Promise<void> {
  await message(page, text).click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Удалить' }).click();
  // The dialog's button has the same name as the menu item, so the search is limited to the
  // dialog.
  await page.getByRole('dialog').getByRole('button', { name: 'Удалить' }).click();
}

test('a message is on screen as soon as it is sent, and the user can write the next one', async ({ openAs }) => {
  const [anna, lev] = await Promise.all([openAs('anna'), openAs('olshansky')]);
  await openChat(lev, 'Анна Вересова');
  await openChat(anna, 'Лев Ольшанский');
  await expect(editor(lev)).toBeFocused();
  await lev.keyboard.type('Сразу');
  // Key press and reading happen inside one call in the page. A press from the test would leave
  // time for the service to answer, and the check would no longer prove that the message is shown
  // without waiting.
  const shownAfterKey = await editor(lev).evaluate(async (field: HTMLTextAreaElement) => {
    field.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true, cancelable: true }));
    // Lets queued microtasks run, such as a batched render, but no network answer can be handled
    // in between.
    await Promise.resolve();
    return [document.querySelector('[role=log]')?.textContent?.includes('Сразу'), field.value];
  });
  expect(shownAfterKey).toEqual([true, '']);

  await editor(lev).pressSequentially('one');
  // If this sent the text instead of breaking the line, there would be two articles, and none
  // named "one two".
  await editor(lev).press('Shift+Enter');
  await editor(lev).pressSequentially('two');
  await editor(lev).press('Enter');
  await expect(message(anna, 'Сразу')).toBeVisible();
  await expect(anna.getByRole('article', { name: 'one two' })).toBeVisible();
});

test('sending closes the emoji, and the field of a phone asks for the keyboard again', async ({ openAs }) => {
  const phone = await openAs('anna', { phone: true });
  await openChat(phone, 'Лев Ольшанский');
  await phone.getByTitle('Эмодзи', { exact: true }).tap();
  await phone.getByTitle('Ржака').tap();
  // The value "none" keeps the on-screen keyboard down while the emoji are open. After sending,
  // the attribute must be gone altogether.
  await expect(editor(phone)).toHaveAttribute('inputmode', 'none');
  await phone.getByTitle('Отправить').tap();
  await expect(phone.getByTitle('Скрыть')).toHaveCount(0);
  await expect(editor(phone)).not.toHaveAttribute('inputmode');
});

test('a press on the open chat in the list closes the emoji', async ({ openAs }) => {
  const page = await openAs('olshansky');
  await openChat(page, 'Марина Снежина');
  const picker = page.getByTitle('Ржака');
  await page.getByTitle('Эмодзи', { exact: true }).click();
  await expect(picker).toBeVisible();
  // The chat is already open, so no change of chat can close the emoji here; the press itself has
  // to.
  await row(page, 'Марина Снежина').click();
  await expect(picker).toHaveCount(0);
});

test('keys edit the last message, and Escape ends one thing at a time', async ({ openAs }) => {
  const page = await openAs('olshansky');
  await openChat(page, 'Марина Снежина');
  await write(page, 'Буду в семь');
  await editLast(page, 'Буду в семь');
  await write(page, 'Буду в восемь');
  await expect(message(page, 'Буду в восемь')).toBeVisible();
  await expect(message(page, 'Буду в семь')).toHaveCount(0);
  await expect(editor(page)).toHaveValue('');

  await editLast(page, 'Буду в восемь');
  await editor(page).press('ControlOrMeta+a');
  const formatBar = page.getByRole('toolbar', { name: 'Редактирование и форматирование текста' });
  await formatBar.getByRole('button', { name: 'Жирный' }).click();
  await expect(editor(page)).toHaveValue('**Буду в восемь**');
  // The selection brings the format bar back, which gives Escape three things to end in turn: the
  // bar, the editing, and finally the chat with its field.
  await editor(page).press('ControlOrMeta+a');
  await editor(page).press('Escape');
  await expect(formatBar).toHaveCount(0);
  await expect(page.getByTitle('Отменить редактирование')).toBeVisible();
  await editor(page).press('Escape');
  await expect(page.getByTitle('Отменить редактирование')).toHaveCount(0);
  await expect(editor(page)).toHaveValue('');
  await editor(page).press('Escape');
  await expect(editor(page)).toHaveCount(0);
});

test('a draft survives closing the page and appears on the user’s other devices', async ({ openAs }) => {
  const [desk, phone] = await Promise.all([openAs('olshansky'), openAs('olshansky', { phone: true })]);
  await openChat(phone, 'Глеб Осокин');
  await openChat(desk, 'Глеб Осокин');
  await editor(desk).fill('Лодка ещё');
  await expect(editor(phone)).toHaveValue('Лодка ещё');
  await editor(desk).fill('Лодка ещё течёт?');
  // Reloads without a pause, so the last words must survive even if saving them had not finished.
  await desk.reload();
  await expect(editor(desk)).toHaveValue('Лодка ещё течёт?');
  await editor(desk).press('Enter');
  await expect(editor(phone)).toHaveValue('');
});

test('a message arrives exactly once, no matter when its page was closed', async ({ openAs, service }) => {
  test.slow(); // This test loads the page seven times.
  const [anna, lev] = await Promise.all([openAs('anna'), openAs('olshansky')]);
  await openChat(anna, 'Лев Ольшанский');
  await openChat(lev, 'Анна Вересова');
  const texts = ['Сразу закрыта', 'Закрыта чуть позже', 'Закрыта без ответа', 'Закрыта до отправки'];
  // Paired with the texts by index. The first page closes right after Enter, the second 20 ms
  // later, the third while its answer is held for 1.5 seconds, and the fourth after or during a
  // 503.
  const faults = [null, null, { delayMs: 1500 }, { status: 503 }];
  for (const [index, text] of texts.entries()) {
    const fault = faults[index];
    if (fault) await service.disturb({ method: 'POST', path: '/messages$', ...fault });
    await write(lev, text);
    if (index === 1) await lev.waitForTimeout(20);
    await lev.reload();
    // The text must be back in the log and not in the field: neither lost nor turned into a draft
    // again.
    await expect(message(lev, text)).toHaveCount(1);
    await expect(editor(lev)).toHaveValue('');
  }
  await expect(async () => {
    // A button can disappear meanwhile, when the service confirms that it has the message.
    for (const button of await retry(lev).all()) await button.click({ timeout: 2000 }).catch(() => undefined);
    for (const text of texts) await expect(message(anna, text)).toBeVisible({ timeout: 1000 });
  }).toPass();
  // Counted only once everything has arrived, since a duplicate would show up as two.
  for (const page of [anna, lev]) {
    for (const text of texts) await expect(message(page, text)).toHaveCount(1);
  }
  await lev.reload();
  for (const text of texts) await expect(message(lev, text)).toHaveCount(1);
  await expect(retry(lev)).toHaveCount(0);
});

test('a message can be called off at once', async ({ openAs, service }) => {
  const [anna, lev] = await Promise.all([openAs('anna'), openAs('olshansky')]);
  await openChat(anna, 'Лев Ольшанский');
  await openChat(lev, 'Анна Вересова');
  // Long enough to keep the request pending until letGo releases it.
  await service.disturb({ method: 'POST', path: '/messages$', delayMs: 60_000 });
  await write(lev, 'Не туда');
  // The test's own clicks would wait until the button takes them.
  await lev.getByRole('button', { name: 'Отменить отправку сообщения' }).evaluate((cross) => {
    // Presses whatever lies at the centre of the button, as a finger would. With left 100 and
    // width 24 that is x = 112. If something else covered that point, the message would stay and
    // the test would fail.
    const { left, top, width, height } = cross.getBoundingClientRect();
    document
      .elementFromPoint(left + width / 2, top + height / 2)
      ?.closest('button')
      ?.click();
  });
  await expect(message(lev, 'Не туда')).toHaveCount(0);
  await service.letGo();
  // A count of zero is true at once, so this second message gives the released one time to turn up
  // before the final check.
  await write(lev, 'Сюда');
  await expect(message(anna, 'Сюда')).toBeVisible();
  for (const page of [anna, lev]) await expect(message(page, 'Не туда')).toHaveCount(0);
});

test('a refused message says why, also in the list beside a begun text, and can be sent again', async ({
  openAs,
  service,
}) => {
  const page = await openAs('olshansky');
  // This chat is on top already. Whoever presses a row that has just moved opens the one that stood there before.
  await openChat(page, 'Анна Вересова');
  await service.disturb({ method: 'POST', path: '/messages$', status: 400, message: 'Слишком много петель' });
  await write(page, 'Петли привезу');
  await expect(page.getByText('Не отправлено: Слишком много петель')).toBeVisible();
  await editor(page).fill('И ещё');
  await openChat(page, 'Марина Снежина');
  // The failed message takes precedence over the begun text in the list. Once it is sent, the row
  // shows the draft.
  await expect(row(page, 'Анна Вересова')).toContainText('Вы: Петли привезу');
  await openChat(page, 'Анна Вересова');
  await retry(page).click();
  await expect(retry(page)).toHaveCount(0);
  await expect(row(page, 'Анна Вересова')).toContainText('Черновик:И ещё');
  await expect(message(page, 'Петли привезу')).toHaveCount(1);
});

test('a scheduled message whose answer was lost does not ask to be sent again', async ({ openAs }) => {
  const page = await openAs('olshansky');
  const hearAgain = await loseAnswers(page);
  await openChat(page, 'Глеб Осокин');
  await editor(page).fill('С новым годом');
  await editor(page).press('ControlOrMeta+Enter');
  const dialog = page.getByRole('dialog', { name: 'Запланировать отправку' });
  // The 15th of the next month lies in the future whatever today's date is.
  await dialog.getByRole('button', { name: 'Следующий месяц' }).click();
  await dialog.getByRole('button', { name: '15', exact: true }).click();
  await dialog.getByRole('button', { name: 'Запланировать' }).click();
  await expect(retry(page)).toBeVisible();
  await hearAgain();
  await page.reload();
  await expect(editor(page)).toBeVisible();
  await page.waitForTimeout(3000); // The unsent messages have been restored.
  // The log does not show scheduled messages, so the text would appear here only as an unsent one.
  await expect(message(page, 'С новым годом')).toHaveCount(0);
});

test('two tabs share unsent messages: deleting or sending one changes both tabs', async ({ openAs, service }) => {
  const first = await openAs('olshansky');
  await openChat(first, 'Игорь Ладогин');
  await service.disturb({ method: 'POST', path: '/messages$', status: 400, times: 2 });
  for (const text of ['Возьму рубанок', 'Возьму стамеску']) {
    await write(first, text);
    await expect(retry(first).last()).toBeVisible();
  }
  // A page of the same context shares storage and sign-in with the first, as a second tab does.
  const second = await first.context().newPage();
  await second.goto(first.url());
  await expect(retry(second)).toHaveCount(2);

  await deleteMessage(first, 'Возьму рубанок');
  await expect(message(second, 'Возьму рубанок')).toHaveCount(0);
  // The deletion left one button, so the click is unambiguous, and both refusals have been used
  // up.
  await retry(first).click();
  await expect(retry(second)).toHaveCount(0);
  await expect(message(second, 'Возьму стамеску')).toHaveCount(1);
  await second.reload();
  await expect(message(second, 'Возьму стамеску')).toHaveCount(1);
  await expect(message(second, 'Возьму рубанок')).toHaveCount(0);
});

test('a message that is sent again in two tabs at once fails in both', async ({ openAs, service }) => {
  const first = await openAs('olshansky');
  await openChat(first, 'Игорь Ладогин');
  await service.disturb({ method: 'POST', path: '/messages$', status: 400 });
  await write(first, 'Возьму рубанок');
  const second = await first.context().newPage();
  await second.goto(first.url());
  await expect(retry(second)).toBeVisible();
  // Holds both attempts, so the second tab starts its own while the first is still pending.
  // Released together, both are refused.
  await service.disturb({ method: 'POST', path: '/messages$', status: 400, delayMs: 60_000, times: 2 });
  for (const page of [first, second]) {
    await retry(page).click();
    await expect(retry(page)).toHaveCount(0);
  }
  await service.letGo();
  for (const page of [first, second]) await expect(retry(page)).toBeVisible();
});

test('a message that was not sent, as far as its writer knows, disappears for everybody when it is deleted', async ({
  openAs,
}) => {
  const [anna, lev] = await Promise.all([openAs('anna'), openAs('olshansky')]);
  await openChat(anna, 'Лев Ольшанский');
  await openChat(lev, 'Анна Вересова');
  const findAnswers = await loseAnswers(lev);
  await write(lev, 'Не туда');
  await expect(message(anna, 'Не туда')).toBeVisible();
  await expect(retry(lev)).toBeVisible();
  await deleteMessage(lev, 'Не туда');
  // Reloads while answers are still being lost, so the deletion itself must outlive the page and
  // be carried out later.
  await lev.reload();
  await findAnswers();
  await expect(message(anna, 'Не туда')).toHaveCount(0);
  await expect(message(lev, 'Не туда')).toHaveCount(0);
});

test('an unsent message that was deleted on another device does not wait for ever', async ({ openAs }) => {
  const [desk, phone] = await Promise.all([openAs('olshansky'), openAs('olshansky')]);
  await openChat(desk, 'Анна Вересова');
  await openChat(phone, 'Анна Вересова');
  const findAnswers = await loseAnswers(desk);
  await write(desk, 'Лишнее');
  await expect(retry(desk)).toBeVisible();
  await deleteMessage(phone, 'Лишнее');
  await expect(message(phone, 'Лишнее')).toHaveCount(0);
  await findAnswers();
  // The socket is still mute, so the desk learns of the deletion only through this attempt, which
  // must remove the message instead of failing again.
  await retry(desk).click();
  await expect(message(desk, 'Лишнее')).toHaveCount(0);
});

test('the address of a link can be copied whole, or typed without its beginning', async ({ openAs }) => {
  const page = await openAs('igor');
  await openChat(page, 'Лев Ольшанский');
  for (const [added, href] of [
    ['https://olha.example/stol', 'https://olha.example/stol'],
    ['mailto:lev@olha.example', 'mailto:lev@olha.example'],
    ['olha.example', 'https://olha.example'],
  ] as const) {
    await editor(page).fill('стол');
    await editor(page).press('Control+a');
    await page.getByTitle('Добавить ссылку').click();
    await expect(page.getByLabel('Адрес')).toBeFocused();
    // Inserts the text in one go, like a paste, into whatever has the focus; hence the check
    // before it.
    await page.keyboard.insertText(added);
    await page.keyboard.press('Enter');
    await expect(editor(page)).toHaveValue(`[стол](${href})`);
  }
});

test('a question in Hebrew ends at the left, in the chat, in an answer and in the list', async ({ openAs }) => {
  const page = await openAs('anna');
  await openChat(page, 'Лев Ольшанский');
  await write(page, 'מתי?');
  await message(page, 'מתי?').click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Ответить' }).click();
  await write(page, 'Сейчас');
  await write(page, 'מתי?');
  const questions = page.getByText('מתי?');
  // Two questions, the quote in the answer, and the preview in the list, which shows the question
  // because it was written last.
  await expect(questions).toHaveCount(4);
  for (const question of await questions.all()) {
    const isLeft = await question.evaluate((element) => {
      const words = [...element.childNodes].find((node) => node.textContent?.includes('?')) as Text;
      const [first, last] = ['מ', '?'].map((sign) => {
        const range = new Range();
        range.setStart(words, words.data.indexOf(sign));
        range.setEnd(words, words.data.indexOf(sign) + 1);
        return range.getBoundingClientRect().left;
      });
      // In right-to-left text the question mark lies left of the first letter, say at 270 against
      // 300. With the wrong direction it would stand to the right of the word.
      return Number(last) < Number(first);
    });
    expect(isLeft).toBe(true);
  }
});

test('a phone at 200 % shows whole words while one writes', async ({ openAs }) => {
  const page = await openAs('anna', { phone: true });
  await openChat(page, 'Лев Ольшанский');
  await page.setViewportSize({ width: 195, height: 422 });
  const width = await editor(page).evaluate(({ clientWidth }) => clientWidth);
  // Leaves less than 45 of the 195 pixels for everything beside the field.
  expect(width).toBeGreaterThan(150);
});
