import { getApiBase } from '../connection/bases';

const TIME_LIMIT_MS = 12_000;

/**
 * A call to the chat API for another account of this phone than the one in use: its own token speaks for it, and a
 * refusal ends no session here.
 */
export const postForAccount = (accountToken: string, path: string, body: object = {}): Promise<Response> =>
  fetch(getApiBase() + path, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json', Authorization: `Bearer ${accountToken}` },
    body: JSON.stringify(body),
    signal: AbortSignal.timeout(TIME_LIMIT_MS),
  });
