/** Tells whether the user still waits for what a press has asked for. A late answer must not take away what is in use. */

import { checkServerReachable } from './reachability';

/** After this time without an answer, it matters whether the service can be reached at all. */
const DOUBT_MS = 1000;
/** Enough for several requests over a slow line. */
const LIMIT_MS = 8000;

/** The presses and keys on this page, counted as they go down. */
let begun = 0;
/** The last of them that ended as a click. A finger that scrolls does not click. */
let clicked = 0;
let typed = 0;
/** The presses on notifications and links outside the app. */
let calledAway = 0;

for (const sign of ['pointerdown', 'keydown']) window.addEventListener(sign, () => (begun += 1), true);
window.addEventListener('click', () => (clicked = begun), true);
window.addEventListener('input', () => (typed += 1), true);

/** Whether the user has not touched this page yet. It then opens what brought them here, such as a link. */
export const isPageUntouched = (): boolean => begun === 0;

/** The returned function tells whether the user has typed nothing since. */
export function watchTyping(): () => boolean {
  const typedBefore = typed;
  return () => typed === typedBefore;
}

/** To be called for a press outside the app, which the page does not see. */
export const noteOutsidePress = (): void => void (calledAway += 1);

/** To be called during a press. The returned function tells whether the user has neither typed nor pressed since. */
export function watchWaiting(): () => boolean {
  const press = begun;
  const calledBefore = calledAway;
  const hasNotTyped = watchTyping();
  return () => clicked <= press && calledAway === calledBefore && hasNotTyped();
}

/**
 * Loads what a press asks for. Fails soon if the service is silent, and never resolves if the user has gone on meanwhile.
 */
export async function loadForPress<T>(load: () => Promise<T>): Promise<T> {
  const isWaiting = watchWaiting();
  let isAnswered = false;
  const answer = load().finally(() => (isAnswered = true));
  const losePatience = async () => {
    await pause(DOUBT_MS);
    if (isAnswered || (await checkServerReachable(true))) await pause(LIMIT_MS - DOUBT_MS);
    throw new Error('Сервер не ответил вовремя');
  };
  const loaded = await Promise.race([answer, losePatience()]);
  return isWaiting() ? loaded : new Promise(() => {});
}

const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));
