/*
 * Tries out the developer section of the settings: a failed request has to appear in the log
 * without private data, and the connection can be tested, renewed and watched. Both tests enter
 * through openTools, which waits until the switches can be used, and find a switch by its name.
 * What they turn on outlives a page load, so each test turns it off again at its end.
 */
import type { Page } from '@playwright/test';
import { button, openSection } from '../support/app-parts.ts';
import { expect, test } from '../support/fixtures.ts';

const toggle = (page: Page, name: string) => page.getByRole('switch', { name });

async function openTools(page: Page): Promise<void> {
  await openSection(page, 'development');
  await expect(toggle(page, 'User ID')).toBeEnabled();
}

test('the logs show errors without secrets, and survive a reload', async ({ openAs }) => {
  const page = await openAs('gleb');
  await openTools(page);
  await toggle(page, 'Fetch-монитор').click();
  await page.evaluate(async () => {
    const body = JSON.stringify({ body: 'Личное', password: 'qwerty', code: '482913' });
    // The address does not exist, which gives the 404. Private values are in both the query and
    // the body, next to a harmless page number.
    await fetch('/api/chat/nowhere?token=abc&page=2', { method: 'POST', body });
  });
  const failure = page.getByRole('list', { name: 'Ошибки' }).getByRole('button', { name: /FETCH 404/ });
  await failure.click();
  const entry = page.getByRole('list', { name: 'Ошибки' }).locator('pre');
  // Checked first, because an entry that is still empty would pass the checks for missing secrets.
  // It also shows that harmless parameters are kept.
  await expect(entry).toContainText('page=2');
  for (const secret of ['Личное', 'qwerty', '482913', 'abc']) await expect(entry).not.toContainText(secret);

  // Logs are stored shortly after their last entry.
  await expect.poll(() => page.evaluate(() => localStorage.getItem('chat:fetch-log') ?? '')).toContain('nowhere');
  await page.reload();
  await openTools(page);
  await expect(failure).toBeVisible();
  // The count in the label shows that exactly one failure came through the reload.
  await button(page, 'Fetch (1) ✕').click();
  await button(page, 'Продолжить').click();
  await expect(page.getByText('Ошибок нет')).toBeVisible();
  await toggle(page, 'Fetch-монитор').click();
});

test('the connection can be tested and renewed, and ids can be shown', async ({ openAs }) => {
  const page = await openAs('gleb');
  await openTools(page);
  await expect(page.getByText('Подключено')).toBeVisible();
  await button(page, 'Ping').click();
  await expect(page.getByText(/^\d+ мс$/)).toBeVisible();
  await button(page, 'Переподключить').click();
  // Seeing the interruption first matters: the old state would otherwise already satisfy the next
  // line.
  await expect(page.getByText('Отключено')).toBeVisible();
  await expect(page.getByText('Подключено')).toBeVisible();

  await toggle(page, 'Message ID').click();
  await page.goto('/m');
  await page.locator('.list-pane').getByRole('group', { name: 'Лев Ольшанский', exact: true }).click();
  await expect(
    page
      .getByRole('log')
      .getByText(/^#\d+$/)
      .first(),
  ).toBeVisible();
  await openTools(page);
  // The label may be found both as a button and as plain text, and first picks one of the matches
  // so that the click is not ambiguous.
  await button(page, 'Сбросить все флаги').or(page.getByText('Сбросить все флаги')).first().click();
  await expect(toggle(page, 'Message ID')).not.toBeChecked();
});
