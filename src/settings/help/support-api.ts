import { unwrapOnce } from '../../core/api/reply-body';
import { request } from '../../core/api/request';
import { getApiBase } from '../../core/connection/bases';
import { asRecord } from '../../core/text/values';

/** The user's own record. People who ask for it have trouble already: a refusal here does not sign them out. */
export async function fetchOwnRecord(): Promise<Record<string, unknown>> {
  const { data } = await request({ base: getApiBase, readResult: unwrapOnce }, 'GET', '/me', { cache: 'no-store' });
  return asRecord(data);
}
