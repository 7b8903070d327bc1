/** The chat API over HTTP, for calls that set their own time limit, send forms or show their progress. */

import { getApiBase } from '../connection/bases';
import { useRealtimeStore } from '../stores/realtime-store';
import { type ApiError, type HttpReply, reportBotRequestError } from './api-errors';
import { checkServerReachable, learnFromReply } from './reachability';
import { describeProxyLimit, describeStatus, readPlainText, readRefusalText, unwrapEnvelope } from './reply-body';
import { createClient } from './request';

const REFUSAL_FIELDS = ['message', 'error', 'detail', 'details', 'reason'];

export const apiClient = createClient({
  base: getApiBase,
  sessionEnd: 'http',
  readResult: unwrapEnvelope,
  describeRefusal,
  onReply: (reply) => learnFromReply(reply, () => useRealtimeStore.getState().setServerReachable(true)),
  onFailure: handleApiError,
});

function handleApiError(error: ApiError, { method, path }: { method: string; path: string }): void {
  // A cancelled call says nothing about the connection.
  if (!error.response && error.code !== 'ERR_CANCELED') void checkServerReachable(true);
  reportBotRequestError(method, path, error);
}

function describeRefusal({ status, data }: HttpReply): string | undefined {
  const said = readRefusalText(data, REFUSAL_FIELDS) ?? readPlainText(data);
  const described = describeProxyLimit(status, data, '35G') ?? said?.trim();
  return described ?? (status >= 500 ? describeStatus(status) : undefined);
}
