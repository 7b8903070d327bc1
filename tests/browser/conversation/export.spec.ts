/*
 * Drives the export of a chat to one HTML file, in a plain browser and in a phone shell. Chats are
 * made through the service, the export is started from the chat menu, and the result is read from
 * the download or from the file map of the phone. Slow or failing replies are set up with disturb
 * before the export starts; calm and letGo then let it finish. The last step is opening, sharing
 * or deleting the file, or the notice that is left.
 */
import { readFile } from 'node:fs/promises';
import type { Page } from '@playwright/test';
import { expect, test } from '../support/fixtures.ts';
import { usePasscode } from '../support/passcode.ts';
import type { ServiceControl } from '../support/service-control.ts';

/**
 * The quotes try to end an attribute of either kind, and the tags then set window.hurt to 1 or 2.
 * The final &amp; must be shown literally: a page that forgot to escape it would show a bare &.
 */
const EVIL = `"'><img src=x onerror="window.hurt=1"><script>window.hurt=2</script>&amp;`;
const PICTURE = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==',
  'base64',
);
const DRAWING = Buffer.from('<svg xmlns="http://www.w3.org/2000/svg"><script>window.hurt=3</script></svg>');

/** Creates a chat with messages that try to run scripts in every possible way. */
async function openEvilChat(service: ServiceControl, page: Page): Promise<string> {
  const { chat } = await service.as('gleb', 'POST /chats/group', { title: `Клуб ${EVIL}`, memberIds: [] });
  const chatId = String((chat as { id: number }).id);
  // page.request shares the cookies of the page, so the page must be signed in before this runs.
  // The reply is already a list, which can be sent on as the attachments of a message.
  const upload = async (name: string, mimeType: string, buffer: Buffer) => {
    const reply = await page.request.post('/api/chat/upload', { multipart: { files: { name, mimeType, buffer } } });
    return ((await reply.json()) as { attachments: { url: string }[] }).attachments;
  };
  const picture = await upload('Озеро.png', 'image/png', PICTURE);
  const drawing = await upload('a.svg', 'image/svg+xml', DRAWING);
  // One message for each round. The drawing is sent as a photo whose name is the hostile string,
  // so that both the SVG and its name reach the export.
  for (const attachments of [
    picture,
    drawing.map(({ url }) => ({ kind: 'photo', url, name: EVIL, mime: 'image/svg+xml' })),
  ]) {
    await service.as('gleb', `POST /chats/${chatId}/messages`, { body: `**Слово** ${EVIL}\nи строка`, attachments });
  }
  return chatId;
}

/**
 * The chat must be open already. This returns right after the last click, so a caller has to wait
 * for the outcome itself.
 */
async function startExport(page: Page): Promise<void> {
  await page.getByRole('button', { name: 'Действия с чатом' }).click();
  await page.getByRole('menuitem', { name: 'Ещё действия' }).click();
  await page.getByRole('menuitem', { name: 'Экспортировать чат' }).click();
}

test('an exported chat opens without a network and runs no scripts', async ({ openAs, service, browser }) => {
  const page = await openAs('gleb');
  const chatId = await openEvilChat(service, page);
  await page.goto(`/m/${chatId}`);
  // A short break of the connection, or of the service, must not leave out any file.
  let breaks = 2;
  await page.route('**/media/**', (route) => {
    const isBroken = route.request().resourceType() === 'fetch' && breaks > 0;
    breaks -= Number(isBroken);
    if (!isBroken) return route.continue();
    return breaks > 0 ? route.abort() : route.fulfill({ status: 502 });
  });
  // The wait has to begin before the clicks, or a quick download could be missed.
  const [download] = await Promise.all([page.waitForEvent('download'), startExport(page)]);
  await expect(page.getByText('Сообщений: 3 · медиа: 2')).toBeVisible();
  expect(download.suggestedFilename()).toMatch(/^talchat-Клуб.*\d{4}-\d\d-\d\d\.html$/);

  // A new context has neither the cookies nor the cache of the chat, and no network, so whatever
  // the file shows must be inside it.
  const context = await browser.newContext({ offline: true });
  const file = await context.newPage();
  const requests: string[] = [];
  file.on('request', (request) => requests.push(request.url()));
  await file.setContent(await readFile(await download.path(), 'utf8'));
  await expect(file.getByRole('heading')).toHaveText(`Клуб ${EVIL}`);
  // The asterisks must have become markup. The line break must not be left as a character, which
  // toHaveText would count as a space before "и".
  await expect(file.locator('.text').nth(1)).toHaveText(`Слово ${EVIL}и строка`);
  const picture = file.getByAltText('Озеро.png');
  // The alternative text is there even for a broken image. decode() rejects in that case, and the
  // width of 1 shows that the pixels arrived.
  expect(await picture.evaluate((image: HTMLImageElement) => image.decode().then(() => image.naturalWidth))).toBe(1);

  // A link could still run a script, load something or open a window. The checks below cover these
  // in turn, so they must come after the clicks.
  for (const link of await file.locator('a').all()) await link.click();
  expect(await file.evaluate(() => (window as { hurt?: number }).hurt)).toBeUndefined();
  expect(requests.filter((url) => !url.startsWith('data:'))).toEqual([]);
  expect(context.pages()).toHaveLength(1);
  await context.close();
});

test('the notice of an export stays until the file is there', async ({ openAs, service }) => {
  const page = await openAs('gleb');
  const chatId = await openEvilChat(service, page);
  // The clock is replaced before the chat loads, so that runFor also drives the timers behind its
  // notices.
  await page.clock.install();
  await service.disturb({ path: '^/media/', delayMs: 60_000, times: 99 });
  await page.goto(`/m/${chatId}`);
  await startExport(page);
  const running = page.getByText('Загрузка истории… (3)');
  await expect(running).toBeVisible();
  await page.clock.runFor(10_000);
  await expect(running).toBeVisible();
  await service.calm();
  await service.letGo();
  const done = page.getByText('Чат экспортирован');
  await expect(done).toBeVisible();
  // The same ten seconds that the running notice had to outlast must remove the final one.
  await page.clock.runFor(10_000);
  await expect(done).toHaveCount(0);
});

test('a phone that is locked meanwhile shares the exported chat only after the code', async ({
  openShellAs,
  service,
}) => {
  const { chat } = await service.as('gleb', 'POST /chats/group', { title: 'Клуб', memberIds: [] });
  const { page, shell } = await openShellAs('gleb', { path: `/m/${(chat as { id: number }).id}` });
  await usePasscode(page, { after: 60_000, shell });
  await expect(page.getByRole('button', { name: 'Действия с чатом' })).toBeVisible();
  await service.disturb({ method: 'GET', path: '/messages', delayMs: 60_000, times: 9 });
  await startExport(page);
  await expect(page.getByText('Загрузка истории')).toBeVisible();
  // The history is still held back here, so the export finishes while the app is paused.
  await shell.pause();
  await service.letGo();
  await service.calm();
  await expect.poll(() => [...shell.phone.files.keys()].join()).toContain('talchat-Клуб');
  await expect(page.getByText('Чат экспортирован')).toHaveCount(1);
  await page.evaluate(() => localStorage.setItem('chat-lock-after', '0')); // As if the user had been away for long.
  await shell.resume();
  await expect(page.getByRole('dialog', { name: 'Приложение заблокировано' })).toBeVisible();
  // This means something only once the lock is on screen; before that, an empty list could just be
  // early.
  expect(shell.phone.shared).toEqual([]);
  await page.keyboard.type('1234');
  await expect.poll(() => shell.phone.shared).toHaveLength(1);
});

test('a phone shares the exported chat and then deletes it', async ({ openShellAs, service }) => {
  const { chat } = await service.as('gleb', 'POST /chats/group', { title: 'Клуб', memberIds: [] });
  const chatId = (chat as { id: number }).id;
  await service.as('gleb', `POST /chats/${chatId}/messages`, { body: 'Слово' });
  const { page, shell } = await openShellAs('gleb', { path: `/m/${chatId}` });
  const exported = () => [...shell.phone.files.keys()].filter((path) => path.includes('talchat-Клуб'));
  await startExport(page);
  await expect.poll(exported).toHaveLength(1);
  await expect.poll(() => shell.phone.shared.length).toBe(1);
  const [path = ''] = exported();
  // The file is read after it was shared, so it must still exist then; the reload below is what
  // removes it. [^] also matches line breaks, which a dot would not.
  expect(shell.phone.files.get(path)?.toString()).toMatch(/^<!doctype html>[^]*Слово[^]*<\/html>$/);

  await page.reload();
  await expect.poll(exported).toEqual([]);
});

test('a phone that is busy since its start still deletes old exports before it writes a new one', async ({
  openShellAs,
  service,
}) => {
  const { chat } = await service.as('gleb', 'POST /chats/group', { title: 'Клуб', memberIds: [] });
  const { page, shell } = await openShellAs('gleb', { path: `/m/${(chat as { id: number }).id}` });
  // The callback is dropped, so work put off until the page is idle never runs. Init scripts apply
  // from the next load on, hence the reload.
  await page.addInitScript(() => {
    window.requestIdleCallback = () => 0;
  });
  await page.reload();
  await expect(page.getByRole('button', { name: 'Действия с чатом' })).toBeVisible();
  shell.phone.files.set('/CACHE/exports/talchat-Хор.html', Buffer.from('Слово'));
  await startExport(page);
  await expect.poll(() => shell.phone.shared.length).toBe(1);
  expect([...shell.phone.files.keys()].filter((path) => path.includes('exports/'))).toEqual([
    expect.stringContaining('talchat-Клуб'),
  ]);
});

test('the failure of one export stays in sight when another one succeeds', async ({ openAs, service }) => {
  const page = await openAs('gleb');
  const chatIds: unknown[] = [];
  for (const title of ['Клуб', 'Хор']) {
    const { chat } = await service.as('gleb', 'POST /chats/group', { title, memberIds: [] });
    chatIds.push((chat as { id: number }).id);
  }
  await page.goto(`/m/${chatIds[0]}`);
  // The path names the first chat, so the export of the second one is not refused.
  await service.disturb({ path: `^/chats/${chatIds[0]}/messages`, method: 'GET', status: 403, times: 100 });
  await startExport(page);
  await expect(page.getByText('Ошибка экспорта')).toBeVisible();
  await page.getByRole('group', { name: 'Хор' }).click();
  await startExport(page);
  await expect(page.getByText('Чат экспортирован')).toBeVisible();
  await expect(page.getByText('Ошибка экспорта')).toBeVisible();
});
