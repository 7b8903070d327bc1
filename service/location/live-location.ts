/*
 * Registers the routes through which live positions are reported, stopped, read and asked for.
 * Points arrive in two ways: from a device without a session, which proves itself with the share's
 * key, or from the signed-in sender. Both end in `moveLiveShare`. The `require` helpers pass the
 * share on, so a route chains just the checks it needs.
 */
import { requireMember } from '../chats/access.ts';
import { every } from '../every.ts';
import {
  findLiveShare,
  type Fix,
  holdsToken,
  type LiveShareRow,
  locationOf,
  moveLiveShare,
  stopOrphanedShares,
  stopLiveShare,
} from './live-shares.ts';
import { ApiError, badRequest, forbidden } from '../http/api-error.ts';
import { readId, readText, readTime } from '../http/read.ts';
import type { Service } from '../service.ts';
import type { UserRow } from '../state/records.ts';

const UNKNOWN_FOR_MS = 60_000;
const MAX_UNKNOWN = 10_000;

/** Live positions. The sender's device reports points, and all members of the chat see the latest one. */
export function registerLiveLocation(service: Service): void {
  /** When the first point of an unknown share arrived. The message that starts the share may still follow. */
  const unknownSince = new Map<string, number>();

  const requireShare = (chatId: unknown, shareId: unknown): LiveShareRow => {
    const share = findLiveShare(service, readId(chatId) ?? 0, readText(shareId, 200));
    // A row alone is not enough: if `locationOf` finds nothing for it, the share counts as
    // missing.
    if (share && locationOf(service, share)) return share;
    throw new ApiError(404, 'Передача геопозиции не найдена', 'LIVE_LOCATION_NOT_FOUND');
  };
  // Kept apart from `requireShare`, because an ended share can still be read, and stopping it
  // again does not give 410.
  const requireRunning = (share: LiveShareRow): LiveShareRow => {
    if (share.stoppedAt) throw new ApiError(410, 'Передача геопозиции завершена', 'LIVE_LOCATION_ENDED');
    return share;
  };
  const requireOwn = (user: UserRow, share: LiveShareRow): LiveShareRow => {
    if (share.senderId !== user.id) throw forbidden('Это геопозиция другого человека');
    return share;
  };

  service.publicRoute('POST /live-location/device', ({ body }) => {
    const key = `${readId(body.chatId)}:${readText(body.shareId, 200)}`;
    if (!findLiveShare(service, readId(body.chatId) ?? 0, readText(body.shareId, 200))) {
      // Requests without a session can add keys here, so the map is limited. Emptying it restarts
      // the wait of shares that are still unknown.
      if (unknownSince.size >= MAX_UNKNOWN) unknownSince.clear();
      // The first time is kept, so retries do not extend the wait. After a first point at 0 s, a
      // retry at 30 s gets 503, and one at 60 s goes on to the 404 of `requireShare`.
      const since = unknownSince.get(key) ?? Date.now();
      unknownSince.set(key, since);
      if (since + UNKNOWN_FOR_MS > Date.now()) throw new ApiError(503, 'Передача геопозиции ещё не началась');
    }
    const share = requireShare(body.chatId, body.shareId);
    requireRunning(share);
    if (!holdsToken(share, readText(body.refreshToken, 200))) {
      throw new ApiError(403, 'Неверный ключ передачи', 'LIVE_LOCATION_REJECTED');
    }
    moveLiveShare(service, share, readFix(body));
    return {};
  });

  service.route('POST /live-location', ({ user, body }) => {
    const share = requireOwn(user, requireShare(body.chatId, body.shareId));
    if (body.stop === true) stopLiveShare(service, share);
    else moveLiveShare(service, requireRunning(share), readFix(body));
    return {};
  });

  service.route('GET /live-location', ({ user, query }) => {
    // Membership is checked before the share is looked up.
    requireMember(service, user, query.chatId);
    const share = requireShare(query.chatId, query.shareId);
    return { messageId: share.messageId, location: locationOf(service, share) };
  });

  // Every point is sent at once, so the service never has a newer one. It asks the sender's device instead.
  service.route('POST /live-location/request', ({ user, body }) => {
    requireMember(service, user, body.chatId);
    const { chatId, shareId, expiresAt, refreshToken, senderId } = requireRunning(
      requireShare(body.chatId, body.shareId),
    );
    // Contains the key, so it is sent to the sender and never returned to the member who asks.
    const request = { chatId, shareId, expiresAt, refreshToken: refreshToken ?? '' };
    if (senderId !== user.id) service.hub.emit(senderId, 'location:refresh-request', request);
    return {};
  });

  every(service, 1000, () => stopOrphanedShares(service));
}

function readFix(body: Record<string, unknown>): Fix {
  const [lat, lng, accuracy] = [Number(body.lat), Number(body.lng), Number(body.accuracy)];
  // The condition is negated as a whole so that NaN fails too: a missing `lat` becomes NaN, and no
  // comparison with NaN is true.
  if (!(Math.abs(lat) <= 90 && Math.abs(lng) <= 180)) throw badRequest('Неверное место');
  // `accuracy` is left out if it is missing, zero or negative. An unreadable time becomes
  // undefined and does not refuse the point.
  return { lat, lng, ...(accuracy > 0 && { accuracy }), measuredAt: readTime(body.measuredAt) };
}
