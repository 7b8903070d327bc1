/*
 * Checks seven addresses for the dark theme and its background while the app's scripts are held
 * back, so both must come with the document.
 */
import { expect, test } from './fixtures.ts';

test('every page is the same document, and the theme is there before the app', async ({ visits }) => {
  const context = await visits.begin({ dark: true });
  await context.route('**/assets/*.js', () => {}); // The app itself never arrives.
  const page = await context.newPage();

  for (const path of ['/', '/m/17', '/settings/about', '/c/city/5', '/invite/abc', '/notes/invite/abc', '/login']) {
    // Waiting for the load event would never end with unanswered scripts.
    await page.goto(path, { waitUntil: 'commit' });
    await expect(page.locator('html')).toHaveAttribute('data-theme', 'dark');
    await expect(page.locator('body')).toHaveCSS('background-color', 'rgb(15, 17, 21)');
  }
});
