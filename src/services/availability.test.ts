/*
 * Tests the availability checks from the probe of a single address up to the text report. The API
 * call is replaced by a mock and the global fetch by stubs, so nothing goes over the network. Fake
 * timers make timeouts and measured times exact. Every test gets new timers and loses its stubbed
 * globals afterwards, but the API mock is shared by the whole file.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import {
  AVAILABILITY_PROBE_TIMEOUT_MS,
  checkServiceAvailability,
  loadAvailabilityServices,
  probeServiceUrl,
} from './availability-api';
import { buildAvailabilityReport, normalizeServiceStatus, type ServiceStatus } from './service-status';
import { AVAILABILITY_REFRESH_MS } from './use-availability';

/**
 * vi.mock is moved above the imports, so the mock it uses has to be created by vi.hoisted to exist
 * by then.
 */
const apiFetch = vi.hoisted(() => vi.fn());
vi.mock('../core/api/api-fetch', () => ({ apiFetch }));

/**
 * An unchecked service by default. Each test overrides only the fields it is about.
 */
const entry = (id: string, more: Partial<ServiceStatus> = {}): ServiceStatus => ({
  id,
  name: id,
  url: `https://${id}.example/`,
  ok: null,
  status: null,
  latencyMs: null,
  ...more,
});
/**
 * Only the three fields that the probe reads. As in a real response, ok is true for 200 to 299, so
 * an opaque answer with status 0 has ok false.
 */
const answer = (type: ResponseType, status: number) => ({ type, status, ok: status >= 200 && status < 300 });

beforeEach(() => vi.useFakeTimers());
// Without this, the fake clock and the stubbed fetch would leak into the next test.
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

// The rows are a hidden answer, a readable one, an API that answers with an error status, and a
// failed request (null). Only the hidden answer is turned into a success without a status.
it.each<[string, ReturnType<typeof answer> | null, Partial<ServiceStatus>]>([
  ['forms', answer('opaque', 0), { ok: true, status: null, error: 'cors_limited' }],
  ['forms', answer('basic', 200), { ok: true, status: 200 }],
  ['api', answer('cors', 503), { ok: false, status: 503 }],
  ['api', null, { ok: false, status: null, error: 'network_error' }],
])('reads what %s answers to this device', async (id, reply, expected) => {
  const fetch = vi.fn(async (_url: string, _options: RequestInit) => reply ?? Promise.reject(new TypeError()));
  vi.stubGlobal('fetch', fetch);
  // The entry starts with an old result, ok true and status 1, to prove that the probe discards
  // it. The time is 0 because the fake clock stands still.
  expect(await probeServiceUrl(entry(id, { ok: true, status: 1 }))).toEqual(entry(id, { latencyMs: 0, ...expected }));
  const [url, options] = fetch.mock.calls[0] ?? [];
  expect(url).toMatch(new RegExp(`^https://${id}.example/\\?_talchat_availability=\\d+-${id}$`));
  expect(options?.mode).toBe(id === 'api' ? 'cors' : 'no-cors');
});

it('gives up on a service after 7.5 seconds', async () => {
  vi.stubGlobal('fetch', (_url: string, { signal }: RequestInit) => {
    return new Promise((_resolve, reject) => signal?.addEventListener('abort', () => reject(new DOMException())));
  });
  const probe = probeServiceUrl(entry('cloud'));
  // The stubbed fetch settles only on abort, so moving the clock by exactly the limit is what ends
  // the probe.
  await vi.advanceTimersByTimeAsync(7500);
  expect(await probe).toMatchObject({ ok: false, error: 'timeout', latencyMs: 7500 });
});

it('asks the built-in addresses itself while the API is silent, and no others', async () => {
  apiFetch.mockRejectedValue(new TypeError());
  vi.stubGlobal('fetch', async () => answer('opaque', 0));
  // An API failure must not reject here. The result is the built-in list, which has 11 entries.
  expect(await loadAvailabilityServices()).toHaveLength(11);
  expect((await checkServiceAvailability('pellix')).service).toMatchObject({ ok: true, error: 'cors_limited' });
  await expect(checkServiceAvailability('stranger')).rejects.toThrow('Некорректный сервис');

  // The answer must arrive before the next run starts, even if the API is silent.
  const [list, check] = apiFetch.mock.calls.map(([, { timeoutMs }]) => Number(timeoutMs));
  // The first two API calls are the list and the check of one service. In the worst case that is
  // 5000 + 10000 + 7500 = 22500 ms, well below the 60000 ms between runs.
  expect(Number(list) + Number(check) + AVAILABILITY_PROBE_TIMEOUT_MS).toBeLessThan(AVAILABILITY_REFRESH_MS);
});

// One service for each kind of line: a known status, an error code in place of the status, neither
// of them, and not checked yet. The empty checkedAt gives the heading without a time.
it('writes a report that can be sent to somebody', () => {
  const services = [
    entry('Сайт', { ok: true, status: 200, latencyMs: 84 }),
    entry('Формы', { ok: true, error: 'cors_limited', latencyMs: 9 }),
    entry('Облако', { ok: false }),
    entry('Чат'),
  ];
  expect(buildAvailabilityReport({ checkedAt: '', services })).toBe(
    [
      'Таво.Доступность — проверка выполняется',
      '✓ Сайт: 200, 84 мс',
      '✓ Формы: cors_limited, 9 мс',
      '✗ Облако: нет ответа',
      '... Чат: проверяется',
    ].join('\n'),
  );
  expect(normalizeServiceStatus({ id: 1, name: 'Сайт' })).toBeNull();
});
