/*
 * Checks recordings of voice and video from the press that begins them to the attachment in the
 * tray and the message that is sent. The tests wait for the running timer before they end a
 * recording by a button, a key, another chat, a call or a lost microphone, since before that there
 * may be nothing to keep. `watchDevices` has to run before a recording begins, because it collects
 * the opened tracks on `window`, where `devicesInUse` and the test with the lost microphone read
 * them. Replaced browser functions and held requests apply only to the page on which a test sets
 * them.
 */
import type { Page } from '@playwright/test';
import { findBrowser } from '../../../scripts/lib/find-browser.ts';
import { article, button, editor, openChat, row } from '../support/app-parts.ts';
import { expect, test } from '../support/fixtures.ts';
import { hideCanvas } from '../support/hidden-canvas.ts';
import { usePasscode } from '../support/passcode.ts';

// The first flag supplies an artificial camera and microphone, the second answers the question for
// permission. The tests therefore need neither hardware nor a person, and the options hold for the
// whole file.
test.use({
  launchOptions: {
    executablePath: findBrowser(),
    args: ['--use-fake-device-for-media-stream', '--use-fake-ui-for-media-stream'],
  },
});

/**
 * A finished recording waits here as a list item until it is sent. Checks with a list of patterns
 * also fix the number and order of the items.
 */
const tray = (page: Page) => page.getByRole('list', { name: 'Вложения' }).getByRole('listitem');
/**
 * The exact name matters, because "Отправить голосовое", which ends a recording, begins with the
 * same word.
 */
const send = (page: Page) => page.getByRole('button', { name: 'Отправить', exact: true });

/** Tracks all cameras and microphones that the page opens. */
const watchDevices = (page: Page) =>
  page.evaluate(() => {
    const { mediaDevices } = navigator;
    // The function is bound because browsers refuse a call of `getUserMedia` without its object.
    const open = mediaDevices.getUserMedia.bind(mediaDevices);
    const tracks: MediaStreamTrack[] = [];
    // Functions passed to `evaluate` share no variables with each other, so the list is kept on
    // `window` for later calls.
    Object.assign(window, { openedTracks: tracks });
    mediaDevices.getUserMedia = async (wishes) => {
      const stream = await open(wishes);
      // Tracks are never taken off the list. One that the app has forgotten without stopping it is
      // therefore still counted as live.
      tracks.push(...stream.getTracks());
      return stream;
    };
  });
const devicesInUse = (page: Page) =>
  page.evaluate(
    () =>
      (window as unknown as { openedTracks: MediaStreamTrack[] }).openedTracks.filter((t) => t.readyState === 'live')
        .length,
  );

test('a voice message can be recorded, played and sent, and a cancelled one disappears', async ({ openAs }) => {
  const [anna, lev] = await Promise.all([openAs('anna'), openAs('olshansky')]);
  await openChat(anna, 'Лев Ольшанский');
  await openChat(lev, 'Анна Вересова');
  await watchDevices(lev);
  const record = lev.getByRole('button', { name: 'Записать голос' });

  await record.click();
  // The timer shows that the recording really runs, so the cancelling below has something to
  // discard.
  await expect(lev.getByText('0:01', { exact: true })).toBeVisible();
  await expect(anna.getByText('записывает голосовое…').first()).toBeVisible();
  await lev.getByRole('button', { name: 'Отменить запись' }).click();
  await expect(record).toBeVisible();
  await expect(tray(lev)).toHaveCount(0);
  // The devices may be released a moment after the buttons change, hence the polling. A track left
  // live would keep the sign of a used microphone in the browser.
  await expect.poll(() => devicesInUse(lev)).toBe(0);

  // Leaving the chat right after the start discards the recording too.
  await record.click();
  await openChat(lev, 'Марина Снежина');
  await expect.poll(() => devicesInUse(lev)).toBe(0);
  await openChat(lev, 'Анна Вересова');

  await record.click();
  await expect(lev.getByText('0:02', { exact: true })).toBeVisible();
  // The hands may stay on the keyboard, although the mouse has begun the recording.
  await expect(lev.getByRole('button', { name: 'Отправить голосовое' })).toBeFocused();
  // Enter ends the recording and puts it into the tray. It is sent only by the second button,
  // below.
  await lev.keyboard.press('Enter');
  await expect(tray(lev)).toContainText('Голос');
  // Leaving now, unlike during the recording above, loses nothing: the finished part is kept as
  // the draft of its chat.
  await openChat(lev, 'Марина Снежина');
  await expect(row(lev, 'Анна Вересова')).toContainText('Черновик:🎤 Голосовое сообщение');
  await openChat(lev, 'Анна Вересова');
  await editor(lev).fill('Это про витрину');
  await send(lev).click();
  await expect(row(lev, 'Анна Вересова')).not.toContainText('Черновик');
  const arrived = anna.getByRole('article').filter({ hasText: 'Это про витрину' });
  await expect(arrived.getByRole('button', { name: 'Распознать речь' })).toBeVisible();
  await expect.poll(() => devicesInUse(lev)).toBe(0);
});

test('after a recording the keys lead to the message, also beside an open search', async ({ openAs }) => {
  const page = await openAs('olshansky');
  await openChat(page, 'Анна Вересова');
  await button(page, 'Поиск в чате').click();
  await expect(button(page, 'Закрыть поиск')).toBeVisible();
  await button(page, 'Записать голос').click();
  await expect(page.getByText('0:01', { exact: true })).toBeVisible();
  // The button vanishes with this press, so the focus must be handed to the editor, or the next
  // keys would go nowhere.
  await button(page, 'Отправить голосовое').press('Enter');
  await expect(tray(page)).toContainText('Голос');
  await expect(editor(page)).toBeFocused();
  // Whoever sees no tray hears only this after a button called "Отправить".
  await expect(page.locator('[aria-live="polite"]').getByText('Вложения ждут отправки: 1')).toHaveCount(1);
});

test('a message can be edited only after a recording, which would hide its text', async ({ openAs }) => {
  const page = await openAs('olshansky');
  await openChat(page, 'Анна Вересова');
  await editor(page).fill('Иду');
  await editor(page).press('Enter');
  await button(page, 'Записать голос').click();
  await expect(page.getByText('0:01', { exact: true })).toBeVisible();
  const edit = async () => {
    await article(page, 'Иду').last().click({ button: 'right' });
    await page.getByRole('menuitem', { name: 'Редактировать' }).click();
  };
  // While the recording runs, the edit is refused with a notice and the recording stays as it is.
  await edit();
  await expect(page.getByText('Сначала завершите запись')).toBeVisible();
  await button(page, 'Отправить голосовое').click();
  await expect(tray(page)).toContainText('Голос');
  // The same steps succeed once the recording has ended, even though it still waits in the tray.
  await edit();
  await expect(editor(page)).toHaveValue('Иду');
});

test('music pauses while one records', async ({ openAs }) => {
  const lev = await openAs('olshansky');
  await lev.getByText('Снято и записано').click();
  // The second file of interest is the last one of the message; the player that opens for it is
  // found by its region below.
  await article(lev, 'Музыка для мастерской').getByRole('button', { name: 'Воспроизвести' }).last().click();
  const bar = lev.getByRole('region', { name: 'Аудиоплеер' });
  const play = bar.getByRole('button', { name: 'Воспроизвести' });
  const pause = bar.getByRole('button', { name: 'Пауза' });
  await expect(pause).toBeVisible();
  await button(lev, 'Записать голос').click();
  // This click waits for a button that is there only when the music stands still, so it also
  // proves the pause. Music started by hand may play on during the recording, which gives the
  // video note below something to pause again.
  await play.click();
  await expect(pause).toBeVisible();
  await button(lev, 'Отменить запись').click();

  await button(lev, 'Прикрепить').click();
  await button(lev, 'Кружок').click();
  // Opening the camera is not the point here: the music is checked after the recording itself has
  // been started.
  await button(lev, 'Начать запись').click();
  await expect(play).toBeVisible();
});

test('a slow second press on "Отправить" begins no recording and takes no focus', async ({ openAs }) => {
  const page = await openAs('olshansky');
  await openChat(page, 'Анна Вересова');
  await editor(page).fill('Иду');
  // The button that takes its place stays as it is after 0.7 s, also on a slow machine.
  await page.evaluate(() => {
    const sheet = new CSSStyleSheet();
    // A paused animation with a delay of -0.7 s stands still at the point it would reach after 0.7
    // s. The guarded button thus keeps that state however long the machine takes for the steps
    // below.
    const pause = 'animation-play-state: paused !important; animation-delay: -0.7s !important';
    sheet.replaceSync(`@layer guard { [data-guarded]:enabled { ${pause} } }`);
    document.adoptedStyleSheets.push(sheet);
  });
  await send(page).click();
  await expect(button(page, 'Записать голос')).toBeVisible();
  // The next press is made only when no `.press-shield` is left, so that it meets the button
  // itself.
  await expect(page.locator('.press-shield')).toHaveCount(0);
  // The mouse has not moved since the click on "Отправить". Pressing without a locator hits
  // whatever has taken its place.
  await page.mouse.down();
  await page.mouse.up();
  // A recording would have replaced the button by now, so the check after this pause means more
  // than the one before.
  await page.waitForTimeout(300);
  await expect(button(page, 'Записать голос')).toBeVisible();
  await expect(editor(page)).toBeFocused();
});

test('a voice message and a video note that Firefox has recorded can be wound', async ({ openAs, service }) => {
  const lev = await openAs('olshansky');
  await openChat(lev, 'Анна Вересова');
  // Chromium writes such files too, without a length and an index.
  await lev.evaluate(() => {
    // Both replacements have to be made before the recording starts, when the app chooses its
    // format.
    Object.defineProperty(navigator, 'userAgent', { value: 'Gecko/20100101 Firefox/140.0' });
    // Taken off its object the function would fail, so it is called with `MediaRecorder` again.
    // Types with `mp4` are refused, and the browser answers for the others.
    const { isTypeSupported } = MediaRecorder;
    MediaRecorder.isTypeSupported = (type) => !type.includes('mp4') && isTypeSupported.call(MediaRecorder, type);
  });
  const chatId = /\d+/.exec(new URL(lev.url()).pathname)?.[0];
  const findSent = async (wanted: string) => {
    // Only the newest message is asked for. While the voice message is still the newest one, a
    // search for `round` gives an empty string, and the polling goes on.
    const { messages } = await service.as('olshansky', `GET /chats/${chatId}/messages?limit=1`);
    const [last] = (messages as { attachments?: { kind: string; url: string }[] }[]).slice(-1);
    return last?.attachments?.find(({ kind }) => kind === wanted)?.url ?? '';
  };
  const expectWindable = async (kind: string) => {
    await expect.poll(() => findSent(kind)).not.toBe('');
    const [length, place] = await lev.evaluate(
      async (url) => {
        // A video element plays sound as well, so one check serves both kinds. It need not be part
        // of the document to load a file.
        const film = document.createElement('video');
        film.src = url;
        // The events are fired later than the line that causes them, so setting the handler after
        // `src` and after `currentTime` misses nothing.
        await new Promise((resolve) => (film.onloadedmetadata = resolve));
        film.currentTime = 2;
        await new Promise((resolve) => (film.onseeked = resolve));
        return [film.duration, film.currentTime];
      },
      await findSent(kind),
    );
    // A length of 2.6 rounds to 3 and passes. `Infinity`, the length of a file that does not state
    // one, would pass the first test as well and is therefore excluded by the second. The place is
    // exactly 2 only if the jump worked.
    expect([Math.round(length ?? 0) >= 3, length !== Infinity, place]).toEqual([true, true, 2]);
  };

  await lev.getByRole('button', { name: 'Записать голос' }).click();
  // The recording has to be longer than the 2 seconds to which the check jumps.
  await expect(lev.getByText('0:03', { exact: true })).toBeVisible();
  await lev.getByRole('button', { name: 'Отправить голосовое' }).click();
  await expect(tray(lev)).toContainText('Голос');
  await send(lev).click();
  await expectWindable('voice');

  await lev.getByRole('button', { name: 'Прикрепить' }).click();
  await lev.getByRole('button', { name: 'Кружок', exact: true }).click();
  await lev.getByRole('button', { name: 'Начать запись' }).click();
  // The voice message has a length as well, which is shorter.
  await expect(lev.getByText('0:05', { exact: true })).toBeVisible();
  await lev.getByTitle('Готово — прикрепить').click();
  await expect(tray(lev)).toContainText('Кружок');
  await send(lev).click();
  await expectWindable('round');
});

/** Opens the empty chat with somebody to whom the user has never written. */
async function openChatWithGleb(page: Page): Promise<void> {
  await page.getByRole('button', { name: 'Новое сообщение' }).click();
  await page.getByRole('button', { name: /^Написать сообщение/ }).click();
  await page.getByPlaceholder('Поиск пользователей').fill('глеб');
  await page.getByRole('button', { name: /^Глеб Осокин/ }).click();
  // The address names a person and not a chat, because the chat does not exist yet. Its colon may
  // be written as it is or as `%3A`.
  await expect(page).toHaveURL(/\/m\/peer(:|%3A)\d+$/);
}

test('what is written or recorded in an empty chat goes on when the other person writes first', async ({
  openAs,
  service,
}) => {
  // Both pages belong to the same user: one records while the other holds an unsent text.
  const [phone, laptop] = await Promise.all([openAs('pavel', { phone: true }), openAs('pavel')]);
  await Promise.all([phone, laptop].map(openChatWithGleb));
  await editor(laptop).fill('Глеб, это про лодку');
  await phone.getByRole('button', { name: 'Записать голос' }).click();
  await expect(phone.getByText('0:01', { exact: true })).toBeVisible();

  const userId = Number(await service.idOf('pavel'));
  // The chat is created from the other side, so neither page has done anything that would tell it
  // the new number.
  const { chat } = (await service.as('gleb', 'POST /chats/private', { userId })) as { chat: { id: number } };
  await service.as('gleb', `POST /chats/${chat.id}/messages`, { body: 'Лодку берёте?', clientId: 'pending-gleb' });
  for (const page of [phone, laptop]) {
    await expect(article(page, 'Лодку берёте?')).toBeVisible();
    // Each page must exchange the address of the person for that of the chat by itself. The text
    // and the recording, begun under the old address, have to move along.
    await expect(page).toHaveURL(new RegExp(`/m/${chat.id}$`));
  }
  await expect(editor(laptop)).toHaveValue('Глеб, это про лодку');
  await phone.getByRole('button', { name: 'Отправить голосовое' }).click();
  await expect(tray(phone)).toContainText('Голос');
});

test('a recording that is finished late follows its chat, which the first message has created', async ({ openAs }) => {
  const page = await openAs('pavel');
  await openChatWithGleb(page);

  // The user agent is changed before the recording starts, and the request for `seekable-webm` is
  // held. The recording thus stays unfinished until `letGo` is called.
  await page.evaluate(() => Object.defineProperty(navigator, 'userAgent', { value: 'Gecko/20100101 Firefox/140.0' }));
  let letGo = () => {};
  const arrival = new Promise<void>((resolve) => (letGo = resolve));
  await page.route('**/seekable-webm*', async (route) => {
    await arrival;
    await route.continue();
  });
  await page.getByRole('button', { name: 'Записать голос' }).click();
  await expect(page.getByText('0:01', { exact: true })).toBeVisible();
  await page.getByRole('button', { name: 'Отправить голосовое' }).click();
  // This message creates the chat while the recording is still on its way. The numbered address
  // confirms it, and only then may the request go on.
  await editor(page).fill('Здравствуйте');
  await send(page).click();
  await expect(page).toHaveURL(/\/m\/\d+$/);
  letGo();
  // The recording was meant for the address of the person, and must turn up in the chat that has
  // replaced it.
  await expect(tray(page)).toContainText('Голос');
});

test('the browser asks before it closes a page while a recording is still being finished', async ({ openAs }) => {
  const page = await openAs('olshansky');
  await openChat(page, 'Анна Вересова');
  await page.evaluate(() => {
    const { stop } = MediaRecorder.prototype;
    // A plain function is needed here, as an arrow function would not receive the recorder as
    // `this`. For three seconds after the press the recorder has not stopped, so its data is still
    // missing.
    MediaRecorder.prototype.stop = function (this: MediaRecorder) {
      setTimeout(() => stop.call(this), 3000);
    };
  });
  await page.getByRole('button', { name: 'Записать голос' }).click();
  await expect(page.getByText('0:01', { exact: true })).toBeVisible();
  await page.getByRole('button', { name: 'Отправить голосовое' }).click();
  // The editor is back although the recording is not ready, so nothing in view warns of the loss.
  // The question of the browser has to do that.
  await expect(editor(page)).toBeVisible();
  // The question is awaited from before the reload, and the reload is not awaited at once. It
  // cannot finish until the question is answered, so waiting for it first would block the test.
  const asked = page.waitForEvent('dialog');
  const reload = page.reload();
  await (await asked).accept();
  await reload;
});

test('the app does not lock while its user records, but soon afterwards', async ({ openAs }) => {
  const page = await openAs('olshansky');
  const lock = page.getByRole('dialog', { name: 'Приложение заблокировано' });
  await expect(page.locator('.app-root')).toBeVisible();
  // The clock is replaced when the app has started, but before the passcode is set, so that the
  // time until the lock is counted by the clock that the test moves.
  await page.clock.install();
  await usePasscode(page, { after: 60_000 });
  await openChat(page, 'Анна Вересова');
  await button(page, 'Записать голос').click();
  await expect(page.getByText('0:01', { exact: true })).toBeVisible();
  // This is two and a half times the limit of 60 seconds, so the app would have locked without the
  // recording.
  await page.clock.runFor(150_000);
  await expect(lock).toHaveCount(0);
  await button(page, 'Отменить запись').click();
  // One second more than the limit is enough, counted from the end of the recording.
  await page.clock.runFor(61_000);
  await expect(lock).toBeVisible();
});

test('a recording ends with its chat, and the browser does not ask about it any more', async ({ openAs, service }) => {
  const page = await openAs('olshansky');
  await openChat(page, 'Марина Снежина');
  await button(page, 'Записать голос').click();
  await expect(page.getByText('0:01', { exact: true })).toBeVisible();
  // `dispatchEvent` returns false when a handler has prevented the event, which is how a page asks
  // to be kept open. The answer true means that nobody objects.
  const mayClose = () => page.evaluate(() => dispatchEvent(new Event('beforeunload', { cancelable: true })));
  // The other person deletes the chat, whose number is the last part of the address.
  await service.as('marina', `DELETE /chats/${page.url().split('/').pop()}`);
  // The page must have heard of the deletion before it is asked, or the answer would still be that
  // of a running recording.
  await expect(button(page, 'Отменить запись')).toHaveCount(0);
  expect(await mayClose()).toBe(true);
});

test('a call ends a recording, and the part recorded before waits in the composer', async ({ openAs }) => {
  const [anna, lev] = await Promise.all([openAs('anna'), openAs('olshansky')]);
  await openChat(anna, 'Лев Ольшанский');
  await openChat(lev, 'Анна Вересова');
  await lev.getByRole('button', { name: 'Записать голос' }).click();
  await expect(lev.getByText('0:01', { exact: true })).toBeVisible();
  await anna.getByRole('button', { name: 'Аудиозвонок' }).click();
  // The first press only opens a dialog; the button of the same name in it makes the call.
  await anna.getByRole('dialog').getByRole('button', { name: 'Аудиозвонок' }).click();
  await lev.getByRole('button', { name: 'Ответить', exact: true }).press('Enter');
  // Accepting the call needs the microphone, and the second recorded so far is kept as if the user
  // had finished the recording.
  await expect(tray(lev)).toContainText('Голос');
  await expect(lev.getByRole('button', { name: 'Отменить запись' })).toHaveCount(0);
  const endCall = (page: Page) => page.getByRole('button', { name: 'Завершить', exact: true });
  // The keys belong to the call, and would send what has been recorded.
  await expect(lev.getByRole('dialog').getByRole('heading')).toBeFocused();
  // With the focus on a heading Enter does nothing. Had it stayed in the composer, the waiting
  // recording would have been sent in the middle of the call.
  await lev.keyboard.press('Enter');
  await expect(tray(lev)).toContainText('Голос');
  await endCall(lev).click();
  // Ending the call on one side must end it on the other too.
  await expect(endCall(anna)).toHaveCount(0);
});

test('recordings end with their microphone, and keep what was said before', async ({ openAs }) => {
  const page = await openAs('olshansky');
  await openChat(page, 'Анна Вересова');
  await watchDevices(page);
  const loseMicrophone = async () => {
    await expect(page.getByText('0:01', { exact: true })).toBeVisible();
    await page.evaluate(() => {
      const { openedTracks } = window as unknown as { openedTracks: MediaStreamTrack[] };
      // The list also holds the ended tracks of earlier recordings, so the newest microphone is
      // the last audio track.
      const microphone = openedTracks.findLast(({ kind }) => kind === 'audio');
      microphone?.stop();
      microphone?.dispatchEvent(new Event('ended')); // A page is not told of what it has stopped itself.
    });
    await expect(page.getByRole('alert')).toHaveText('Микрофон отключился. Запись остановлена.');
  };

  await button(page, 'Записать голос').click();
  await loseMicrophone();
  // A list with one pattern also demands that there is exactly one attachment, so the part is not
  // added twice.
  await expect(tray(page)).toHaveText([/Голос/]);

  await button(page, 'Удалить вложение').click();
  await button(page, 'Продолжить').click();
  await button(page, 'Прикрепить').click();
  await button(page, 'Кружок').click();
  await button(page, 'Начать запись').click();
  await loseMicrophone();
  await expect(tray(page)).toHaveText([/Кружок/]);
});

/** Drops a file on the open chat. */
const dropFile = (page: Page) =>
  page.evaluate(() => {
    // A page cannot be handed a real drag, so the event is built by hand. It bubbles, so that a
    // handler further up receives it as well.
    const dataTransfer = new DataTransfer();
    dataTransfer.items.add(new File(['1'], 'план.txt'));
    document.querySelector('.main-pane')?.dispatchEvent(new DragEvent('drop', { bubbles: true, dataTransfer }));
  });

test('only its own buttons discard a recording in an open chat', async ({ openAs, service }) => {
  const sticker = { kind: 'sticker', url: '/images/stickers/a/b.webp', meta: { stickerId: 'b', packId: 'a' } };
  // Every part below has a channel of its own, so no attachment or draft of one part can reach the
  // next.
  for (const title of ['Ива', 'Клён', 'Липа', 'Дуб']) {
    const { chat } = await service.as('vera', 'POST /chats/channel', { title, commentsEnabled: true });
    const post = { body: 'Пост', attachments: [sticker], clientId: `pending-${title}` };
    await service.as('vera', `POST /chats/${(chat as { id: number }).id}/messages`, post);
  }
  const page = await openAs('vera');
  const record = async () => {
    await button(page, 'Записать голос').click();
    await expect(page.getByText('0:01', { exact: true })).toBeVisible();
  };

  // Files wait beside it.
  await openChat(page, 'Ива');
  await record();
  await dropFile(page);
  await expect(tray(page)).toHaveText([/план/]);
  await button(page, 'Отправить голосовое').click();
  // The file came first and stays first, and the recording is added behind it.
  await expect(tray(page)).toHaveText([/план/, /Голос/]);

  // Whatever takes its place ends it, and it waits as a file.
  await openChat(page, 'Клён');
  await record();
  // Opening the stickers is one way to push the recording aside. It must not be thrown away, since
  // nobody has cancelled it.
  await page.getByRole('log').getByTitle('Открыть стикеры').click();
  await expect(tray(page)).toHaveText([/Голос/]);

  await openChat(page, 'Липа');
  await record();
  // The comments bring an editor of their own. After Escape the recording is found with the
  // channel in which it was begun, not with the comments.
  await button(page, '0 комментариев').click();
  await expect(editor(page)).toBeVisible();
  await page.keyboard.press('Escape');
  await expect(tray(page)).toHaveText([/Голос/]);

  // The late answer to a poll only closes the poll.
  await openChat(page, 'Дуб');
  await button(page, 'Прикрепить').click();
  await button(page, 'Опрос').click();
  const poll = page.getByRole('dialog', { name: 'Новый опрос' });
  await poll.getByRole('textbox', { name: 'Вопрос' }).fill('Едем?');
  await poll.getByRole('textbox', { name: 'Ответ 1' }).fill('Да');
  await button(page, 'Добавить ответ').click();
  await page.keyboard.type('Нет');
  // The answer is held for three seconds. That leaves time to close the dialog and to start a
  // recording before the poll appears.
  await service.disturb({ path: '/polls', delayMs: 3000 });
  await poll.getByRole('button', { name: 'Создать' }).click();
  await page.keyboard.press('Escape');
  await record();
  await expect(page.getByRole('article').filter({ hasText: 'Едем?' })).toBeVisible();
  // The recording still runs after the poll has arrived, so the late answer has not reset the
  // composer.
  await expect(button(page, 'Отменить запись')).toBeVisible();

  // Nothing else goes out together with a video note.
  await button(page, 'Отменить запись').click();
  await button(page, 'Прикрепить').click();
  await button(page, 'Кружок').click();
  await button(page, 'Начать запись').click();
  await expect(page.getByText('0:01', { exact: true })).toBeVisible();
  // Unlike the voice message above, a video note accepts no file beside it. The file is refused
  // with a notice, and the tray ends up with one item.
  await dropFile(page);
  await expect(page.getByRole('alert')).toHaveText('Видеосообщение отправляется отдельно');
  await button(page, 'Готово — прикрепить').click();
  await expect(tray(page)).toHaveText([/Кружок/]);
});

test('a recording for the comments on a post waits and stays among these comments', async ({ openAs }) => {
  const page = await openAs('olshansky');
  await page.locator('.list-pane').getByText('Город у реки', { exact: true }).click();
  await page
    .getByRole('button', { name: /комментар/ })
    .last()
    .click();
  await page.getByRole('button', { name: 'Записать голос' }).press('Enter');
  await expect(page.getByText('0:01', { exact: true })).toBeVisible();
  // The key goes to whatever has the focus, so the button that ends the recording must have taken
  // it. Here too the recording was begun by key.
  await page.keyboard.press('Enter');
  // The tray must be filled while the comments are still open, and not in the channel behind them.
  await expect(tray(page)).toContainText('Голос');
});

test('a video note keeps its shape, and the camera can be changed while recording', async ({ openAs }) => {
  const [anna, lev] = await Promise.all([openAs('anna'), openAs('olshansky')]);
  await openChat(anna, 'Лев Ольшанский');
  await openChat(lev, 'Анна Вересова');
  // The tracks are watched before the camera opens, so those of both cameras are counted.
  await watchDevices(lev);
  await lev.getByRole('button', { name: 'Прикрепить' }).click();
  await lev.getByRole('button', { name: 'Кружок', exact: true }).click();
  // The shape is chosen before the recording and has to survive the change of camera, the tray and
  // the sending.
  await lev.getByRole('button', { name: 'Сердце' }).click();
  await lev.getByRole('button', { name: 'Начать запись' }).click();
  await expect(lev.getByText('0:01', { exact: true })).toBeVisible();
  await lev.getByRole('button', { name: 'Переключить фронтальную и заднюю камеру' }).click();
  await expect(lev.getByText('0:03', { exact: true })).toBeVisible();
  await lev.getByTitle('Готово — прикрепить').click();
  await expect(tray(lev)).toContainText('Кружок');
  // Changing the camera must release the first one, and finishing must release the rest. One
  // forgotten track would keep this above zero.
  await expect.poll(() => devicesInUse(lev)).toBe(0);
  await send(lev).click();
  // The shape is checked on the side of the recipient, so it must have travelled with the message.
  await expect(anna.getByRole('log').locator('[style*="round-shape-heart"]').first()).toBeVisible();
});

test('a browser that hides pictures from pages gets a video note from the camera itself, and no photo', async ({
  openAs,
}) => {
  const lev = await openAs('olshansky');
  await openChat(lev, 'Анна Вересова');
  // `hideCanvas` gives back the function that ends the hiding, which the second half needs for its
  // retry.
  const allowCanvas = await hideCanvas(lev);
  const attach = lev.getByRole('button', { name: 'Прикрепить' });
  await attach.click();
  await lev.getByRole('button', { name: 'Кружок', exact: true }).click();
  await lev.getByRole('button', { name: 'Начать запись' }).click();
  await expect(lev.getByText('0:01', { exact: true })).toBeVisible();
  // Only a drawn picture could go on with another camera.
  await lev.getByRole('button', { name: 'Переключить фронтальную и заднюю камеру' }).click();
  // The change is refused with a notice, and the recording can still be left by its own button.
  await expect(lev.getByText('На этом устройстве камеру можно переключить до начала записи')).toBeVisible();
  await lev.getByTitle('Отмена').click();

  await attach.click();
  await lev.getByRole('button', { name: 'Камера: сделать фото' }).click();
  const takePhoto = lev.getByRole('button', { name: 'Сделать фото', exact: true });
  await takePhoto.click();
  await expect(lev.getByText('Браузер не даёт сайту обработать фото.')).toBeVisible();
  // The retry must work on the same page once pictures can be read again, without a reload.
  await allowCanvas();
  await lev.getByRole('button', { name: 'Повторить' }).click();
  await takePhoto.click();
  await expect(tray(lev)).toContainText('photo');
});
