import type { Page } from '@playwright/test';

/** Lets the device look for its position until the returned function is called. */
export async function holdPosition(page: Page): Promise<() => Promise<void>> {
  await page.evaluate(() => {
    navigator.geolocation.getCurrentPosition = (succeed) => {
      const position = { coords: { latitude: 60, longitude: 30, accuracy: 5 }, timestamp: Date.now() };
      window.addEventListener('test-position', () => succeed(position as GeolocationPosition), { once: true });
    };
  });
  return () => page.evaluate(() => void window.dispatchEvent(new Event('test-position')));
}
