/** The live positions that this device shares. They are stored, so that they continue after a reload. */

import type { Attachment } from '../core/records/message';
import { getSignedInUserId } from '../core/stores/signed-in-user';
import { isRecord } from '../core/text/values';
import { readLocalJson, storeLocalValue } from '../platform/browser/local-storage';

export interface LiveLocationShare {
  /** The chat's id on the service. While the card waits to be sent, this can be a placeholder. */
  chatId: string;
  shareId: string;
  /** An ISO time. A live position without a limit ends in the year 9999. */
  expiresAt: string;
  /**
   * Lets anybody who has it send points without a session. So it is stored only here, never in messages, caches or
   * exports.
   */
  refreshToken?: string;
  /** The id of the user whose position it is. */
  ownerId: string;
  /** Whether the card is not on the service yet. Until then, the position is not read. */
  isWaiting?: boolean;
}

const STORAGE_KEY = 'chat:live-location-shares:v1';

/** The live positions that a user shares from this device and that have not expired. */
export function readShares(ownerId = getSignedInUserId()): LiveLocationShare[] {
  const records = readLocalJson(STORAGE_KEY);
  if (!ownerId || !Array.isArray(records)) return [];
  return (records.filter(isRecord) as unknown as LiveLocationShare[]).filter(
    (share) => share.chatId && share.shareId && share.ownerId === ownerId && !hasExpired(share),
  );
}

/** Identifies a live position. Its own id is unique only within its chat. */
export type ShareName = Pick<LiveLocationShare, 'chatId' | 'shareId'>;

export const shareKey = ({ chatId, shareId }: ShareName): string => `${chatId}:${shareId}`;

export const findShare = (name: ShareName): LiveLocationShare | undefined =>
  readShares().find((share) => shareKey(share) === shareKey(name));

/** Stores a live position and replaces its earlier record. */
export const keepShare = (share: LiveLocationShare): void => storeShares([...sharesBeside(share), share]);

export const forgetShare = (name: ShareName): void => storeShares(sharesBeside(name));

export const forgetAllShares = (): void => storeShares([]);

export const hasExpired = ({ expiresAt }: Pick<LiveLocationShare, 'expiresAt'>): boolean =>
  !(Date.parse(expiresAt) > Date.now());

/** Adds the refresh token to a card. Only the service may receive it. */
export function withRefreshToken(attachment: Attachment): Attachment {
  const { meta } = attachment;
  const share = meta?.live === true && readShares().find(({ shareId }) => shareId === meta.shareId);
  return share ? { ...attachment, meta: { ...meta, refreshToken: share.refreshToken } } : attachment;
}

/** A waiting card can change its chat when the chat is created. So it is compared by its own id only. */
const sharesBeside = (name: ShareName): LiveLocationShare[] =>
  readShares().filter((share) =>
    share.isWaiting ? share.shareId !== name.shareId : shareKey(share) !== shareKey(name),
  );

function storeShares(shares: readonly LiveLocationShare[]): void {
  storeLocalValue(STORAGE_KEY, shares.length > 0 ? JSON.stringify(shares) : null);
}
