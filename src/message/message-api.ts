/** What the bodies of messages ask the service for. */

import { getAuthTokenSync } from '../core/account/auth-token';
import { socketApiRequest } from '../core/api/socket-request';
import { getApiBase } from '../core/connection/bases';
import { asRecord } from '../core/text/values';
import { isNativeApp } from '../platform/app-kind';

/** Tells a bot which button was pressed. Its answer comes as a message. */
export async function pressBotButton(messageId: string, data: string): Promise<void> {
  const path = `/messages/${encodeURIComponent(messageId)}/buttons`;
  await socketApiRequest({ method: 'POST', path, body: { data }, connectionWaitMs: 0 });
}

/** What the page behind a link says of itself; null when it says nothing. */
export async function fetchLinkPreview(url: string, signal: AbortSignal): Promise<unknown> {
  // A browser sends the page's cookies along.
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
