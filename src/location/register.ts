import { keepTrying } from '../core/on-return';
import { CHAT_ID, readId } from '../core/realtime/event-readers';
import { addSocketHandlers, SOCKET_EVENTS } from '../core/realtime/realtime-sync';
import { onSessionStart, onSignOut } from '../core/session';
import { getSignedInUserId } from '../core/stores/signed-in-user';
import { asRecord } from '../core/text/values';
import { isAndroidApp } from '../platform/app-kind';
import { readShares } from './stored-shares';

export const loadSharing = () => import('./live-location');
const loadUpdates = () => import('./live-location-updates');

/** Updates live positions on both sides, and ends the user's own ones at the sign-out. */
export function registerLocation(): void {
  onSessionStart(() => {
    // On Android, the background service remembers its live positions itself.
    if (!isAndroidApp() && readShares().length === 0) return;
    void keepTrying(loadSharing).then(({ resumeLiveLocations }) => resumeLiveLocations());
  });
  onSignOut(async () => {
    // This must be read before the code loads, because the user may be signed out by then.
    const ownerId = getSignedInUserId();
    if (readShares(ownerId).length === 0) return undefined;
    return (await loadSharing()).stopAllLiveLocations(ownerId);
  });
  addSocketHandlers({
    [SOCKET_EVENTS.LOCATION_LIVE_EVENT]: (payload) => void handleLiveLocation(asRecord(payload)),
    [SOCKET_EVENTS.LOCATION_REFRESH_REQUEST_EVENT]: (payload) => void answerRefreshRequest(asRecord(payload)),
  });
}

async function handleLiveLocation(event: Record<string, unknown>): Promise<void> {
  const [chatId, messageId] = [readId(event, ...CHAT_ID), readId(event, 'messageId', 'message_id')];
  if (!chatId || !messageId || !event.location) return;
  const { stoppedAt, shareId } = asRecord(event.location);
  try {
    (await loadUpdates()).applyLiveLocationUpdate(chatId, messageId, event.location);
    if (stoppedAt) await (await loadSharing()).noteEndedLiveLocation(chatId, String(shareId));
  } catch {
    // The card itself also requests new points. The device learns about the end when it sends its next point.
  }
}

async function answerRefreshRequest(event: Record<string, unknown>): Promise<void> {
  const [chatId, shareId] = [readId(event, ...CHAT_ID), readId(event, 'shareId', 'share_id')];
  if (!chatId || !shareId || !readId(event, 'expiresAt', 'expires_at')) return;
  try {
    await (await loadSharing()).refreshLiveLocationFromRemoteRequest(chatId, shareId);
  } catch {
    // The person who asked is told that no new point has come.
  }
}
