/** Ends a page whose person leaves, and starts the next one in its place. */

import { isNativeApp } from '../../platform/app-kind';
import { readLocalValue, readTabValue, storeLocalValue, storeTabValue } from '../../platform/browser/local-storage';
import { fetchPageDocument } from '../../platform/browser/page-document';
import { letPageGo } from '../../platform/browser/page-hold';
import { pause } from '../../platform/browser/pause';
import { emitAppEvent } from '../events';
import { isRecent } from '../is-recent';
import { nextReturn } from '../on-return';
import { usePageEnd } from '../page-end';
import { hasSessionStarted, runAccountResetHandlers } from '../session';
import { forgetRememberedUser, rememberedUser, useAuthStore } from '../stores/auth-store';
import { getSignedInUserId } from '../stores/signed-in-user';
import { resetSocket } from './socket';

/** The user whose data the next page has to put away. */
const LEFT_USER_KEY = 'chat:left-user';
const LEFT_AT_KEY = 'chat:page-left-at';

const STORING_TIME_MS = 3000;
/** Pages that kept replacing each other would never show anything, so the next change waits for this time. */
const PAUSE_MS = 10_000;
const RETRY_MS = 5000;

let ending: Promise<void> | undefined;

/**
 * Ends everything that the page does for its person. Resolves when another page or site may follow. What the user has
 * written is stored before. Never fails.
 */
export function endPage(): Promise<void> {
  ending ??= end();
  return ending;
}

async function end(): Promise<void> {
  const userId = getSignedInUserId();
  emitAppEvent('chat-page-over');
  // The screens close, and their composers put their texts away.
  usePageEnd.setState({ isCovered: true, isOver: true });
  await pause();
  await letPageGo(STORING_TIME_MS);
  resetSocket();
  if (!userId) return;
  // This also makes room for the mark.
  forgetRememberedUser(userId);
  storeLocalValue(LEFT_USER_KEY, userId);
}

let leaving: Promise<never> | undefined;

/**
 * Starts another page of the app in place of this one. The path is missing when the user has not asked for this: then the
 * page is the one that the next person should see. `enter` changes the session in between, when nothing can be sent any
 * more. Never resolves.
 */
export function leavePage(path?: string, enter?: () => Promise<void>): Promise<never> {
  leaving ??= leave(path, enter);
  return leaving;
}

async function leave(path?: string, enter?: () => Promise<void>): Promise<never> {
  await endPage();
  await enter?.().catch((error: unknown) => console.warn('[session] the next page begins with the old session', error));
  const address = path ?? nextAddress();
  if (!isNativeApp()) await waitForDocument(address, path === undefined);
  if (path === undefined) storeTabValue(LEFT_AT_KEY, String(Date.now()));
  location.replace(address);
  return new Promise(() => {});
}

/** The main screen starts anew with the chat list. Other pages, such as invitations, are meant for anybody. */
function nextAddress(): string {
  // With the part after "#", the browser might only scroll.
  return hasSessionStarted() ? '/m' : location.pathname + location.search;
}

/** Without a network, the browser would show an error page instead. */
async function waitForDocument(address: string, isUnasked: boolean): Promise<void> {
  const isTooSoon = () => isUnasked && isRecent(Number(readTabValue(LEFT_AT_KEY)), PAUSE_MS);
  let isPutAway = false;
  for (let isPause = isTooSoon(); isPause || (await fetchPageDocument(address)) === null; isPause = isTooSoon()) {
    if (!isPutAway) void putAwayUserData();
    isPutAway = true;
    await new Promise<void>((tryAgain) => {
      // During the pause nothing is wrong with the connection, and nobody can hurry it.
      if (!isPause) usePageEnd.setState({ tryAgain });
      setTimeout(tryAgain, RETRY_MS);
      void nextReturn().then(tryAgain);
    });
    usePageEnd.setState({ tryAgain: null });
  }
}

/**
 * Puts away what the user leaves on this device, when no other page of the app follows at once. The next page repeats
 * this, because something may still be stored afterwards.
 */
export async function putAwayUserData(): Promise<void> {
  const userId = getSignedInUserId();
  useAuthStore.setState({ user: null });
  await runAccountResetHandlers(userId);
}

/** Forgets a user whose session has ended before this page has let them in. */
export async function forgetLastUser(): Promise<void> {
  const userId = rememberedUser()?.id;
  if (!userId) return;
  forgetRememberedUser(userId);
  await runAccountResetHandlers(userId);
}

/** Puts away what the former user of this device has left. Must run before the page shows anything. */
export async function cleanUpAfterFormerUser(): Promise<void> {
  const leftId = readLocalValue(LEFT_USER_KEY);
  if (leftId === null) return;
  // The user may be back already, in another tab.
  const isDone = leftId === rememberedUser()?.id || (await runAccountResetHandlers(leftId));
  // Otherwise the next page tries again.
  if (isDone && readLocalValue(LEFT_USER_KEY) === leftId) storeLocalValue(LEFT_USER_KEY, null);
}
