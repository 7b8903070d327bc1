import { forceLogout } from '../connection/force-logout';
import { useRealtimeStore } from '../stores/realtime-store';
import { isBlockedAccountPayload, reportBotRequestError } from './api-errors';
import { getApiBase } from '../connection/bases';
import { checkServerReachable } from './reachability';
import { createHttpClient, type HttpError, type HttpReply } from './http-client';
import { describeProxyLimit, describeStatus, readPlainText, readRefusalText, unwrapEnvelope } from './reply-body';

const REFUSAL_FIELDS = ['message', 'error', 'detail', 'details', 'reason'];

/** The chat API over HTTP, for calls that set their own time limit, send forms or show their progress. */
export const apiClient = createHttpClient({
  base: getApiBase,
  readResult: (body) => {
    useRealtimeStore.getState().setServerReachable(true);
    return unwrapEnvelope(body);
  },
  onError: handleApiError,
});

/** What every failed call causes: the state of the connection, the end of a refused session, a text for the user. */
function handleApiError(error: HttpError): void {
  const { code, status, response, method, path } = error;
  // A call that was called off says nothing about the service.
  if (response) useRealtimeStore.getState().setServerReachable(true);
  else if (code !== 'ERR_CANCELED') void checkServerReachable(true);
  const isRefused = status === 401 || status === 423;
  if (isRefused && !isBlockedAccountPayload(response?.data)) void forceLogout(`http_${status}`);
  if (response) error.message = describeRefusal(response) ?? error.message;
  reportBotRequestError(method, path, error);
}

function describeRefusal({ status, data }: HttpReply): string | undefined {
  const said = readRefusalText(data, REFUSAL_FIELDS) ?? readPlainText(data);
  const described = describeProxyLimit(status, data, '35G') ?? said?.trim();
  return described ?? (status >= 500 ? describeStatus(status) : undefined);
}
