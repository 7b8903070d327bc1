/** Imitates Safari, which keeps a page that the user has left, for "back". The other tests run without such pages. */

import type { BrowserContext, Page } from '@playwright/test';

/** Lets the pages that are opened from now on take the browser for Safari. */
export const imitateSafari = (context: BrowserContext): Promise<unknown> =>
  context.addInitScript(() => Object.defineProperty(navigator, 'vendor', { value: 'Apple Computer, Inc.' }));

export const leaveKept = (page: Page): Promise<boolean> => tell(page, 'pagehide');

export const returnTo = (page: Page): Promise<boolean> => tell(page, 'pageshow');

const tell = (page: Page, type: string): Promise<boolean> =>
  page.evaluate((name) => dispatchEvent(new PageTransitionEvent(name, { persisted: true })), type);
