/** Requests for the contents of messages. */

import { errorStatus } from '../core/api/api-errors';
import { request } from '../core/api/request';
import { socketApiRequest } from '../core/api/socket-request';
import { atMost } from '../core/at-most';
import { getApiBase } from '../core/connection/bases';
import { asRecord } from '../core/text/values';
import { isNativeApp } from '../platform/app-kind';

/** Tells a bot which button was pressed. The bot answers with a message. */
export async function pressBotButton(messageId: string, data: string): Promise<void> {
  const path = `/messages/${encodeURIComponent(messageId)}/buttons`;
  await socketApiRequest({ method: 'POST', path, body: { data }, connectionWaitMs: 0 });
}

/**
 * The service waits for the page behind a link, which can take long. Browsers allow few connections to one host, so many
 * such links would hold up photos and messages.
 */
const twoAtATime = atMost(2);
const PREVIEW_LIMIT_MS = 6000;

/**
 * A page's description of itself; null when it has none. Of several links, the one with the smallest `distance` is asked
 * for first.
 */
export async function fetchLinkPreview(url: string, distance: () => number, signal: AbortSignal): Promise<unknown> {
  const base = () => (isNativeApp() ? getApiBase() : '/api');
  const ask = () => request({ base }, 'GET', '/og', { params: { url }, signal, timeout: PREVIEW_LIMIT_MS });
  try {
    const answer = asRecord((await twoAtATime(ask, distance)).data);
    return answer.error ? null : (answer.data ?? answer);
  } catch (error) {
    if (errorStatus(error) !== undefined) return null;
    throw error;
  }
}
