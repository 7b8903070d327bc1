/** One person writes on a slow line, while other pages of theirs are open. Each text stays as it was typed. */

import type { BrowserContext, Page } from '@playwright/test';
import { article, editor, openChat } from '../support/app-parts.ts';
import { expect, test } from '../support/fixtures.ts';

/** How long it takes from a page to the service and back. */
const ROUND_TRIP_MS = 250;

/** Slows down the line of the pages that are opened from now on. */
async function slowDown(context: BrowserContext): Promise<void> {
  const travel = () => new Promise((resolve) => setTimeout(resolve, ROUND_TRIP_MS / 2));
  await context.route(/\/(?:api|v2)\//, async (route) => {
    await travel();
    await route.continue().catch(() => undefined); // The page may be closed by now.
  });
  await context.routeWebSocket(/socket\.io/, (socket) => {
    const server = socket.connectToServer();
    socket.onMessage((message) => void travel().then(() => server.send(message)));
    server.onMessage((message) => void travel().then(() => socket.send(message)));
  });
}

/** Opens a page of which browsers say that nobody sees it. */
async function openInBackground(context: BrowserContext, path: string): Promise<Page> {
  const page = await context.newPage();
  await page.addInitScript(() => {
    Object.defineProperty(document, 'hidden', { value: true });
    Object.defineProperty(document, 'visibilityState', { value: 'hidden' });
  });
  await page.goto(path);
  return page;
}

/** The locks of drafts that are not saved yet. */
const heldLocks = (page: Page): Promise<string[]> =>
  page.evaluate(async () => {
    const { held = [] } = await navigator.locks.query();
    return held.map(({ name = '' }) => name).filter((name) => name.startsWith('chat-draft:'));
  });

/** Presses keys, and then lets the page save while the next keys are pressed. Resolves with the text. */
async function press(page: Page, keys: string, times: number, pauseMs = 0): Promise<string> {
  for (let count = 0; count < times; count += 1) await editor(page).press(keys, { delay: 40 });
  await page.waitForTimeout(pauseMs);
  return editor(page).inputValue();
}

for (const [shown, hasChat] of Object.entries({ 'the same chat': true, 'only the chat list': false })) {
  test(`a text stays as it is typed and corrected while a tab in the background shows ${shown}`, async ({ openAs }) => {
    const page = await openAs('olshansky');
    await openChat(page, 'Глеб Осокин');
    await slowDown(page.context());
    await page.reload();
    const tab = await openInBackground(page.context(), hasChat ? page.url() : '/m');
    await expect(tab.locator('.list-pane')).toContainText('Глеб Осокин');
    await page.waitForTimeout(1500); // Both have a connection.

    const type = async (text: string, pauseMs: number) => {
      await editor(page).pressSequentially(text, { delay: 50 });
      await page.waitForTimeout(pauseMs);
    };
    await type('Приедим в субботу вечером', 800);
    expect(await press(page, 'Backspace', 1)).toBe('Приедим в субботу вечеро');
    expect(await heldLocks(page)).toHaveLength(1);
    expect(await press(page, 'Backspace', 6, 750)).toBe('Приедим в субботу ');
    await type('утром', 900);
    await press(page, 'Control+ArrowLeft', 4);
    await press(page, 'ArrowRight', 6);
    expect(await press(page, 'Backspace', 1, 800)).toBe('Приедм в субботу утром');
    await type('е', 720);
    await press(page, 'End', 1);
    await type(', а Глеб', 800);
    for (const pauseMs of [780, 0]) await press(page, 'Backspace', 4, pauseMs);
    const text = 'Приедем в субботу утром';
    await expect(editor(page)).toHaveValue(text);
    await page.waitForTimeout(1500); // Everything has been saved and told.
    await expect(editor(page)).toHaveValue(text);
    if (hasChat) await expect(editor(tab)).toHaveValue(text);
    // Browsers neither restore nor suspend pages that hold a lock.
    expect(await heldLocks(page)).toEqual([]);
    await editor(page).press('Enter');
    await expect(article(page, 'Приедем').getByText(text, { exact: true })).toBeVisible();
    await expect(editor(page)).toHaveValue('');
  });
}

test('a text that a closed tab could not save reaches the phone from a tab in the background', async ({
  openAs,
  service,
}) => {
  const [page, phone] = await Promise.all([openAs('olshansky'), openAs('olshansky', { phone: true })]);
  for (const device of [page, phone]) await openChat(device, 'Глеб Осокин');
  const tab = await openInBackground(page.context(), '/m');
  await expect(tab.locator('.list-pane')).toContainText('Глеб Осокин');
  await service.disturb({ method: 'PUT', path: '/draft$', status: 503 });
  await editor(page).fill('Приеду утром');
  await page.waitForTimeout(1500); // The page will try again after some seconds.
  await page.close();
  await expect(editor(phone)).toHaveValue('Приеду утром');
});
