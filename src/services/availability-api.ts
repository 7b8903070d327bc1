import { apiFetch } from '../core/api/api-fetch';
import { asRecord, recordsOf } from '../core/text/values';
import {
  AVAILABILITY_FALLBACK_SERVICES,
  normalizeServiceStatus,
  resetServiceStatus,
  type ServiceStatus,
} from './service-status';

export const AVAILABILITY_PROBE_TIMEOUT_MS = 7500;
/** When the API is silent itself, this device asks, and has an answer well before the next run begins. */
const LIST_TIMEOUT_MS = 5000;
/** The API needs as long as we do to find out that a service is silent. */
const CHECK_TIMEOUT_MS = AVAILABILITY_PROBE_TIMEOUT_MS + 2500;

/** The services to check; those built in when nobody names any. */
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

/** Lets the service ask one of them; where it can't, this device asks itself, but only addresses that it knows. */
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

/** Asks an address from here. Other sites answer, but the browser shows the answer of our API alone. */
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

/** An address that no cache can answer. */
function freshAddress({ id, url }: ServiceStatus): string {
  if (!URL.canParse(url)) return url;
  const address = new URL(url);
  address.searchParams.set('_talchat_availability', `${Date.now()}-${id}`);
  return address.href;
}

const monotonicNow = (): number => globalThis.performance?.now() ?? Date.now();
