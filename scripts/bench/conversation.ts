import type { Page } from '@playwright/test';

/** The number of messages that the app stores on the device for each chat, and loads at once. */
const PAGE_SIZE = 50;

/** Opens a chat. Returns the time from the press to the painted messages. */
export async function openChat(page: Page, name: string): Promise<number> {
  const row = page.locator('.list-pane').getByRole('group', { name, exact: true });
  await row.scrollIntoViewIfNeeded();
  await page.evaluate((messages) => window.probe.timeOpening(messages), PAGE_SIZE);
  await row.click();
  return page.evaluate(() => window.probe.result());
}

/** Scrolls up in the open chat until it has loaded this many messages, and returns to the end. */
export async function loadMessages(page: Page, count: number): Promise<void> {
  const scrollTo = (end: number) =>
    page.getByRole('log').evaluate((log, top) => log.parentElement?.scrollTo({ top }), end);
  for (let loaded = PAGE_SIZE; loaded <= count; loaded += PAGE_SIZE) {
    await scrollTo(-1e6);
    await page
      .locator('[data-msg-id]')
      .nth(loaded - 1)
      .waitFor({ state: 'attached' });
  }
  await scrollTo(0);
}
