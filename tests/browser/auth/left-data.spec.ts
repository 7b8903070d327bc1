/** What stays readable on a device after its user has signed out. */

import type { Page } from '@playwright/test';
import { editor, openChat } from '../support/app-parts.ts';
import { expect, test } from '../support/fixtures.ts';

const retry = (page: Page) => page.getByRole('log').getByRole('button', { name: 'Повторить' });

/** Everything that the page can read in its storage: keys, records and the contents of files. */
const readDevice = (page: Page): Promise<Record<string, string>> =>
  page.evaluate(async () => {
    const found: Record<string, string> = {};
    for (const [name, storage] of Object.entries({ localStorage, sessionStorage }))
      for (const key of Object.keys(storage)) found[`${name} ${key}`] = storage.getItem(key) ?? '';
    const settle = <T>(request: IDBRequest<T>) =>
      new Promise<T>((resolve, reject) => {
        request.onsuccess = () => resolve(request.result);
        request.onerror = () => reject(request.error);
      });
    // `JSON.stringify` would turn a Blob or an ArrayBuffer into `{}` and hide the text inside. So
    // files and bytes are decoded first, at any depth of arrays and objects.
    const readable = async (value: unknown): Promise<unknown> => {
      if (value instanceof Blob) return value.text();
      if (value instanceof ArrayBuffer || ArrayBuffer.isView(value)) return new TextDecoder().decode(value as never);
      // The bytes of a key cannot be seen here, so it shows as its algorithm and whether it can be
      // exported, for example "AES-GCM false".
      if (value instanceof CryptoKey) return `${value.algorithm.name} ${value.extractable}`;
      if (Array.isArray(value)) return Promise.all(value.map(readable));
      if (typeof value !== 'object' || value === null) return value;
      return Object.fromEntries(
        await Promise.all(Object.entries(value).map(async ([key, part]) => [key, await readable(part)] as const)),
      );
    };
    for (const { name = '' } of await indexedDB.databases()) {
      const database = await settle(indexedDB.open(name));
      for (const store of database.objectStoreNames) {
        // Both lists come in the order of the keys, so the same index gives a key and its value.
        const [keys, values] = await Promise.all([
          settle(database.transaction(store).objectStore(store).getAllKeys()),
          settle(database.transaction(store).objectStore(store).getAll()),
        ]);
        for (const [index, key] of keys.entries())
          found[`${name}/${store} ${JSON.stringify(key)}`] = JSON.stringify(await readable(values[index]));
      }
      // A connection left open would hold up the app when it wants to delete or upgrade this
      // database.
      database.close();
    }
    for (const name of await caches.keys())
      for (const { url } of await (await caches.open(name)).keys()) found[`${name} ${url}`] = url;
    return found;
  });

/** The entries that contain the mark of this test. */
async function readMarks(page: Page): Promise<string[]> {
  const entries = Object.entries(await readDevice(page)).filter((entry) => entry.join().includes('Метка'));
  // The place comes first, so a test can pick out a database with `startsWith`. The text is cut
  // only after the search: a mark beyond 5000 characters is still found.
  return entries.map(([place, text]) => `${place}: ${text.slice(0, 5000)}`);
}

test('a session that was ended elsewhere leaves nothing readable, and its user finds everything back', async ({
  openAs,
  service,
}) => {
  test.slow(); // This test loads the page five times.
  const { data } = await service.as('igor', 'GET /me');
  const { chat } = await service.as('olshansky', 'POST /secret-chats', {
    userId: (data as { user: { id: number } }).user.id,
  });
  const secretChat = `/m/${(chat as { id: number }).id}`;
  await service.as('olshansky', 'POST /folders', { name: 'Метка папки' });
  const page = await openAs('olshansky');
  await openChat(page, 'Глеб Осокин');
  await editor(page).fill('Метка черновика');
  await page.goto(secretChat);
  await editor(page).fill('Метка тайны');
  // Waits until the device holds this entry. The rest is typed afterwards and has only 100 ms
  // before the reload.
  await expect.poll(async () => Object.keys(await readDevice(page)).join()).toContain('chat-device-seal');
  await editor(page).press('End');
  await page.keyboard.type(' и дата');
  await page.waitForTimeout(100);
  await page.reload();
  await expect(editor(page)).toHaveValue('Метка тайны и дата');
  // The draft has just survived a reload, yet its words must not be readable in storage. The other
  // marks may be, as the user is still signed in, so they are filtered out.
  expect((await readMarks(page)).filter((mark) => mark.includes('тайны'))).toEqual([]);

  await page.goto('/m?open=notes');
  await page.getByTitle('Новая заметка').click();
  await page.getByLabel('Заголовок заметки').fill('Метка напоминания');
  await page.getByTitle('Напоминание', { exact: true }).click();
  await page.getByRole('button', { name: 'Сохранить' }).click();
  // The first note must have reached the service before the requests for notes are cut off below.
  await expect.poll(async () => (await storedNotes(page))[0]?.reminder).toBeTruthy();
  // From here on the second note cannot reach the service. `storedNotes` asks the same address, so
  // it cannot be used until the route is removed.
  await page.route('**/api/products/notes**', (route) => route.abort());
  await page.keyboard.press('Escape');
  await page.getByTitle('Новая заметка').click();
  await page.getByLabel('Заголовок заметки').fill('Метка заметки');
  // Shows that the marks can be found while the user is signed in. Without this, the empty list
  // after the end of the session would prove nothing.
  const marks = await readMarks(page);
  for (const mark of ['папки', 'черновика', 'напоминания', 'заметки']) expect(marks.join()).toContain(mark);

  // Nothing is pressed in the page here; it has to notice by itself that its session is over.
  await service.as('olshansky', 'DELETE /sessions');
  await expect(page.getByRole('button', { name: 'Войти', exact: true })).toBeVisible();
  await expect.poll(() => readMarks(page)).toEqual([]);

  await page.unroute('**/api/products/notes**');
  await page.context().request.post('/__control/sign-in', { data: { login: 'olshansky' } });
  await page.goto(secretChat);
  await expect(editor(page)).toHaveValue('Метка тайны и дата');
  await openChat(page, 'Глеб Осокин');
  await expect(editor(page)).toHaveValue('Метка черновика');
  const isMarked = (title: string) => title.startsWith('Метка');
  const titles = async () => (await storedNotes(page)).map(({ title }) => title).filter(isMarked);
  // The second note could not be sent before the session ended, so its title here shows that it
  // was kept and sent afterwards.
  await expect.poll(async () => (await titles()).toSorted()).toEqual(['Метка заметки', 'Метка напоминания']);
});

test('unsent messages wait unreadable for their user, even when the page was closed before it could clean up', async ({
  openAs,
  service,
}) => {
  test.slow(); // This test loads the page five times.
  const anna = await openAs('anna');
  let page = await openAs('olshansky');
  const context = page.context();
  const signInAndOpen = async (login: string, chat: string) => {
    await context.request.post('/__control/sign-in', { data: { login } });
    await page.goto('/m');
    await openChat(page, chat);
  };
  await openChat(page, 'Анна Вересова');
  await editor(page).fill('Черновик');
  await editor(page).press('Enter');
  await service.disturb({ method: 'PATCH', path: '^/messages/', status: 503, times: 99 });
  // The arrow brings the last message back into the editor. A press can come too early, so it is
  // repeated until the text appears.
  await expect(async () => {
    await editor(page).press('ArrowUp');
    await expect(editor(page)).toHaveValue('Черновик', { timeout: 500 });
  }).toPass();
  await editor(page).fill('Метка правки');
  await editor(page).press('Enter');
  // Two refusals for the two texts. The third message is held up by its file instead, whose parts
  // take 30 seconds each.
  await service.disturb({ method: 'POST', path: '/messages$', status: 400, times: 2 });
  await service.disturb({ path: '^/parts/', method: 'PUT', delayMs: 30_000, times: 20 });
  for (const [index, text] of ['Метка один', 'Метка два'].entries()) {
    await editor(page).fill(text);
    await editor(page).press('Enter');
    await expect(retry(page)).toHaveCount(index + 1);
  }
  await page.getByRole('button', { name: 'Прикрепить' }).click();
  // The mark is in the name and in the contents, so a leak of either is found.
  const file = { name: 'Метка.txt', mimeType: 'text/plain', buffer: Buffer.from('Метка внутри') };
  await page.locator('input[type=file]').last().setInputFiles(file);
  await editor(page).fill('Метка три');
  await editor(page).press('Enter');
  await expect.poll(() => readMarks(page)).toContainEqual(expect.stringContaining('chat:upload-queue'));
  await expect.poll(async () => Object.keys(await readDevice(page)).join()).toContain('talchat-upload-files/files');
  // The queue itself may be readable while its user is signed in, but the databases whose names
  // begin with "talchat-" must show nothing of the file.
  expect((await readMarks(page)).filter((mark) => mark.startsWith('talchat-'))).toEqual([]);

  await page.close();
  // The session ends while this user has no page open, so only the next page to start can clean
  // up.
  await service.as('olshansky', 'DELETE /sessions');
  page = await context.newPage();
  await page.goto('/m');
  await expect(page.getByRole('button', { name: 'Войти', exact: true })).toBeVisible();
  await expect.poll(() => readMarks(page)).toEqual([]);
  await signInAndOpen('igor', 'Лев Ольшанский');
  await expect(retry(page)).toHaveCount(0);
  expect(await readMarks(page)).toEqual([]);

  await service.calm();
  await signInAndOpen('olshansky', 'Анна Вересова');
  await expect(retry(page)).toHaveCount(3);
  // People press twice. The second press must not cancel what the first one has sent.
  for (const text of ['Метка один', 'Метка два', 'Метка три']) {
    await page.getByRole('article').filter({ hasText: text }).getByText('Повторить').dblclick({ delay: 50 });
  }
  await openChat(anna, 'Лев Ольшанский');
  const arrived = anna.getByRole('log').getByRole('article').filter({ hasText: 'Метка' });
  // The list demands exactly these messages in this order, so one that was sent twice would fail
  // the test. The edited message comes first because it was sent before the others.
  await expect(arrived).toHaveText([/Метка правки/, /Метка один/, /Метка два/, /Метка три/]);
});

const storedNotes = (page: Page): Promise<{ title: string; reminder: unknown }[]> =>
  page.evaluate(async () => (await (await fetch('/api/products/notes?limit=100')).json()).notes);
