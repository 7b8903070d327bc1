import { getSystemNoticesUrl } from '../core/connection/bases';
import { isRecord } from '../core/text/values';
import { SERVICE_NAME, type ServiceNotice, validateServiceNotices } from './service-notices';

const TIMEOUT_MS = 10_000;

/** The current announcements. They are the same for everybody, so the request carries no session. */
export async function fetchServiceNotices(): Promise<ServiceNotice[]> {
  const reply = await fetch(getSystemNoticesUrl(SERVICE_NAME), {
    cache: 'no-store',
    credentials: 'omit',
    signal: AbortSignal.timeout(TIMEOUT_MS),
  });
  const body: unknown = reply.ok ? await reply.json() : null;
  if (!isRecord(body) || !Array.isArray(body.notices)) throw new Error('no notices');
  return validateServiceNotices(body.notices);
}
