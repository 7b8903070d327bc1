/** No screen may storm a service in trouble, because the service could not recover. */

import type { Page } from '@playwright/test';
import { SIDEBAR_MENU_ITEMS } from '../../../src/core/sections.ts';
import { SETTINGS_SECTIONS } from '../../../src/core/settings-sections.ts';
import { expect, test } from '../support/fixtures.ts';
import { watchCalls } from '../support/watch-calls.ts';

/** Who the user is can still be found out. Otherwise no other call would be sent. */
const EVERYTHING_ELSE = '^/(?!me$|assets/|m$|$)';
const STAY_MS = 700;
/** Far above what the screens need, even if each of them tries again. */
const MOST_CALLS = 20;

const openSettings = (page: Page, section: string) =>
  page.evaluate((id) => {
    window.dispatchEvent(new CustomEvent('chat-open-section', { detail: { section: id } }));
  }, section);

async function openEveryScreen(page: Page): Promise<void> {
  for (const { label } of SIDEBAR_MENU_ITEMS) {
    await page.getByRole('navigation', { name: 'Разделы' }).getByRole('button', { name: 'Меню' }).click();
    await page.getByRole('dialog', { name: 'Меню' }).getByRole('button', { name: label, exact: true }).click();
    await page.waitForTimeout(STAY_MS);
    await page.keyboard.press('Escape'); // Closes the services, which lie over the navigation.
    await page.evaluate(() => void window.dispatchEvent(new Event('chat-open-home')));
  }
  for (const section of Object.keys(SETTINGS_SECTIONS)) {
    await openSettings(page, section);
    await page.waitForTimeout(STAY_MS);
  }
}

for (const [answer, fault] of Object.entries({
  'the status 502': { status: 502 },
  'the status 429': { status: 429 },
  nothing: { delayMs: 3_600_000 },
})) {
  test(`all screens together ask little of a service that answers ${answer}`, async ({ openShellAs, service }) => {
    const { page } = await openShellAs('anna');
    await expect(page.locator('.list-pane').getByRole('group').first()).toBeVisible();
    const calls = new Map<string, number>();
    watchCalls(page, (call) => calls.set(call, (calls.get(call) ?? 0) + 1));
    await service.disturb({ path: EVERYTHING_ELSE, times: 1e9, ...fault });
    await page.goto('/m');
    await openEveryScreen(page);
    expect(calls.size).toBeGreaterThan(10);
    expect([...calls].filter(([, count]) => count > MOST_CALLS)).toEqual([]);
  });
}

test('a choice of this phone that the service refuses is not sent again and again', async ({
  openShellAs,
  service,
}) => {
  const { page } = await openShellAs('anna');
  await expect(page.locator('.list-pane').getByRole('group').first()).toBeVisible();
  await page.evaluate(() => localStorage.setItem('chat:app-icon', 'universe'));
  await service.disturb({ method: 'PUT', path: '^/settings', status: 403, times: 1e9 });
  let sent = 0;
  watchCalls(page, (call) => (sent += Number(call === 'PUT /settings')));
  await openSettings(page, 'chats');
  await expect.poll(() => sent).toBeGreaterThan(0);
  await page.waitForTimeout(2000); // Long enough for many more.
  expect(sent).toBe(1);
});

test('the next page of a list that the service refuses is not asked for again and again', async ({
  openAs,
  service,
}) => {
  const page = await openAs('anna');
  const create = (title: string) => page.request.post('/api/products/notes', { data: { title, clientId: title } });
  // More than one page.
  await Promise.all(Array.from({ length: 50 }, (_, index) => create(`Заметка ${index}`)));
  await service.disturb({ path: 'notes.*cursor=', status: 502, times: 1e9 });
  let asked = 0;
  watchCalls(page, (call) => (asked += Number(call === 'GET /products/notes')));
  await page.goto('/m');
  await page.getByRole('navigation', { name: 'Разделы' }).getByRole('button', { name: 'Меню' }).click();
  await page.getByRole('dialog', { name: 'Меню' }).getByRole('button', { name: 'Заметки', exact: true }).click();
  // The notes are loaded again while they open, which replaces the notice.
  await expect(() => page.getByText('Не удалось загрузить заметки').scrollIntoViewIfNeeded()).toPass();
  await page.waitForTimeout(2000); // Long enough for many more.
  expect(asked).toBeLessThan(MOST_CALLS);
});
