/** The smaller services beside the chat API. Their refusals end no session and say nothing about the connection. */

import { asRecord } from '../text/values';
import { getProductsBase, getProfileBase } from '../connection/bases';
import { createHttpClient } from './http-client';
import { readRefusalText } from './reply-body';

/** Sends JSON and resolves with the result; a refusal carries `status` and the service's own text. */
export type ServiceRequest = (method: string, path: string, body?: unknown) => Promise<unknown>;

/** The profile service for forms. Failures keep the reply, which callers read. */
export const profileServiceClient = createHttpClient({ base: getProfileBase, readResult: unwrapOnce });

/** The profile service for JSON; it may wrap a result several times. */
export const profileRequest = createServiceRequest(getProfileBase, unwrapAll, ['message', 'error']);

export const notesApiRequest = createServiceRequest(getProductsBase, unwrapOnce, ['error', 'message']);

function createServiceRequest(
  base: () => string,
  readResult: (body: unknown) => unknown,
  refusalFields: string[],
): ServiceRequest {
  const client = createHttpClient({
    base,
    readResult: (body) => readResult(asRecord(body)),
    onError: (error) => {
      const { response } = error;
      if (response) error.message = readRefusalText(response.data, refusalFields) ?? `HTTP ${response.status}`;
    },
  });
  return async (method, path, data) => (await client.request(method, path, { data })).data;
}

function unwrapOnce(body: unknown): unknown {
  const record = asRecord(body);
  return 'data' in record ? record.data : body;
}

function unwrapAll(body: unknown): unknown {
  const record = asRecord(body);
  if ('data' in record) return unwrapAll(record.data);
  return 'result' in record ? unwrapAll(record.result) : body;
}
