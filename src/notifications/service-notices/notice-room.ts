/** The room that an announcement takes at the top of every page. The next page starts with it, so that nothing moves. */

import { readLocalValue, storeLocalValue } from '../../platform/browser/local-storage';

const KEY = 'tavolen:system-notices:height';

/** Applies the height of the previous page until the announcements have loaded. */
export const applyRememberedRoom = () => setRoom(Number(readLocalValue(KEY)) || 0);

export function takeNoticeRoom(height: number): void {
  setRoom(height);
  storeLocalValue(KEY, height > 0 ? String(height) : null);
}

const setRoom = (height: number) => document.documentElement.style.setProperty('--system-notice-height', `${height}px`);
