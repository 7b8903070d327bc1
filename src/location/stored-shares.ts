/** The moving positions that this device shares, as it remembers them over a reload. */

import type { Attachment } from '../core/records/message';
import { getSignedInUserId } from '../core/stores/signed-in-user';
import { isRecord } from '../core/text/values';
import { readLocalJson, storeLocalValue } from '../platform/local-storage';

export interface LiveLocationShare {
  /** The service's own id; that of a placeholder only while the card waits. */
  chatId: string;
  shareId: string;
  /** ISO time. A share that ends only by hand ends in the year 9999. */
  expiresAt: string;
  /**
   * Lets whoever has it move the point, without a session. It stands here and nowhere else: messages, caches and exports
   * never hold it.
   */
  refreshToken?: string;
  /** Whose position it is. */
  ownerId: string;
  /** The service does not have its card yet: nothing is measured for it so far. */
  isWaiting?: boolean;
}

const STORAGE_KEY = 'chat:live-location-shares:v1';

/** What a user shares from this device and what has not run out. */
export function readShares(ownerId = getSignedInUserId()): LiveLocationShare[] {
  const records = readLocalJson(STORAGE_KEY);
  if (!ownerId || !Array.isArray(records)) return [];
  return (records.filter(isRecord) as unknown as LiveLocationShare[]).filter(
    (share) => share.chatId && share.shareId && share.ownerId === ownerId && !hasExpired(share),
  );
}

/** Names a share: its id alone is known to one chat only. */
export type ShareName = Pick<LiveLocationShare, 'chatId' | 'shareId'>;

export const shareKey = ({ chatId, shareId }: ShareName): string => `${chatId}:${shareId}`;

export const findShare = (name: ShareName): LiveLocationShare | undefined =>
  readShares().find((share) => shareKey(share) === shareKey(name));

/** Remembers a share in place of what was known of it. */
export const keepShare = (share: LiveLocationShare): void => storeShares([...sharesBeside(share), share]);

export const forgetShare = (name: ShareName): void => storeShares(sharesBeside(name));

export const forgetAllShares = (): void => storeShares([]);

export const hasExpired = ({ expiresAt }: Pick<LiveLocationShare, 'expiresAt'>): boolean =>
  !(Date.parse(expiresAt) > Date.now());

/** Adds to the card of a moving position what only the service may learn of it. */
export function withRefreshToken(attachment: Attachment): Attachment {
  const { meta } = attachment;
  const share = meta?.live === true && readShares().find(({ shareId }) => shareId === meta.shareId);
  return share ? { ...attachment, meta: { ...meta, refreshToken: share.refreshToken } } : attachment;
}

/** A card that waits may get another chat with its first message. */
const sharesBeside = (name: ShareName): LiveLocationShare[] =>
  readShares().filter((share) =>
    share.isWaiting ? share.shareId !== name.shareId : shareKey(share) !== shareKey(name),
  );

function storeShares(shares: readonly LiveLocationShare[]): void {
  storeLocalValue(STORAGE_KEY, shares.length > 0 ? JSON.stringify(shares) : null);
}
