/** The page that somebody wanted before signing in: "/login?next=/invite/…". It waits out the way to the identity service. */

import { goToPage } from '../core/page-address';
import { safeAppPath } from '../core/text/safe-path';
import { readTabValue, storeTabValue } from '../platform/local-storage';

const NEXT_PAGE_KEY = 'chat:page-after-sign-in';
/** Where a sign-in ends. Whoever is elsewhere by then has chosen another page. */
const LANDING_PAGES = ['/', '/m'];

/** Notes where the sign-in shall lead, by default what the address of its page names; only pages of this app count. */
export function rememberNextPage(address = new URLSearchParams(location.search).get('next')): void {
  storeTabValue(NEXT_PAGE_KEY, safeAppPath(address));
}

export function openNextPage(): void {
  const next = safeAppPath(readTabValue(NEXT_PAGE_KEY));
  storeTabValue(NEXT_PAGE_KEY, null);
  if (next && LANDING_PAGES.includes(location.pathname)) goToPage(next, { replace: true });
}
