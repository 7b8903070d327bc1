/** What cannot be drawn fails alone, and a broken record on the device never shuts the user out. */

import type { Page } from '@playwright/test';
import { button, editor, list, openSection, row } from '../support/app-parts.ts';
import { expect, test } from '../support/fixtures.ts';
import type { ServiceControl } from '../support/service-control.ts';

/**
 * The chat that most of the tests below damage. Its title also serves to find its record in the
 * stored data.
 */
const HIKE = 'Поход на Ладогу';

/**
 * Counts chats by their id attribute, so a row that shows only a failure still counts as long as
 * it keeps its place.
 */
const rows = (page: Page) => page.locator('.list-pane [data-chat-id]');

/** Overwrites fields of a stored record, as an older version or a broken disk might have left them. */
const spoil = (page: Page, database: RegExp, store: string, text: string, fields: object) =>
  page.evaluate(
    async ([pattern, storeName, part, broken]) => {
      // Turns one IndexedDB request into a promise. The steps below await one request after
      // another without other waiting between them, which keeps their transaction alive.
      const done = <T>(request: IDBRequest<T>) =>
        new Promise<T>((resolve, reject) => {
          request.onsuccess = () => resolve(request.result);
          request.onerror = () => reject(request.error);
        });
      // Only the source of the pattern reaches the page, so flags of the original expression would
      // be lost here.
      const isWanted = ({ name = '' }: IDBDatabaseInfo) => new RegExp(pattern).test(name);
      const { name = '' } = (await indexedDB.databases()).find(isWanted) ?? {};
      const db = await done(indexedDB.open(name));
      const records = db.transaction(storeName, 'readwrite').objectStore(storeName);
      // Keys and values both come in key order, so the same index leads to a record and to its
      // key.
      const keys = await done(records.getAllKeys());
      const values = await done(records.getAll());
      // Searches the whole record as JSON text and takes the first hit. The text must therefore be
      // specific enough, such as a title or an id with its quotes.
      const place = values.findIndex((value) => JSON.stringify(value).includes(part));
      if (place < 0) {
        // An open connection would block a later upgrade of the database by the app, so it is
        // closed on this path too.
        db.close();
        return false; // Not stored yet.
      }
      // Replaces top-level fields only: a nested object such as "preview" is exchanged as a whole.
      // With no fields the record is written back as it was.
      const value = { ...values[place], ...broken };
      // A store with a key path refuses a separate key, and one without it needs the key, so both
      // kinds are handled.
      await done(records.keyPath === null ? records.put(value, keys[place]) : records.put(value));
      db.close();
      return true;
    },
    [database.source, store, text, fields] as const,
  );

/** Does so outside the app, which may write a stored record again at any time. */
async function spoilStored(page: Page, database: RegExp, store: string, text: string, fields: object): Promise<void> {
  // Passing no fields makes this a mere wait until the record is stored. Damage at this point
  // could be overwritten by the running app.
  await expect.poll(() => spoil(page, database, store, text, {})).toBe(true);
  // A page of the same origin sees the same databases, but the app no longer runs there.
  await page.goto('/health');
  // No polling now: the record was there a moment ago and nothing is left that would add it later.
  expect(await spoil(page, database, store, text, fields)).toBe(true);
}

/** Holds back what the service says, so that the page draws what the device has stored. */
const delay = (service: ServiceControl, path: string) =>
  service.disturb({ path, method: 'GET', delayMs: 30_000, times: 9 });

test('an id that is also a name inside every object is an id like any other', async ({ openAs, service }) => {
  const page = await openAs('anna', { path: '/health' });
  await service.listOverHttpOnly();
  // Matches the list itself, with or without a query, but not the addresses of single chats below
  // it.
  await page.route(/\/api\/chat\/chats(?:\?|$)/, async (route) => {
    const response = await route.fetch();
    const answer = await response.text();
    // Without a global flag only the first id in the answer is replaced, so one chat gets the odd
    // id. A plain object used as a table would find its inherited "constructor" function under
    // that key.
    await route.fulfill({ response, body: answer.replace(/"id":\d+/, '"id":"constructor"') });
  });
  await page.goto('/m');
  await page.locator('[data-chat-id="constructor"]').click();
  // Nothing was ever written in this chat, so its editor must be empty and not show something
  // inherited.
  await expect(editor(page)).toHaveText('');
});

test('a chat that cannot be drawn leaves the others alone, and can still be removed', async ({ openAs, service }) => {
  const page = await openAs('anna');
  await expect(row(page, HIKE)).toBeVisible();
  const count = await rows(page).count();
  // The text of the preview becomes a number, which breaks one row but leaves the record's id and
  // title usable.
  await spoilStored(page, /^chat-list-/, 'chats', HIKE, { preview: { text: 1 } });
  await delay(service, '^/chats(?:\\?|$)');
  await page.goto('/m');
  await expect(row(page, HIKE)).toContainText('Не удалось показать');
  // The broken chat keeps its row, so the count is that from before the damage.
  await expect(rows(page)).toHaveCount(count);
  // The menu has to work on the very row that could not be drawn, or the user could never get rid
  // of it.
  await row(page, HIKE).click({ button: 'right' });
  await expect(page.getByRole('menuitem', { name: 'Выйти из чата' })).toBeVisible();
});

test('a stored list that cannot be drawn gives way to that of the service', async ({ openAs }) => {
  const page = await openAs('anna');
  await expect(row(page, HIKE)).toBeVisible();
  const count = await rows(page).count();
  // The id becomes a number. Unlike the broken preview above, this is expected to spoil the list
  // as a whole, and no delay holds back the answer of the service.
  await spoilStored(page, /^chat-list-/, 'chats', HIKE, { id: 5 });
  await page.goto('/m');
  await expect(row(page, HIKE)).toBeVisible();
  await expect(rows(page)).toHaveCount(count);
  // A second start proves that the recovery lasts and the bad record does not return from the
  // device.
  await page.reload();
  await expect(row(page, HIKE)).toBeVisible();
});

test('a list that cannot be drawn while the service is away leaves the open chat alone', async ({
  openAs,
  service,
}) => {
  const page = await openAs('anna');
  await row(page, 'Лев Ольшанский').click();
  const messages = page.getByRole('article');
  await expect(messages.last()).toBeVisible();
  const address = page.url();
  await page.waitForTimeout(1000); // Until the opened chat is stored.
  await page.goto('/health');
  // Damaged directly, because the page has already left the app by now and the wait above has
  // covered the storing.
  expect(await spoil(page, /^chat-list-/, 'chats', HIKE, { id: 5 })).toBe(true);
  // Together with the damaged record this leaves no source for the list: the device has a bad one
  // and the service refuses.
  await service.disturb({ path: '^/chats(?:\\?|$)', method: 'GET', status: 503, times: 99 });
  await page.goto(address);
  await expect(page.getByText('Не удалось показать чаты')).toBeVisible();
  await expect(messages.last()).toBeVisible();

  // Lifts the fault first, so that the press on "Повторить" can succeed. No reload happens, and
  // the open chat must stay visible through the recovery.
  await fetch(`${service.url}/__control/faults`, { method: 'DELETE' });
  await page.getByRole('button', { name: 'Повторить' }).click();
  await expect(row(page, HIKE)).toBeVisible();
  await expect(messages.last()).toBeVisible();
});

test('a message that cannot be drawn leaves its chat alone', async ({ openAs, service }) => {
  const page = await openAs('anna');
  await row(page, HIKE).click();
  const messages = page.getByRole('article');
  const last = (await messages.last().getAttribute('data-msg-id')) ?? '';
  const address = page.url();
  // The id is searched with its key and quotes, so that "12" does not also match "123". A null
  // among the reactions then breaks the drawing of this one message.
  await spoilStored(page, /^chat-main$/, 'messages', `"id":"${last}"`, { reactions: [null] });
  await delay(service, '/messages');
  await page.goto(address);
  await expect(messages.last()).toContainText('Не удалось показать сообщение');
  // The failure is confined to the last message, so the first one of the same chat is still drawn.
  await expect(messages.first()).not.toContainText('Не удалось показать сообщение');
  await expect(editor(page)).toBeVisible();
});

test.describe('a section of the settings that cannot be drawn', () => {
  // The replaced code below throws a ReferenceError that names "Missing", and this pattern matches
  // it.
  test.use({ expectedFault: /Missing/ });

  test('leaves the others alone, and "back" leads to them', async ({ openAs }) => {
    const page = await openAs('anna');
    await page.route(/PrivacySection-.*\.js/, async (route) => {
      const response = await route.fetch();
      // The file stays valid script and loads normally. It fails only when the code that builds
      // the address runs.
      await route.fulfill({ response, body: (await response.text()).replaceAll('new URL(', 'new Missing(') });
    });
    await openSection(page, 'privacy');
    await expect(page.getByText('Не удалось показать раздел')).toBeVisible();
    await openSection(page, 'about');
    await expect(list(page)).toContainText('RuStore');
    // Opened a second time after a healthy section, to show that "back" works from the failed
    // state itself.
    await openSection(page, 'privacy');
    await button(page, 'Назад').click();
    await expect(button(page, /^Уведомления/)).toBeVisible();
  });
});

test('damaged values on the device keep nobody from the chats and their new messages', async ({ openAs, service }) => {
  const page = await openAs('anna');
  await row(page, HIKE).click();
  const messages = page.getByRole('article');
  await expect(messages.last()).toBeVisible();
  const address = page.url();
  // A theme with an unusual name, stored by the service. The page must fall back to the light one,
  // as checked at the end of each round.
  await service.as('anna', 'PUT /settings', { theme: 'sepia' });

  // Each round pairs one kind of wrong value for local storage with one broken field in the last
  // stored message.
  for (const [damage, fields] of [
    ['{}', { id: undefined }],
    ['[null]', { text: 5 }],
    ['7', { attachments: {} }],
  ] as const) {
    // Read anew in each round, since the previous round has added a message and so changed which
    // one is last.
    const last = `"id":"${await messages.last().getAttribute('data-msg-id')}"`;
    await expect.poll(() => spoil(page, /^chat-main$/, 'messages', last, fields)).toBe(true);
    await page.goto('/health');
    await page.evaluate((value) => {
      // Makes sure that this key exists, so that the loop damages it along with the others. The
      // list of keys is taken once, before the values change.
      localStorage.setItem('chat:banner-plan:broadcasts', '[]');
      for (const key of Object.keys(localStorage)) localStorage.setItem(key, value);
    }, damage);
    const body = `Привал после ${damage}`;
    // Sent while the page is outside the app, so the new message can only come from the service at
    // the next start. The last part of the address is the id of the chat.
    await service.as('anna', `POST /chats/${address.split('/').pop()}/messages`, { body });
    await page.goto(address);
    await expect(row(page, HIKE)).toBeVisible();
    await expect(messages.last()).toContainText(body);
    await expect(page.locator('html')).toHaveAttribute('data-theme', 'light');
  }
});

test('a browser that forbids all storage can still read and send', async ({ openAs }) => {
  // Only Anna's browser is restricted. Lev's page stays ordinary and proves that the message
  // really arrived.
  const [page, lev] = [await openAs('anna', { path: '/health' }), await openAs('olshansky')];
  await page.addInitScript(() => {
    const refuse = (name: string) => {
      throw new DOMException(`${name} is forbidden`, 'SecurityError');
    };
    // The getter throws as soon as the name is touched, before any method is called, so even a
    // check whether storage exists fails if it isn't guarded.
    for (const name of ['caches', 'localStorage', 'sessionStorage'])
      Object.defineProperty(window, name, { get: () => refuse(name) });
    // Here the object itself stays readable and just opening a database throws, at once and not
    // through an error event.
    IDBFactory.prototype.open = () => refuse('indexedDB');
  });
  await page.goto('/m');
  await row(page, 'Лев Ольшанский').click();
  await expect(page.getByRole('log').locator('[data-msg-id] img').last()).toBeVisible();
  await editor(page).fill('Без хранилища');
  await page.keyboard.press('Enter');
  await expect(row(lev, 'Анна Вересова')).toContainText('Без хранилища');
});
