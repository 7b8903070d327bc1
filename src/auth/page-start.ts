import { storeLocalValue } from '../platform/browser/local-storage';

/** Changes with each start of a page. Another user may have signed in just before, and open pages must hear of it. */
export const PAGE_START_KEY = 'chat:page-started-at';

export const tellOtherPages = (): void => void storeLocalValue(PAGE_START_KEY, String(Date.now()));
