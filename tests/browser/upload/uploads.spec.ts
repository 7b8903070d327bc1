/*
 * Sends files through the real interface and breaks the way at chosen moments: by faults of the
 * service, reloads, lost files or a full storage. Most tests hold the upload first, act while it
 * is under way, then lift the fault and look at the result. What was sent has to arrive once, what
 * was cancelled or deleted has to stay away, and what cannot be completed has to be told or asked
 * about. The helpers at the top attach files through the file input or by a drop.
 */
import { copyFileSync, readFileSync, rmSync, truncateSync, writeFileSync } from 'node:fs';
import type { Page } from '@playwright/test';
import { article, editor, openChat } from '../support/app-parts.ts';
import { expect, test } from '../support/fixtures.ts';
import { imitateSafari, leaveKept, returnTo } from '../support/kept-page.ts';

const photo = (name: string) => `service/demo/files/photos/${name}.webp`;
const pictures = (page: Page, text: string) => article(page, text).getByRole('button', { name: 'Открыть фото' });
/**
 * Holds up to 20 parts for 30 seconds each, longer than the steps that need an upload under way.
 * Without it, small pictures would arrive before a test could act.
 */
const HOLD = { path: '^/parts/', method: 'PUT', delayMs: 30_000, times: 20 };

async function sendFiles(page: Page, text: string, files: string[]): Promise<void> {
  await attachFiles(page, text, files);
  await editor(page).press('Enter');
}

/**
 * Only prepares the message, for tests that do something between attaching and sending. It waits
 * until every file is listed, because an earlier Enter could send fewer.
 */
async function attachFiles(page: Page, text: string, files: string[]): Promise<void> {
  await page.getByRole('button', { name: 'Прикрепить' }).click();
  await page.locator('input[type=file]').last().setInputFiles(files);
  await expect(page.getByRole('list', { name: 'Вложения' }).getByRole('listitem')).toHaveCount(files.length);
  await editor(page).fill(text);
}

/**
 * Playwright can give real files only to a file input. So this makes one outside the page, moves
 * its files into a DataTransfer and drops that on the chat.
 */
async function dropFile(page: Page, file: string): Promise<void> {
  const input = await page.evaluateHandle(() => Object.assign(document.createElement('input'), { type: 'file' }));
  await input.setInputFiles(file);
  await input.evaluate(({ files }) => {
    const dataTransfer = new DataTransfer();
    for (const dropped of files ?? []) dataTransfer.items.add(dropped);
    const pane = document.querySelector('.main-pane');
    // The event bubbles, so that it also reaches a listener on an element around the pane.
    pane?.dispatchEvent(new DragEvent('drop', { bubbles: true, cancelable: true, dataTransfer }));
  });
}

test('an album is sent completely, although one file fails, one is removed and the page reloads', async ({
  openAs,
  service,
}) => {
  const [anna, lev] = await Promise.all([openAs('anna'), openAs('olshansky')]);
  await openChat(anna, 'Лев Ольшанский');
  await openChat(lev, 'Анна Вересова');
  await service.disturb({ path: '/multipart/init', status: 507, message: 'TEMP_STORAGE_FULL' });
  // With the remaining parts held, the album is still incomplete when a file is removed and the
  // page reloads.
  await service.disturb(HOLD);

  await sendFiles(lev, 'Выходные у воды', ['lake', 'sea', 'ferry', 'cat'].map(photo));
  await expect(pictures(lev, 'Выходные у воды')).toHaveCount(4);
  await expect(lev.getByText('На сервере временно недостаточно места')).toBeVisible();
  // People press twice. Here another file moves to the place of the removed one.
  await article(lev, 'Выходные у воды')
    .getByRole('button', { name: 'Отменить загрузку' })
    .last()
    .dblclick({ delay: 50 });
  // Four pictures less one: the second press of the double click must not remove the file that has
  // moved up.
  await expect(pictures(lev, 'Выходные у воды')).toHaveCount(3);

  await lev.reload();
  await expect(pictures(lev, 'Выходные у воды')).toHaveCount(3);
  // The receiver must see nothing yet, as a message goes out only when its files are complete.
  await expect(article(anna, 'Выходные у воды')).toHaveCount(0);
  await service.calm();
  let goOn = () => {};
  const isPressedTwice = new Promise<void>((resolve) => (goOn = resolve));
  // Keeps the parts back until the second press is made. Otherwise the upload could end first, and
  // the button to cancel would be gone before it is measured.
  await lev.route(/\/parts\//, (route) => isPressedTwice.then(() => route.continue()));
  await lev.getByRole('button', { name: 'Повторить', exact: true }).click();
  // At the second press, another button is here.
  const cancel = await lev.getByRole('button', { name: 'Отменить отправку сообщения' }).boundingBox();
  // Presses the bare position, 8 px inside the button, as a hand would that has not seen the
  // change. This must not cancel the message, so three pictures still arrive.
  await lev.mouse.click((cancel?.x ?? 0) + 8, (cancel?.y ?? 0) + 8);
  goOn();
  await expect(pictures(anna, 'Выходные у воды')).toHaveCount(3);
  await expect(lev.getByRole('button', { name: 'Отменить загрузку' })).toHaveCount(0);
});

test('the user’s own picture is still shown after a restart, even when nothing can be downloaded', async ({
  openAs,
}) => {
  const page = await openAs('igor');
  await openChat(page, 'Тимур Рахманов');
  await dropFile(page, photo('ferry'));
  await editor(page).fill('На память');
  await editor(page).press('Enter');
  const keptFiles = () =>
    page.evaluate(async () => (await (await caches.open('chat-media-v2')).keys()).map(({ url }) => url).join());
  // The cache has to hold the picture before the network is cut below. A reload before that would
  // test nothing but the speed of the cache.
  await expect.poll(keptFiles).toContain('ferry');
  await page.route(/\/media\/|\/api\/download/, (route) => route.abort());
  await page.reload();
  const image = article(page, 'На память').locator('img');
  // A broken image is still visible as an element, but its natural width is 0. Only a decoded
  // picture gives more.
  await expect.poll(() => image.evaluate((shown: HTMLImageElement) => shown.naturalWidth)).toBeGreaterThan(0);
});

test('a page that Safari keeps for “back” does not send what was cancelled on the next one', async ({
  openAs,
  service,
}) => {
  const left = await openAs('olshansky');
  const browser = left.context();
  await imitateSafari(browser);
  // The page was open before the imitation was set up, so it is loaded once more to run under it.
  await left.reload();
  await openChat(left, 'Глеб Осокин');
  await service.disturb(HOLD);
  await sendFiles(left, 'Вид с мыса', [photo('sea')]);
  await expect(left.getByRole('button', { name: 'Отменить загрузку' })).toBeVisible();
  await leaveKept(left);

  const next = await browser.newPage();
  // The second page belongs to the same browser and so shares its storage, where it finds the
  // unfinished message.
  await next.goto(left.url());
  await next.getByRole('button', { name: 'Отменить загрузку' }).click();
  await expect(article(next, 'Вид с мыса')).toHaveCount(0);
  // The service works again before the old page returns. If that page still meant to send, it
  // would now succeed, and the message would appear.
  await service.calm();
  await returnTo(left);
  await expect(article(left, 'Вид с мыса')).toHaveCount(0);
  await left.waitForTimeout(1500); // The upload would be over by now.
  await expect(article(next, 'Вид с мыса')).toHaveCount(0);
});

test('a cancelled upload also stops on the service, and does not come back', async ({ openAs, service }) => {
  const page = await openAs('olshansky');
  await openChat(page, 'Марина Снежина');
  await service.disturb(HOLD);
  // The wait begins before the files are sent, because a request made earlier than the wait would
  // be missed.
  const begun = page.waitForRequest((request) => request.method() === 'PUT' && request.url().includes('/parts/'));
  await sendFiles(page, 'Не туда', [photo('plan')]);
  // Before the first part is under way, there might be no upload on the service that could be
  // stopped.
  await begun;
  const dropped = page.waitForResponse(
    (reply) => reply.request().method() === 'DELETE' && reply.url().includes('/upload/multipart/'),
  );
  await page.getByRole('button', { name: 'Отменить загрузку' }).click();
  expect((await dropped).status()).toBe(200);
  await expect(article(page, 'Не туда')).toHaveCount(0);
  await page.reload();
  // Waits for the messages to load. On a page that is still empty, the next check would pass
  // without proving anything.
  await expect(page.getByRole('article').last()).toBeVisible();
  await expect(article(page, 'Не туда')).toHaveCount(0);
});

test('a failed message that was deleted does not come back, even when the page reloads at once', async ({
  openAs,
  service,
}) => {
  const page = await openAs('olshansky');
  await openChat(page, 'Глеб Осокин');
  // A text can fail only when the message is posted, a file already at its upload. The path of the
  // fault covers both, and 20 refusals leave room for repeated attempts.
  for (const [text, files] of [
    ['Без файла', []],
    ['С файлом', [photo('plan')]],
  ] as const) {
    await service.disturb({ method: 'POST', path: '/messages$|upload', status: 403, times: 20 });
    if (files.length > 0) await attachFiles(page, text, [...files]);
    else await editor(page).fill(text);
    await editor(page).press('Enter');
    await expect(article(page, text).getByRole('button', { name: 'Повторить' }).first()).toBeVisible();
    await page.waitForTimeout(1000); // Long enough for the device to store the messages of the chat.
    await article(page, text).getByText(text).click({ button: 'right' });
    await page.getByRole('menuitem', { name: 'Удалить' }).click();
    await page.getByRole('dialog').getByRole('button', { name: 'Удалить' }).click();
    await expect(article(page, text)).toHaveCount(0);
    // The reload follows at once, so a deletion that is only planned for later would be lost, and
    // the message would return from the store.
    await page.reload();
    await expect(page.getByRole('article').last()).toBeVisible();
    await expect(article(page, text)).toHaveCount(0);
    // Ends the refusals of this round, so that they do not add up with those of the next.
    await service.calm();
  }
});

test('a picture has its final size and address from the first frame, even after it was sent', async ({ openAs }) => {
  const page = await openAs('olshansky');
  await openChat(page, 'Игорь Ладогин');
  await page.evaluate(() => {
    // A set keeps each look once, however many frames show it. Only changes make it grow.
    const looks = new Set<string>();
    Object.assign(window, { looks });
    // Starts before the picture is dropped, and looks again after every frame, so that even a jump
    // of a single frame is noted.
    const look = () => {
      const row = [...document.querySelectorAll('[role=article]')].find((one) => one.textContent?.includes('Цапля'));
      const address = row?.querySelector('img[src]')?.getAttribute('src');
      if (row) looks.add(`${row.clientHeight} px high`);
      if (address) looks.add(address);
      // This runs after the frame has been painted.
      requestAnimationFrame(() => setTimeout(look));
    };
    look();
  });
  await dropFile(page, photo('heron'));
  await editor(page).fill('Цапля');
  await editor(page).press('Enter');
  await expect(article(page, 'Цапля').getByRole('button', { name: 'Отменить загрузку' })).toHaveCount(0);
  // Both buttons are gone only when the file is uploaded and the message is sent.
  await expect(article(page, 'Цапля').getByRole('button', { name: 'Отменить отправку сообщения' })).toHaveCount(0);
  // Gives a late change time to show, such as the local address being replaced by that of the
  // service.
  await page.evaluate(() => new Promise((resolve) => setTimeout(resolve, 1500)));
  // One height and one address make 2. A row that grows, or a picture that changes its source,
  // would add a third entry.
  expect(await page.evaluate(() => [...(window as unknown as { looks: Set<string> }).looks])).toHaveLength(2);
});

test('the viewer and an answer stay with the user’s own photo while it is being sent', async ({ openAs, service }) => {
  const page = await openAs('olshansky');
  await openChat(page, 'Игорь Ладогин');
  // Delays the message but not its file, so the photo stays on its way with a temporary id for as
  // long as the test needs.
  await service.disturb({ method: 'POST', path: '/messages$', delayMs: 60_000 });
  await dropFile(page, photo('heron'));
  await editor(page).fill('Цапля');
  await editor(page).press('Enter');
  const row = article(page, 'Цапля');
  await row.click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Ответить' }).click();
  await row.getByRole('button', { name: 'Открыть фото' }).click();
  await expect(page.getByRole('dialog')).toBeVisible();
  await service.letGo();
  // An id of digits alone comes from the service. From here on, the row is no longer the one on
  // which the viewer and the answer began.
  await expect(row).toHaveAttribute('data-msg-id', /^\d+$/);
  await page.waitForTimeout(300);
  await expect(page.getByRole('dialog')).toBeVisible();
  // Escape closes the viewer alone. The answer that was begun before it must still be there.
  await page.keyboard.press('Escape');
  await expect(page.getByRole('button', { name: 'Отменить ответ' })).toBeVisible();
});

test('who answers a photo on its way and then searches goes on searching when it arrives', async ({
  openAs,
  service,
}) => {
  const page = await openAs('olshansky');
  await openChat(page, 'Игорь Ладогин');
  await service.disturb({ method: 'POST', path: '/messages$', delayMs: 60_000 });
  await dropFile(page, photo('heron'));
  await editor(page).fill('Цапля');
  await editor(page).press('Enter');
  const row = article(page, 'Цапля');
  await row.click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Ответить' }).click();
  // Waits until the answer has taken the focus. If this came later, it could take the focus from
  // the search for a reason that is not tested here.
  await expect(editor(page)).toBeFocused();
  await page.getByRole('button', { name: 'Поиск', exact: true }).click();
  const search = page.getByPlaceholder('Поиск: чаты, пользователи, группы, каналы');
  await search.fill('Мар');
  await service.letGo();
  await expect(row).toHaveAttribute('data-msg-id', /^\d+$/);
  await page.waitForTimeout(300);
  // The answer is tied to the message, whose id has just changed. Updating it must not pull the
  // focus back into the editor.
  await expect(search).toBeFocused();
});

test('after a restart, the user hears once of a photo that was not sent, although a newer text was', async ({
  openAs,
  service,
}) => {
  const page = await openAs('olshansky');
  await openChat(page, 'Ольга Лунина');
  await service.disturb(HOLD);
  const isUnderWay = page.waitForRequest(/\/parts\//);
  await sendFiles(page, 'Чек', [photo('plan')]);
  await isUnderWay;
  await editor(page).fill('Это за декабрь');
  await editor(page).press('Enter');
  // The mark proves that the text has overtaken the photo, whose parts are still held.
  await expect(article(page, 'Это за декабрь').getByRole('img', { name: /Отправлено|Доставлено/ })).toBeVisible();
  const news = page.getByText(/^Не удалось загрузить файл.*Загрузка была прервана/);
  // Loads the whole app anew, which breaks off the upload. The first start has to tell of it.
  await page.goto('/m');
  await expect(news).toBeVisible();
  await page.reload();
  // Once the messages are shown and another second has passed, a repeated notice would have had
  // its chance to appear.
  await expect(page.getByText('Это за декабрь')).toBeVisible();
  await page.waitForTimeout(1000);
  await expect(news).toHaveCount(0);
});

test('after a reload, the user is asked again for a file that was too large to store', async ({ openAs, service }) => {
  const page = await openAs('olshansky');
  await openChat(page, 'Ольга Лунина');
  const film = test.info().outputPath('Съёмка.bin');
  writeFileSync(film, '');
  // Extends the empty file to 60 MiB, which is 62,914,560 bytes, without building them in memory.
  truncateSync(film, 60 * 1024 * 1024);
  await service.disturb(HOLD);
  await sendFiles(page, 'Вся съёмка', [film]);
  await expect(article(page, 'Вся съёмка')).toBeVisible();
  await page.reload();
  await service.calm();
  // The wait begins early, since the window to choose a file opens during the clicks below.
  const chooser = page.waitForEvent('filechooser');
  await article(page, 'Вся съёмка').getByRole('button', { name: 'Повторить', exact: true }).click();
  await expect(page.getByRole('dialog')).toContainText('«Съёмка.bin». Выберите его ещё раз');
  await page.getByRole('button', { name: 'Выбрать', exact: true }).click();
  await (await chooser).setFiles(film);
  await expect(page.getByRole('button', { name: 'Скачать файл' })).toBeVisible();
  // With neither button left, nothing is under way or failed: the chosen file has completed the
  // old message.
  await expect(article(page, 'Вся съёмка').getByRole('button', { name: /Повторить|Отменить/ })).toHaveCount(0);
});

for (const moment of ['before a restart', 'before its turn to be read'] as const) {
  test(`the user is asked again for a photo that the phone has deleted ${moment}`, async ({
    openAs,
    openShellAs,
    service,
  }) => {
    const olga = await openAs('olga');
    await openChat(olga, 'Лев Ольшанский');
    const heron = readFileSync(photo('heron'));
    const { page, shell } = await openShellAs('olshansky', {
      prepare: ({ phone }) => {
        // The file exists only in the imitated phone, so that the test can delete it there as a
        // system does that clears its cache.
        phone.files.set('/CACHE/heron.webp', heron);
        const path = 'file:///CACHE/heron.webp';
        phone.filesToPick = [{ path, name: 'heron.webp', mimeType: 'image/webp', size: heron.length }];
      },
    });
    await openChat(page, 'Ольга Лунина');
    await page.getByRole('button', { name: 'Прикрепить' }).click();
    await page.getByRole('button', { name: 'Выбрать фото и видео' }).click();
    await page.getByRole('button', { name: /Добавить выбранное/ }).click();
    await editor(page).fill('Цапля');
    // The file is read after this answer.
    await service.disturb({ path: '/multipart/init', delayMs: 60_000 });
    const isUnderWay = page.waitForRequest(/\/multipart\/init/);
    await page.getByRole('button', { name: 'Отправить', exact: true }).click();
    await isUnderWay;
    shell.phone.files.delete('/CACHE/heron.webp');
    // After a restart, the app has to notice the loss from what it has stored. Without one, the
    // running upload goes on and finds no file when its turn comes.
    if (moment === 'before a restart') await page.reload();
    await service.calm();
    // Lifting the fault serves the requests to come. The one that is already waiting is released
    // here.
    await service.letGo();
    const chooser = page.waitForEvent('filechooser');
    await article(page, 'Цапля').getByRole('button', { name: 'Повторить', exact: true }).click();
    await expect(page.getByRole('dialog')).toContainText('«heron.webp». Выберите его ещё раз');
    await page.getByRole('button', { name: 'Выбрать', exact: true }).click();
    await (await chooser).setFiles(photo('heron'));
    // Exactly one picture: the new choice fills the old message and does not send a second one.
    await expect(pictures(olga, 'Цапля')).toHaveCount(1);
  });
}

test('the browser asks before it closes a page that has not stored what was just sent', async ({ openAs }) => {
  const page = await openAs('olshansky');
  await openChat(page, 'Глеб Осокин');
  let hasAsked = false;
  // Without a listener, Playwright would answer the question itself, and the test would not learn
  // of it. With one, the dialog has to be accepted here, or the reload would wait forever.
  page.on('dialog', (dialog) => {
    hasAsked = true;
    void dialog.accept();
  });
  // A slow connection: until the page reloads, the code that stores files does not arrive.
  const asksForCode = new Promise<void>((resolve) => void page.route(/queue-operations/, () => resolve()));
  await sendFiles(page, 'Вид с мыса', [photo('sea')]);
  // The page has asked for the code and gets no answer, as the route neither continues nor fulfils
  // the request. So nothing can be stored yet.
  await asksForCode;
  await page.reload();
  expect(hasAsked).toBe(true);
  // The text is back in the editor and not among the messages: it is neither lost nor there twice.
  await expect(editor(page)).toHaveValue('Вид с мыса');
  await expect(article(page, 'Вид с мыса')).toHaveCount(0);

  // Now the code arrives and the message can be stored. After the next reload, the message is
  // there and the editor is empty, the opposite of before.
  await page.unroute(/queue-operations/);
  await editor(page).press('Enter');
  await expect(article(page, 'Вид с мыса')).toHaveCount(1);
  await page.reload();
  await expect(article(page, 'Вид с мыса')).toHaveCount(1);
  await expect(editor(page)).toHaveValue('');
});

test('with a full storage, the browser asks before it closes a page with a failed upload', async ({
  openAs,
  service,
}) => {
  const page = await openAs('olshansky');
  await openChat(page, 'Глеб Осокин');
  // Refuses the parts here and the other upload requests below, so that no way to upload is left.
  await service.disturb({ method: 'PUT', path: '^/parts/', status: 403, times: 200 });
  await service.disturb({ method: 'POST', path: 'upload', status: 403, times: 200 });
  await attachFiles(page, 'Вид с мыса', [photo('sea')]);
  await page.evaluate(() => {
    // Fills the storage to the last character. It starts with 1,048,576 characters and halves the
    // size whenever they no longer fit: 524,288, then 262,144, down to 1. After that fails as
    // well, the size becomes 0 and the loop ends.
    for (let size = 1 << 20, index = 0; size >= 1; index += 1) {
      try {
        localStorage.setItem(`full-${index}`, 'x'.repeat(size));
      } catch {
        size >>= 1;
      }
    }
  });
  await editor(page).press('Enter');
  await expect(article(page, 'Вид с мыса').getByRole('button', { name: 'Повторить' }).first()).toBeVisible();
  const asked = page.waitForEvent('dialog');
  // Not awaited yet: the reload cannot finish before the question is answered, and the answer
  // comes only on the next line.
  const reload = page.reload();
  await (await asked).accept();
  await reload;
});

test('the first messages to a person stay in the chat list, although the page closes before the chat exists', async ({
  openAs,
  service,
}) => {
  // The address names a person and not a chat, because no chat with this person exists yet.
  const page = await openAs('olshansky', { path: '/m/peer:41' });
  // The chat cannot be created, so both messages have to wait on the device and survive the reload
  // there.
  await service.disturb({ method: 'POST', path: '/chats/private', status: 503, times: 20 });
  await editor(page).fill('Здравствуйте!');
  await editor(page).press('Enter');
  await sendFiles(page, 'Это наш причал', [photo('ferry')]);
  await expect(article(page, 'Это наш причал')).toBeVisible();
  await page.reload();
  await service.calm();
  await page.goto('/m');
  await expect(page.locator('.list-pane').getByText('Это наш причал')).toBeVisible();
  await page.waitForTimeout(300); // Before, a press would be meant for the list from before the new chat.
  await page.locator('.list-pane').getByText('Это наш причал').click();
  // The number in the address shows that the chat has been created meanwhile.
  await expect(page).toHaveURL(/\/m\/\d+$/);
  // Each message appears once, although sending may have been tried several times.
  await expect(article(page, 'Здравствуйте!')).toHaveCount(1);
  await expect(article(page, 'Это наш причал')).toHaveCount(1);
});

test('a file that was deleted after sending is uploaded from its copy, or asked for', async ({
  playwright,
  launchOptions,
  service,
}) => {
  // The other tests use private windows. There the browser makes no copies of files.
  const profile = test.info().outputPath('profile');
  const context = await playwright.chromium.launchPersistentContext(profile, {
    ...launchOptions,
    baseURL: service.url,
    serviceWorkers: 'block',
  });
  // The request shares its cookies with the pages of this browser, so the page below opens signed
  // in.
  await context.request.post('/__control/sign-in', { data: { login: 'olshansky' } });
  const page = await context.newPage();
  await page.goto('/m');
  await openChat(page, 'Тимур Рахманов');
  const picture = test.info().outputPath('heron.webp');
  const film = test.info().outputPath('Закат.bin');
  copyFileSync(photo('heron'), picture);
  writeFileSync(film, '');
  truncateSync(film, 60 * 1024 * 1024);

  await attachFiles(page, 'Цапля на закате', [picture, film]);
  // Offline, nothing can be uploaded from the original files before they are deleted.
  await page.context().setOffline(true);
  await editor(page).press('Enter');
  // Leaves time to copy the small picture. The film of 60 MiB gets no copy, so it is the file
  // reported missing below.
  await page.waitForTimeout(500);
  rmSync(picture);
  rmSync(film);
  await page.context().setOffline(false);
  await expect(page.getByText('Локальный файл недоступен').first()).toBeVisible();
  await expect(page.getByText(/Нет сети|Нет связи/)).toHaveCount(0);
  // The message goes out without the film.
  await article(page, 'Цапля на закате').getByRole('button', { name: 'Отменить загрузку' }).last().click();
  await expect(article(page, 'Цапля на закате').getByRole('button', { name: /Повторить|Отменить/ })).toHaveCount(0);
  // One file of two has arrived: the picture, read from its copy.
  await expect(article(page, 'Цапля на закате').getByRole('button', { name: 'Скачать файл' })).toHaveCount(1);
  // This browser was launched by the test itself, so the test also has to close it.
  await context.close();
});
