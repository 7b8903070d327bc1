/*
 * Checks which element gets the keys and what screen readers are told while someone moves through
 * chats, messages, dialogs and sections. Tests prepare chats through the service, then act with
 * real presses and compare the focused element, the text of the message field or the live regions.
 * Pressing a key on a locator focuses it first, whereas page.keyboard sends the key to whatever
 * has the focus at that moment, and many checks rest on this difference. Fixed waits stand before
 * checks that something has not happened, since those would otherwise pass too early.
 */
import { clickNotification, notificationsOf, putInBack, standInForDesktop } from '../support/background-tab.ts';
import { row } from '../support/app-parts.ts';
import { expect, test } from '../support/fixtures.ts';
import type { Page } from '@playwright/test';
import { ScreenReader } from '../support/screen-reader.ts';
import { composer, createTopic, mixedRecord, openGroup, record, rows, writeRecords } from './message-log.ts';

test('the focus always stays within the open chat', async ({ openAs, service }) => {
  const chatId = await openGroup(service, ['anna', 'igor']);
  await writeRecords(service, 'anna', chatId, [1, 3]);
  const page = await openAs('anna', { path: `/m/${chatId}` });
  // Hides the imported function of the same name: within this test composer is a locator and is
  // not called.
  const composer = page.getByRole('textbox', { name: 'Сообщение' });
  await expect(composer).toBeFocused();

  await page.getByRole('button', { name: 'Поиск в чате' }).press('Enter');
  await expect(page.getByRole('textbox', { name: 'Поиск в чате' })).toBeFocused();
  await page.keyboard.press('Escape');
  await expect(page.getByRole('button', { name: 'Поиск в чате' })).toBeFocused();

  await record(page, 1).focus();
  await record(page, 1).getByRole('button', { name: 'Переслать' }).press('Enter');
  const target = page.getByRole('dialog').getByRole('button', { name: /^Лев Ольшанский/ });
  await target.press('Enter');
  // The dialog stays open after sending and the pressed button keeps the focus, so the keyboard
  // user can go on to another chat from there.
  await expect(target.getByText('Отправлено')).toBeVisible();
  await expect(target).toBeFocused();
  await page.keyboard.press('Escape');
  // The focus returns to the message, not to the button inside it that opened the dialog. The
  // button stays visible because the focus is on its message.
  await expect(record(page, 1)).toBeFocused();
  await expect(record(page, 1).getByRole('button', { name: 'Переслать' })).toBeVisible();

  // Shift+F10 is the usual key for a context menu, so no mouse is involved here.
  await record(page, 2).press('Shift+F10');
  await page.getByRole('menuitem', { name: 'Удалить' }).press('Enter');
  await page.getByRole('dialog').getByRole('button', { name: 'Удалить' }).press('Enter');
  await expect(record(page, 2)).toHaveCount(0);
  // The focused element is removed with the message. Unless the app moves the focus, the browser
  // drops it, so it has to go on to the next message, here from 2 to 3.
  await expect(record(page, 3)).toBeFocused();
});

test('in a chat without a composer, the newest post is the next stop of the keyboard', async ({ openAs }) => {
  const page = await openAs('anna');
  await page.locator('.list-pane').getByRole('group', { name: 'Город у реки', exact: true }).press('Enter');
  // Where there is no field to write in, the notice in its place takes the focus, and Shift+Tab
  // from it leads to the newest post.
  await expect(page.getByText('Писать сообщения могут только администраторы и владелец')).toBeFocused();
  const newest = page.getByRole('article').last();
  await expect(newest).toBeInViewport();
  await page.keyboard.press('Shift+Tab');
  await expect(newest).toBeFocused();
});

test('messages can be selected by keyboard', async ({ openAs, service }) => {
  const chatId = await openGroup(service, ['anna', 'igor']);
  await writeRecords(service, 'anna', chatId, [1, 3]);
  const page = await openAs('anna', { path: `/m/${chatId}` });
  await record(page, 1).press('Shift+F10');
  await page.getByRole('menuitem', { name: 'Ещё действия' }).press('Enter');
  await page.getByRole('menuitem', { name: 'Выбрать сообщение' }).press('Enter');
  await expect(page.getByText('Выбрано: 1')).toBeVisible();
  // Choosing from the menu closes it, and the focus has to come back to the message so that the
  // arrows work from there.
  await expect(record(page, 1)).toBeFocused();

  await page.keyboard.press('ArrowDown');
  await expect(record(page, 2)).toBeFocused();
  // Space and Enter both switch the selection of the focused message: the count goes from 1 to 2
  // with Space and back to 1 with Enter.
  await page.keyboard.press('Space');
  await expect(page.getByText('Выбрано: 2')).toBeVisible();
  // The state is part of the message's name, so a screen reader says it when the message gets the
  // focus.
  await expect(record(page, 2)).toHaveAccessibleName(/^Выбрано: /);
  await page.keyboard.press('Enter');
  await expect(page.getByText('Выбрано: 1')).toBeVisible();
  await page.keyboard.press('Escape');
  await expect(page.getByText('Выбрано: 1')).toHaveCount(0);
  await expect(page.getByRole('textbox', { name: 'Сообщение' })).toBeFocused();

  await record(page, 2).press('Shift+F10');
  await page.getByRole('menuitem', { name: 'Ещё действия' }).press('Enter');
  await page.getByRole('menuitem', { name: 'Выбрать сообщение' }).press('Enter');
  await page.getByRole('button', { name: 'Удалить (1)' }).press('Enter');
  await page.getByRole('dialog').getByRole('button', { name: 'Удалить' }).press('Enter');
  await expect(record(page, 2)).toHaveCount(0);
  // Deleting from a selection ends the selection and leads to the message field, unlike the
  // deletion of a single message, which leads to its neighbour.
  await expect(page.getByRole('textbox', { name: 'Сообщение' })).toBeFocused();
});

/** Types with real keys. The test tool's own way inserts Russian letters without pressing any. */
async function typeKeys(page: Page, words: string): Promise<void> {
  // This talks to the browser through the Chrome DevTools Protocol, which Playwright offers for
  // Chromium only.
  const session = await page.context().newCDPSession(page);
  for (const key of words) {
    // The page gets a real keydown event for the letter, and the text given with it is what the
    // browser inserts into the focused field. Without the text, the key would be pressed but
    // nothing written.
    await session.send('Input.dispatchKeyEvent', { type: 'keyDown', key, text: key });
    await session.send('Input.dispatchKeyEvent', { type: 'keyUp', key });
  }
}

test('what is typed after a press of the mouse belongs to the message', async ({ openAs, service }) => {
  const chatId = await openGroup(service, ['anna', 'igor']);
  await service.as('igor', `POST /chats/${chatId}/polls`, { question: 'Едем в субботу?', options: ['Да', 'Нет'] });
  const page = await openAs('anna', { path: `/m/${chatId}` });
  const vote = page.getByRole('button', { name: /^Да/ });
  const field = composer(page);

  await vote.click();
  await expect(vote).toHaveAttribute('aria-pressed', 'true');
  // The text begins with a space on purpose. On the button that was just clicked, a space would
  // press it again and take the vote back.
  await page.keyboard.type(' ok fine');
  await expect(field).toHaveValue(' ok fine');
  // Puts the cursor at the start, so the next letters show whether it keeps its place: they must
  // give 'Ну ok fine' and not ' ok fineНу'.
  await field.press('Home');
  await vote.hover();
  await page.getByRole('button', { name: 'Ещё', exact: true }).click();
  await page.getByRole('menu').waitFor();
  // The menu was opened by mouse and is closed by key. The letters that follow must still reach
  // the message field.
  await page.keyboard.press('Escape');
  await typeKeys(page, 'Ну');
  await expect(field).toHaveValue('Ну ok fine');
  await expect(vote).toHaveAttribute('aria-pressed', 'true');

  // Cuts the text out, so the field is empty and the clipboard holds what is pasted below while
  // the focus is elsewhere.
  await field.press('Control+A');
  await field.press('Control+X');
  await page.getByRole('log').getByText('Едем в субботу?').click();
  await page.keyboard.press('Space'); // Scrolls, because no message is begun.
  await page.keyboard.press('Control+V');
  await expect(field).toHaveValue('Ну ok fine');

  // Whoever has chosen a control by keyboard presses it, and whoever writes elsewhere goes on there.
  await vote.click();
  await expect(vote).toHaveAttribute('aria-pressed', 'false');
  // Away and back again: the vote button now has the focus from the keyboard, so this time Space
  // belongs to the button and gives the vote again.
  await page.keyboard.press('Tab');
  await page.keyboard.press('Shift+Tab');
  await page.keyboard.press('Space');
  await expect(vote).toHaveAttribute('aria-pressed', 'true');
  // The search field takes the focus by itself, so its letters must not end up in the message
  // begun in the chat.
  await page.getByRole('button', { name: 'Поиск в чате' }).click();
  await page.keyboard.type('ok');
  await expect(page.getByRole('textbox', { name: 'Поиск в чате' })).toHaveValue('ok');
  await expect(field).toHaveValue('Ну ok fine');

  // What is open beside the messages takes no keys from them, and a profile none while it disappears.
  await page.getByRole('log').getByText('Едем в субботу?').click();
  await typeKeys(page, ', but');
  await expect(field).toHaveValue('Ну ok fine, but');
  await page
    .locator('.main-pane')
    .getByRole('button', { name: /^Журнал/ })
    .first()
    .click();
  await expect(page.getByRole('complementary', { name: /^Профиль/ })).toBeFocused();
  // The letters follow at once, without waiting for the profile to be gone. The space at the start
  // would show it if a key were lost to the closing profile.
  await page.keyboard.press('Escape');
  await typeKeys(page, ' no');
  await expect(field).toHaveValue('Ну ok fine, but no');
});

test('Enter after a press of the mouse sends what is written, and presses nothing again', async ({
  openAs,
  service,
}) => {
  const page = await openAs('olshansky');
  await page.locator('.list-pane').getByRole('group', { name: 'Анна Вересова', exact: true }).click();
  await expect(composer(page)).toBeFocused();
  // The chat was opened from the list, so its id is known only from the address.
  const chatId = /\/m\/(\d+)/.exec(page.url())?.[1];
  // The mention gives the message a link to a person, and the reaction added next gives it a
  // button. Both are pressed below.
  const { message } = await service.as('anna', `POST /chats/${chatId}/messages`, { body: 'Спроси @vera' });
  await service.as('anna', `POST /messages/${(message as { id: number }).id}/reactions`, { reaction: '👍' });
  const asked = rows(page).filter({ hasText: 'Спроси' });
  const reaction = asked.getByRole('button', { name: '👍' });
  // Matches either kind of thing that a press can open, so one closing step serves all the
  // presses.
  const opened = page.getByRole('dialog').or(page.getByRole('complementary', { name: /^Профиль/ }));
  // Waits for the thing to appear before pressing Escape. An earlier Escape would be spent on
  // nothing, and the thing would open after it.
  const close = async () => {
    await opened.waitFor();
    await page.keyboard.press('Escape');
    await expect(opened).toHaveCount(0);
  };

  // Each name is also the text that gets written, so a failure shows which press has swallowed the
  // Enter.
  const presses: Record<string, () => Promise<unknown>> = {
    'a reaction': () => reaction.click(),
    'a photo': () => page.getByRole('button', { name: 'Открыть фото' }).last().click().then(close),
    'the name of the chat': () => page.locator('.main-pane header').getByText('Анна Вересова').click().then(close),
    'a link to a person': () => asked.getByRole('link').click().then(close),
    'the paper clip': () => page.getByRole('button', { name: 'Прикрепить' }).click().then(close),
    'the words of a message': () => asked.getByText('Спроси').click(),
  };
  for (const [pressed, press] of Object.entries(presses)) {
    // Filling the field also gives it the focus, and the press that follows takes the mouse
    // elsewhere. Enter then has to send this text and not repeat the press.
    await composer(page).fill(pressed);
    await press();
    await page.keyboard.press('Enter');
    await expect(rows(page).last()).toContainText(pressed);
    // Had Enter pressed the clicked element again, the dialog or profile would be open once more.
    await expect(opened).toHaveCount(0);
  }
  // The reaction was clicked once. If an Enter had pressed it again, it would have been taken back
  // and the value would be false.
  await expect(reaction).toHaveAttribute('aria-pressed', 'true');

  // So are files without a text.
  await page.getByRole('button', { name: 'Прикрепить' }).click();
  // Hands the file straight to the input from memory, so no file on the disk and no file chooser
  // are needed.
  await page
    .locator('input[type=file]')
    .last()
    .setInputFiles({ name: 'Отчёт.pdf', mimeType: 'application/pdf', buffer: Buffer.from('%PDF') });
  await expect(page.getByRole('list', { name: 'Вложения' })).toBeVisible();
  // Takes the mouse back to a message before Enter, with the field still empty: the attachment
  // alone must be enough to send.
  await asked.getByText('Спроси').click();
  await page.keyboard.press('Enter');
  await expect(rows(page).last()).toContainText('Отчёт.pdf');

  await composer(page).fill('Начато');
  await asked.getByText('Спроси').click();
  // With Shift, Enter starts a new line in the field instead of sending, also when the last press
  // was on a message.
  await page.keyboard.press('Shift+Enter');
  await expect(composer(page)).toHaveValue('Начато\n');

  // Enter has closed the dialog without deleting anything. Whoever presses it again still means the dialog.
  await asked.getByText('Спроси').click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Удалить' }).click();
  // Cancel has the focus when the dialog opens, so a hasty Enter closes it and deletes nothing.
  // The check also makes sure that the next Enter is not pressed too early.
  await expect(page.getByRole('button', { name: 'Отмена' })).toBeFocused();
  await page.keyboard.press('Enter');
  await expect(opened).toHaveCount(0);
  await page.keyboard.press('Enter');
  await expect(composer(page)).toHaveValue('Начато\n');

  // Whoever has chosen a control by keyboard presses it.
  await asked.getByText('Спроси').click();
  // Browsers let Tab go on from the place of the last click, so the first stop after these words
  // is the link in the same message.
  await page.keyboard.press('Tab');
  await expect(asked.getByRole('link')).toBeFocused();
  await page.keyboard.press('Enter');
  await expect(opened).toBeVisible();
  // This Enter followed the link and did not send: the text begun earlier still stands in the
  // field.
  await expect(composer(page)).toHaveValue('Начато\n');
});

test('whoever opens a chat by pressing Enter twice does not send what stands half written there', async ({
  openAs,
}) => {
  const page = await openAs('olshansky');
  const chat = page.locator('.list-pane').getByRole('group', { name: 'Анна Вересова', exact: true });
  await chat.click();
  // Leaves a draft in this chat. The empty field in the next chat shows that the switch is
  // complete and that the draft stayed behind.
  await composer(page).fill('Начато');
  await page.locator('.list-pane').getByRole('group', { name: 'Марина Снежина', exact: true }).click();
  await expect(composer(page)).toHaveValue('');

  await chat.focus();
  // However slow the machine is, the second press comes at once.
  await page.clock.setFixedTime(new Date());
  // The first Enter opens the chat and moves the focus into its field, where the draft stands. The
  // second would send it if it were taken for an ordinary Enter.
  await page.keyboard.press('Enter');
  await expect(composer(page)).toHaveValue('Начато');
  await expect(composer(page)).toBeFocused();
  await page.keyboard.press('Enter');
  await expect(composer(page)).toHaveValue('Начато');
  await composer(page).press('End');
  await page.keyboard.type(' и готово');
  // The page's date has been fixed since before the first Enter, and this one sends nevertheless:
  // new words have been typed since the chat was opened.
  await page.keyboard.press('Enter');
  await expect(rows(page).last()).toContainText('Начато и готово');
});

test('what is typed after a press beside the chat is sent to nobody', async ({ openAs }) => {
  const page = await openAs('anna');
  const list = page.locator('.list-pane');
  // Hides the imported function of this name within the test. It stands for the row of the chat
  // that is opened next.
  const row = list.getByRole('group', { name: 'Марина Снежина', exact: true });
  await row.click();
  await expect(composer(page)).toBeFocused();

  // Writes a name and ends with Enter, as someone would who expects a search. If the letters got
  // into the open chat, Enter would send them there.
  const typeName = async () => {
    await typeKeys(page, 'Игорь');
    await page.keyboard.press('Enter');
  };
  // The presses that follow land beside the chat: on a tab, a heading, and the button of the
  // section that is shown already. After each of them the words must go nowhere.
  await list.getByRole('tab').first().click();
  await typeName();
  await list.getByRole('heading').first().click();
  await typeName();
  await page.getByRole('navigation', { name: 'Разделы' }).getByRole('button', { name: 'Чаты' }).click();
  await typeName();
  // Nor does a space in the words open again what was pressed by mouse and closed by Escape.
  await page.getByRole('button', { name: 'Новое сообщение' }).click();
  await page.getByRole('dialog').waitFor();
  await page.keyboard.press('Escape');
  await expect(page.getByRole('dialog')).toHaveCount(0);
  // The button that was clicked may have the focus again after Escape, and a space on it would
  // open the dialog once more.
  await typeKeys(page, 'ok');
  await page.keyboard.press('Space');
  await typeName();
  await page.getByTitle('Меню').click();
  await expect(page.getByRole('dialog', { name: 'Меню' })).toBeVisible();
  await page.keyboard.press('Escape');
  await page.keyboard.press('Space');
  await typeName();
  // The checks below look for things that must be missing and would pass at once. The pause gives
  // a late dialog or message time to show up.
  await page.waitForTimeout(300);
  await expect(page.getByRole('dialog')).toHaveCount(0);
  await expect(composer(page)).toHaveValue('');
  // Looks through the messages too, because an empty field could also mean that the name has been
  // sent.
  await expect(page.getByRole('log').getByText('Игорь')).toHaveCount(0);

  // Whoever closes another chat's menu by a press in the open one is there again.
  await list.getByRole('group', { name: 'Лев Ольшанский', exact: true }).click({ button: 'right' });
  await page.getByRole('menu').waitFor();
  // Presses a point within the open chat. That closes the menu of the other chat's row and counts
  // as coming back to the chat.
  await page.mouse.click(1000, 300);
  await expect(page.getByRole('menu')).toHaveCount(0);
  await typeKeys(page, 'Да');
  await expect(composer(page)).toHaveValue('Да');
  await composer(page).fill('');

  // The row of the open chat belongs to it.
  await row.click();
  await typeKeys(page, 'Привет');
  await expect(composer(page)).toHaveValue('Привет');

  // So does its button among the sections.
  const saved = page.getByRole('navigation', { name: 'Разделы' }).getByRole('button', { name: 'Избранное' });
  await saved.click();
  await expect(composer(page)).toBeFocused();
  // The first press opens the chat, the second presses the button of a chat that is open already.
  // The words must reach the field after the second as well.
  await saved.click();
  await typeKeys(page, 'Купить лак');
  await expect(composer(page)).toHaveValue('Купить лак');
});

test('whatever leads to the open chat leads to its message', async ({ visits, service }) => {
  const context = await visits.begin();
  // Must be in place before the page is created, so that the page finds the replacement from its
  // start.
  await standInForDesktop(context);
  // Requests made through the context share its cookies, so the page opened next is already signed
  // in.
  await context.request.post('/__control/sign-in', { data: { login: 'olshansky' } });
  const page = await context.newPage();
  await page.goto('/m');
  const list = page.locator('.list-pane');
  await list.getByRole('group', { name: 'Анна Вересова', exact: true }).click();
  await expect(composer(page)).toBeFocused();
  const chatId = /\d+/.exec(new URL(page.url()).pathname)?.[0];

  // Each entry takes the focus away from the message field and ends where the open chat is in
  // front again. The loop below then types the entry's name without clicking the field.
  const ways = {
    // The press only closes the menu.
    menu: async () => {
      await page.getByRole('article').last().click({ button: 'right' });
      await page.getByRole('menu').waitFor();
      await page.mouse.click(250, 600);
      await expect(page.getByRole('menu')).toHaveCount(0);
    },
    'menu of its row': async () => {
      await list.getByRole('group', { name: 'Анна Вересова', exact: true }).click({ button: 'right' });
      await page.getByRole('menu').waitFor();
      await page.keyboard.press('Escape');
      await expect(page.getByRole('menu')).toHaveCount(0);
    },
    // Who writes before the dialog is there writes to nobody.
    dialog: async () => {
      await page.getByRole('button', { name: 'Прикрепить' }).click();
      // Typed before the dialog has appeared. If the letters went into the message, the loop would
      // find 'nodialog' where it expects 'dialog'.
      await page.keyboard.type('no');
      await page.getByRole('dialog').waitFor();
      await page.keyboard.press('Escape');
      await expect(page.getByRole('dialog')).toHaveCount(0);
    },
    search: async () => {
      await page.getByRole('button', { name: 'Новое сообщение' }).click();
      await page.getByRole('button', { name: /^Написать сообщение/ }).click();
      // Looks up the person whose chat is already open. Choosing her closes the dialog and leads
      // back to the same chat.
      await page.getByPlaceholder('Поиск пользователей').fill('анна вер');
      await page
        .getByRole('dialog')
        .getByRole('button', { name: /^Анна Вересова/ })
        .click();
      await expect(page.getByRole('dialog')).toHaveCount(0);
    },
    notification: async () => {
      // The press on the heading takes the keys away from the chat, and the page then goes into
      // the background so that the new message causes a notification.
      await list.getByRole('heading').first().click();
      await putInBack(page);
      await service.as('anna', `POST /chats/${chatId}/messages`, { body: 'Ты где?' });
      // The notification comes some time after the message, so its arrival is polled before it is
      // clicked.
      await expect.poll(() => notificationsOf(page)).toHaveLength(1);
      await clickNotification(page);
      // Brings the page to the front again, or the ways that follow would run in a background
      // page.
      await putInBack(page, false);
    },
  };
  for (const [way, lead] of Object.entries(ways)) {
    await lead();
    // Leaves time for a focus that is moved late, for instance when something closes, so that the
    // keys do not arrive before it.
    await page.waitForTimeout(300);
    await typeKeys(page, way);
    await expect(composer(page)).toHaveValue(way);
    // Empties the field, because the next way compares its whole content.
    await composer(page).fill('');
  }
});

test('a search goes on while the first message of a new chat waits for its answer', async ({ openAs, service }) => {
  // This address names a person and not a chat, as no chat exists yet. The first message creates
  // it, and the address then ends in the chat's number.
  const page = await openAs('pavel', { path: `/m/peer:${await service.idOf('gleb')}` });
  const search = page.locator('.list-pane').getByRole('textbox', { name: 'Поиск' });
  await composer(page).fill('Привет');
  // The empty pattern fits every path, and the huge count keeps the delay up for the whole test.
  // With each answer 600 ms late, there is time to type before the chat exists.
  await service.disturb({ path: '', delayMs: 600, times: 1e9 });
  await composer(page).press('Enter');
  await page.getByRole('button', { name: 'Поиск', exact: true }).click();
  await typeKeys(page, 'Анна');
  // The address changes in the middle of the search. The second half of the name is typed
  // afterwards and must still join the first half.
  await expect(page).toHaveURL(/\/m\/\d+$/);
  await page.waitForTimeout(300);
  await typeKeys(page, ' Вересова');
  await expect(search).toHaveValue('Анна Вересова');
  await expect(composer(page)).toHaveValue('');
});

test('the cursor stays in its place when the first message has created its chat', async ({ openAs, service }) => {
  const page = await openAs('pavel', { path: `/m/peer:${await service.idOf('gleb')}` });
  await composer(page).fill('Привет');
  await service.disturb({ path: '', delayMs: 600, times: 1e9 });
  await composer(page).press('Enter');
  // Typed while the first message waits for its chat, so the text has to move over into the
  // created chat along with the cursor.
  await typeKeys(page, 'раз три');
  // One step to the left for each of the three letters puts the cursor right before 'три'. Adding
  // 'два ' there gives 'раз два три'; a cursor that jumped to the end would give 'раз тридва '.
  for (const _letter of 'три') await page.keyboard.press('ArrowLeft');
  // Makes sure that the chat was not created yet when the cursor was moved. Otherwise the test
  // would not cover the change at all.
  await expect(page).toHaveURL(/\/m\/peer/);
  await expect(page).toHaveURL(/\/m\/\d+$/);
  await typeKeys(page, 'два ');
  await expect(composer(page)).toHaveValue('раз два три');
});

test('on a slow device, the first keys after a press on a chat belong to that chat', async ({ openAs }) => {
  const page = await openAs('anna');
  await row(page, 'Марина Снежина').click();
  await composer(page).fill('Начато');

  // The keys wait until the browser has time, and then come before the messages of the new chat.
  const pressed = page.waitForEvent('console');
  // Clicks the row and then keeps the page's only thread busy for half a second, so that nothing
  // else can run there. It is not awaited, because the keys have to be sent during that time.
  const opening = row(page, 'Сюрприз для Льва').evaluate((element: HTMLElement) => {
    element.click();
    console.log('pressed');
    const end = performance.now() + 500;
    while (performance.now() < end);
  });
  // The line in the console comes right after the click, so the keys are certain to follow it. The
  // listener was set up first, or the line could be missed.
  await pressed;
  await typeKeys(page, 'Торт');
  await opening;
  await expect(composer(page)).toHaveValue('Торт');
  await composer(page).press('Enter');
  await expect(page.getByRole('log').getByText('Торт')).toBeVisible();
  await page.waitForTimeout(300); // Before, a press would be meant for the list from before the message.
  await row(page, 'Марина Снежина').click();
  // The draft of the first chat is unchanged, so none of the early keys went there.
  await expect(composer(page)).toHaveValue('Начато');
});

test('the messages are one stop of the keyboard, and so are the chats', async ({ openAs, service }) => {
  const chatId = await openGroup(service, ['igor', 'anna']);
  await writeRecords(service, 'igor', chatId, [1, 30], mixedRecord);
  // The phone number becomes a link that opens a menu. Record 31 stands two places above the
  // newest, to be reached by two presses of the arrow.
  await service.as('igor', `POST /chats/${chatId}/messages`, { body: 'Запись 31. Звони +7 900 123-45-67' });
  await writeRecords(service, 'igor', chatId, [32, 33]);
  const page = await openAs('anna', { path: `/m/${chatId}` });
  const reader = await ScreenReader.start(page);
  await expect(composer(page)).toBeFocused();

  // From the field to the newest message, to the others, and to the controls inside.
  await reader.goTo(/Запись 33/, 'Shift+Tab');
  await page.keyboard.press('ArrowUp');
  await page.keyboard.press('ArrowUp');
  await expect(record(page, 31)).toBeFocused();
  await page.keyboard.press('Tab');
  const phone = record(page, 31).getByRole('link');
  await expect(phone).toBeFocused();
  await page.keyboard.press('Enter');
  const place = await phone.boundingBox();
  const menu = await page.getByRole('menu').boundingBox();
  // A menu opened by key has no pointer to appear at. Within 300 pixels of the link in both
  // directions means that it was placed by the link and not in a corner of the window.
  expect(Math.abs((menu?.x ?? 0) - (place?.x ?? 0))).toBeLessThan(300);
  expect(Math.abs((menu?.y ?? 0) - (place?.y ?? 0))).toBeLessThan(300);
  await page.keyboard.press('Escape');
  await expect(phone).toBeFocused();
  await reader.press('Ещё');
  // Checks the same for the menu of the message: it must not stand at the left edge.
  expect((await page.getByRole('menu').boundingBox())?.x).toBeGreaterThan(300);
  await page.keyboard.press('Escape');
  // Unlike the menu of the link, this one gives the focus back to the message as a whole and not
  // to the button that opened it.
  await expect(record(page, 31)).toBeFocused();

  // One more step leaves the messages in both directions, and the way back leads to the same one.
  await page.keyboard.press('Shift+Tab');
  // A single Shift+Tab from message 31 is outside the list, although thirty messages stand above
  // it.
  await expect(page.getByRole('log').locator(':focus')).toHaveCount(0);
  await page.keyboard.press('Tab');
  // The list remembers its message: Tab comes back to 31, not to the newest one.
  await expect(record(page, 31)).toBeFocused();
  await reader.goTo('Сообщение');
  await reader.goTo('Поиск в чате', 'Shift+Tab');

  // Hides the imported function within this test. The chat is found by its id, which no other row
  // can share.
  const row = page.locator(`[data-chat-id="${chatId}"]`);
  // The avatar in the header has the same name.
  await reader.goTo(/^Журнал/, 'Shift+Tab');
  await page.keyboard.press('Shift+Tab');
  await expect(row).toBeFocused();
  // The arrow moves from chat to chat. The Shift+Tab below then leaves the whole list in one step,
  // and Tab returns to the chat reached last, from which ArrowUp leads back to the first.
  await page.keyboard.press('ArrowDown');
  await expect(row).not.toBeFocused();
  await page.keyboard.press('Shift+Tab');
  await expect(page.locator('[data-chat-id]:focus')).toHaveCount(0);
  await page.keyboard.press('Tab');
  await page.keyboard.press('ArrowUp');
  await expect(row).toBeFocused();
  await page.keyboard.press('Enter');
  await expect(composer(page)).toBeFocused();
});

test('when a chat closes, no caret stays there from which screen readers in Firefox would go on', async ({
  openAs,
}) => {
  const page = await openAs('anna');
  // Firefox has this property on its window, so a page that looks for it takes the browser for
  // Firefox. The script takes effect when a page loads, which is why the page is loaded again
  // next.
  await page.addInitScript(() => Object.assign(window, { mozInnerScreenX: 0 }));
  await page.reload();
  await row(page, 'Марина Снежина').press('Enter');
  // Places a caret in the last message, as a screen reader leaves one where it has been reading.
  // It has to be gone once the chat is closed.
  await rows(page)
    .last()
    .evaluate((message) => getSelection()?.collapse(message));
  await page.keyboard.press('Escape');
  await expect(row(page, 'Марина Снежина')).toBeFocused();
  const carets = () => page.evaluate(() => getSelection()?.rangeCount);
  // No range at all is left in the selection, so there is no old place from which reading could go
  // on.
  expect(await carets()).toBe(0);

  // Firefox gives a note no new caret, and loses what one writes without it.
  await page.goto('/m?open=notes');
  await page.getByTitle('Новая заметка').click();
  await expect(page.getByRole('textbox', { name: 'Текст заметки' })).toBeFocused();
  await page.keyboard.type('раз');
  await page.getByTitle('Цвет заметки').press('Enter');
  await page.keyboard.press('Tab');
  await page.keyboard.press('Escape');
  await expect(page.getByTitle('Цвет заметки')).toBeFocused();
  // Here the opposite rule holds: closing the colours of a note must leave its caret alone, so one
  // range has to remain.
  expect(await carets()).toBe(1);
});

test('screen readers tell of a new section, and of an edit or answer that has begun', async ({ openAs }) => {
  const page = await openAs('anna');
  // Finds words that stand in a region which screen readers read out by themselves. The whole text
  // must match, so a longer announcement with these words does not count.
  const told = (words: string) => page.locator('[aria-live="polite"]').getByText(words, { exact: true });
  const section = (name: string) => page.getByRole('navigation', { name: 'Разделы' }).getByRole('button', { name });
  await expect(told('Чаты')).toHaveCount(0); // The app has only started.
  // The section is chosen with Enter on its button, and its name is announced only after that, not
  // when the app starts.
  await section('Контакты').press('Enter');
  await expect(told('Контакты')).toHaveCount(1);
  await section('Чаты').press('Enter');
  await expect(told('Чаты')).toHaveCount(1);

  await row(page, 'Лев Ольшанский').press('Enter');
  // In the empty field, the arrow begins to edit an earlier message.
  await composer(page).press('ArrowUp');
  await expect(told('Редактирование сообщения')).toHaveCount(1);
  await composer(page).press('Escape');
  // The announcement goes away with the edit, so the same words can be told anew the next time.
  await expect(told('Редактирование сообщения')).toHaveCount(0);
  await rows(page).last().focus();
  await rows(page).last().getByRole('button', { name: 'Ответить' }).press('Enter');
  await expect(told('Ответ на сообщение')).toHaveCount(1);
});

test('after a jump, the next stop among the messages is the one that was shown', async ({ openAs, service }) => {
  const chatId = await openGroup(service, ['igor', 'anna']);
  const ids = await writeRecords(service, 'igor', chatId, [1, 40]);
  await service.as('igor', `POST /chats/${chatId}/messages`, { body: 'Смотри выше', replyToId: ids.get(10) });
  const page = await openAs('anna', { path: `/m/${chatId}` });
  const reader = await ScreenReader.start(page);
  await reader.goTo(/Смотри выше/, 'Shift+Tab');
  // Presses the quote within the answer, which jumps up to the quoted message. The focus itself is
  // on a control of the answer at that moment.
  await reader.press(/Запись 10/);
  // Takes the earlier of two when the answer, which quotes the record, matches as well.
  const quoted = record(page, 10).first();
  await expect(quoted).toBeInViewport();
  // In the page's own order, Tab would go on from the answer far below. It has to lead to the
  // message that the jump has shown.
  await page.keyboard.press('Tab');
  await expect(quoted).toBeFocused();

  // Whoever has scrolled back to the answer is not taken away from there.
  await reader.goTo(/Смотри выше/, 'ArrowDown');
  await reader.press(/Запись 10/);
  await expect(quoted).toBeInViewport();
  await page.getByRole('log').hover();
  // A distance far beyond the height of the list, so it ends at the bottom, with the quoted
  // message out of sight.
  await page.mouse.wheel(0, 30_000);
  await expect(quoted).not.toBeInViewport();
  await page.keyboard.press('Tab');
  // The focus is now on something inside the last row: scrolling back has ended the effect of the
  // jump, and Tab goes on within the answer.
  await expect(rows(page).last().locator(':focus')).toHaveCount(1);

  await page.getByRole('button', { name: 'Поиск в чате' }).press('Enter');
  // With its full stop, the number fits record 20 alone among the forty.
  await page.keyboard.type('20.');
  await page.getByTitle('ерейти к сообщению').press('Enter');
  await expect(record(page, 20)).toBeInViewport();
  await page.keyboard.press('Tab');
  await expect(record(page, 20)).toBeFocused();
});

test('screen readers find no words of messages that were deleted', async ({ openAs, service }) => {
  const chatId = await openGroup(service, ['anna', 'igor']);
  const ids = await writeRecords(service, 'igor', chatId, [1, 2]);
  const page = await openAs('anna', { path: `/m/${chatId}` });
  // The hidden region in which the chat's news is read out. It is not seen on the screen, so words
  // left in it would go unnoticed by those who can see.
  const news = page.locator('.main-pane div.visually-hidden[aria-live="polite"]');
  // Messages that are there when the chat opens are not news. The next ones are therefore written
  // only after the chat has been shown.
  await record(page, 2).waitFor();
  const third = (await writeRecords(service, 'igor', chatId, [3, 3])).get(3);
  await service.as('igor', `PATCH /messages/${ids.get(2)}`, { body: 'Встреча в семь' });
  await expect(news).toHaveText(/Запись 3.*Встреча в семь/);
  // Takes back one new message and one edited one, the two kinds of news told above. Their words
  // must both be gone, so the region ends up empty.
  for (const id of [third, ids.get(2)]) await service.as('igor', `DELETE /messages/${id}`, { scope: 'all' });
  await expect(news).toHaveText('');
});

test('screen readers tell the newest of several messages that arrive together, and each only once', async ({
  openAs,
  service,
}) => {
  const chatId = await openGroup(service, ['anna', 'igor']);
  const topicId = await createTopic(service, chatId, 'Яблони');
  // Record 1 alone belongs to the topic. In the topic's view the later records are therefore
  // missing.
  await writeRecords(service, 'igor', chatId, [1, 1], () => ({ body: 'Запись 1.', topicId }));
  const page = await openAs('anna', { path: `/m/${chatId}` });
  const news = page.locator('.main-pane div.visually-hidden[aria-live="polite"] p');
  await record(page, 1).waitFor();
  // Offline and without its socket, the page hears nothing while the next records are written. It
  // gets them in one go when it is connected again.
  await page.context().setOffline(true);
  await service.dropSockets('anna');
  await writeRecords(service, 'igor', chatId, [2, 8], (number) => ({ body: `Запись ${number}.` }));
  await page.context().setOffline(false);
  // Seven records arrive together, 2 to 8, and the newest five of them, 4 to 8, must be told in
  // this order.
  await expect(news).toContainText([4, 5, 6, 7, 8].map((number) => `Запись ${number}.`));
  await page.getByRole('button', { name: 'Яблони' }).click();
  await expect(record(page, 8)).toHaveCount(0);
  await expect(news).toHaveCount(0);
  // Back in the full view, the records from outside the topic appear on the page again. They are
  // not new, so nothing may be told a second time.
  await page.getByRole('button', { name: 'Все', exact: true }).last().click();
  await expect(record(page, 8)).toBeVisible();
  await expect(news).toHaveCount(0);

  // Holds back Anna's sending alone, so her message stays unsent while Igor's next record gets
  // through.
  await service.disturb({ method: 'POST', path: `/chats/${chatId}/messages$`, login: 'anna', delayMs: 60_000 });
  await composer(page).fill('Иду');
  await composer(page).press('Enter');
  await expect(rows(page).last()).toContainText('Иду');
  await row(page, 'Марина Снежина').click();
  // Makes sure that the chat was really left before it is opened again.
  await expect(record(page, 8)).toHaveCount(0);
  await page
    .locator('.list-pane')
    .getByRole('group', { name: /^Журнал/ })
    .first()
    .click();
  await expect(rows(page).last()).toContainText('Иду');
  // Igor's record comes while Anna's unsent message is still waiting at the end of the list, and
  // it must be told all the same.
  await writeRecords(service, 'igor', chatId, [9, 9]);
  await expect(news).toContainText(['Запись 9.']);
});

test('screen readers tell of edited messages, and of a file that waits for the network', async ({
  openAs,
  service,
}) => {
  const chatId = await openGroup(service, ['anna', 'igor']);
  const ids = await writeRecords(service, 'igor', chatId, [1, 3]);
  const page = await openAs('anna', { path: `/m/${chatId}` });
  const news = page.locator('.main-pane div.visually-hidden[aria-live="polite"]');
  await record(page, 3).waitFor();
  // The three records were there when the chat was opened, so nothing is told about them.
  await expect(news).toHaveText('');
  await service.as('igor', `PATCH /messages/${ids.get(2)}`, { body: 'Встреча в семь' });
  // An edit is told with a word for the change, the author and the new text. The surname is left
  // open, and the pattern covers the whole region, so nothing else may stand there.
  await expect(news).toHaveText(/^Изменено: Игорь \S+: Встреча в семь$/);

  const file = { name: 'Отчёт.pdf', mimeType: 'application/pdf', buffer: Buffer.from('%PDF') };
  await page.getByRole('button', { name: 'Прикрепить' }).click();
  await page.locator('input[type=file]').last().setInputFiles(file);
  // The file must be in the list of attachments before the network goes, so that only the sending
  // meets the missing connection.
  await expect(page.getByRole('list', { name: 'Вложения' }).getByRole('listitem')).toHaveCount(1);
  await page.context().setOffline(true);
  await composer(page).press('Enter');
  // The app first waits whether this is only a short break.
  await expect(news).toContainText('Файл: Отчёт.pdf. Нет сети.', { timeout: 45_000 });
});
