/** Photos, stories, dialogs and menus that lie above a chat when a notification opens it. */

import type { Locator, Page } from '@playwright/test';
import { findBrowser } from '../../../scripts/lib/find-browser.ts';
import { button, editor, openSection, row } from '../support/app-parts.ts';
import { FAKE_DEVICES } from '../support/call-senses.ts';
import { expect, test } from '../support/fixtures.ts';

// Applies to every test here, because devices are chosen when the browser starts. The QR scanner
// and the voice recordings further down need them.
test.use({ launchOptions: { executablePath: findBrowser(), args: FAKE_DEVICES } });

/**
 * An alarm has the role `alertdialog` and is not matched, so a count of 0 speaks of ordinary
 * dialogs alone.
 */
const dialog = (page: Page) => page.getByRole('dialog');
/**
 * Matches part of the text, so `Строка 7` would also find `Строка 79`. Tests therefore use
 * distinct texts or pick the first or last match.
 */
const message = (page: Page, text: string) => page.locator('[data-msg-id]').filter({ hasText: text });

test('a notification opens its chat in sight, and what a photo hides does not count as read', async ({
  openShellAs,
  service,
}) => {
  const { page, shell } = await openShellAs('olshansky');
  await page.locator('.list-pane').getByRole('group', { name: 'Мастерская «Ольха»' }).click();
  await message(page, 'Буду к трём').scrollIntoViewIfNeeded();
  await message(page, 'Образцы для фасадов').first().getByRole('button', { name: 'Открыть фото' }).first().click();
  await expect(dialog(page)).toBeVisible();
  const chatId = /\/m\/(\d+)/.exec(page.url())?.[1] ?? '';
  // Counts the read marks the service has received from this user. The number before the new
  // message is the baseline for both checks below.
  const reads = async () => (await service.changesBy('olshansky')).filter((change) => change.endsWith('/read')).length;
  const readsBefore = await reads();
  await service.as('anna', `POST /chats/${chatId}/messages`, { clientId: 'pending-1', body: 'Беру ясень' });
  await expect(message(page, 'Беру ясень')).toHaveCount(1);
  // The message is in the page but under the photo. That no mark is sent can only be seen by
  // waiting a while.
  await page.waitForTimeout(1000);
  expect(await reads()).toBe(readsBefore);

  // The message id is a fixed one and not that of the new message, yet the tap must still bring
  // the newest message into view.
  const tap = () => shell.tapPush({ id: 'p1', data: { type: 'message', chatId, messageId: '1' } });
  await tap();
  await expect(dialog(page)).toHaveCount(0);
  await expect(message(page, 'Беру ясень')).toBeInViewport();
  // The same message counts as read once the photo is gone, which shows that the mark was put off
  // and not lost.
  await expect.poll(reads).toBeGreaterThan(readsBefore);

  // What the user is writing is closed only with their consent.
  await page.goto('/m');
  await page.getByRole('button', { name: 'Новое сообщение', exact: true }).click();
  await page.getByRole('button', { name: /^Новая группа/ }).click();
  await page.getByPlaceholder('Название группы').fill('Регата');
  await tap();
  // Declining keeps the dialog and the name in it; the second tap asks again, and consent then
  // closes the dialog.
  await page.getByRole('button', { name: 'Отмена' }).click();
  await expect(page.getByPlaceholder('Название группы')).toHaveValue('Регата');
  await tap();
  await page.getByRole('button', { name: 'Перейти' }).click();
  await expect(dialog(page)).toHaveCount(0);
  await expect(editor(page)).toBeVisible();
});

test('what a panel of the chat or a profile hides is read only when it can be seen', async ({ openAs }) => {
  const anna = await openAs('anna');
  await row(anna, 'Лев Ольшанский').click();
  // The mark is looked for on the writer's page, so it proves that the reading has gone through
  // the service to the other side.
  const readMark = (text: string) => message(anna, text).getByLabel('Прочитано');
  // Both pages belong to one account, so either could mark a message as read. The computer opens
  // the chat only after the phone has left it, and so each mark comes from the page under test.
  const [phone, computer] = [await openAs('olshansky', { phone: true }), await openAs('olshansky')];

  // Expects a panel over the chat of `page`. The message must reach the page without a mark while
  // the panel is there, and get its mark once the panel is closed. The chat can have a back button
  // of its own, so the last one is taken.
  const check = async (page: Page, text: string) => {
    await editor(anna).fill(text);
    await anna.keyboard.press('Enter');
    await expect(message(page, text)).toBeAttached();
    await page.waitForTimeout(1000); // Long enough for a read mark to be sent.
    await expect(readMark(text)).toHaveCount(0);
    await button(page, 'Назад').last().click();
    await expect(readMark(text)).toBeVisible();
  };
  await row(phone, 'Анна Вересова').click();
  await button(phone, 'Анна Вересова').click();
  await expect(phone.getByRole('complementary', { name: 'Профиль: Анна Вересова' })).toBeVisible();
  await check(phone, 'Можно на двенадцать?');
  // Leaves the chat on the phone, which could otherwise read the messages meant for the computer.
  await button(phone, 'Назад').click();

  await row(computer, 'Анна Вересова').click();
  await button(computer, 'Действия с чатом').click();
  await computer.getByRole('menuitem', { name: /^Запланированные/ }).click();
  await expect(computer.getByText('Нет запланированных сообщений')).toBeVisible();
  await check(computer, 'Или в воскресенье?');

  // On a tablet, the profile leaves only the edge of the chat in sight.
  await computer.setViewportSize({ width: 820, height: 1180 });
  // The width of 820 is set before the profile is opened. Part of the chat remains visible beside
  // it, but that must not count as reading.
  await button(computer, 'Анна Вересова').click();
  await expect(computer.getByRole('complementary', { name: 'Профиль: Анна Вересова' })).toBeVisible();
  await check(computer, 'Тогда в понедельник');
});

test('whoever goes from important messages to an old one has not read what came meanwhile', async ({
  openAs,
  service,
}) => {
  const page = await openAs('olshansky', { phone: true });
  await row(page, 'Анна Вересова').click();
  const chatId = /\/m\/(\d+)/.exec(page.url())?.[1] ?? '';
  // The body doubles as client id, so each text may be written once. Returns the id that the
  // service gave the message.
  const write = async (body: string) => {
    const { message: sent } = await service.as('anna', `POST /chats/${chatId}/messages`, { clientId: body, body });
    return (sent as { id: number }).id;
  };
  const oldId = await write('Старый адрес');
  // Eighty messages put enough distance between the old message and the end that both cannot be in
  // view together. They are sent one after another to keep their order.
  for (let count = 0; count < 80; count += 1) await write(`Строка ${count}`);
  await service.as('olshansky', `POST /chats/${chatId}/important/${oldId}`, { important: true, scope: 'me' });
  await page.reload();
  // Being at the end here reads all that came so far, which leaves the next message as the sole
  // unread one.
  await expect(message(page, 'Строка 79')).toBeInViewport();

  await button(page, 'Действия с чатом').click();
  await page.getByRole('menuitem', { name: /^Важные сообщения/ }).click();
  await expect(page.getByRole('heading', { name: 'Важные сообщения' })).toBeVisible();
  await write('Звони сейчас');
  await expect(message(page, 'Звони сейчас')).toBeAttached();
  // The text can stand in the chat as well as in the panel above it, and the last match is the one
  // in the panel.
  await page.getByText('Старый адрес').last().click();
  await expect(message(page, 'Старый адрес')).toBeInViewport();
  await page.waitForTimeout(1000); // Long enough for a read mark to be sent.
  const { chat } = (await service.as('olshansky', `GET /chats/${chatId}`)) as { chat: { unreadCount: number } };
  // The one unread message is `Звони сейчас`. A count of 0 would mean that closing the panel had
  // marked it on the way to the old message.
  expect(chat.unreadCount).toBe(1);
});

test('a notification asks before it takes away a page with words that are not saved, and only then', async ({
  openShellAs,
}) => {
  const { page, shell } = await openShellAs('olshansky');
  await page.locator('.list-pane').getByRole('group', { name: 'Анна Вересова' }).click();
  const chatId = /\/m\/(\d+)/.exec(page.url())?.[1] ?? '';
  const tap = () => shell.tapPush({ id: 'p1', data: { type: 'message', chatId, messageId: '1' } });
  // Opens the form anew, since a followed notification leaves the section.
  const begin = async () => {
    await openSection(page, 'bots');
    await button(page, 'Создать бота').click();
  };
  const name = page.getByPlaceholder('Имя бота');
  await begin();
  await name.fill('Погода');
  await tap();
  await dialog(page).getByRole('button', { name: 'Отмена' }).click();
  // A notice without a target appears above the page.
  await shell.tapPush({ id: 'p2', data: { type: 'system_notification', title: 'Новости', body: 'Всё хорошо' } });
  // This notice leads nowhere, so it can be closed without any question and the form beneath keeps
  // its text.
  await button(page, 'Понятно').click();
  await expect(name).toHaveValue('Погода');
  // Unlike the notice before, this one has a target and would take the page away, so it has to ask
  // just as a message does.
  await shell.tapPush({ id: 'p3', data: { type: 'system_notification', actionUrl: `/m/${chatId}?message=1` } });
  await dialog(page).getByRole('button', { name: 'Отмена' }).click();
  await expect(name).toHaveValue('Погода');
  // With the field emptied there is nothing to lose, and the tap leads to the chat without a
  // question.
  await name.fill('');
  await tap();
  await expect(editor(page)).toBeVisible();
  await begin();
  await name.fill('Погода');
  await tap();
  await button(page, 'Перейти').click();
  await expect(editor(page)).toBeVisible();

  // This form stays open when it is saved.
  await openSection(page, 'account');
  await button(page, /^Публичные ссылки/).click();
  await page.getByLabel('Сайт').fill('https://olha.example');
  await tap();
  await dialog(page).getByRole('button', { name: 'Отмена' }).click();
  await button(page, 'Сохранить ссылки').click();
  await expect(page.getByText('Изменения сохранены')).toBeVisible();
  // The address still stands in the field, but it is saved now. What counts is the difference from
  // the saved state, not whether a field is filled.
  await tap();
  await expect(editor(page)).toBeVisible();
});

test('a notification asks before it drops photos that were chosen from a folder', async ({ openAs }) => {
  const page = await openAs('olshansky');
  await row(page, 'Анна Вересова').click();
  const chatId = /\/m\/(\d+)/.exec(page.url())?.[1] ?? '';
  // A test cannot operate the system's folder picker, so a folder from the browser's private
  // storage takes its place. It lives in this document only, and the page must not be reloaded
  // afterwards.
  await page.evaluate(() => {
    const openFolder = async () => {
      const folder = await navigator.storage.getDirectory();
      // Closing the stream commits an empty file; the test needs its name in the list, not a
      // picture.
      const file = await (await folder.getFileHandle('lake.png', { create: true })).createWritable();
      await file.close();
      return folder;
    };
    Object.assign(window, { showDirectoryPicker: openFolder });
  });
  // Raises the page's own event for a pressed notification, so no phone shell is needed here.
  const press = () =>
    page.evaluate((id) => dispatchEvent(new CustomEvent('chat-notif-click', { detail: { chatId: id } })), chatId);
  const openMenu = async () => {
    await button(page, 'Прикрепить').click();
    await button(page, 'Выбрать фото и видео').click();
    await expect(dialog(page).getByRole('button', { name: /lake/ })).toBeVisible();
  };
  // A folder that was opened without choosing anything gives way at once. The question comes the
  // second time, when one photo is chosen.
  await openMenu();
  await press();
  await expect(dialog(page)).toHaveCount(0);
  await openMenu();
  await dialog(page).getByRole('button', { name: /lake/ }).click();
  await press();
  await button(page, 'Отмена').click();
  // Declining keeps the choice itself, not just the dialog: the button still counts one photo.
  await expect(button(page, 'Добавить выбранное · 1')).toBeVisible();
  await press();
  await button(page, 'Перейти').click();
  await expect(dialog(page)).toHaveCount(0);
});

test('without a question, a film gives way at any place, and so does a search', async ({ openShellAs }) => {
  const { page, shell } = await openShellAs('olshansky');
  await page.locator('.list-pane').getByRole('group', { name: 'Снято и записано' }).click();
  await message(page, 'Паром «Ласточка»').getByRole('button', { name: 'Открыть видео' }).click();
  // The film is moved away from its start, to show that a place in a film is not treated as
  // unsaved work.
  await page.getByRole('slider', { name: 'Позиция видео' }).fill('600');
  const chatId = /\/m\/(\d+)/.exec(page.url())?.[1] ?? '';
  const tap = () => shell.tapPush({ id: 'p1', data: { type: 'message', chatId, messageId: '1' } });
  await tap();
  await expect(dialog(page)).toHaveCount(0);
  await expect(editor(page)).toBeVisible();

  await shell.pressBack();
  await page.getByRole('button', { name: 'Новое сообщение', exact: true }).click();
  await page.getByRole('button', { name: /^Новая группа/ }).click();
  // Typing into the search for members is no loss, in contrast to a group name, which makes the
  // same dialog ask.
  await page.getByPlaceholder('Добавить участников').fill('Мар');
  await tap();
  await expect(dialog(page)).toHaveCount(0);
  await expect(editor(page)).toBeVisible();
});

/** Whether a press on the middle of the element would reach it. */
const isUncovered = (element: Locator) =>
  element.evaluate((row) => {
    // Takes the topmost element at the centre: for x = 10 and width = 100 that is 60 across. The
    // row itself or something inside it counts as reached. Outside the window there is no element,
    // which gives false.
    const { x, y, width, height } = row.getBoundingClientRect();
    return row.contains(document.elementFromPoint(x + width / 2, y + height / 2));
  });

test('menus, forms and the scanner give way to a notified chat, and nothing begun in them is lost', async ({
  openShellAs,
  service,
}) => {
  const { page, shell } = await openShellAs('olshansky');
  const attach = async (what: string) => {
    await button(page, 'Прикрепить').click();
    await dialog(page).getByRole('button', { name: what, exact: true }).click();
  };
  // The navigation has a button of the same name, so the description tells them apart.
  const listMenu = () => page.getByRole('button', { name: 'Меню', description: 'Ещё' }).click();
  await row(page, 'Анна Вересова').click();
  await expect(message(page, '').first()).toBeVisible();
  const chatId = /\/m\/(\d+)/.exec(page.url())?.[1] ?? '';

  let count = 0;
  // Puts `cover` over the list or the chat, has a message arrive and taps its notification. Each
  // run ends in the chat, so one that starts from the list goes back first, and the visibility
  // check confirms the start. Without it, a cover could be tried in the wrong place.
  const expectNews = async (isInList: boolean, cover: () => Promise<void>) => {
    if (isInList) await shell.pressBack();
    await expect(row(page, 'Анна Вересова')).toBeVisible({ visible: isInList });
    await cover();
    // The full stop closes the number, so that `Весть 1.` is not found within `Весть 12.`.
    const body = `Весть ${(count += 1)}.`;
    await service.as('anna', `POST /chats/${chatId}/messages`, { clientId: `news-${count}`, body });
    await shell.tapPush({ id: `p${count}`, data: { type: 'message', chatId, messageId: '1' } });
    await expect(message(page, body)).toBeInViewport();
    // Being in the viewport is not enough, since an element under a menu counts as in view too.
    await expect.poll(() => isUncovered(message(page, body))).toBe(true);
  };

  await expectNews(true, () => row(page, 'Марина Снежина').click({ button: 'right' }));
  await expectNews(true, () => page.getByRole('navigation').getByRole('button', { name: 'Меню' }).click());
  // Waits for the scanner's dialog, so that the notification meets the scanner and not the menu
  // before it.
  await expectNews(true, async () => {
    await listMenu();
    await page.getByRole('menuitem', { name: 'Сканер QR-кода' }).click();
    await expect(dialog(page)).toBeVisible();
  });
  await expectNews(true, async () => {
    await page.getByRole('navigation').getByRole('button', { name: 'Меню' }).click();
    await page.getByRole('button', { name: 'Сервисы' }).last().click();
    await page.getByRole('button', { name: 'Таво.Доступность' }).click();
    await expect(page.getByRole('dialog', { name: 'Таво.Доступность' })).toBeVisible();
  });
  // From here on the covers belong to the open chat, so the runs start where the previous one
  // ended.
  await expectNews(false, () => button(page, 'Действия с чатом').click());
  for (const name of ['Важные сообщения', 'Запланированные', 'Перейти к дате']) {
    await expectNews(false, async () => {
      await button(page, 'Действия с чатом').click();
      await page.getByRole('menuitem', { name }).click();
      // The menu must have gone, or the run would test the menu again and not what it opened.
      await expect(page.getByRole('menuitem')).toHaveCount(0);
    });
  }
  await expectNews(false, async () => {
    await attach('Опрос');
    await page.getByLabel('Вопрос').fill('Когда едем?');
  });
  await attach('Опрос');
  // The tap closed the poll without asking, which is acceptable because the question is still
  // there when the poll is opened again.
  await expect(page.getByLabel('Вопрос')).toHaveValue('Когда едем?');
  await shell.pressBack();
  await shell.pressBack();

  // This further press leads back to the list, where `record` and `expectVoice` begin by choosing
  // a row.
  await shell.pressBack();
  // Waits for the counter to reach one second, so that there is something to keep when the
  // recording is interrupted.
  const record = async (name: string) => {
    await row(page, name).click();
    await button(page, 'Записать голос').click();
    await expect(page.getByText('0:01', { exact: true })).toBeVisible();
  };
  // An interrupted recording waits among the attachments of its own chat. Ends in the list again,
  // ready for the next recording.
  const expectVoice = async (name: string) => {
    await row(page, name).click();
    await expect(page.getByRole('list', { name: 'Вложения' })).toContainText('Голос');
    await shell.pressBack();
  };
  await record('Марина Снежина');
  await shell.tapPush({ id: 'voice', data: { type: 'message', chatId, messageId: '1' } });
  // No message was sent for this tap. `count` stands at 9 after the nine runs above, so the last
  // news of the chat has to come into view.
  await expect(message(page, `Весть ${count}.`)).toBeInViewport();
  await shell.pressBack();
  await expectVoice('Марина Снежина');
  // A notice without a target leads to the list of chats.
  await record('Анна Вересова');
  await shell.tapPush({ id: 'notice', data: { type: 'system_notification', title: 'Новости', body: 'Всё хорошо' } });
  await button(page, 'Понятно').click();
  await expectVoice('Анна Вересова');
});

test('an alert that comes by itself leaves a recording and a dialog where they are', async ({
  openShellAs,
  service,
}) => {
  const { page, shell } = await openShellAs('olshansky');
  const recipientId = await service.idOf('olshansky');
  await service.as('olshansky', 'PUT /privacy', { emergencyAlertsVisibility: 'everyone' });
  // Raises the alert at the service and then delivers its push without a tap, as the push needs
  // the id from the reply. The title is also the request id, so the two calls need different
  // titles.
  const raise = async (title: string) => {
    const request = { recipientId, requestId: title, templateId: 'other', title, description: 'Нужен насос' };
    const { alert } = (await service.as('vera', 'POST /emergency-alerts', request)) as { alert: { id: string } };
    await shell.receivePush({ id: title, data: { ...alert, alertId: alert.id, recipientUserId: recipientId } });
    await page.waitForTimeout(500); // Long enough to lead elsewhere.
    await button(page, 'Отключить тревогу').click();
  };
  await row(page, 'Анна Вересова').click();
  await button(page, 'Записать голос').click();
  await expect(page.getByText('0:01', { exact: true })).toBeVisible();
  await raise('Пробита лодка');
  // The button is there only if the recording has outlived the alert.
  await button(page, 'Отменить запись').click();

  await button(page, 'Прикрепить').click();
  await button(page, 'Опрос').click();
  await raise('Лодка тонет');
  await expect(page.getByRole('dialog', { name: 'Новый опрос' })).toBeVisible();
});

test('the settings of a channel give way to a person in its statistics, and from each page to a notification', async ({
  openShellAs,
}) => {
  const { page, shell } = await openShellAs('vera');
  await row(page, 'Город у реки').click();
  await expect(editor(page)).toBeVisible();
  const chatId = /\/m\/(\d+)/.exec(page.url())?.[1] ?? '';
  // Goes through four steps, each opened from the one before, and expects the chat itself to be in
  // sight at the start.
  const openStatistics = async () => {
    await button(page, 'Действия с чатом').click();
    await page.getByRole('menuitem', { name: 'Настройки чата' }).click();
    await button(page, /^Статистика/).click();
    await page.getByText('Подписчики и даты вступления').click();
  };

  await openStatistics();
  // People are recognised by the `@` of their login. Choosing one must close the whole stack of
  // settings, or the profile would lie beneath it.
  await dialog(page).getByRole('button', { name: /@/ }).first().click();
  await expect(dialog(page)).toHaveCount(0);
  await expect(page.getByRole('complementary', { name: /^Профиль/ })).toBeVisible();
  // Closes the profile, so that the chat's menu can be reached for the second round.
  await shell.pressBack();

  await openStatistics();
  await shell.tapPush({ id: 'p1', data: { type: 'message', chatId, messageId: '1' } });
  await expect(dialog(page)).toHaveCount(0);
});

test('a notification leads a reader of old messages or of comments to the new message', async ({
  openShellAs,
  service,
}) => {
  const { page, shell } = await openShellAs('olshansky');
  const { chats } = (await service.as('olshansky', 'GET /chats')) as { chats: { id: number; title?: string }[] };
  for (const { title, login, leave } of [
    {
      title: 'Мастерская «Ольха»',
      login: 'anna',
      // The earliest loaded message is brought into view, which takes the reader away from the end
      // of the chat.
      leave: () => message(page, '').first().scrollIntoViewIfNeeded(),
    },
    {
      title: 'Город у реки',
      login: 'vera',
      // Opens the comments of the last post with that label, so the reader leaves the chat's own
      // messages altogether.
      leave: () =>
        page
          .getByRole('button', { name: /^5 комментариев/ })
          .last()
          .click(),
    },
  ]) {
    const chatId = String(chats.find((chat) => chat.title === title)?.id);
    await page.goto(`/m/${chatId}`);
    // Makes sure the chat has settled at its end first; otherwise the later scrolling of the page
    // could undo `leave`.
    await expect(message(page, '').last()).toBeInViewport();
    await leave();
    await expect(message(page, 'Новая весть')).toHaveCount(0);
    const news = { clientId: 'news', body: 'Новая весть' };
    const { message: sent } = await service.as(login, `POST /chats/${chatId}/messages`, news);
    // This tap carries the real id of the new message, as a string, unlike the fixed id of the
    // other tests.
    const messageId = String((sent as { id: number }).id);
    await shell.tapPush({ id: chatId, data: { type: 'message', chatId, messageId } });
    await expect(message(page, 'Новая весть')).toBeInViewport();
  }
});

test('a message about a chat opens it in sight', async ({ openShellAs, service }) => {
  const { page, shell } = await openShellAs('olshansky');
  await page.locator('.list-pane').getByRole('group', { name: 'Анна Вересова' }).click();
  await editor(page).fill('Беру ясень');
  // The refusal takes three seconds, which leaves time to go back and open a story before it
  // arrives. Up to five requests are refused, so a repeated attempt does not get through either.
  await service.disturb({ path: '/messages$', method: 'POST', status: 400, delayMs: 3000, times: 5 });
  await page.getByRole('button', { name: 'Отправить', exact: true }).click();
  await shell.pressBack();
  await page.getByRole('button', { name: 'Истории: Даша Мирная' }).click();
  await expect(dialog(page)).toBeVisible();
  // The button belongs to the message about the refused sending, which appears above the story.
  // Pressing it must close the story and show the text that was not sent.
  await page.getByTitle('Открыть чат').click();
  await expect(dialog(page)).toHaveCount(0);
  await expect(message(page, 'Беру ясень')).toBeInViewport();
});
