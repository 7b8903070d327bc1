import { keepTrying } from '../core/on-return';
import { CHAT_ID, readId } from '../core/realtime/event-readers';
import { addSocketHandlers, SOCKET_EVENTS } from '../core/realtime/realtime-sync';
import { onSessionStart, onSignOut } from '../core/session';
import { getSignedInUserId } from '../core/stores/signed-in-user';
import { asRecord } from '../core/text/values';
import { isAndroidApp } from '../platform/app-kind';
import { readShares } from './stored-shares';

const loadSharing = () => import('./live-location');
const loadUpdates = () => import('./live-location-updates');

/** Keeps shared positions moving on both sides, and silent once their owner has left. */
export function registerLocation(): void {
  onSessionStart(() => {
    // Android's service remembers its shares itself.
    if (!isAndroidApp() && readShares().length === 0) return;
    void keepTrying(loadSharing).then(({ resumeLiveLocations }) => resumeLiveLocations());
  });
  onSignOut(async () => {
    // Read at once: nobody may be signed in any more when the code is there.
    const ownerId = getSignedInUserId();
    if (readShares(ownerId).length > 0) await (await loadSharing()).stopAllLiveLocations(ownerId);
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
    // The card asks for the point itself, and the device hears of the end with its next one.
  }
}

async function answerRefreshRequest(event: Record<string, unknown>): Promise<void> {
  const [chatId, shareId] = [readId(event, ...CHAT_ID), readId(event, 'shareId', 'share_id')];
  if (!chatId || !shareId || !readId(event, 'expiresAt', 'expires_at')) return;
  try {
    await (await loadSharing()).refreshLiveLocationFromRemoteRequest(chatId, shareId);
  } catch {
    // Whoever asked hears that no new point came.
  }
}
