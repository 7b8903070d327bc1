/** The page to open after signing in: "/login?next=/invite/…". It is kept during the visit to the identity service. */

import { goToPage } from '../core/page-address';
import { safeAppPath } from '../core/text/safe-path';
import { readTabValue, storeTabValue } from '../platform/browser/local-storage';

const NEXT_PAGE_KEY = 'chat:page-after-sign-in';
/** The pages where a sign-in ends. On any other page, the user has already chosen where to go. */
const LANDING_PAGES = ['/', '/m'];

/** Stores the page to open after signing in, by default from the page's address. Only pages of this app count. */
export function rememberNextPage(address = new URLSearchParams(location.search).get('next')): void {
  storeTabValue(NEXT_PAGE_KEY, safeAppPath(address));
}

export function openNextPage(): void {
  const next = safeAppPath(readTabValue(NEXT_PAGE_KEY));
  storeTabValue(NEXT_PAGE_KEY, null);
  if (next && LANDING_PAGES.includes(location.pathname)) goToPage(next, { replace: true });
}
