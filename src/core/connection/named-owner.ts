/** The user whom the service has named as the owner of this page's session, and the doubts about it. */

import { getAuthTokenSync } from '../account/auth-token';
import { type Moment, moment } from '../moment';

/** The socket closes when its session ends. Without a socket, an answer of the service is valid only for this time. */
export const TRUSTED_WITHOUT_SOCKET_MS = 5000;

interface NamedOwner {
  userId: string;
  askedAt: Moment;
  namedAt: number;
  /** The token that was sent with the question. */
  token: string | null;
}

let owner: NamedOwner | null = null;
/** The number of doubts so far. An answer to a question from before the last doubt does not count. */
let doubts = 0;

/** The user whom the service has named since the last doubt. */
export const getNamedOwner = (): NamedOwner | null => owner;

/** To be called when another person may have signed in. No change is sent until the service has named the user. */
export function doubtOwner(): void {
  doubts += 1;
  owner = null;
}

/** The returned function tells whether nobody else can have signed in since. */
export function watchDoubts(): () => boolean {
  const doubtsBefore = doubts;
  return () => doubts === doubtsBefore;
}

/**
 * To be called when the question is sent. The returned function takes the user id in the answer, and returns whether the
 * answer counts. After a doubt it does not: the question must be asked again.
 */
export function awaitOwner(): (userId: string) => boolean {
  const isCertain = watchDoubts();
  const token = getAuthTokenSync();
  const askedAt = moment();
  return (userId) => {
    const counts = isCertain() && getAuthTokenSync() === token;
    if (counts) owner = { userId, askedAt, namedAt: Date.now(), token };
    return counts;
  };
}
