/** Messages with pictures, recordings and files. */

import { readFile } from 'node:fs/promises';
import type { Page } from '@playwright/test';
import { filePath } from '../../../service/demo/attachments.ts';
import { expect, test } from '../support/fixtures.ts';
import type { ServiceControl } from '../support/service-control.ts';

/** Creates a chat with one message for each list of files. */
async function chatWith(service: ServiceControl, messages: object[][]): Promise<string> {
  // The group has no other members, so nobody else's messages can mix with those under test.
  const { chat } = await service.as('gleb', 'POST /chats/group', { title: 'Снимки', memberIds: [] });
  const { id } = chat as { id: number };
  // Sent one after another, so that the messages stand in the order of the lists.
  for (const attachments of messages) await service.as('gleb', `POST /chats/${id}/messages`, { attachments });
  return `/m/${id}`;
}

/**
 * The address exists only through the routes that tests set up. The size in meta is known before
 * the file arrives, so space can be kept for it. A different index gives a different address,
 * which lets requests be counted.
 */
const picture = (index: number) => ({
  kind: 'photo',
  url: `/snapshot-${index}.webp`,
  meta: { width: 800, height: 600 },
});

/**
 * The request shares the cookies of the page, so the file belongs to the page's user. Tests spread
 * the result into an attachment and override single fields, such as kind or name.
 */
async function upload(page: Page, path: string, name: string, mimeType: string): Promise<object> {
  const files = { name, mimeType, buffer: await readFile(filePath(path)) };
  const reply = await page.request.post('/api/chat/upload', { multipart: { files } });
  const { attachments } = (await reply.json()) as { attachments: object[] };
  return attachments[0] ?? {};
}

test('pictures load when they are near the visible area, and move nothing', async ({ openAs, service }) => {
  const page = await openAs('gleb');
  const asked = new Set<string>();
  let release = () => {};
  // The promise runs its function at once, so release already holds the real resolve when the test
  // calls it.
  const isReleased = new Promise<void>((resolve) => (release = resolve));
  await page.route('**/snapshot-*.webp', async (route) => {
    // Noted before the wait, so that requests still held back count too.
    asked.add(route.request().url());
    await isReleased;
    await route.fulfill({ path: filePath('photos/lake.webp') });
  });
  await page.goto(
    await chatWith(
      service,
      Array.from({ length: 30 }, (_, index) => [picture(index)]),
    ),
  );

  const rows = page.locator('[data-msg-id]');
  // Measures the last five rows. toJSON turns each rectangle into a plain object, which can be
  // passed from the page to the test.
  const places = () => rows.evaluateAll((all) => all.slice(-5).map((row) => row.getBoundingClientRect().toJSON()));
  const last = rows.last().locator('img');
  await expect(last).toBeAttached();
  // Taken while all pictures are held back. The same measure after the release must be equal to
  // the last fraction of a pixel.
  const before = await places();
  release();
  // naturalWidth stays 0 until the picture has really loaded, although the element is there long
  // before.
  await expect.poll(() => last.evaluate((image: HTMLImageElement) => image.naturalWidth)).toBeGreaterThan(0);
  expect(await places()).toEqual(before);
  // Of 30 pictures, fewer than 12 may have been requested: those near the end of the chat, where
  // the page opens.
  expect(asked.size).toBeLessThan(12);
});

test('a failed picture loads when the network returns', async ({ openAs, service }) => {
  const page = await openAs('gleb');
  // The star at the end also catches an address with a query, which a repeated request may carry.
  await page.route('**/snapshot-*.webp*', (route) => route.abort());
  await page.goto(await chatWith(service, [[picture(1)]]));
  const retry = page.getByRole('button', { name: 'Загрузить ещё раз' });
  await expect(retry).toBeVisible();
  await page.unroute('**/snapshot-*.webp*');
  await page.route('**/snapshot-*.webp*', (route) => route.fulfill({ path: filePath('photos/lake.webp') }));
  // Only the event is sent, and nobody presses the button. So the page must try again of its own
  // accord.
  await page.evaluate(() => dispatchEvent(new Event('online')));
  await expect(retry).toBeHidden();
  const image = page.locator('[data-msg-id] img');
  await expect.poll(() => image.evaluate((shown: HTMLImageElement) => shown.naturalWidth)).toBeGreaterThan(0);
});

test('swipes and buttons change the picture of an album, and a press opens it', async ({ openAs, service }) => {
  const page = await openAs('gleb');
  await page.route('**/snapshot-*.webp', (route) => route.fulfill({ path: filePath('photos/lake.webp') }));
  await page.goto(await chatWith(service, [[picture(1), picture(2), picture(3)]]));
  const album = page.getByRole('group', { name: /^Медиагруппа/ });
  // Starts in the middle of the album at a third of its height. A negative way moves to the left
  // and brings the next picture, a positive one the previous. The steps give the page moves in
  // between, as a hand would.
  const swipe = async (way: number) => {
    const { x, y, width, height } = (await album.boundingBox()) ?? { x: 0, y: 0, width: 0, height: 0 };
    await page.mouse.move(x + width / 2, y + height / 3);
    await page.mouse.down();
    await page.mouse.move(x + width / 2 + way, y + height / 3, { steps: 3 });
    await page.mouse.up();
  };
  await album.getByRole('button', { name: 'Следующее медиа' }).click();
  await expect(album).toHaveAccessibleName('Медиагруппа: 2 из 3');
  await swipe(-60);
  await expect(album).toHaveAccessibleName('Медиагруппа: 3 из 3');
  await expect(album.getByRole('button', { name: 'Следующее медиа' })).toHaveCount(0);
  await swipe(60);
  await expect(album).toHaveAccessibleName('Медиагруппа: 2 из 3');
  // The mouse was pressed and released on the album twice, yet neither swipe may count as a press
  // that opens a picture.
  await expect(page.getByRole('dialog')).toHaveCount(0);
  // A second button belongs to the next picture, which waits below the shown one.
  await album.getByRole('button', { name: 'Открыть фото' }).first().click();
  await expect(page.getByRole('dialog')).toBeVisible();
});

test('an album answers the first key after a finger has swiped or held it', async ({ openAs, service }) => {
  const page = await openAs('gleb', { phone: true });
  await page.route('**/snapshot-*.webp', (route) => route.fulfill({ path: filePath('photos/lake.webp') }));
  await page.goto(await chatWith(service, [[picture(1), picture(2), picture(3)]]));
  const album = page.getByRole('group', { name: /^Медиагруппа/ });
  // Brings the album into view before it is measured, because touches are sent to fixed points of
  // the window.
  await album.hover();
  const { x = 0, y = 0 } = (await album.boundingBox()) ?? {};
  // Playwright's own touchscreen can only tap, so the touches go through the protocol of Chromium.
  const finger = await page.context().newCDPSession(page);
  /** The browser sends no click for a finger that leaves its place. */
  const drag = async (dx: number, dy: number, holdMs = 0) => {
    // The finger starts 150 to the right of the album's corner and 120 below it. For a dx of -110
    // it passes x + 95 and ends at x + 40.
    const pointAt = (share: number) => [{ x: x + 150 + dx * share, y: y + 120 + dy * share }];
    await finger.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: pointAt(0) });
    await page.waitForTimeout(holdMs);
    await finger.send('Input.dispatchTouchEvent', { type: 'touchMove', touchPoints: pointAt(0.5) });
    await finger.send('Input.dispatchTouchEvent', { type: 'touchMove', touchPoints: pointAt(1) });
    await finger.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
  };
  await drag(-110, 0);
  await expect(album).toHaveAccessibleName('Медиагруппа: 2 из 3');
  // A key press on a button arrives as a click. If the album still waited to swallow the click
  // after the swipe, this one would be lost.
  await album.getByRole('button', { name: 'Предыдущее медиа' }).press('Enter');
  await expect(album).toHaveAccessibleName('Медиагруппа: 1 из 3');

  // Rests for 700 ms before it moves, long enough to select the message. The finger then leaves
  // its place, so again no click follows.
  await drag(0, -80, 700);
  await expect(page.getByText('Выбрано: 1')).toBeVisible();
  await page.keyboard.press('Escape');
  await expect(page.getByText('Выбрано: 1')).toHaveCount(0);
  await album.getByRole('button', { name: 'Следующее медиа' }).press('Enter');
  await expect(album).toHaveAccessibleName('Медиагруппа: 2 из 3');
});

test('the buttons of an album stay in place when tall and wide pictures alternate', async ({ openAs, service }) => {
  const page = await openAs('gleb');
  await page.route('**/snapshot-*.webp', (route) => route.fulfill({ path: filePath('photos/lake.webp') }));
  const tall = { width: 600, height: 1000 };
  // Wide and tall pictures take turns, so each step could change the height of the album and carry
  // the buttons away.
  const album = [picture(1), { ...picture(2), meta: tall }, picture(3), { ...picture(4), meta: tall }];
  // The album is near the start of its chat. So the list cannot scroll when the album becomes lower.
  await page.goto(await chatWith(service, [album, ...Array.from({ length: 5 }, () => [picture(5)])]));
  // Six messages are sent, and the chat shows one more row besides them.
  await expect(page.locator('[data-msg-id]')).toHaveCount(7);
  const slider = page.getByRole('group', { name: /^Медиагруппа/ });
  await slider.evaluate((element) => element.scrollIntoView());
  const next = slider.getByRole('button', { name: 'Следующее медиа' });
  await next.hover();
  // Measured once. All clicks below go to this same point, so a button that moves is missed and
  // the count stays behind.
  const { x = 0, y = 0 } = (await next.boundingBox()) ?? {};
  for (const count of [2, 3, 4]) {
    await page.mouse.click(x + 18, y + 18);
    await expect(slider).toHaveAccessibleName(`Медиагруппа: ${count} из 4`);
  }
});

test('a recording can be sought and sped up, and is transcribed only once', async ({ openAs, service }) => {
  const page = await openAs('gleb');
  const voice = await upload(page, 'sounds/pavilion.ogg', 'Запись.ogg', 'audio/ogg');
  // The upload supplies the address of the sound, while the kind and the length of seven seconds
  // are set here.
  const path = await chatWith(service, [[{ ...voice, kind: 'voice', meta: { duration: 7 } }]]);
  let questions = 0;
  await page.route('**/media/voice/transcribe', (route) => {
    questions += 1;
    // The spaces around the text are deliberate. Text locators ignore them, but the exact
    // comparison with the clipboard below does not.
    return route.fulfill({ json: { text: ' Жду у павильона ' } });
  });
  await page.goto(path);
  const position = page.getByRole('slider', { name: 'Позиция голосового сообщения' });
  // A click lands in the middle of the slider, so playing begins near the half and the value soon
  // exceeds 450.
  await position.click();
  await expect(page.getByRole('button', { name: 'Пауза' }).first()).toBeVisible();
  await expect.poll(async () => Number(await position.getAttribute('aria-valuenow'))).toBeGreaterThan(450);
  await position.press('Home');
  // Not compared with zero, because the recording plays on after the jump to its start.
  await expect.poll(async () => Number(await position.getAttribute('aria-valuenow'))).toBeLessThan(300);

  // Space presses the button again, although other keys write a message after a press of the mouse.
  const log = page.getByRole('log');
  // Searched within the log alone, since another button of this name can stand outside it while a
  // recording plays.
  await log.getByRole('button', { name: 'Пауза' }).click();
  await expect(log.getByRole('button', { name: 'Воспроизвести' })).toBeFocused();
  await page.keyboard.press('Space');
  await expect(log.getByRole('button', { name: 'Пауза' })).toBeVisible();

  await page.getByRole('button', { name: 'Распознать речь' }).click();
  await expect(page.getByText('Жду у павильона')).toBeVisible();
  // The loaded page has lost what it held in memory. The text must come back without a second
  // request, which the count of 1 confirms.
  await page.reload();
  await page.getByRole('button', { name: 'Распознать речь' }).click();
  await expect(page.getByText('Жду у павильона')).toBeVisible();
  expect(questions).toBe(1);

  await page.context().grantPermissions(['clipboard-read', 'clipboard-write']);
  // Copies the last message by way of selection and returns the clipboard. It waits until the
  // selection has ended, so that it can be called again.
  const copied = async () => {
    await page.locator('[data-msg-id]').last().click({ button: 'right' });
    await page.getByRole('menuitem', { name: 'Ещё действия' }).click();
    await page.getByRole('menuitem', { name: 'Выбрать сообщение' }).click();
    await page.getByRole('button', { name: 'Копировать' }).click();
    await expect(page.getByRole('heading', { name: 'Выбрано' })).toHaveCount(0);
    return page.evaluate(() => navigator.clipboard.readText());
  };
  expect(await copied()).toBe('Жду у павильона');
  // With the text hidden, the copy falls back to the label of a voice message.
  await page.getByRole('button', { name: 'Скрыть текст' }).click();
  expect(await copied()).toBe('🎤 Голосовое сообщение');
});

test('a press on the waveform of a recording selects it in silence while the user selects messages', async ({
  openAs,
  service,
}) => {
  const page = await openAs('gleb');
  const voice = await upload(page, 'sounds/pavilion.ogg', 'Запись.ogg', 'audio/ogg');
  await page.goto(await chatWith(service, [[{ ...voice, kind: 'voice', meta: { duration: 7 } }], [picture(1)]]));
  // Selects the picture, which is the last message. The press on the waveform must then raise the
  // count from 1 to 2.
  await page.locator('[data-msg-id]').last().click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Ещё действия' }).click();
  await page.getByRole('menuitem', { name: 'Выбрать сообщение' }).click();
  // The message takes the press, so Playwright would wait for the slider.
  await page.getByRole('slider', { name: 'Позиция голосового сообщения' }).click({ force: true });
  await expect(page.getByRole('heading', { name: 'Выбрано: 2' })).toBeVisible();
  // Not to be waited for: the recording is short.
  expect(await page.getByRole('button', { name: 'Пауза' }).count()).toBe(0);
});

test('whoever selects messages can swipe through an album by mouse', async ({ openAs, service }) => {
  const page = await openAs('gleb');
  await page.route('**/snapshot-*.webp', (route) => route.fulfill({ path: filePath('photos/lake.webp') }));
  // The second message serves only to start the selection, so the album itself is not selected
  // when the swipe begins.
  await page.goto(await chatWith(service, [[picture(1), picture(2)], [picture(3)]]));
  await page.locator('[data-msg-id]').last().click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Ещё действия' }).click();
  await page.getByRole('menuitem', { name: 'Выбрать сообщение' }).click();
  const album = page.getByRole('group', { name: /^Медиагруппа/ });
  const { x, y } = (await album.boundingBox()) ?? { x: 0, y: 0 };
  await page.mouse.move(x + 200, y + 100);
  await page.mouse.down();
  // Moves 100 to the left, which is enough for the next picture.
  await page.mouse.move(x + 100, y + 100, { steps: 3 });
  await page.mouse.up();
  await expect(album).toHaveAccessibleName('Медиагруппа: 2 из 2');
  // Still 1, so the swipe has not selected the album as a press would.
  await expect(page.getByRole('heading', { name: 'Выбрано: 1' })).toBeVisible();
});

test('a file is saved under its own name', async ({ openAs, service }) => {
  const page = await openAs('gleb');
  // Without this function the page has to save by an ordinary download, which Playwright can
  // observe.
  await page.addInitScript(() => Reflect.deleteProperty(window, 'showSaveFilePicker'));
  const drawing = await upload(page, 'documents/sign.pdf', 'a.pdf', 'application/pdf');
  // The name in the message differs from the uploaded "a.pdf", so the check shows which of the two
  // is used.
  await page.goto(await chatWith(service, [[{ ...drawing, name: 'Чертёж: вывески?.pdf' }]]));
  // Begins to listen before the click and is awaited after it, or a quick download could be
  // missed.
  const saved = page.waitForEvent('download');
  await page.getByRole('button', { name: 'Скачать файл' }).click();
  // The colon and the question mark each become an underscore, and the rest of the name stays.
  expect((await saved).suggestedFilename()).toBe('Чертёж_ вывески_.pdf');
  expect(await readFile(await (await saved).path())).toEqual(await readFile(filePath('documents/sign.pdf')));

  // In many offices, pages may not write into files.
  await page.evaluate(() => {
    // This picker stays open until the test sends "refuse", and then fails as it does where
    // writing is forbidden. The delay leaves time to open the menu in between.
    const showSaveFilePicker = () =>
      new Promise((_, reject) => addEventListener('refuse', () => reject(new DOMException('', 'NotAllowedError'))));
    Object.assign(window, { showSaveFilePicker });
  });
  const savedAgain = page.waitForEvent('download');
  await page.getByRole('button', { name: 'Скачать файл' }).click();
  await page.getByRole('navigation', { name: 'Разделы' }).getByRole('button', { name: 'Меню' }).click();
  const notes = page.getByRole('dialog', { name: 'Меню' }).getByRole('button', { name: 'Заметки' });
  await expect(notes).toBeVisible();
  // The refusal makes the page fall back to a download, now long after the press that asked for
  // it.
  await page.evaluate(() => dispatchEvent(new Event('refuse')));
  expect((await savedAgain).suggestedFilename()).toBe('Чертёж_ вывески_.pdf');
  // For the menu, a download that begins by itself is no press elsewhere.
  await notes.click();
});
