/**
 * Any app or web page can open "talchat://auth" with its own token, and so sign people in to a stranger's account. A
 * link therefore counts only after this app has sent the user to the identity service.
 */

import { isRecent } from '../core/is-recent';
import { readLocalValue, storeLocalValue } from '../platform/browser/local-storage';

const STARTED_AT_KEY = 'chat:sign-in-started-at';
const USED_LINKS_KEY = 'chat:used-sign-in-links';

const SIGN_IN_TIME_MS = 60 * 60 * 1000;
const REMEMBERED_LINKS = 20;

export const expectSignInLink = (): void => void storeLocalValue(STARTED_AT_KEY, String(Date.now()));

/** Whether this link may sign in now. Each link works only once, even if the phone passes it on several times. */
export function maySignInBy(linkHash: string): boolean {
  const startedAt = Number(readLocalValue(STARTED_AT_KEY));
  return isRecent(startedAt, SIGN_IN_TIME_MS) && !readUsedLinks().includes(linkHash);
}

export function endSignInBy(linkHash: string): void {
  storeLocalValue(STARTED_AT_KEY, null);
  storeLocalValue(USED_LINKS_KEY, [linkHash, ...readUsedLinks()].slice(0, REMEMBERED_LINKS).join(' '));
}

const readUsedLinks = (): string[] => (readLocalValue(USED_LINKS_KEY) ?? '').split(' ');
