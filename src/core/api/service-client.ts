/** The clients of the smaller services. A refusal by one of them does not sign the user out. */

import { getProductsBase, getProfileBase } from '../connection/bases';
import { asRecord } from '../text/values';
import { describeBy, unwrapOnce } from './reply-body';
import { createClient, request, type Service } from './request';

/** The profile service, for forms. */
export const profileServiceClient = createClient({
  base: getProfileBase,
  readResult: unwrapOnce,
  describeRefusal: describeBy('message'),
});

/** The profile service, for JSON. It may wrap its results several times. */
export const profileRequest = createServiceRequest({
  base: getProfileBase,
  readResult: unwrapAll,
  describeRefusal: describeBy('message', 'error'),
});

/** Notes are sent one after another, so that a request without an answer would hold up all others. */
export const notesApiRequest = createServiceRequest({
  base: getProductsBase,
  timeoutMs: 30_000,
  readResult: unwrapOnce,
  describeRefusal: describeBy('error', 'message'),
});

/** Sends JSON and resolves with the result. The error of a refusal has the `status` and the service's text. */
type ServiceRequest = (method: string, path: string, body?: unknown) => Promise<unknown>;

function createServiceRequest(service: Service): ServiceRequest {
  return async (method, path, data) => (await request(service, method, path, { data, cache: 'no-store' })).data;
}

function unwrapAll(body: unknown): unknown {
  const record = asRecord(body);
  if ('data' in record) return unwrapAll(record.data);
  return 'result' in record ? unwrapAll(record.result) : body;
}
