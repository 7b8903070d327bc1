/** Whose connection it is. In a browser that is whoever signed in last, maybe beside this page. */

import { watchSignedInUser } from '../stores/signed-in-user';

/** Nobody waits longer for a service that does not say it. */
const LONGEST_WAIT_MS = 1500;

let answer: Promise<unknown> | null = null;

/** Notes that the service was asked who is signed in. */
export function awaitOwner(asked: Promise<unknown>): void {
  const limit = new Promise((resolve) => setTimeout(resolve, LONGEST_WAIT_MS));
  const settled = Promise.race([asked.catch(() => null), limit]).then(() => {
    if (answer === settled) answer = null;
  });
  answer = settled;
}

/** False when that answer named somebody else than the user who wants to send something. */
export async function isOwnConnection(): Promise<boolean> {
  if (!answer) return true;
  const isSameUser = watchSignedInUser();
  await answer;
  return isSameUser();
}
