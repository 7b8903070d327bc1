/*
 * Loads pages in a browser and checks what the document and its headers achieve before or beside
 * the app's own code. Several tests put a route handler between page and service: one holds the
 * scripts back, others fetch the document themselves and answer with headers of their choice.
 * Handlers and the listeners that collect refusals must be in place before what they are to catch,
 * or it passes unseen. The collected lists are compared whole, so a failure shows the entries
 * themselves.
 */
import { button } from '../support/app-parts.ts';
import { expect, test } from '../support/fixtures.ts';

test('every address returns the same document, with its theme and a logo before the app has loaded', async ({
  visits,
}) => {
  const context = await visits.begin({ dark: true });
  await context.route('**/assets/*.js', () => {}); // The app's own code never arrives.
  const page = await context.newPage();

  for (const path of ['/', '/m/17', '/settings/about', '/c/city/5', '/invite/abc', '/notes/invite/abc', '/login']) {
    // The load event would not come while the scripts are held back. "commit" returns once the
    // response has begun, and the checks below retry by themselves.
    await page.goto(path, { waitUntil: 'commit' });
    await expect(page.locator('html')).toHaveAttribute('data-theme', 'dark');
    await expect(page.locator('body')).toHaveCSS('background-color', 'rgb(15, 17, 21)');
    await expect(page.getByRole('img', { name: 'Таво.Чат' })).toBeVisible();
  }
});

test('without scripts, the page says what is missing', async ({ browser, service }) => {
  const page = await browser.newPage({ baseURL: service.url, javaScriptEnabled: false });
  await page.goto('/m');
  await expect(page.locator('noscript')).toBeVisible();
  await page.close();
});

test('the app starts under the policy that the build has written for other web hosts', async ({ visits }) => {
  const context = await visits.begin();
  await context.route('/m', async (route) => {
    const response = await route.fetch();
    const policy = await (await context.request.get('/content-security-policy.txt')).text();
    // The given headers replace those of the fetched response, so the page runs under this policy
    // and no other header of the service takes part.
    await route.fulfill({ response, headers: { 'content-type': 'text/html', 'content-security-policy': policy } });
  });
  const page = await context.newPage();
  const refusals: string[] = [];
  page.on('console', (message) => {
    if (message.text().includes('Content Security Policy')) refusals.push(message.text());
  });
  await page.goto('/m');
  // An empty list of refusals means something only after the app has drawn its button.
  await expect(button(page, 'Войти')).toBeVisible();
  expect(refusals).toEqual([]);
});

test('the app can be installed, and its pictures are available', async ({ visits }) => {
  const context = await visits.begin();
  const page = await context.newPage();
  await page.goto('/m');
  const icons = await page.evaluate(async () => {
    const link = document.querySelector<HTMLLinkElement>('link[rel="manifest"]');
    const manifest = await (await fetch(link?.href ?? '')).json();
    return manifest.icons as { src: string; sizes: string }[];
  });

  // parseInt stops at the first character that is no digit, so a size such as "192x192" becomes
  // 192.
  const pictures: { src: string; width?: number }[] = [
    ...icons.map(({ src, sizes }) => ({ src, width: Number.parseInt(sizes) })),
    ...['standard', 'golden-sunset', 'blue-lagoon', 'universe', 'premium', 'white-classics'].map((name) => ({
      src: `/assets/images/icons/brand/${name}.svg`,
    })),
    { src: '/assets/images/icons/other/verification.svg' },
    { src: '/assets/images/branded/t-blue.svg' },
    { src: '/assets/images/emoji/2764-fe0f.png', width: 64 },
    { src: '/favicon.ico', width: 32 },
  ];
  const drawn = await page.evaluate(
    (all) =>
      Promise.all(
        all.map(async ({ src }) => {
          const picture = Object.assign(new Image(), { src });
          // A picture that fails to load keeps a natural width of 0, so the swallowed error still
          // shows in the comparison.
          await picture.decode().catch(() => {});
          return picture.naturalWidth;
        }),
      ),
    pictures,
  );
  // An entry with a width must match it exactly; one without needs only some width above 0.
  const wrong = pictures.filter(({ width }, index) => (width ? drawn[index] !== width : !drawn[index]));
  expect(wrong).toEqual([]);
});

test.describe('in the phone shell, which sends no headers', () => {
  test.use({ expectedFault: /who-reads\.png/ });

  test('the document itself blocks pictures from other hosts', async ({ visits }) => {
    const context = await visits.begin();
    await context.route('/m', async (route) => {
      const response = await route.fetch();
      await route.fulfill({ response, headers: { 'content-type': 'text/html' } });
    });
    const page = await context.newPage();
    await page.goto('/m');
    const refused = await page.evaluate(async () => {
      const addresses: string[] = [];
      document.addEventListener('securitypolicyviolation', ({ blockedURI }) => addresses.push(blockedURI));
      const pictures = ['https://else.test/who-reads.png', '/assets/logo.png'];
      // The refused picture makes decode reject, so allSettled is needed to wait for both. The
      // second one, from the page's own host, must not be reported.
      await Promise.allSettled(pictures.map((src) => Object.assign(new Image(), { src }).decode()));
      return addresses;
    });
    expect(refused).toEqual(['https://else.test/who-reads.png']);
  });
});
