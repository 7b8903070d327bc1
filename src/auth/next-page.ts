/** The page that somebody wanted before signing in: "/login?next=/invite/…". It waits out the way to the identity service. */

import { goToPage } from '../core/page-address';
import { safeAppPath } from '../core/text/safe-path';

const NEXT_PAGE_KEY = 'chat:page-after-sign-in';
/** Where a sign-in ends. Whoever is elsewhere by then has chosen another page. */
const LANDING_PAGES = ['/', '/m', '/login'];

/** Notes the page that the address of the sign-in page names; only pages of this app count. */
export function rememberNextPage(): void {
  const next = safeAppPath(new URLSearchParams(location.search).get('next'));
  try {
    if (next) sessionStorage.setItem(NEXT_PAGE_KEY, next);
    else sessionStorage.removeItem(NEXT_PAGE_KEY);
  } catch {
    // Without a storage the sign-in ends on the main page.
  }
}

export function openNextPage(): void {
  const next = takeNextPage();
  if (next && LANDING_PAGES.includes(location.pathname)) goToPage(next, { replace: true });
}

function takeNextPage(): string | null {
  try {
    const next = sessionStorage.getItem(NEXT_PAGE_KEY);
    sessionStorage.removeItem(NEXT_PAGE_KEY);
    return safeAppPath(next);
  } catch {
    return null;
  }
}
