/*
 * Lists a fixed set of services and, on request, tests one of them with a real HTTP request to
 * this same server. The client gets URLs under the host that it used itself, while the test goes
 * to the loopback address. `ask` turns a timeout or a refused connection into a result, so a
 * service that is down still produces a normal reply.
 */
import type { FastifyRequest } from 'fastify';
import { notFound } from '../http/api-error.ts';
import type { Service } from '../service.ts';

const TIME_LIMIT_MS = 7500;

/** The operator's services that exist at this address. */
const SERVICES = [
  { id: 'api', name: 'API ТАВОЛЕН', path: '/health' },
  { id: 'main', name: 'ТАВОЛЕН', path: '/services/main' },
  { id: 'chat', name: 'Таво.Чат', path: '/' },
  { id: 'id', name: 'Таво.ID', path: '/identity' },
  { id: 'profile', name: 'Таво.Профиль', path: '/services/profile' },
  { id: 'security', name: 'Таво.Безопасность', path: '/services/security' },
  { id: 'cloud', name: 'Таво.Облако', path: '/services/cloud' },
  { id: 'documents', name: 'Таво.Документы', path: '/documents' },
  { id: 'pellix', name: 'Pellix', path: '/services/pellix' },
  { id: 'forms', name: 'Таво.Формы', path: '/services/forms' },
  { id: 'nod-lab', name: 'Nod-Lab', path: '/services/nod-lab' },
] as const;

/** Asks the operator's services whether they answer. */
export function registerAvailability(service: Service): void {
  service.route('GET /availability/services', ({ request }) => ({
    services: SERVICES.map(({ id, name, path }) => ({ id, name, url: originOf(request) + path })),
  }));

  service.route('GET /availability/:serviceId', async ({ request, params, reply }) => {
    // A cached reply would show an old state. The reply object is thenable, so it must not be
    // awaited here: that would wait for the response to be sent.
    void reply.header('Cache-Control', 'no-store');
    // The caller chooses only an id. The path to fetch comes from the list, so no other path can
    // be requested.
    const known = SERVICES.find(({ id }) => id === params.serviceId);
    if (!known) throw notFound('Такой сервис не проверяется');
    const { id, name, path } = known;
    const answer = await ask(ownAddress(service) + path);
    return { service: { id, name, url: originOf(request) + path, ...answer }, checkedAt: new Date().toISOString() };
  });
}

async function ask(address: string) {
  const start = performance.now();
  const latency = () => Math.round(performance.now() - start);
  try {
    const response = await fetch(address, { signal: AbortSignal.timeout(TIME_LIMIT_MS) });
    // Only the status matters, so the body is dropped unread to release the connection.
    await response.body?.cancel();
    // `ok` covers 200 to 299. A 503 therefore gives `ok: false` with its status, whereas a failed
    // connection has the status null.
    return { ok: response.ok, status: response.status, latencyMs: latency() };
  } catch (error) {
    // AbortSignal.timeout rejects with a DOMException of this name; other failures count as
    // network errors.
    const isTimeout = error instanceof DOMException && error.name === 'TimeoutError';
    return { ok: false, status: null, latencyMs: latency(), error: isTimeout ? 'timeout' : 'network_error' };
  }
}

/** The address under which the user's browser finds the services. */
const originOf = ({ protocol, host }: FastifyRequest) => `${protocol}://${host}`;

/** The address for requests from this machine. It must not come from the caller. */
function ownAddress({ app }: Service): string {
  // The address is null before the server listens and a string for a socket path. Both cases fall
  // back to port 80.
  const address = app.server.address();
  return `http://127.0.0.1:${typeof address === 'object' && address ? address.port : 80}`;
}
