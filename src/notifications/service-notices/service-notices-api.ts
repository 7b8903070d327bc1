import { request, type Service } from '../../core/api/request';
import { getSystemNoticesUrl } from '../../core/connection/bases';
import { listIn } from '../../core/text/values';
import { keepNotices, SERVICE_NAME, type ServiceNotice, validateServiceNotices } from './service-notices';

const NOTICES: Service = { base: () => getSystemNoticesUrl(SERVICE_NAME), timeoutMs: 10_000 };

/** The current announcements. They are the same for everybody, so the request carries no session. */
export async function fetchServiceNotices(): Promise<ServiceNotice[]> {
  const { data } = await request(NOTICES, 'GET', '', { as: 'nobody', cache: 'no-store', credentials: 'omit' });
  const notices = listIn(data, 'notices');
  if (!notices) throw new Error('no notices');
  keepNotices(notices);
  return validateServiceNotices(notices);
}
