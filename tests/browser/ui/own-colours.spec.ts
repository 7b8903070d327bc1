/** People who choose their own colours: by a contrast theme, or by a phone that darkens all pages. */

import type { Locator } from '@playwright/test';
import { article, button, openChat, row } from '../support/app-parts.ts';
import { expect, test } from '../support/fixtures.ts';

/** The contrast between the lightest and the darkest spot of an element. From 3, one can see its shape. */
async function contrastIn(part: Locator): Promise<number> {
  // Animations are stopped for the picture, so that a half-faded colour is not measured.
  const picture = await part.screenshot({ animations: 'disabled' });
  const [darkest = 0, lightest = 0] = await part.page().evaluate(
    async (bytes) => {
      const image = await createImageBitmap(new Blob([new Uint8Array(bytes)]));
      const canvas = new OffscreenCanvas(image.width, image.height).getContext(
        '2d',
      ) as OffscreenCanvasRenderingContext2D;
      // The filter acts only on what is drawn after it is set.
      canvas.filter = 'grayscale(1)';
      canvas.drawImage(image, 0, 0);
      const { data } = canvas.getImageData(0, 0, image.width, image.height);
      // In a grey picture, red, green and blue are equal, so the first of every four bytes is
      // enough. This typed array sorts by number, where a plain array would sort as text.
      const spots = data.filter((_, at) => at % 4 === 0).sort();
      // Approximates the luminance in the usual formula for contrast. White gives 1 + 0.05 and
      // black gives 0.05, which makes 21 at most. An element of a single colour gives 1.
      return [spots[0], spots.at(-1)].map((spot = 0) => (spot / 255) ** 2.2 + 0.05);
    },
    [...picture],
  );
  return lightest / darkest;
}

test('a contrast theme shows where words are hidden, and how far a recording has played', async ({ openAs }) => {
  const page = await openAs('anna');
  await page.emulateMedia({ forcedColors: 'active', colorScheme: 'dark' });
  await openChat(page, 'Мастерская «Ольха»');
  const wave = page.getByRole('slider', { name: 'Позиция голосового сообщения' });
  // Moves the position away from the start, so that the recording has a played part and a rest to
  // tell apart.
  await wave.press('ArrowRight');
  const position = page.getByRole('slider', { name: 'Позиция воспроизведения' });
  const hidden = article(page, 'код от склада').getByRole('button', { name: 'Скрытый текст' });
  for (const part of [wave, position, hidden]) await expect.poll(() => contrastIn(part)).toBeGreaterThan(3);
});

test('a contrast theme shows which chats are selected', async ({ openAs }) => {
  const page = await openAs('anna');
  await page.emulateMedia({ forcedColors: 'active' });
  await row(page, 'Лев Ольшанский').click({ button: 'right' });
  for (const name of ['Ещё действия', 'Выбрать чат']) await page.getByRole('menuitem', { name }).click();
  // The mark is drawn in an SVG right after the input, so the state of the input selects it.
  const markBehind = (box: string) => page.locator(`${box} + * > svg > *`).first();
  await expect.poll(() => contrastIn(markBehind('input:checked'))).toBeGreaterThan(3);
  // Exactly 1 means one even colour: where a chat is not selected, no mark may be seen at all.
  await expect.poll(() => contrastIn(markBehind('input:not(:checked)'))).toBe(1);
});

test('the code to sign in can be scanned from a darkened page', async ({ visits }) => {
  const context = await visits.begin();
  const page = await context.newPage();
  await page.emulateMedia({ colorScheme: 'dark' });
  const browser = await context.newCDPSession(page);
  // Playwright's media options only tell a page which scheme is wanted. That the browser darkens
  // the page by itself has to be set through the DevTools protocol of Chromium.
  await browser.send('Emulation.setAutoDarkModeOverride', { enabled: true });
  await page.goto('/login');
  await button(page, 'Войти по QR-коду').click();
  await page.getByRole('tab', { name: 'Показать код' }).click();
  // Asks for more than the 3 of the other tests: a camera has to tell the small squares apart, not
  // just a person the shape.
  await expect.poll(() => contrastIn(page.getByRole('img', { name: 'QR-код' }))).toBeGreaterThan(7);
});
