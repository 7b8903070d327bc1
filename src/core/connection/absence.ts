/**
 * Notices when the user has been elsewhere. Somebody may have signed in on another site then, which tells no page of this
 * app. The socket still belongs to the user, but requests over HTTP may not.
 */

import { isNativeApp } from '../../platform/app-kind';
import { isRecent } from '../is-recent';
import { type Moment, moment } from '../moment';
import { isPageForeground } from './foreground';
import { getNamedOwner, TRUSTED_WITHOUT_SOCKET_MS } from './named-owner';
import { askTogether } from './owner-question';

/** The user comes back with several events. Nobody can sign in elsewhere between them. */
const SAME_RETURN_MS = 1000;

let returnedAt = -Infinity;
/** When the user has gone to another page or app. Null while they are here. */
let leftAt: number | null = null;
/** The last moment at which somebody may have signed in elsewhere. */
let strayedAt: Moment | null = null;

/** When the user has come back last, if the service had to be asked again. */
export const getReturnTime = (): number => returnedAt;

export function followAbsences(): void {
  window.addEventListener('focus', notePresence);
  window.addEventListener('blur', notePresence);
  document.addEventListener('visibilitychange', notePresence);
}

function notePresence(): void {
  if (isNativeApp()) return; // The phone shell has no shared session.
  if (!isPageForeground()) {
    leftAt ??= Date.now();
    return;
  }
  leftAt = null;
  if (!getNamedOwner() || isRecent(returnedAt, SAME_RETURN_MS)) return;
  returnedAt = Date.now();
  strayedAt = moment();
  // Whatever the user changes next will hardly have to wait.
  void askTogether();
}

/** Work that goes on while the user is elsewhere has to ask now and then. */
export function noteAbsence(): void {
  const owner = getNamedOwner();
  const isLongGone = leftAt !== null && !isRecent(leftAt, TRUSTED_WITHOUT_SOCKET_MS);
  if (isLongGone && owner && !isRecent(owner.namedAt, TRUSTED_WITHOUT_SOCKET_MS)) strayedAt = moment();
}

/** Whether the service has not named the user again since they were elsewhere. */
export function hasStrayed(): boolean {
  const owner = getNamedOwner();
  return owner !== null && strayedAt !== null && owner.askedAt < strayedAt;
}

/** The returned function lets the former answer hold, unless the user has been elsewhere once more. */
export function watchAbsence(): () => void {
  const before = strayedAt;
  return () => {
    if (strayedAt === before) strayedAt = null;
  };
}
