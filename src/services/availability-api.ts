import { apiFetch } from '../core/api/api-fetch';
import { asRecord, recordsOf } from '../core/text/values';
import {
  AVAILABILITY_FALLBACK_SERVICES,
  normalizeServiceStatus,
  resetServiceStatus,
  type ServiceStatus,
} from './service-status';

export const AVAILABILITY_PROBE_TIMEOUT_MS = 7500;
/**
 * When the API does not answer, this device checks the services itself. This limit leaves it enough time before the
 * next run.
 */
const LIST_TIMEOUT_MS = 5000;
/** The API waits for a silent service as long as this device would. The rest is for the API's own answer. */
const CHECK_TIMEOUT_MS = AVAILABILITY_PROBE_TIMEOUT_MS + 2500;

/** The services to check. The built-in list is used when the API sends none. */
export async function loadAvailabilityServices(): Promise<ServiceStatus[]> {
  const reply = await fetchAvailabilityJson('/availability/services', LIST_TIMEOUT_MS).catch(() => null);
  const known = recordsOf(reply?.services)
    .map(normalizeServiceStatus)
    .filter((service) => service !== null);
  return known.length > 0 ? known : AVAILABILITY_FALLBACK_SERVICES.map(resetServiceStatus);
}

interface Check {
  checkedAt: string;
  service: ServiceStatus;
}

/**
 * Lets the API check a service. When the API cannot, this device checks the service itself, but only at a built-in
 * address.
 */
export async function checkServiceAvailability(id: string): Promise<Check> {
  const path = `/availability/${encodeURIComponent(id)}`;
  const reply = await fetchAvailabilityJson(path, CHECK_TIMEOUT_MS).catch(() => null);
  const service = normalizeServiceStatus(reply?.service);
  const now = new Date().toISOString();
  if (service) return { service, checkedAt: typeof reply?.checkedAt === 'string' ? reply.checkedAt : now };
  const known = AVAILABILITY_FALLBACK_SERVICES.find((entry) => entry.id === id);
  if (!known) throw new Error('Некорректный сервис');
  const probed = await probeServiceUrl(known);
  return { service: probed, checkedAt: new Date().toISOString() };
}

/** Checks an address from this device. The browser hides the status of all sites but our own API. */
export async function probeServiceUrl(entry: ServiceStatus): Promise<ServiceStatus> {
  if (typeof fetch !== 'function') return { ...resetServiceStatus(entry), ok: false, error: 'network_error' };
  const start = monotonicNow();
  const abort = new AbortController();
  const timer = setTimeout(() => abort.abort(), AVAILABILITY_PROBE_TIMEOUT_MS);
  const isApi = entry.id === 'api';
  const took = () => Math.max(0, Math.round(monotonicNow() - start));
  try {
    const { ok, status, type } = await fetch(freshAddress(entry), {
      mode: isApi ? 'cors' : 'no-cors',
      cache: 'no-store',
      redirect: 'follow',
      signal: abort.signal,
    });
    const isHidden = !isApi && (type === 'opaque' || status === 0);
    const answer = isHidden ? { ok: true, status: null, error: 'cors_limited' as const } : { ok, status };
    return { ...resetServiceStatus(entry), ...answer, latencyMs: took() };
  } catch {
    const error = abort.signal.aborted ? 'timeout' : 'network_error';
    return { ...resetServiceStatus(entry), ok: false, latencyMs: took(), error };
  } finally {
    clearTimeout(timer);
  }
}

const fetchAvailabilityJson = async (path: string, timeoutMs: number) =>
  asRecord(await apiFetch(path, { cache: 'no-store', timeoutMs }));

/** Makes the address unique, so that no cache answers. */
function freshAddress({ id, url }: ServiceStatus): string {
  if (!URL.canParse(url)) return url;
  const address = new URL(url);
  address.searchParams.set('_talchat_availability', `${Date.now()}-${id}`);
  return address.href;
}

const monotonicNow = (): number => globalThis.performance?.now() ?? Date.now();
