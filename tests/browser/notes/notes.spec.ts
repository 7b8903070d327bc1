import type { Page } from '@playwright/test';
import { expect, test } from '../support/fixtures.ts';
import { imitateSafari, leaveKept, returnTo } from '../support/kept-page.ts';
import { openWithSecondAccount, userOnScreen } from '../support/phone-accounts.ts';

const NOTES = '/m?open=notes';
const bodyOf = (page: Page) => page.getByRole('textbox', { name: 'Текст заметки' });
const titleOf = (page: Page) => page.getByLabel('Заголовок заметки');
const noteIn = (page: Page, name: string) => page.getByRole('listitem').filter({ hasText: name });

/** A new note gives the focus to its text a moment later. Words that come sooner would go there. */
async function beginNote(page: Page, title: string): Promise<void> {
  await page.getByTitle('Новая заметка').click();
  await expect(bodyOf(page)).toBeFocused();
  await titleOf(page).fill(title);
}

/** The notes on the service. */
const storedNotes = (page: Page): Promise<{ id: number; title: string; body: string; reminder: unknown }[]> =>
  page.evaluate(async () => (await (await fetch('/api/products/notes?limit=100')).json()).notes);

async function remindOfTrain(page: Page): Promise<void> {
  await beginNote(page, 'Поезд');
  await page.getByTitle('Напоминание', { exact: true }).click();
  await page.getByRole('button', { name: 'Сохранить' }).click();
  await expect.poll(async () => (await storedNotes(page))[0]?.reminder).toBeTruthy();
}

test('a note written offline survives a reload, and arrives once with its formatting', async ({ openAs }) => {
  const page = await openAs('vera', { path: NOTES });
  await page.route('**/api/products/notes**', (route) => route.abort());
  await page.getByTitle('Новая заметка').click();
  await expect(bodyOf(page)).toBeFocused();
  await page.keyboard.type('2 < 3, и это ');
  await page.getByTitle('Жирный').click();
  await page.keyboard.type('важно');
  await expect(page.getByTitle('Жирный')).toHaveAttribute('aria-pressed', 'true');
  await titleOf(page).fill('В поезде');

  await page.goto(NOTES);
  await noteIn(page, 'В поезде').getByRole('button').first().click();
  await expect(bodyOf(page)).toHaveText('2 < 3, и это важно');
  await bodyOf(page).click();
  await page.unroute('**/api/products/notes**');
  // Escape closes one thing at a time.
  await page.getByTitle('Цвет заметки').press('Enter');
  await page.keyboard.press('Escape');
  await expect(page.getByTitle('Цвет заметки')).toBeFocused();
  await page.keyboard.press('Escape');
  await expect(noteIn(page, 'В поезде').getByRole('button').first()).toBeFocused();
  await noteIn(page, 'В поезде').getByTitle('Закрепить').click();
  await expect(page.getByText('Закреплённые')).toBeVisible();
  await expect
    .poll(async () => (await storedNotes(page)).filter(({ title }) => title === 'В поезде').map(({ body }) => body))
    .toEqual(['<p>2 &lt; 3, и это <strong>важно</strong></p>']);

  await noteIn(page, 'В поезде').getByTitle('Удалить').click();
  const question = page.getByRole('dialog', { name: 'Удалить заметку?' }).filter({ hasText: 'В поезде' });
  await question.getByRole('button', { name: 'Удалить' }).click();
  // The list has not loaded yet.
  await page.getByRole('button', { name: 'Повторить' }).click();
  await expect(page.getByText('Нет заметок')).toBeVisible();
  await expect.poll(() => storedNotes(page)).toEqual([]);
});

test('Tab leads from the title to the text, then to the formats, and back', async ({ openAs }) => {
  const page = await openAs('vera', { path: NOTES });
  await beginNote(page, 'Купить');
  await page.keyboard.press('Tab');
  await page.keyboard.type('чай и');
  await expect(bodyOf(page)).toHaveText('чай и');
  await page.keyboard.press('Tab');
  await expect(page.getByTitle('Отменить')).toBeFocused();
  await page.keyboard.press('Tab');
  await expect(page.getByTitle('Жирный')).toBeFocused();
  await page.keyboard.press('Enter');
  await expect(bodyOf(page)).toBeFocused();
  await page.keyboard.type(' соль');
  await expect(bodyOf(page).locator('strong')).toHaveText(' соль');
  await page.keyboard.press('Shift+Tab');
  await expect(titleOf(page)).toBeFocused();
});

test('the line that is written in a long note is in view, and so are its formats', async ({ openAs }) => {
  const page = await openAs('vera', { path: NOTES });
  await beginNote(page, 'Детство');
  await bodyOf(page).focus();
  await page.keyboard.insertText(Array.from({ length: 40 }, (_, index) => `Абзац ${index}`).join('\n'));
  await page.keyboard.press('Control+End');
  for (let line = 0; line < 30; line += 1) await page.keyboard.press('ArrowUp');
  await page.keyboard.type('Вот');
  const readAtCaret = () =>
    page.evaluate(() => {
      const { left = 0, top = 0 } = getSelection()?.getRangeAt(0).getBoundingClientRect() ?? {};
      return document.elementFromPoint(left, top + 2)?.textContent;
    });
  await expect.poll(readAtCaret).toContain('Вот');
  // With a zoom of 200 %, the header scrolls away, and the formats take its place.
  await page.setViewportSize({ width: 640, height: 400 });
  const placeOfFormats = async () => (await page.getByRole('toolbar').boundingBox())?.y;
  await expect.poll(placeOfFormats).toBe(0);
});

test('an open note shows changes from another page', async ({ openAs }) => {
  const page = await openAs('pavel', { path: NOTES });
  await page.getByTitle('Новая заметка').click();
  await bodyOf(page).fill('первое');
  await expect.poll(() => storedNotes(page)).toHaveLength(1);
  const other = await page.context().newPage();
  await other.goto(NOTES);
  await noteIn(other, 'первое').getByRole('button').first().click();
  await bodyOf(other).fill('второе');
  await expect(bodyOf(page)).toHaveText('второе');
  // This page has made no changes of its own, so there is nothing to undo.
  await expect(other.getByTitle('Отменить')).toBeEnabled();
  await bodyOf(page).press('End');
  await page.keyboard.type('!');
  await page.keyboard.press('Control+z');
  await expect(bodyOf(page)).toHaveText('второе');
});

test('another tab leaves words to the one where they are written, until that one has closed', async ({ openAs }) => {
  const page = await openAs('pavel', { path: NOTES });
  const other = await page.context().newPage();
  // Its next attempt then falls into the present.
  await other.clock.install({ time: Date.now() - 9000 });
  const sent: string[] = [];
  other.on('request', (request) => {
    if (request.method() !== 'GET' && request.url().includes('/products/notes')) sent.push(request.method());
  });
  const loading = other.waitForResponse('**/api/products/notes?**');
  await other.goto(NOTES);
  await loading;
  await page.route('**/api/products/notes**', (route) => route.abort());
  await beginNote(page, 'Дом');
  await bodyOf(page).fill('стоял');
  await expect(noteIn(other, 'стоял')).toBeVisible();
  await other.clock.runFor(10_000);
  await bodyOf(page).fill('стоял у воды');
  await expect(noteIn(other, 'стоял у воды')).toBeVisible();

  await page.close();
  await other.clock.runFor(20_000);
  await expect.poll(() => storedNotes(other)).toMatchObject([{ title: 'Дом', body: '<p>стоял у воды</p>' }]);
  expect(sent).toEqual(['POST']);
});

test('a note that is open on two devices keeps what is written on both', async ({ openAs }) => {
  const laptop = await openAs('pavel', { path: NOTES });
  await laptop.getByTitle('Новая заметка').click();
  await bodyOf(laptop).fill('хлеб');
  await titleOf(laptop).fill('Купить');
  const phone = await openAs('pavel', { path: NOTES });
  const body = async () => (await storedNotes(phone)).find(({ title }) => title === 'Купить')?.body;
  await expect.poll(body).toBe('<p>хлеб</p>');
  await noteIn(phone, 'Купить').getByRole('button').first().click();

  // Both write before either has heard of the other. They save one after the other: of two texts that arrive at the same
  // moment, the service keeps only the later one.
  await laptop.context().setOffline(true);
  await bodyOf(phone).press('Control+End');
  await phone.keyboard.type('\nсоль');
  await bodyOf(laptop).press('Control+End');
  await laptop.keyboard.type(' и масло');
  await expect.poll(body).toBe('<p>хлеб</p><p>соль</p>');
  await laptop.context().setOffline(false);
  await expect.poll(body).toBe('<p>хлеб и масло</p><p>соль</p>');
  // Neither window loses the focus, and the cursors stay in their places.
  await expect(bodyOf(laptop)).toHaveText('хлеб и маслосоль', { timeout: 15_000 });
  await expect(bodyOf(phone)).toHaveText('хлеб и маслосоль', { timeout: 15_000 });
  await laptop.keyboard.type('! ');
  await expect(bodyOf(phone)).toHaveText('хлеб и масло! соль');
  await phone.keyboard.type('?');
  // The space at the end stays too, for the next word.
  await expect(bodyOf(laptop)).toHaveText('хлеб и масло! соль?');
  await laptop.keyboard.type('Сыр');
  await expect.poll(body).toBe('<p>хлеб и масло! Сыр</p><p>соль?</p>');
});

test('a word that is being typed stays whole when the text of another device arrives', async ({ openAs }) => {
  const page = await openAs('pavel', { path: NOTES });
  await page.getByTitle('Новая заметка').click();
  await bodyOf(page).fill('хлеб');
  const body = async () => (await storedNotes(page))[0]?.body;
  await expect.poll(body).toBe('<p>хлеб</p>');
  const [note] = await storedNotes(page);
  const written = '<p>хлеб белый</p><p>соль</p>';
  await page.request.patch(`/api/products/notes/${note?.id}`, { data: { body: written } });
  await bodyOf(page).press('Control+End');
  await page.keyboard.type(' сы');
  await expect(bodyOf(page)).toHaveText('хлеб белый сысоль');
  await page.keyboard.type('р');
  await expect.poll(body).toBe('<p>хлеб белый сыр</p><p>соль</p>');
});

test('nothing that two devices write in one note is lost over a bad line', async ({ openAs }) => {
  const laptop = await openAs('pavel');
  const data = { clientId: 'list', title: 'Купить', body: '<p>хлеб</p><p>чай</p>' };
  await laptop.request.post('/api/products/notes', { data });
  const phone = await openAs('pavel', { path: NOTES });
  const openNote = async (page: Page, key: string) => {
    await page.goto(NOTES);
    await noteIn(page, 'Купить').getByRole('button').first().click();
    await bodyOf(page).press(key);
  };
  await openNote(laptop, 'Control+End');
  await openNote(phone, 'Control+Home');

  const faults = ['lost answer', 'none', 'refusal', 'late answer'];
  let calls = 0;
  await laptop.route('**/api/products/notes**', async (route) => {
    const fault = faults[(calls += 1) % faults.length];
    if (fault === 'refusal') return route.fulfill({ status: 503, json: {} });
    const response = await route.fetch();
    if (fault === 'lost answer') return route.abort();
    if (fault === 'late answer') await new Promise((resolve) => setTimeout(resolve, 2000));
    await route.fulfill({ response });
  });
  // Each word is saved by itself.
  const write = async (page: Page, words: string[]) => {
    for (const word of words) {
      await page.keyboard.type(word);
      await page.waitForTimeout(1000);
    }
  };
  await write(laptop, [' соль', ' сыр']);
  await write(phone, ['рис ', 'лук ']);
  await write(laptop, [' мёд', ' сок']);
  await write(phone, ['мак ']);
  await laptop.keyboard.type(' лёд');
  await laptop.goto('about:blank');
  await write(phone, ['суп ']);
  await laptop.unrouteAll({ behavior: 'ignoreErrors' });
  await openNote(laptop, 'Control+End');
  for (const page of [laptop, phone]) {
    await expect(bodyOf(page)).toHaveText('рис лук мак суп хлебчай соль сыр мёд сок лёд', { timeout: 40_000 });
  }
});

test('words typed right before the page closes arrive, and so does what another device has just written', async ({
  openAs,
}) => {
  const laptop = await openAs('pavel', { worker: true });
  await laptop.evaluate(() => navigator.serviceWorker.ready);
  const data = { clientId: 'list', title: 'Купить', body: '<p>хлеб</p><p>чай</p>' };
  const { note } = await (await laptop.request.post('/api/products/notes', { data })).json();
  await laptop.goto(NOTES);
  await noteIn(laptop, 'Купить').getByRole('button').first().click();
  await bodyOf(laptop).press('Control+End');
  const written = { title: 'На дачу', body: '<p>хлеб и соль</p><p>чай</p>' };
  await laptop.request.patch(`/api/products/notes/${note.id}`, { data: written });
  await laptop.keyboard.type(' и сыр');
  await laptop.goto('about:blank');

  const phone = await openAs('pavel');
  const body = async () => (await storedNotes(phone)).map((stored) => [stored.title, stored.body]);
  await expect.poll(body).toEqual([['На дачу', '<p>хлеб и соль</p><p>чай и сыр</p>']]);

  // The laptop has never heard that its words arrived, but must not bring the note back.
  await phone.request.delete(`/api/products/notes/${note.id}`);
  await laptop.goto(NOTES);
  await expect(laptop.getByText('Нет заметок')).toBeVisible();
  expect(await storedNotes(phone)).toEqual([]);
});

test('an emoji is deleted as a whole, and the next words keep its format', async ({ openAs }) => {
  const page = await openAs('vera', { path: NOTES });
  await page.getByTitle('Новая заметка').click();
  await expect(bodyOf(page)).toBeFocused();
  await page.keyboard.press('Control+b');
  await page.keyboard.insertText('🇷🇺👨‍👩‍👧‍👦');
  await page.keyboard.press('Backspace');
  await expect(bodyOf(page)).toHaveText('🇷🇺');
  await page.keyboard.press('Backspace');
  await page.keyboard.type('Важно');
  await expect(bodyOf(page).locator('strong')).toHaveText('Важно');
});

test('a page that Safari keeps for “back” does not hold up the notes of the others', async ({ openAs }) => {
  const left = await openAs('vera');
  const browser = left.context();
  await imitateSafari(browser);
  await left.goto(NOTES);
  await left.route('**/api/products/notes', (route) => (route.request().method() === 'GET' ? route.continue() : null));
  const sending = left.waitForRequest((request) => request.method() === 'POST' && request.url().endsWith('/notes'));
  await beginNote(left, 'Первая');
  await sending;

  const waiting = await browser.newPage();
  await waiting.goto(NOTES);
  const countWaiting = () => left.evaluate(async () => (await navigator.locks.query()).pending?.length);
  await expect.poll(countWaiting).toBe(1);
  await leaveKept(waiting);
  await expect.poll(countWaiting).toBe(0);
  await leaveKept(left);

  const next = await browser.newPage();
  await next.goto(NOTES);
  await beginNote(next, 'Вторая');
  const titles = async () =>
    (await storedNotes(next)).map(({ title }) => title).filter((title) => /^(?:Перв|Втор|Треть)/.test(title));
  await expect.poll(titles).toEqual(expect.arrayContaining(['Первая', 'Вторая']));
  await left.unroute('**/api/products/notes');
  await returnTo(left);
  await titleOf(next).fill('Третья');
  await expect.poll(titles).toEqual(expect.arrayContaining(['Первая', 'Третья']));
  expect(await titles()).toHaveLength(2);
});

test('a note that the service refuses keeps its text and says why', async ({ openAs }) => {
  const page = await openAs('vera', { path: NOTES });
  await page.getByTitle('Новая заметка').click();
  await bodyOf(page).fill('а'.repeat(200_000));
  await expect(page.getByRole('alert')).toHaveText(/Не сохранено: Текст заметки: не больше 200.000 знаков/);
  await page.goto(NOTES);
  await expect(noteIn(page, 'ааа')).toContainText('Не сохранено');
  await noteIn(page, 'ааа').getByRole('button').first().click();
  await bodyOf(page).fill('коротко');
  await expect(page.getByRole('alert')).toBeHidden();
});

const paste = (page: Page, html: string) =>
  bodyOf(page).evaluate((editor, pasted) => {
    const clipboardData = new DataTransfer();
    clipboardData.setData('text/html', pasted);
    editor.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }));
  }, html);

test('a pasted text keeps its formats, which other programs write as styles', async ({ openAs }) => {
  const page = await openAs('gleb', { path: NOTES });
  await page.getByTitle('Новая заметка').click();
  await paste(page, '<span style="font-weight:700">Важно:</span> <span style="font-style:italic">завтра</span>');
  await expect(bodyOf(page).locator('strong')).toHaveText('Важно:');
  await expect(bodyOf(page).locator('em')).toHaveText('завтра');
});

test('a pasted table becomes a line for each row, with its cells apart', async ({ openAs }) => {
  const page = await openAs('gleb', { path: NOTES });
  await page.getByTitle('Новая заметка').click();
  const row = (...cells: string[]) => `<tr>${cells.map((cell) => `<td data-of="a>b">${cell}</td>`).join('')}</tr>`;
  await paste(
    page,
    `<table><tbody>${row('12.01', 'Калинка', '<b>Оля</b>')}${row('14.01', '', 'Пётр')}</tbody></table>`,
  );
  const lines = () => bodyOf(page).getByRole('paragraph').allTextContents();
  await expect.poll(lines).toEqual(['12.01\tКалинка\tОля', '14.01\t\tПётр']);
  await expect(bodyOf(page).locator('strong')).toHaveText('Оля');

  await bodyOf(page).press('ControlOrMeta+a');
  await paste(page, `<table>${row('<p>12.01</p>', '<p>Калинка</p>\n')}</table>`);
  await expect.poll(lines).toEqual(['12.01', 'Калинка']);
});

test('a list that is copied from a note keeps its numbers, line by line', async ({ openAs }) => {
  const page = await openAs('gleb', { path: NOTES });
  await page.getByTitle('Новая заметка').click();
  await paste(
    page,
    '<p>Взять<br>с собой:</p><ol start="3"><li>соль</li><li>воду <b>и хлеб</b></li></ol><ul><li>нож</li></ul>',
  );
  const copied = () =>
    bodyOf(page).evaluate((editor) => {
      const clipboardData = new DataTransfer();
      editor.dispatchEvent(new ClipboardEvent('copy', { clipboardData, bubbles: true, cancelable: true }));
      return clipboardData.getData('text/plain').trim();
    });
  await page.keyboard.press('ControlOrMeta+a');
  await expect.poll(copied).toBe('Взять\nс собой:\n\n3. соль\n4. воду и хлеб\n- нож');
  await bodyOf(page).getByText('и хлеб').dblclick();
  await expect.poll(copied).toBe('хлеб');
  // Down to the next line, of which nothing is selected.
  await page.keyboard.press('Home');
  await page.keyboard.press('Shift+ArrowDown');
  await expect.poll(copied).toBe('воду и хлеб');
});

test('a link in a note keeps only its address, also a pasted one', async ({ openAs }) => {
  const page = await openAs('gleb');
  const trick = (name: string) =>
    `<p id="a" class="cover" style="position:fixed"><a href="https://${name}.example/" id="a" class="cover" style="position:fixed" target="_top" title="a" onclick="a()">${name}</a></p>`;
  const data = { clientId: 'trick', title: 'Подарок', body: trick('stored') };
  await page.request.post('/api/products/notes', { data });
  await page.goto(NOTES);
  await noteIn(page, 'Подарок').getByRole('button').first().click();
  await bodyOf(page).press('Control+End');
  await paste(page, trick('pasted'));
  const link = (name: string) =>
    `<a target="_blank" rel="noopener noreferrer nofollow" href="https://${name}.example/">${name}</a>`;
  await expect.poll(async () => (await storedNotes(page))[0]?.body).toBe(`<p>${link('stored')}${link('pasted')}</p>`);
});

test('a link in a note that names another site than its own asks before it opens', async ({ openAs }) => {
  const page = await openAs('gleb');
  const body = '<p><a href="https://olha.example/x">https://bank.example</a></p>';
  await page.request.post('/api/products/notes', { data: { clientId: 'link', title: 'Подарок', body } });
  await page.goto(NOTES);
  await noteIn(page, 'Подарок').getByRole('button').first().click();
  await bodyOf(page).getByText('https://bank.example').click();
  await expect(page.getByText('Ссылка ведёт на olha.example/x')).toBeVisible();
});

test('reading a note does not change it', async ({ openAs }) => {
  const page = await openAs('gleb');
  const data = { clientId: 'list', title: 'Купить', body: '<ul><li><p>хлеб</p></li></ul>' };
  await page.request.post('/api/products/notes', { data });
  await page.goto(NOTES);
  await noteIn(page, 'Купить').getByRole('button').first().click();
  await bodyOf(page).getByText('хлеб').click();
  await page.keyboard.press('ArrowDown');
  // Unsent changes are stored here.
  const kept = () =>
    page.evaluate(() => JSON.parse(localStorage.getItem('talchat-notes-v1') ?? '{}').state.notes.length);
  expect(await kept()).toBe(0);
  await page.keyboard.type('и соль');
  expect(await kept()).toBe(1);
});

test('a reminder appears at its time after a reload, only once, and leads to its note', async ({ openAs }) => {
  const page = await openAs('marina', { path: NOTES });
  await page.context().addInitScript(() => {
    const shown: { tag: string; onclick?: () => void }[] = [];
    class Shown {
      static readonly permission = 'granted';
      onclick?: () => void;
      readonly tag: string;
      constructor(_title: string, options: { tag: string }) {
        this.tag = options.tag;
        shown.push(this);
      }
      close() {}
    }
    Object.assign(window, { Notification: Shown, shown });
  });
  const shown = () => page.evaluate(() => (window as unknown as { shown: object[] }).shown.length);
  await beginNote(page, 'Поезд');
  await page.getByTitle('Напоминание', { exact: true }).click();
  await page.getByRole('button', { name: 'Сохранить' }).click();
  await expect(page.getByTitle('Удалить напоминание')).toHaveText(/через \d+ мин/);
  await expect.poll(async () => (await storedNotes(page))[0]?.reminder).toBeTruthy();

  await page.clock.install();
  // Reminders are set before the notes are requested. So this request shows that they are ready.
  await Promise.all([page.waitForResponse(/notes\?limit/), page.goto('/m')]);
  expect(await shown()).toBe(0);
  // Like after a sleep of the device, each timer runs only once. Otherwise there would be an hour's worth of requests.
  await page.clock.fastForward('40:00');
  await expect.poll(shown).toBe(1);
  await page.clock.fastForward('40:00');
  expect(await shown()).toBe(1);
  // The note is already on this device, so it opens even when the service never answers.
  await page.route('**/api/products/notes**', () => {});
  await page.evaluate(() => (window as unknown as { shown: { onclick: () => void }[] }).shown[0]?.onclick());
  await expect(titleOf(page)).toHaveValue('Поезд');
});

test('a chosen time or a written text is kept when the user leaves, but not if they cancel or delete', async ({
  openAs,
}) => {
  const page = await openAs('marina', { path: NOTES });
  const chooseTime = async (title: string) => {
    await beginNote(page, title);
    await page.getByTitle('Напоминание', { exact: true }).click();
    await page.getByTitle('Следующий месяц').click();
    await page.getByRole('button', { name: '15', exact: true }).click();
  };
  const goBack = () => page.getByRole('button', { name: 'Назад' }).click();
  await chooseTime('Поезд');
  await goBack();
  await chooseTime('Передумали');
  await page.getByRole('button', { name: 'Отмена' }).click();
  await goBack();
  await chooseTime('Лишнее');
  await page.getByTitle('Действия с заметкой').click();
  await page.getByRole('menuitem', { name: 'Удалить' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Удалить' }).click();
  await beginNote(page, 'Только предложено');
  await page.getByTitle('Напоминание', { exact: true }).click();
  await goBack();
  const write = async (title: string, text: string) => {
    await beginNote(page, title);
    await page.getByTitle('Напоминание', { exact: true }).click();
    await page.getByLabel('Текст напоминания').fill(text);
  };
  await write('Только написано', 'Позвонить');
  await goBack();
  await write('Стёрто', '');
  await goBack();
  await write('Закрыто', 'Позвонить');
  await page.keyboard.press('Escape');
  await goBack();
  await chooseTime('Самолёт');
  await page.goto(NOTES);

  const reminded = async () => (await storedNotes(page)).map(({ title, reminder }) => [title, reminder !== null]);
  await expect
    .poll(async () => Object.fromEntries(await reminded()))
    .toEqual({
      Поезд: true,
      Передумали: false,
      'Только предложено': false,
      'Только написано': true,
      Стёрто: false,
      Закрыто: false,
      Самолёт: true,
    });
  const kept = await page.evaluate(() => JSON.parse(localStorage.getItem('talchat-notes-v1') ?? '{}').state.reminders);
  expect(kept).toHaveLength(3);
});

test('a reminder for a time that has passed is refused aloud, also when the user leaves', async ({ openAs }) => {
  const page = await openAs('marina', { path: NOTES });
  await page.clock.setFixedTime('2027-01-11T15:00:00Z');
  await beginNote(page, 'Забрать детей');
  await page.getByTitle('Напоминание', { exact: true }).click();
  await page.getByRole('button', { name: /^\d\d:\d\d$/ }).click();
  await page.getByLabel('Часы').fill('08');
  const refusal = page.getByText('Это время уже прошло. Выберите другое.');
  await page.getByRole('button', { name: 'Сохранить' }).click();
  await refusal.click();
  await expect(refusal).toBeHidden();
  await page.getByRole('button', { name: 'Назад' }).click();
  await expect(refusal).toBeVisible();
});

test('a reminder that the browser may not show waits in one of the tabs until the user is there', async ({
  openAs,
}) => {
  const page = await openAs('marina', { path: NOTES });
  await page.clock.install();
  await remindOfTrain(page);
  await page.getByRole('button', { name: 'Назад' }).click();

  const other = await page.context().newPage();
  await Promise.all([other.waitForResponse(/notes\?limit/), other.goto('/m')]);
  // Both tabs ask first whether the reminder still stands. The second one gets no answer, and rings some seconds later.
  await page.route('**/api/products/notes**', async (route) => {
    await new Promise((resolve) => setTimeout(resolve, 1000));
    await route.continue().catch(() => undefined); // The test may be over by now.
  });
  await other.route('**/api/products/notes**', () => {});
  await page.clock.fastForward('40:00');
  const waiting = () => page.evaluate(() => localStorage.getItem('chat-missed-calls'));
  await expect.poll(waiting).toContain('Поезд');

  const toast = page.getByRole('button', { name: /Напоминание/ });
  await expect(toast).toHaveCount(0);
  await page.mouse.move(100, 300);
  await expect(toast).toContainText('Поезд');
  await toast.click();
  await expect(titleOf(page)).toHaveValue('Поезд');
  await page.clock.runFor(10_000);
  await page.waitForTimeout(500); // By now the other tab has rung, too.
  expect(await waiting()).toBeNull();
});

test('a message can be saved as a note, and another person gets a copy of it', async ({ openAs }) => {
  const lev = await openAs('olshansky');
  await lev.getByRole('group', { name: 'Анна Вересова' }).click();
  await lev.locator('[data-msg-id]', { hasText: 'Поставлю на обложку' }).click({ button: 'right' });
  await lev.getByRole('menuitem', { name: 'Ещё действия' }).click();
  await lev.getByRole('menuitem', { name: 'Сохранить как заметку' }).click();
  await lev.getByPlaceholder('Текст заметки...').fill('Обложка альбома: цапля');
  await lev.getByRole('button', { name: 'Сохранить', exact: true }).click();
  await expect(lev.getByText('Сохранено в заметки')).toBeVisible();

  await lev.goto(NOTES);
  await noteIn(lev, 'цапля').getByRole('button').first().click();
  await lev.getByTitle('Действия с заметкой').click();
  await lev.getByRole('menuitem', { name: 'Поделиться заметкой' }).click();
  await lev.getByRole('dialog').getByRole('button', { name: 'Анна Вересова' }).click();
  // The card of the link may already be below it and be a link too.
  const link = lev.getByRole('link', { name: /notes\/invite/ }).first();
  const address = await link.getAttribute('href');

  const anna = await openAs('anna', { path: address ?? '' });
  await anna.getByRole('button', { name: 'Добавить в мои заметки' }).click();
  await expect(bodyOf(anna)).toHaveText('Обложка альбома: цапля');
  await anna.goto(address ?? '');
  await expect(anna.getByRole('button', { name: 'Приглашение уже принято' })).toBeDisabled();
});

test('a note is not shared with words that the user has deleted', async ({ openAs, service }) => {
  const page = await openAs('anna', { path: NOTES });
  await beginNote(page, 'Тост');
  await bodyOf(page).fill('Лев опять опоздает');
  await expect.poll(async () => (await storedNotes(page))[0]?.body).toContain('опоздает');
  const share = async () => {
    await page.getByTitle('Действия с заметкой').click();
    await page.getByRole('menuitem', { name: 'Поделиться заметкой' }).click();
  };

  await service.disturb({ method: 'PATCH', path: '^/notes/', status: 503, times: 99 });
  await bodyOf(page).fill('За Льва!');
  await share();
  await expect(page.getByText('Не удалось создать приглашение')).toBeVisible();
  await expect(page.getByRole('dialog')).toBeHidden();

  await service.calm();
  await share();
  await expect(page.getByRole('dialog')).toContainText('Тост');
  expect((await storedNotes(page))[0]?.body).toBe('<p>За Льва!</p>');
});

test('a link that comes late does not take the place of the one for another note', async ({ openAs, service }) => {
  const page = await openAs('anna', { path: NOTES });
  for (const title of ['Рецепт', 'Дневник']) {
    await beginNote(page, title);
    await expect.poll(async () => (await storedNotes(page)).some((note) => note.title === title)).toBe(true);
    await page.getByTitle('Назад').click();
  }
  const share = async (name: string) => {
    await noteIn(page, name).getByRole('button').first().click();
    await page.getByTitle('Действия с заметкой').click();
    await page.getByRole('menuitem', { name: 'Поделиться заметкой' }).click();
  };
  await service.disturb({ method: 'POST', path: '/share$', delayMs: 60_000 });
  await share('Дневник');
  await page.getByTitle('Назад').click();
  await share('Рецепт');
  await expect(page.getByRole('dialog')).toContainText('Рецепт');
  const isAnswered = page.waitForResponse(/share$/);
  await service.letGo();
  await isAnswered;
  await page.waitForTimeout(500);
  await expect(page.getByRole('dialog')).toContainText('Рецепт');
});

test('a copy that arrives after its reader has gone on does not open the notes', async ({ openAs, service }) => {
  const { request } = await openAs('olshansky');
  const post = async (path: string, data = {}) => (await request.post(`/api/products/notes${path}`, { data })).json();
  const { note } = await post('', { clientId: 'note-late', title: 'Рецепт', body: 'Яблоки' });
  const { invite } = await post(`/${note.id}/share`);
  const page = await openAs('anna', { path: new URL(invite.url).pathname });
  await service.disturb({ method: 'POST', path: '/accept$', delayMs: 60_000 });
  await page.getByRole('button', { name: 'Добавить в мои заметки' }).click();
  await page.getByRole('button', { name: 'Открыть Таво.Чат' }).click();
  await page.getByRole('group', { name: 'Лев Ольшанский' }).click();
  const isAdded = page.waitForResponse(/accept$/);
  await service.letGo();
  await isAdded;
  await page.waitForTimeout(1000); // The notes are loaded anew.
  await expect(page.getByRole('textbox', { name: 'Сообщение' })).toBeVisible();
  await page.reload();
  await expect(page.getByRole('textbox', { name: 'Сообщение' })).toBeVisible();
  expect(await page.evaluate(() => localStorage.getItem('chat-pending-route'))).toBeNull();
});

test('a reminder that became due while the app was closed is told at the next start, once', async ({ openAs }) => {
  const page = await openAs('marina', { path: NOTES });
  await page.clock.install();
  await remindOfTrain(page);
  await page.goto('about:blank');
  await page.clock.fastForward('02:00:00');
  await page.goto('/m');
  const waiting = () => page.evaluate(() => localStorage.getItem('chat-missed-calls'));
  await expect.poll(waiting).toContain('Поезд');
  await page.mouse.move(100, 300);
  await expect(page.getByRole('button', { name: /Напоминание.*Поезд/ })).toBeVisible();

  await Promise.all([page.waitForResponse(/notes\?limit/), page.reload()]);
  await expect(page.locator('.app-root')).toBeVisible();
  expect(await waiting()).toBeNull();
});

test('the calendar sets reminders and shows them by day, also by keyboard', async ({ openAs }) => {
  const page = await openAs('timur');
  await page.getByTitle('Меню', { exact: true }).click();
  await page.getByText('Календарь', { exact: true }).click();
  await page.getByTitle('Создать напоминание').click();
  const create = page.getByRole('dialog').getByRole('button', { name: 'Создать напоминание' });
  await expect(create).toBeDisabled();
  await page.keyboard.type('Купить билеты');
  await page.getByRole('button', { name: 'Завтра, 09:00' }).click();
  await create.click();

  await page.getByTitle('Сегодня').click();
  await page.locator('[aria-current="date"]').focus();
  await page.keyboard.press('ArrowRight');
  await page.keyboard.press('Enter');
  await expect(page.getByRole('button', { name: '09:00 Купить билеты' })).toBeVisible();
  await page.getByText('Предстоящие напоминания (1)').click();
  await page.getByRole('button', { name: /Завтра, 09:00/ }).click();
  await expect(titleOf(page)).toHaveValue('Купить билеты');
});

test('the phone itself shows reminders, but none after the sign-out', async ({ openShellAs }) => {
  const { page, shell } = await openShellAs('olshansky');
  const labels = () => shell.phone.notifications.map(({ body }) => body).sort();
  await expect.poll(labels).toEqual([expect.stringMatching(/^Выставка/), 'Купить морилку']);
  expect(shell.phone.notifications[0]).toMatchObject({ title: '🔔 Напоминание', extra: { type: 'reminder' } });
  await expect.poll(() => shell.phone.widgets?.notes[0]?.title).toBe('На дачу');
  await page.getByRole('navigation').getByRole('button', { name: 'Меню' }).click();
  await page.getByRole('button', { name: 'Настройки' }).last().click();
  await page.getByRole('button', { name: /^Аккаунт/ }).click();
  await page.getByRole('button', { name: 'Выйти' }).first().click();
  await page.getByRole('button', { name: 'Выйти' }).last().click();
  await expect.poll(labels).toEqual([]);
});

test('reminders go on ringing while another account is in use, and lead back to their own one', async ({
  openShellAs,
  service,
}) => {
  const world = { openShellAs, service };
  const { page, shell, secondId: glebsId } = await openWithSecondAccount(world, 'olshansky', 'gleb', 'ios');
  const levsId = await service.idOf('olshansky');
  const reminders = () => shell.phone.notifications.filter(({ extra }) => extra?.recipientUserId === levsId);
  await expect.poll(reminders).toHaveLength(2);
  const tap = (notification: object) =>
    shell.emit('LocalNotifications', 'localNotificationActionPerformed', { actionId: 'tap', notification });

  // The service has not heard of this note yet.
  await page.goto(NOTES);
  await beginNote(page, 'Лак');
  await page.getByTitle('Напоминание', { exact: true }).click();
  await page.getByRole('button', { name: 'Сохранить' }).click();
  await tap({ id: 1, title: '', body: '', extra: { type: 'message', chatId: '1', recipientUserId: glebsId } });
  await expect.poll(() => userOnScreen(page)).toBe(glebsId);
  await expect(page.getByRole('textbox', { name: 'Сообщение' })).toBeVisible();
  // By now the new page has put away what the other account has left.
  await page.waitForTimeout(3000);
  expect(reminders()).toHaveLength(3);
  await tap(reminders().find(({ body }) => body === 'Лак') ?? {});
  await expect(titleOf(page)).toHaveValue('Лак');
  await tap({ id: 1, title: '', body: '', extra: { type: 'message', chatId: '1', recipientUserId: glebsId } });
  await expect.poll(() => userOnScreen(page)).toBe(glebsId);
  const paint = reminders().find(({ body }) => body === 'Купить морилку');
  expect(paint?.title).toMatch(/^🔔 Напоминание · \S/);

  await tap(paint ?? {});
  await expect.poll(() => userOnScreen(page)).toBe(levsId);
  await expect(page.getByText('Саморезы 4×40')).toBeVisible();

  // An account that has left the phone takes its reminders along.
  await tap({ id: 1, title: '', body: '', extra: { type: 'message', chatId: '1', recipientUserId: glebsId } });
  await expect.poll(() => userOnScreen(page)).toBe(glebsId);
  await page.goto('/m');
  await page.getByRole('navigation').getByRole('button', { name: 'Меню' }).click();
  await page.getByRole('button', { name: 'Настройки' }).last().click();
  await page.getByRole('button', { name: /^Аккаунт/ }).click();
  await page.getByRole('button', { name: 'Выйти' }).nth(1).click();
  await expect(page.getByRole('dialog')).toContainText('Лев Ольшанский');
  await page.getByRole('button', { name: 'Выйти' }).last().click();
  await expect.poll(reminders).toEqual([]);
});

test('what the phone has reminded of or deleted during an outage shows in an open calendar and in a long list', async ({
  openAs,
}) => {
  const page = await openAs('marina', { path: '/login' });
  const phone = page.context().request;
  const url = '/api/products/notes';
  const write = async (title: string) => {
    const { note, data = { note } } = await (await phone.post(url, { data: { title, body: title } })).json();
    return String(data.note.id);
  };
  const ids = new Map<string, string>();
  for (let number = 1; number <= 45; number += 1) ids.set(`Заметка ${number}.`, await write(`Заметка ${number}.`));
  const whileAway = async (change: () => Promise<unknown>) => {
    await page.context().setOffline(true);
    await change();
    await page.context().setOffline(false);
  };
  await page.goto('/m');
  await page.getByTitle('Меню', { exact: true }).click();
  await page.getByText('Календарь', { exact: true }).click();
  const coming = page.getByRole('button', { name: /^Предстоящие напоминания/ });
  await expect(page.getByTitle('Создать напоминание')).toBeVisible();
  await whileAway(async () => {
    const at = new Date(Date.now() + 3_600_000).toISOString();
    await phone.post(`${url}/${ids.get('Заметка 2.')}/reminder`, { data: { label: 'Поезд', at } });
  });
  await expect(coming).toBeVisible();

  await page.goto(NOTES);
  await expect(noteIn(page, 'Заметка 1.')).toBeVisible();
  await whileAway(() => phone.delete(`${url}/${ids.get('Заметка 1.')}`));
  await expect(noteIn(page, 'Заметка 1.')).toHaveCount(0);
  await expect(noteIn(page, 'Заметка 45.')).toHaveCount(1);
});
