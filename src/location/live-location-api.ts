/** Requests for live positions. */

import { errorStatus } from '../core/api/api-errors';
import { apiFetch } from '../core/api/api-fetch';
import { request, type Service } from '../core/api/request';
import { getApiBase } from '../core/connection/bases';
import { asRecord, toText } from '../core/text/values';
import type { LocationFix } from '../platform/browser/geolocation';
import { pause } from '../platform/browser/pause';
import type { LiveLocationShare, ShareName } from './stored-shares';

const SHARED_POINTS: Service = {
  base: getApiBase,
  timeoutMs: 20_000,
  describeRefusal: ({ status }) => `live_location_http_${status}`,
};

/**
 * Sends a new point of a live position. With a refresh token, no session is needed. Without one, the request uses the
 * user's session.
 */
export async function postLiveLocationFix(share: LiveLocationShare, fix: LocationFix): Promise<void> {
  const { chatId, shareId, refreshToken } = share;
  const body = JSON.stringify({ chatId, shareId, refreshToken, ...fix });
  if (!refreshToken) {
    await apiFetch('/live-location', { method: 'POST', body });
    return;
  }
  await request(SHARED_POINTS, 'POST', '/live-location/device', { as: 'nobody', credentials: 'omit', data: body });
}

/** Ends a live position for everybody. */
export async function postLiveLocationStop({ chatId, shareId }: ShareName): Promise<void> {
  const body = JSON.stringify({ chatId, shareId, stop: true });
  await apiFetch('/live-location', { method: 'POST', body });
}

const ENDING_CODES = ['LIVE_LOCATION_NOT_FOUND', 'LIVE_LOCATION_ENDED', 'LIVE_LOCATION_REJECTED'];
const ENDING_WORDS = ['Live location not found', 'Live location has ended'];

/** Whether a failure means that the live position has ended. After other failures, the next attempt may succeed. */
export function isEndOfShare(error: unknown): boolean {
  const { code, message } = asRecord(error);
  if (ENDING_CODES.includes(String(code))) return true;
  return [404, 410].includes(errorStatus(error) ?? 0) && ENDING_WORDS.includes(String(message));
}

interface LiveLocationState {
  messageId: string;
  /** The point in the format of the service. */
  location: Record<string, unknown>;
}

/** The present state of a live position. */
export async function getLiveLocation(chatId: string, shareId: string): Promise<LiveLocationState> {
  const query = new URLSearchParams({ chatId, shareId });
  const reply = asRecord(await apiFetch(`/live-location?${query}`, { cache: 'no-store' }));
  return { messageId: toText(reply.messageId) ?? '', location: asRecord(reply.location) };
}

const ANSWER_PAUSE_MS = 1500;
const MAX_LOOKS = 20;

/**
 * Asks the sharing person's device for a fresh point, and waits for it. Undefined when no point comes. Fails like other
 * requests.
 */
export async function requestLiveLocationRefresh(chatId: string, shareId: string): Promise<LiveLocationState | null> {
  const { messageId, location: known } = await getLiveLocation(chatId, shareId);
  const isFresh = (location: Record<string, unknown>) => timeOf(location) > timeOf(known);

  const body = JSON.stringify({ chatId, shareId });
  const reply = asRecord(await apiFetch('/live-location/request', { method: 'POST', body }));
  const answer = asRecord(reply.location);
  if (isFresh(answer)) return { messageId, location: answer };

  for (let looks = 0; looks < MAX_LOOKS; looks += 1) {
    await pause(ANSWER_PAUSE_MS);
    const state = await getLiveLocation(chatId, shareId);
    if (isFresh(state.location)) return state;
    if (state.location.live === false) break;
  }
  return null;
}

const timeOf = ({ updatedAt }: Record<string, unknown>): number => Date.parse(String(updatedAt)) || 0;
