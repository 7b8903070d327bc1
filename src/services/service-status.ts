import { isRecord, toText } from '../core/text/values';
import { DIRECT_API, CHAT_WEB_BASE, DOCUMENTS_ORIGIN, IDENTITY_URL, SERVICE_URLS } from '../config';

const ERRORS = ['timeout', 'network_error', 'cors_limited'] as const;

/** The state of one of the project's services. */
export interface ServiceStatus {
  id: string;
  name: string;
  /** The address that is asked. */
  url: string;
  /** Null until the service was checked. */
  ok: boolean | null;
  /** The HTTP status, where it is known. */
  status: number | null;
  /** How long the answer, or the failure, took. */
  latencyMs: number | null;
  /** Why the status is missing. "cors_limited" means that the service answered, but the browser hides the answer. */
  error?: (typeof ERRORS)[number];
}

export interface AvailabilityReport {
  /** Empty until the first answer. */
  checkedAt: string;
  services: readonly ServiceStatus[];
}

const unchecked = (id: string, name: string, url: string): ServiceStatus => ({
  id,
  name,
  url,
  ok: null,
  status: null,
  latencyMs: null,
});

/** The services to check when the API does not send a list. */
export const AVAILABILITY_FALLBACK_SERVICES: readonly ServiceStatus[] = [
  unchecked('api', 'API ТАВОЛЕН', `${DIRECT_API}/health`),
  unchecked('main', 'ТАВОЛЕН', SERVICE_URLS.main),
  unchecked('chat', 'Таво.Чат', CHAT_WEB_BASE),
  unchecked('id', 'Таво.ID', IDENTITY_URL),
  unchecked('profile', 'Таво.Профиль', SERVICE_URLS.profile),
  unchecked('security', 'Таво.Безопасность', SERVICE_URLS.security),
  unchecked('cloud', 'Таво.Облако', SERVICE_URLS.cloud),
  unchecked('documents', 'Таво.Документы', DOCUMENTS_ORIGIN),
  unchecked('pellix', 'Pellix', SERVICE_URLS.pellix),
  unchecked('forms', 'Таво.Формы', SERVICE_URLS.forms),
  unchecked('nod-lab', 'Nod-Lab', SERVICE_URLS.nodLab),
];

/** Reads a service record. Returns null when the id, name or address is missing. */
export function normalizeServiceStatus(value: unknown): ServiceStatus | null {
  if (!isRecord(value)) return null;
  const [id, name, url] = [toText(value.id), toText(value.name), toText(value.url)];
  if (!id || !name || !url) return null;
  const error = ERRORS.find((code) => code === value.error);
  return {
    id,
    name,
    url,
    ok: typeof value.ok === 'boolean' ? value.ok : null,
    status: typeof value.status === 'number' ? value.status : null,
    latencyMs: typeof value.latencyMs === 'number' ? value.latencyMs : null,
    ...(error && { error }),
  };
}

export const resetServiceStatus = ({ id, name, url }: ServiceStatus): ServiceStatus => unchecked(id, name, url);

/** The report as a text to send to somebody. */
export function buildAvailabilityReport({ checkedAt, services }: AvailabilityReport): string {
  const time = checkedAt ? new Date(checkedAt).toLocaleString('ru-RU') : 'проверка выполняется';
  return [`Таво.Доступность — ${time}`, ...services.map(reportLine)].join('\n');
}

function reportLine({ name, ok, status, error, latencyMs }: ServiceStatus): string {
  const mark = ok ? '✓' : '✗';
  const state = status ?? error ?? 'нет ответа';
  const took = latencyMs === null ? '' : `, ${latencyMs} мс`;
  return ok === null ? `... ${name}: проверяется${took}` : `${mark} ${name}: ${state}${took}`;
}
