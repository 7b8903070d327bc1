/** Requests for the contents of messages. */

import { getAuthTokenSync } from '../core/account/auth-token';
import { socketApiRequest } from '../core/api/socket-request';
import { getApiBase } from '../core/connection/bases';
import { asRecord } from '../core/text/values';
import { isNativeApp } from '../platform/app-kind';

/** Tells a bot which button was pressed. The bot answers with a message. */
export async function pressBotButton(messageId: string, data: string): Promise<void> {
  const path = `/messages/${encodeURIComponent(messageId)}/buttons`;
  await socketApiRequest({ method: 'POST', path, body: { data }, connectionWaitMs: 0 });
}

/** A page's description of itself; null when it has none. */
export async function fetchLinkPreview(url: string, signal: AbortSignal): Promise<unknown> {
  // In a browser, the cookies identify the user.
  const token = isNativeApp() ? getAuthTokenSync() : null;
  const base = isNativeApp() ? getApiBase() : '/api';
  const response = await fetch(`${base}/og?url=${encodeURIComponent(url)}`, {
    signal,
    headers: token ? { Authorization: `Bearer ${token}` } : {},
  });
  if (!response.ok) return null;
  const answer = asRecord(await response.json());
  return answer.error ? null : (answer.data ?? answer);
}
