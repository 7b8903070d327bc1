/** Gestures, mouse and keys on a message, and how little is rendered again. */

import { expect, type Locator, type Page, test } from '@playwright/test';
import type { Message } from '../../../src/core/records/message.ts';
import { SOURCES_URL } from '../support/sources.ts';
import type { MessagesPage } from './messages-page.tsx';

declare global {
  interface Window {
    messagesPage: MessagesPage;
  }
}

const PAGE = `<!doctype html><html data-theme="light" data-theme-preset="system">
<meta name="viewport" content="width=device-width"><body>
<script>__APP_VERSION__ = '1'; __APP_BUILD__ = ''; __BUILD_DATE__ = ''</script>
<script type="module" src="/tests/browser/message/messages-page.tsx"></script>`;

async function openMessages(page: Page, ...messages: Partial<Message>[]) {
  await page.route(`${SOURCES_URL}/`, (route) => route.fulfill({ contentType: 'text/html', body: PAGE }));
  await page.goto(SOURCES_URL);
  await page.waitForFunction(() => 'messagesPage' in window);
  await page.evaluate((added) => window.messagesPage.add(...added), messages);
  await expect(page.getByRole('article')).toHaveCount(messages.length);
  await page.evaluate(() => document.fonts.ready.then(() => {}));
  return {
    row: (id: string) => page.locator(`[data-msg-id="${id}"]`),
    calls: () => page.evaluate(() => window.messagesPage.takeCalls()),
    drawn: async () => [...new Set(await page.evaluate(() => window.messagesPage.takeDrawn()))],
  };
}

const POLL = {
  id: 1,
  question: 'Когда?',
  allowRevote: true,
  myOptionIds: [],
  options: [{ id: 1, text: 'Завтра', votes: 0 }],
};

test('a double click sets a reaction, and dragging over the text selects it', async ({ page }) => {
  const { row, calls } = await openMessages(page, { id: '1', text: 'Увидимся завтра у моста' });
  const text = row('1').getByText('Увидимся');
  await text.dblclick();
  expect(await calls()).toEqual(['onQuickReact 1']);
  for (let drags = 0; drags < 2; drags += 1) {
    await text.hover({ position: { x: 4, y: 8 } });
    await page.mouse.down();
    await text.hover({ position: { x: 90, y: 8 } });
    await page.mouse.up();
  }
  expect(await calls()).toEqual([]);
  expect(await page.evaluate(() => getSelection()?.toString())).toBeTruthy();
});

test.describe('with fingers', () => {
  test.use({ viewport: { width: 390, height: 844 }, isMobile: true, hasTouch: true });

  /** Touches an element, moves the finger and lifts it after some time. */
  async function touch(target: Locator, { by = [0, 0], hold = 0 }: { by?: [number, number]; hold?: number }) {
    const session = await target.page().context().newCDPSession(target.page());
    const box = await target.boundingBox();
    if (!box) throw new Error('Nothing to touch');
    const [x, y] = [box.x + box.width / 2, box.y + box.height / 2];
    const send = (type: 'touchStart' | 'touchMove' | 'touchEnd', touchPoints: { x: number; y: number }[]) =>
      session.send('Input.dispatchTouchEvent', { type, touchPoints });
    const steps = by[0] || by[1] ? [0.25, 0.5, 0.75, 1] : [];
    // All at once: on a slow machine, a finger that waits for each answer would be a long press.
    await Promise.all([
      send('touchStart', [{ x, y }]),
      ...steps.map((share) => send('touchMove', [{ x: x + by[0] * share, y: y + by[1] * share }])),
    ]);
    await target.page().waitForTimeout(hold);
    await send('touchEnd', []);
  }

  test('a tap opens the menu, a double tap sets a reaction', async ({ page }) => {
    const { row, calls } = await openMessages(page, { id: '1', text: 'Привет 👋' }, { id: '2', text: '🎉' });
    await row('1').getByText('Привет').tap();
    await expect.poll(calls).toEqual(['onContext 1']);
    await row('2').getByText('🎉').tap();
    await expect.poll(calls).toEqual(['onContext 2']);

    await touch(row('1').getByText('Привет'), {});
    await touch(row('1').getByText('Привет'), {});
    await page.waitForTimeout(400);
    expect(await calls()).toEqual(['onQuickReact 1']);
    await row('1').getByText('Привет').tap();
    await expect.poll(calls).toEqual(['onContext 1']);
  });

  test('a long press selects a message and does nothing else', async ({ page }) => {
    const poll = { id: '2', kind: 'poll', poll: POLL } as unknown as Partial<Message>;
    const text = { id: '1', text: 'Первое сообщение сегодня для @ivan' };
    const { row, calls } = await openMessages(page, text, poll, { id: '3', kind: 'voice', mediaUrl: '/voice.ogg' });
    const answer = row('2').getByRole('button', { name: 'Завтра' });
    // Meanwhile, phones ask for a menu, and would open their own.
    const isMenuDropped = answer.evaluate(async (held) => {
      await new Promise((resolve) => setTimeout(resolve, 550));
      return !held.dispatchEvent(new MouseEvent('contextmenu', { bubbles: true, cancelable: true }));
    });
    await touch(answer, { hold: 700 });
    expect(await isMenuDropped).toBe(true);
    expect(await calls()).toEqual(['onSelect 2']);
    await expect(row('2').getByRole('button', { pressed: true })).toHaveCount(0);

    // From now on, a tap anywhere on a message selects it.
    await row('1').getByRole('link').tap();
    await row('2').getByRole('button', { name: 'Завтра' }).tap();
    await row('3').getByRole('slider').tap({ force: true }); // The message takes the press.
    expect(await calls()).toEqual(['onSelect 1', 'onSelect 2', 'onSelect 3']);
    // In a selected message, a long press selects text.
    await touch(row('1').getByText('Первое'), { hold: 450 });
    expect(await calls()).toEqual([]);
  });

  test('a message that moves under the held finger is not selected', async ({ page }) => {
    const { row, calls } = await openMessages(page, { id: '1', text: 'Первое' }, { id: '2', text: 'Второе' });
    await row('2').evaluate((next) => {
      setTimeout(() => Object.assign(next.style, { position: 'fixed', inset: 0 }), 500);
    });
    await touch(row('1').getByText('Первое'), { hold: 700 });
    expect(await calls()).toEqual(['onSelect 1']);
    await row('2').getByText('Второе').tap();
    expect(await calls()).toEqual(['onSelect 2']);
  });

  test('a long enough swipe to either side starts an answer', async ({ page }) => {
    const code = '```js\nconst a = 1;\n```';
    const { row, calls } = await openMessages(page, { id: '1', text: 'Привет' }, { id: '2', text: `${code} @ivan` });
    const text = row('1').getByText('Привет');
    const before = await text.boundingBox();
    await touch(text, { by: [50, 4] });
    await touch(text, { by: [-60, 0] });
    await touch(text, { by: [40, 0] });
    await touch(text, { by: [50, 120] });
    await touch(row('2').getByText('const'), { by: [60, 0] });
    await touch(row('2').getByRole('link'), { by: [60, 0] });
    await page.waitForTimeout(400);
    expect(await calls()).toEqual(['onReply 1', 'onReply 1']);
    expect(await text.boundingBox()).toEqual(before);
  });
});

test('a file without a type is a picture if its name says so', async ({ page }) => {
  await page.route('**/sea.webp', (route) => route.fulfill({ path: 'service/demo/files/photos/sea.webp' }));
  const files = (['', undefined, 'application/pdf'] as const).map((mime) => ({
    url: '/sea.webp',
    name: 'Море.webp',
    mime,
  }));
  const messages = files.map((file, index) => ({
    id: String(index + 1),
    kind: 'file' as const,
    attachments: [{ ...file, kind: 'file' }],
  }));
  const { row } = await openMessages(page, ...messages);
  await expect(row('1').locator('img')).toBeVisible();
  await expect(row('2').locator('img')).toBeVisible();
  await expect(row('3').locator('img')).toHaveCount(0);
});

test('the right mouse button and the menu key open the menu', async ({ page }) => {
  const { row, calls } = await openMessages(page, { id: '1', text: 'Привет' });
  await row('1').getByText('Привет').click();
  expect(await calls()).toEqual([]);
  await row('1').getByText('Привет').click({ button: 'right' });
  await row('1').press('Shift+F10');
  await row('1').getByRole('button', { name: 'Ответить' }).click();
  expect(await calls()).toEqual(['onContext 1', 'onContext 1', 'onReply 1']);
});

test('a new message renders only its own row', async ({ page }) => {
  const texts = Array.from({ length: 300 }, (_, index) => ({ id: String(index + 1), text: `Сообщение ${index}` }));
  const { row, drawn } = await openMessages(page, ...texts);
  // Some browsers assume that the mouse is in the corner, and only now notice the message there.
  await row('6').hover();
  await expect(row('6').getByRole('button', { name: 'Ответить' })).toBeVisible();
  await drawn();
  await page.evaluate(() => window.messagesPage.add({ id: '301', text: 'Новое' }));
  await expect(row('301')).toBeVisible();
  expect(await drawn()).toEqual(['301']);

  await row('7').hover();
  await expect(row('7').getByRole('button', { name: 'Ответить' })).toBeVisible();
  expect((await drawn()).toSorted()).toEqual(['6', '7']);
});

test('pages that never answer hold up neither the other link cards nor the connections of the app', async ({
  page,
}) => {
  let asked = 0;
  await page.route('**/api/og?*', (route) => {
    asked += 1;
    return /slow/.test(route.request().url()) ? undefined : route.fulfill({ json: { title: 'Стенд' } });
  });
  const slow = [1, 2, 3, 4, 5].map((number) => ({ id: String(number), text: `https://slow.example/${number}` }));
  const { row } = await openMessages(page, ...slow, { id: '6', text: 'https://olha.example/stend' });
  await expect.poll(() => asked).toBe(2);
  await page.waitForTimeout(1000);
  expect(asked).toBe(2);
  await expect(row('6').getByRole('link', { name: 'Стенд' })).toBeVisible();
});

test('the picture of a link card is requested only from our host, and more than once before a letter replaces it', async ({
  page,
}) => {
  const tries: string[] = [];
  await page.route('**/api/og?*', (route) =>
    route.fulfill({ json: { title: 'Стенд', image: 'https://olha.example/broken.png' } }),
  );
  await page.route(/broken\.png/, (route) => {
    tries.push(new URL(route.request().url()).pathname);
    return route.fulfill({ status: 404 });
  });
  const { row } = await openMessages(page, { id: '1', text: 'Схема: https://olha.example/stend' });
  await expect(row('1').getByRole('link', { name: 'Стенд' })).toContainText('Стендo');
  expect(tries.length).toBeGreaterThan(1);
  expect(new Set(tries)).toEqual(new Set(['/api/download']));
});
