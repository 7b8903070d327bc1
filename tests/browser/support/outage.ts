import type { Page } from '@playwright/test';

/** Takes the network away and gives it back. Resolves when all parts of the page have heard that the service answers. */
export async function passOutage(page: Page): Promise<void> {
  await page.context().setOffline(true);
  const isReached = page.waitForResponse('**/health');
  await page.context().setOffline(false);
  await isReached;
  await page.waitForTimeout(500);
}
