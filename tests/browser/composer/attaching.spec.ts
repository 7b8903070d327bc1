/*
 * These tests drive the message composer: files gather in a tray that belongs to one chat, or to
 * one edit, until the text is sent with them. Files come in through a file input, through drop and
 * paste events built inside the page, or through a simulated phone and its share requests. Tests
 * about slow uploads set the delay first, act while the request hangs, and then let it go. Results
 * are read in the sender's page, in a second person's page or from the service itself. Scheduling,
 * suggestion lists, quick replies and contact cards are covered as well.
 */
import { readFileSync } from 'node:fs';
import type { Page } from '@playwright/test';
import { article, editor, openChat } from '../support/app-parts.ts';
import { expect, test } from '../support/fixtures.ts';

/**
 * The path is relative, so the tests depend on being started from the directory that contains
 * `service`.
 */
const PHOTOS = 'service/demo/files/photos';
const tray = (page: Page) => page.getByRole('list', { name: 'Вложения' }).getByRole('listitem');
/**
 * `exact` is needed because names match by part otherwise, and `Отправить голосовое` would be
 * found too.
 */
const send = (page: Page) => page.getByRole('button', { name: 'Отправить', exact: true });
/**
 * The buttons are counted inside the message with the given text, so pictures of other messages do
 * not change the number.
 */
const pictures = (page: Page, text: string) => article(page, text).getByRole('button', { name: 'Открыть фото' });
const suggestion = (page: Page, name: string) =>
  page.getByRole('listbox', { name: 'Подсказки' }).getByRole('option', { name });
/**
 * The bytes travel as base64 because arguments of `evaluate` are serialized on their way into the
 * page, and a string passes through unchanged. The type is fixed, so this suits WebP files only.
 */
const photo = (name: string) => ({ name, type: 'image/webp', data: readFileSync(`${PHOTOS}/${name}`, 'base64') });

/** Drops files on the chat, or pastes them into the text. */
async function handOver(page: Page, way: 'drop' | 'paste', ...files: ReturnType<typeof photo>[]): Promise<void> {
  // The function runs in the browser, where `DataTransfer` and `File` exist. Nothing from the
  // test's scope is reachable there, hence the explicit arguments.
  await page.evaluate(
    ([kind, given]) => {
      const transfer = new DataTransfer();
      for (const { name, type, data } of given) {
        // `atob` gives one character per byte, and its code is the byte: `YQ==` becomes `a`, then
        // 97.
        const bytes = Uint8Array.from(atob(data), (char) => char.charCodeAt(0));
        transfer.items.add(new File([bytes], name, { type }));
      }
      // The events must bubble to reach listeners on outer elements, and be cancelable so that the
      // page can prevent the default action.
      const options = { bubbles: true, cancelable: true };
      if (kind === 'drop') {
        document
          .querySelector('.main-pane')
          ?.dispatchEvent(new DragEvent('drop', { ...options, dataTransfer: transfer }));
      } else {
        // A scripted paste event does not make the browser insert text. If `с подписью` shows up
        // in the field, the page has taken it from the event itself.
        transfer.setData('text/plain', 'с подписью');
        const field = document.querySelector('footer textarea');
        // With no matching element, `?.` skips the event silently; the caller notices only when
        // its next expectation about the tray fails.
        field?.dispatchEvent(new ClipboardEvent('paste', { ...options, clipboardData: transfer }));
      }
    },
    [way, files] as const,
  );
}

test('files from every source wait in their chat and are sent as one message', async ({ openAs }) => {
  const [anna, lev] = await Promise.all([openAs('anna'), openAs('olshansky')]);
  await openChat(anna, 'Лев Ольшанский');
  await openChat(lev, 'Анна Вересова');

  await lev.getByRole('button', { name: 'Прикрепить' }).click();
  await lev
    .locator('input[type=file]')
    .first()
    .setInputFiles(['cat', 'city', 'lake'].map((name) => `${PHOTOS}/${name}.webp`));
  // The files are numbered in the order in which the user chooses them.
  await lev.getByRole('button', { name: 'cat.webp' }).click();
  // All three files start out chosen. The first press on `cat` removes it, leaving city and lake;
  // the second adds it at the end: city, lake, cat. Removing city leaves lake, cat, which gives
  // the `2` on the button and the first two names expected below.
  await lev.getByRole('button', { name: 'cat.webp' }).click();
  await lev.getByRole('button', { name: 'city.webp' }).click();
  await lev.getByRole('button', { name: 'Добавить выбранное · 2' }).click();
  await handOver(lev, 'drop', photo('chair.webp'), photo('wood.webp'));
  await handOver(lev, 'paste', photo('sea.webp'));
  const names = ['lake', 'cat', 'chair', 'wood', 'sea'];
  // With an array the order counts: each source adds its files behind those already waiting.
  await expect(tray(lev)).toContainText(names);
  await expect(editor(lev)).toHaveValue('с подписью');

  // The tray belongs to the chat: it is empty in Marina's chat and full again on return.
  await openChat(lev, 'Марина Снежина');
  await expect(tray(lev)).toHaveCount(0);
  await openChat(lev, 'Анна Вересова');
  // Counting starts at 0, so this removes `wood`, and four of the five files remain.
  await tray(lev).nth(3).getByRole('button', { name: 'Удалить вложение' }).click();
  await lev.getByRole('button', { name: 'Продолжить' }).click();
  await expect(tray(lev)).toHaveCount(4);

  await editor(lev).press('Enter');
  await expect(tray(lev)).toHaveCount(0);
  await expect(editor(lev)).toHaveValue('');
  await expect(pictures(lev, 'с подписью')).toHaveCount(4);
  // Four pictures in the one article that holds the text prove that text and files went out as a
  // single message, for the receiver too.
  await expect(pictures(anna, 'с подписью')).toHaveCount(4);
});

test('files whose names differ only in the middle can be told apart before they are sent', async ({ openAs }) => {
  const page = await openAs('olshansky');
  await openChat(page, 'Ольга Лунина');
  // Both names begin with `Договор (` and end with ` поровну).pdf`; only the middle says which
  // contract it is.
  const [toRemain, toGo] = ['Договор (Анне треть, остальным поровну).pdf', 'Договор (всем поровну).pdf'] as const;
  const file = (name: string) => ({ name, type: 'application/pdf', data: btoa('%PDF') });
  await handOver(page, 'drop', file(toRemain));
  const name = tray(page).getByTitle(toRemain).locator('span').first();
  await expect(name).toBeVisible();
  // A difference of 0 means that the first part of the name is not cut off. This `expect` takes
  // one measurement and does not retry, so the visibility check has to come before it.
  expect(await name.evaluate(({ scrollWidth, clientWidth }) => scrollWidth - clientWidth)).toBe(0);

  await handOver(page, 'drop', file(toGo));
  await tray(page).nth(1).getByRole('button', { name: 'Удалить вложение' }).click();
  // The filter demands that the question itself names the file about to be removed.
  const question = page.getByRole('dialog', { name: 'Подтвердите действие' }).filter({ hasText: toGo });
  await question.getByRole('button', { name: 'Продолжить' }).click();
  await expect(tray(page)).toHaveCount(1);
  await expect(tray(page)).toContainText('Анне треть');
});

test('too many files are refused before anything is sent', async ({ openAs }) => {
  const page = await openAs('olshansky');
  await openChat(page, 'Ольга Лунина');
  // One file more than the limit of 200, each a single byte, so the number is the reason for the
  // refusal and not the size. The whole batch is turned away: the tray stays empty instead of
  // taking the first 200.
  await handOver(
    page,
    'drop',
    ...Array.from({ length: 201 }, (_, index) => ({ name: `${index}.txt`, type: '', data: 'YQ==' })),
  );
  await expect(page.getByRole('alert')).toContainText('выбрано 201, можно отправить не больше 200 за раз');
  await expect(tray(page)).toHaveCount(0);
});

test('an edited message gets its own files, and the files for the next message wait', async ({ openAs }) => {
  const [anna, lev] = await Promise.all([openAs('anna'), openAs('olshansky')]);
  await openChat(anna, 'Лев Ольшанский');
  await openChat(lev, 'Анна Вересова');
  await editor(lev).fill('Вот план причала');
  await editor(lev).press('Enter');
  await expect(article(anna, 'Вот план причала')).toBeVisible();
  // This picture is meant for the next message. It must vanish from the tray during the edit and
  // be back afterwards.
  await handOver(lev, 'drop', photo('cat.webp'));
  // A single press could come before the message just sent can be edited, so the press is repeated
  // until edit mode shows. The short timeout keeps a failed try from using up the default wait.
  await expect(async () => {
    await editor(lev).press('ArrowUp');
    await expect(lev.getByTitle('Отменить редактирование')).toBeVisible({ timeout: 500 });
  }).toPass();
  await expect(tray(lev)).toHaveCount(0);
  await handOver(lev, 'drop', photo('plan.webp'));
  await editor(lev).press('Enter');
  // One picture, the plan: the waiting cat was not swept into the edited message.
  await expect(pictures(anna, 'Вот план причала')).toHaveCount(1);
  await expect(tray(lev)).toContainText('cat');
});

test('while the new files of an edited message are uploaded, it can be edited again or the upload cancelled', async ({
  openAs,
  service,
}) => {
  const page = await openAs('olshansky');
  await openChat(page, 'Анна Вересова');
  await editor(page).fill('Вот план причала');
  await editor(page).press('Enter');
  await expect(async () => {
    await editor(page).press('ArrowUp');
    await expect(editor(page)).toHaveValue('Вот план причала', { timeout: 500 });
  }).toPass();
  await handOver(page, 'drop', photo('plan.webp'));
  // The delay is set before Enter, since saving the edit is what has to wait for the upload.
  await service.disturb({ method: 'POST', path: 'upload', delayMs: 60_000 });
  await editor(page).fill('Вот план пристани');
  await editor(page).press('Enter');
  // The field is free at once, although the upload is still held back.
  await expect(editor(page)).toHaveValue('');
  // The new edit starts from the text that is not saved yet, not from the one the service still
  // has.
  await editor(page).press('ArrowUp');
  await expect(editor(page)).toHaveValue('Вот план пристани');
  await editor(page).fill('Вот план пирса');
  await handOver(page, 'drop', photo('cat.webp'));
  // One file and not two: the plan belongs to the save under way, the cat to the new edit.
  await expect(tray(page)).toHaveCount(1);
  await service.letGo();
  // What has been saved meanwhile does not end the edit, and leaves its file alone.
  await expect(pictures(page, 'Вот план пристани')).toHaveCount(1);
  await expect(editor(page)).toHaveValue('Вот план пирса');
  await editor(page).press('Enter');
  // The first save brought the plan and the second adds the cat, so an edit adds to the pictures
  // instead of replacing them.
  await expect(pictures(page, 'Вот план пирса')).toHaveCount(2);

  await editor(page).press('ArrowUp');
  await editor(page).fill('Вот план шлюза');
  await handOver(page, 'drop', photo('plan.webp'));
  await service.disturb({ method: 'POST', path: 'upload', delayMs: 60_000 });
  await editor(page).press('Enter');
  // The next text is begun while the upload hangs, so that cancelling has something it could
  // overwrite.
  await editor(page).fill('До встречи');
  await page.getByRole('status').getByRole('button', { name: 'Отмена' }).click();
  await expect(article(page, 'Вот план пирса')).toBeVisible();
  await expect(editor(page)).toHaveValue('До встречи');
  // `ArrowUp` is pressed in an emptied field here. The cancelled edit then returns whole, with its
  // text and its one file, while the message itself kept the former wording.
  await editor(page).fill('');
  await editor(page).press('ArrowUp');
  await expect(editor(page)).toHaveValue('Вот план шлюза');
  await expect(tray(page)).toHaveCount(1);

  // Whoever is asked whether to close the page, and stays, loses neither the files nor the next text.
  await service.disturb({ method: 'POST', path: 'upload', delayMs: 60_000 });
  await editor(page).press('Enter');
  // A second edit is made on top of the one still uploading, so two saves are outstanding when the
  // page is asked to close.
  await editor(page).press('ArrowUp');
  await editor(page).fill('Вот план дамбы');
  await editor(page).press('Enter');
  // `runBeforeUnload` lets the page ask its question instead of closing at once. Waiting for the
  // dialog starts first, so that it cannot be missed; dismissing it means staying.
  const [question] = await Promise.all([page.waitForEvent('dialog'), page.close({ runBeforeUnload: true })]);
  await question.dismiss();
  await service.letGo();
  // Two pictures came with the earlier edits and one with the edit that was resumed, which makes
  // three.
  await expect(article(page, 'Вот план дамбы')).toContainText('1 / 3');
  const chatId = /\d+/.exec(new URL(page.url()).pathname)?.[0];
  // Anna's view is read from the service, because Lev's page may show the new text before it is
  // stored. `limit=1` asks for a single message, and polling allows for the time the save takes.
  const readChat = async () => JSON.stringify(await service.as('anna', `GET /chats/${chatId}/messages?limit=1`));
  await expect.poll(readChat).toContain('Вот план дамбы');
});

test('the first message in a chat can be a photo', async ({ openAs }) => {
  const page = await openAs('olshansky');
  // The event is sent once and not repeated, so the page has to be running first; the visible row
  // is the sign of that.
  await page.locator('.list-pane').getByRole('group', { name: 'Анна Вересова' }).waitFor();
  await page.evaluate(() => {
    window.dispatchEvent(new CustomEvent('chat-open-user', { detail: { userId: '41' } }));
  });
  await expect(editor(page)).toBeVisible();
  await handOver(page, 'drop', photo('ferry.webp'));
  await editor(page).fill('Узнаёте причал?');
  await editor(page).press('Enter');
  await expect(pictures(page, 'Узнаёте причал?')).toBeVisible();
  await expect(page).toHaveURL(/\/m\/\d+$/);
  // The chat gets its number with this message. The count makes sure that the message is not shown
  // twice after the change of address.
  await expect(article(page, 'Узнаёте причал?')).toHaveCount(1);
  await expect(editor(page)).toHaveValue('');
});

test('chosen files wait while a link in their chat leads to another chat or to the settings', async ({
  openShellAs,
  service,
}) => {
  const { page, shell } = await openShellAs('olshansky');
  await openChat(page, 'Игорь Ладогин');
  const chat = page.url();
  await shell.pressBack();
  await openChat(page, 'Глеб Осокин');
  // One message holds both links, so both ways out start from the same chat with the same waiting
  // file.
  await editor(page).fill(`${chat} ${service.url}/settings/chats`);
  await send(page).click();
  await page.getByRole('button', { name: 'Прикрепить' }).click();
  // The last file input puts its file into the tray directly, with no step that confirms a
  // selection.
  await page.locator('input[type=file]').last().setInputFiles(`${PHOTOS}/wood.webp`);

  // Each key is the link to press and each value is what must be visible once it has been
  // followed.
  const places = {
    [chat]: page.getByRole('heading', { name: 'Игорь Ладогин' }),
    '/settings/chats': page.getByRole('switch', { name: 'Большие эмодзи' }),
  };
  for (const [link, place] of Object.entries(places)) {
    // Checked at the start of every round, this covers the return from the place before; the check
    // after the loop covers the last return.
    await expect(tray(page)).toHaveCount(1);
    await page.getByRole('log').getByRole('link', { name: link }).click();
    await expect(place).toBeVisible();
    // The event leads home from either place, so one step serves both the chat and the settings.
    await page.evaluate(() => dispatchEvent(new CustomEvent('chat-open-home')));
    await openChat(page, 'Глеб Осокин');
  }
  await expect(tray(page)).toHaveCount(1);
});

test('a message can be scheduled, but not for a time in the past', async ({ openAs }) => {
  const page = await openAs('olshansky');
  await openChat(page, 'Глеб Осокин');
  await editor(page).fill('Лодку спустим на воду');
  await editor(page).press('ControlOrMeta+Enter');
  const dialog = page.getByRole('dialog', { name: 'Запланировать отправку' });
  // The cell marked as the current date is today. With the time set to 0:00 below, the chosen
  // moment has already passed.
  await dialog.locator('[aria-current=date]').click();
  await expect(dialog.getByRole('button', { name: '12:00' })).toBeFocused();
  await dialog.getByRole('textbox', { name: 'Часы' }).fill('0');
  await dialog.getByRole('textbox', { name: 'Минуты' }).fill('0');
  await dialog.getByRole('button', { name: 'Запланировать' }).click();
  await expect(dialog.getByRole('alert')).toHaveText('Это время уже прошло. Выберите другое.');
  await dialog.getByRole('button', { name: 'Назад' }).click();
  const schedule = page.getByRole('menuitem', { name: 'Запланировать' });
  await schedule.click();
  // The month is turned and the dialog left with Escape, which prepares the later check that it
  // opens with the present month again.
  await dialog.getByRole('button', { name: 'Следующий месяц' }).click();
  await page.keyboard.press('Escape');
  await expect(editor(page)).toBeFocused();
  // Typing goes to whatever has the focus, at the caret. The words land at the end of the draft
  // only if the focus came back to the field.
  await page.keyboard.type(' в мае');
  await expect(editor(page)).toHaveValue('Лодку спустим на воду в мае');
  await page.getByRole('button', { name: 'Отправить', exact: true }).click({ button: 'right' });
  await schedule.click();
  // The dialog opens with the present month, whichever it has shown last.
  await expect(dialog.locator('[aria-current=date]')).toBeEnabled();
  await dialog.getByRole('button', { name: 'Следующий месяц' }).click();
  // Every month has a 15th, and in the next month it lies in the future whatever day the test
  // runs. `exact` keeps out buttons that merely contain 15.
  await dialog.getByRole('button', { name: '15', exact: true }).click();
  await dialog.getByRole('button', { name: 'Запланировать' }).click();
  await expect(editor(page)).toHaveValue('');
  await expect(article(page, 'Лодку спустим')).toHaveCount(0);
});

test('the lists after "@" and "/" and a bot’s commands work by keyboard', async ({ openAs }) => {
  const page = await openAs('olshansky');
  await openChat(page, 'Мастерская «Ольха»');
  // The keys are pressed one by one, as the list follows the typing. This М is Cyrillic and does
  // not find Marina; the Latin `m` typed after Backspace does.
  await editor(page).pressSequentially('Свет подключает @М');
  await expect(suggestion(page, 'Марина Снежина')).toHaveCount(0);
  await editor(page).press('Backspace');
  await editor(page).pressSequentially('m');
  await expect(suggestion(page, 'Марина Снежина')).toBeVisible();
  await editor(page).press('ArrowUp');
  await editor(page).press('Tab');
  // The login is completed with a space behind it, so the user can write on at once.
  await expect(editor(page)).toHaveValue('Свет подключает @timur ');

  await openChat(page, 'Анна Вересова');
  await editor(page).fill('Не забыть\n');
  await editor(page).pressSequentially('/опл');
  await expect(suggestion(page, '/оплата')).toBeVisible();
  // Enter goes to the open list here: it sends the chosen reply and takes only `/опл` out of the
  // field, while the line above stays as a draft.
  await editor(page).press('Enter');
  await expect(article(page, 'Предоплата 30 %')).toBeVisible();
  await expect(editor(page)).toHaveValue('Не забыть\n');
  await editor(page).fill('');

  await openChat(page, 'Электрички');
  await editor(page).pressSequentially('/la');
  await page.getByRole('button', { name: 'Команды бота' }).click();
  // A bot command goes out as soon as it is chosen, and the half-typed `/la` disappears with it.
  await suggestion(page, '/last').click();
  await expect(editor(page)).toHaveValue('');
  await expect(article(page, '/last').first()).toBeVisible();
});

test('a quick reply that was changed on another device goes out as it is now', async ({ openAs, service }) => {
  const page = await openAs('olshansky');
  // Writing the settings straight to the service stands for the other device: the open page takes
  // no part in the change.
  const setPrice = (text: string) =>
    service.as('olshansky', 'PUT /business/settings', { quickReplies: [{ shortcut: 'цена', text }] });
  await setPrice('100 ₽');
  await openChat(page, 'Анна Вересова');
  await editor(page).pressSequentially('/це');
  await expect(suggestion(page, '/цена')).toContainText('100 ₽');
  await editor(page).fill('');
  await setPrice('200 ₽');
  await editor(page).pressSequentially('/це');
  await expect(suggestion(page, '/цена')).toContainText('200 ₽');

  await setPrice('300 ₽');
  await page.waitForTimeout(1000);
  // The wait is set up before the focus event; started later, it could miss a quick response.
  const isRead = page.waitForResponse(/business\/settings/);
  await page.evaluate(() => window.dispatchEvent(new Event('focus')));
  await isRead;
  await editor(page).fill('');
  // From here on, reads of the settings hang. `300 ₽` within two seconds can therefore only come
  // from the read that the focus event caused.
  await service.disturb({ path: '/business/settings', delayMs: 60_000, times: 9 });
  await editor(page).pressSequentially('/це');
  await expect(suggestion(page, '/цена')).toContainText('300 ₽', { timeout: 2000 });
  await editor(page).press('Enter');
  await expect(article(page, '300 ₽')).toBeVisible();
});

test('shared files from another app wait in the chosen chat, and cannot be files of the app itself', async ({
  openShellAs,
  openAs,
}) => {
  const anna = await openAs('anna');
  await openChat(anna, 'Лев Ольшанский');
  const { page, shell } = await openShellAs('olshansky', {
    prepare: ({ phone }) => {
      const ferry = readFileSync(`${PHOTOS}/ferry.webp`);
      const heron = readFileSync(`${PHOTOS}/heron.webp`);
      phone.files.set('/CACHE/shared/ferry.webp', ferry);
      phone.files.set('/CACHE/heron.webp', heron);
      phone.files.set('/DATA/keys', Buffer.from('secret'));
      phone.pendingShare = {
        text: 'Переслано с телефона',
        files: [
          { path: 'shared/ferry.webp', name: 'ferry.webp', size: ferry.length, mimeType: 'image/webp' },
          { path: 'file:///DATA/keys', name: 'keys', size: 6, mimeType: 'text/plain' },
          { path: 'file:///CACHE/heron.webp', name: 'heron.webp', size: heron.length, mimeType: 'image/webp' },
        ],
      };
    },
  });
  const dialog = page.getByRole('dialog', { name: 'Переслать в чат' });
  await expect(dialog.getByText('Анна Вересова')).toBeVisible();
  // Buttons without text are left out, so that only the rows of chats are compared.
  const rows = await dialog.getByRole('button').filter({ hasText: /\S/ }).allInnerTexts();
  const offered = rows.map((text) => text.split('\n').at(-1));
  const listed = await page.locator('.list-pane [role=group]').evaluateAll((all) => all.map((row) => row.ariaLabel));
  // The chat list is cut down to the offered names and must equal the offer. So the dialog keeps
  // the order of the list, and a name missing from the list would fail too.
  expect(offered).toEqual(listed.filter((name) => offered.includes(name ?? '')));
  await dialog.getByText('Анна Вересова').click();
  await expect(tray(page)).toContainText(['ferry', 'heron']);
  await expect(editor(page)).toHaveValue('Переслано с телефона');
  await send(page).click();
  // This count is what rules out a third file; the check of the tray above would accept an
  // additional entry.
  await expect(pictures(anna, 'Переслано с телефона')).toHaveCount(2);

  // This share arrives while the app is running, not at its start. It has no files, and Anna gets
  // the link without any press on the send button.
  await shell.dispatch('chatShareReceived', 'https://olha.example/share');
  await page.getByRole('dialog', { name: 'Переслать в чат' }).getByText('Анна Вересова').click();
  await expect(article(anna, 'olha.example/share')).toBeVisible();
});

test('another app can share a link with the saved messages, although they were never opened', async ({
  openShellAs,
}) => {
  const { page, shell } = await openShellAs('pavel');
  await expect(page.locator('.list-pane [role=group]').first()).toBeVisible();
  await shell.dispatch('chatShareReceived', 'https://olha.example/share');
  await page.getByRole('dialog', { name: 'Переслать в чат' }).getByText('Избранное').click();
  await expect(page).toHaveURL(/\/m\/\d+$/);
  await expect(article(page, 'olha.example/share')).toBeVisible();
  // After a reload the message has to come from stored data, not from what the page had on screen.
  await page.reload();
  await expect(article(page, 'olha.example/share')).toBeVisible();
});

test('the phone’s own picker, camera and recorder work in the composer', async ({ openShellAs }) => {
  const { page, shell } = await openShellAs('olshansky', {
    prepare: ({ phone }) => {
      phone.files.set('/CACHE/photo.jpg', readFileSync(`${PHOTOS}/pines.jpg`));
      phone.files.set('/CACHE/plan.pdf', Buffer.from('plan'));
      phone.filesToPick = [{ path: 'file:///CACHE/plan.pdf', name: 'plan.pdf', mimeType: 'application/pdf', size: 4 }];
      // The first request for the microphone is answered with a refusal, which is what brings up
      // the explaining dialog.
      phone.permissions.microphone = 'prompt';
      phone.permissionAnswer = 'denied';
    },
  });
  await page.getByRole('group', { name: 'Игорь Ладогин' }).click();
  const attach = page.getByRole('button', { name: 'Прикрепить' });
  await attach.click();
  await page.getByRole('button', { name: 'Сделать фото' }).click();
  // A photo from the camera goes straight into the tray, with no selection to confirm.
  await expect(tray(page)).toHaveCount(1);
  await attach.click();
  await page.getByRole('button', { name: 'Файл', exact: true }).click();
  await page.getByRole('button', { name: 'Открыть файловый менеджер' }).click();
  await expect(tray(page)).toContainText(['photo', 'plan']);
  // The second press must not start a recording.
  await send(page).dblclick();
  await expect(page.getByRole('article').filter({ hasText: 'plan.pdf' })).toBeVisible();

  const record = page.getByRole('button', { name: 'Записать голос' });
  await record.click();
  await expect(page.getByRole('dialog', { name: 'Нет доступа к микрофону' })).toBeVisible();
  await page.keyboard.press('Escape');
  // The permission changes while the app runs. The next press must ask for the present state
  // instead of remembering the refusal.
  shell.phone.permissions.microphone = 'granted';
  await record.click();
  await page.getByRole('button', { name: 'Отправить голосовое' }).click();
  await expect(tray(page)).toContainText('Голос · 5 Б');
});

test('after sending a contact or a poll the user writes on, and the card takes the gestures of a message', async ({
  openAs,
}) => {
  const page = await openAs('anna');
  await openChat(page, 'Лев Ольшанский');
  const attach = async (name: string) => {
    await page.getByRole('button', { name: 'Прикрепить' }).click();
    await page.getByRole('button', { name, exact: true }).click();
  };
  await attach('Контакт');
  await page.getByLabel('Имя').fill('Пётр');
  await page.getByLabel('Телефон').fill('+7 912 345-67-89');
  await page.keyboard.press('Enter');
  // The dialog has to be gone before typing, or the letters could still land in its form.
  await expect(page.getByRole('dialog')).toHaveCount(0);
  // No field is clicked first, so the text arrives only if the focus returned to the composer by
  // itself.
  await page.keyboard.type('Позвони ему');
  await expect(editor(page)).toHaveValue('Позвони ему');

  // The right click hits the phone link inside the card and must still open the menu of the
  // message.
  await page.getByRole('link', { name: 'Позвонить контакту Пётр' }).click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Ответить' }).click();
  await expect(editor(page)).toBeFocused();

  // A look into another chat loses neither the text nor the answer.
  await openChat(page, 'Таво.Чат');
  // The pending answer belongs to its chat, so it must not show in this one.
  await expect(page.getByRole('button', { name: 'Отменить ответ' })).toHaveCount(0);
  await openChat(page, 'Лев Ольшанский');
  await expect(page.getByRole('button', { name: 'Отменить ответ' })).toBeVisible();
  await expect(editor(page)).toHaveValue('Позвони ему');
});

test('a picture that the system does not know is sent too, and a file dropped beside the chats changes nothing', async ({
  openAs,
}) => {
  const page = await openAs('anna');
  await expect(page.locator('.list-pane').getByRole('group').first()).toBeVisible();
  const isRefused = await page.evaluate(() => {
    const dataTransfer = new DataTransfer();
    dataTransfer.items.add(new File(['1'], '1.txt'));
    // The event is cancelable, so `defaultPrevented` tells whether the page stopped it. Without
    // that, a browser would open a dropped file in place of the app. Dispatching is synchronous,
    // so the result can be read right away.
    const drop = new DragEvent('drop', { bubbles: true, cancelable: true, dataTransfer });
    document.body.dispatchEvent(drop);
    return drop.defaultPrevented;
  });
  expect(isRefused).toBe(true);

  await openChat(page, 'Лев Ольшанский');
  await page.getByRole('button', { name: 'Прикрепить' }).click();
  // The empty type imitates a system that does not know the format, which leaves only the file
  // name to go by. The content is not a real image, so adding it cannot depend on a preview.
  const picture = { name: 'IMG_1.HEIC', mimeType: '', buffer: Buffer.from('picture') };
  await page.getByRole('dialog').locator('input[type=file]').first().setInputFiles(picture);
  await page.getByRole('button', { name: 'Добавить выбранное · 1' }).click();
  await expect(tray(page)).toContainText('IMG_1.HEIC');
});
