import type { Page } from '@playwright/test';

/**
 * Lets the page read only noise from its canvases, as in a browser that resists fingerprinting. The returned function
 * allows it to read them.
 */
export async function hideCanvas(page: Page): Promise<() => Promise<void>> {
  const original = await page.evaluateHandle(() => {
    const { prototype } = CanvasRenderingContext2D;
    const { getImageData } = prototype;
    prototype.getImageData = (_x: number, _y: number, width: number, height: number) =>
      new ImageData(crypto.getRandomValues(new Uint8ClampedArray(width * height * 4)), width, height);
    return getImageData;
  });
  return () =>
    original.evaluate((getImageData) => void Object.assign(CanvasRenderingContext2D.prototype, { getImageData }));
}
