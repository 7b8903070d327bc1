import type { Socket } from 'socket.io-client';
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import type { Fault } from '../../../service/control';
import { type RunningService, startService } from '../../../service/server';
import { pause } from '../../platform/browser/pause';

vi.mock('../../platform/phone/secure-store', () => ({
  loadSecureStorage: async () => ({ get: async () => null, set: async () => {}, remove: async () => {} }),
}));

/** The sockets that the app has created. */
const sockets: Socket[] = [];
vi.mock('socket.io-client', async (importOriginal) => {
  const { io } = await importOriginal<typeof import('socket.io-client')>();
  const make = (...args: Parameters<typeof io>) => {
    const socket = io(...args);
    sockets.push(socket);
    return socket;
  };
  return { io: make };
});

const loadApp = async () => ({
  ...(await import('../account/auth-token')),
  ...(await import('../connection/socket')),
  ...(await import('./socket-request')),
});

let service: RunningService;
let app: Awaited<ReturnType<typeof loadApp>>;
/** The calls over HTTP and their bodies. */
let httpCalls: [call: string, body: unknown][];

beforeAll(async () => {
  service = await startService({ port: 0, dataDir: null, distDir: 'dist', control: true });
  vi.stubEnv('VITE_API_ORIGIN', service.url);
  app = await loadApp();
});
afterAll(() => service.close());

beforeEach(async () => {
  // Only the phone shell calls the service by its host name.
  vi.stubGlobal('androidBridge', {});
  vi.stubGlobal('window', new EventTarget());
  httpCalls = [];
  const send = fetch;
  vi.stubGlobal('fetch', (url: string, init: RequestInit = {}) => {
    if (url.includes('/v2/chat/')) httpCalls.push([`${init.method} ${new URL(url).pathname}`, init.body]);
    return send(url, init);
  });
  await app.setAuthToken(await signIn('anna'));
});

afterEach(async () => {
  app.resetSocket();
  // The service may take a moment to notice that a connection has ended.
  await control('/drop-sockets', {});
  await fetch(`${service.url}/__control/faults`, { method: 'DELETE' });
});

const control = async (path: string, body: unknown) => {
  const headers = { 'Content-Type': 'application/json' };
  const reply = await fetch(`${service.url}/__control${path}`, { method: 'POST', headers, body: JSON.stringify(body) });
  return (await reply.json()) as { token: string };
};
const signIn = async (login: string) => (await control('/sign-in', { login })).token;
const nextSocketCall = (fault: Partial<Fault>) => control('/faults', { path: '.', via: 'socket', ...fault });
const connectionsOf = (login: string) => {
  const user = [...service.service.users.values()].find((one) => one.login === login);
  return user ? service.service.hub.connectionsOf(user.id) : [];
};

async function connect() {
  app.connectSocket();
  await vi.waitFor(() => expect(app.isSocketConnected()).toBe(true));
}

describe('socketApiRequest', () => {
  it('connects and sends the call over the socket', async () => {
    expect(await app.socketApiRequest({ path: '/chats' })).toMatchObject({ chats: expect.any(Array) });
    expect(httpCalls).toEqual([]);
  });

  it('goes over HTTP at once when it may not wait, and connects for the next call', async () => {
    await app.socketApiRequest({ path: '/chats', connectionWaitMs: 0 });
    expect(httpCalls).toEqual([['GET /v2/chat/chats', undefined]]);
    await vi.waitFor(() => expect(app.isSocketConnected()).toBe(true));
  });

  it('goes over HTTP when no connection comes in time, if it may', async () => {
    vi.spyOn(app.getSocket(), 'open').mockReturnValue();
    const request = { method: 'DELETE', path: '/chats/peer:7', body: { all: true }, timeoutMs: 20 };
    await expect(app.socketApiRequest(request)).rejects.toThrow('Такого чата нет');
    expect(httpCalls).toEqual([['DELETE /v2/chat/chats/peer:7', '{"all":true}']]);
    const overSocketOnly = app.socketApiRequest({ ...request, fallbackToHttp: false });
    await expect(overSocketOnly).rejects.toThrow('Socket connection timeout');
  });

  it('takes calls that the socket does not know over HTTP', async () => {
    await connect();
    await expect(app.socketApiRequest({ path: '/no-such-route' })).rejects.toMatchObject({ status: 404 });
    expect(httpCalls).toHaveLength(1);
  });

  it.each([
    { status: 503, repeats: false, viaHttp: false },
    { status: 503, repeats: true, viaHttp: true },
    { status: 401, repeats: true, viaHttp: true },
    { status: 422, repeats: true, viaHttp: false },
    { status: 404, repeats: true, viaHttp: false },
  ])('after a refusal: $status, safe to repeat: $repeats, again over HTTP: $viaHttp', async (example) => {
    await connect();
    await nextSocketCall({ status: example.status, message: 'Не вышло' });
    const call = app.socketApiRequest({ path: '/chats', fallbackOnSocketFailure: example.repeats });
    if (example.viaHttp) await expect(call).resolves.toHaveProperty('chats');
    else await expect(call).rejects.toMatchObject({ message: 'Не вышло', status: example.status });
    expect(httpCalls).toHaveLength(example.viaHttp ? 1 : 0);
  });

  it('gives up on an answer that does not come, or repeats the call over HTTP', async () => {
    await connect();
    await nextSocketCall({ drop: true, times: 2 });
    const request = { path: '/chats', timeoutMs: 30 };
    await expect(app.socketApiRequest(request)).rejects.toThrow('Socket API timeout: GET /chats');
    expect(await app.socketApiRequest({ ...request, fallbackOnSocketFailure: true })).toHaveProperty('chats');
  });

  it('takes a missing record for no answer', async () => {
    await connect();
    const emitWithAck = async () => ({ ok: true });
    const timeout = vi.spyOn(app.getSocket(), 'timeout').mockReturnValue({ emitWithAck } as never);
    await expect(app.socketApiRequest({ path: '/chats' })).rejects.toThrow('Socket API failed: GET /chats');
    await expect(app.socketApiRequest({ method: 'DELETE', path: '/chats/7' })).resolves.toBeUndefined();
    timeout.mockRestore();
  });

  it('settles every waiting call at once when the connection breaks', async () => {
    await connect();
    await nextSocketCall({ drop: true, times: 3 });
    const calls = ['/chats', '/folders', '/me'].map((path) => app.socketApiRequest({ path }));
    const outcomes = Promise.allSettled(calls);
    await control('/drop-sockets', {});
    const reasons = (await outcomes).map((outcome) => outcome.status === 'rejected' && outcome.reason.message);
    expect(reasons).toEqual(['/chats', '/folders', '/me'].map((path) => `Socket disconnected: GET ${path}`));
  });

  it('leaves nothing for the next connection when the device has slept', async () => {
    await connect();
    sockets.at(-1)?.io.reconnectionDelayMax(600_000).reconnectionDelay(600_000);
    const now = Date.now() + 120_000;
    vi.spyOn(Date, 'now').mockReturnValue(now);
    await app.socketApiRequest({ path: '/chats', connectionWaitMs: 0 });
    expect(httpCalls).toHaveLength(1);
    vi.mocked(Date.now).mockRestore();
  });

  it('sends nothing that the user has cancelled meanwhile', async () => {
    await connect();
    let isWanted = true;
    const call = app.socketApiRequest({ path: '/chats', isWanted: () => isWanted });
    await Promise.resolve().then(() => (isWanted = false));
    await expect(call).rejects.toMatchObject({ name: 'AbortError', code: 'ERR_CANCELED' });
  });
});

describe('the connection', () => {
  it('exists only once, however often it is requested', async () => {
    for (let call = 0; call < 50; call += 1) {
      app.connectSocket();
      await pause(1);
    }
    await connect();
    expect(connectionsOf('anna')).toHaveLength(1);
  });

  it('reconnects at once on request, without waiting for the next attempt', async () => {
    await connect();
    sockets.at(-1)?.io.reconnectionDelayMax(600_000).reconnectionDelay(600_000);
    await control('/drop-sockets', { login: 'anna' });
    await vi.waitFor(() => expect(app.isSocketConnected()).toBe(false));
    await connect();
  });

  it('changes its owner with the token', async () => {
    await connect();
    app.updateSocketToken(await signIn('igor'));
    await vi.waitFor(() => expect(connectionsOf('igor')).toHaveLength(1));
    await vi.waitFor(() => expect(connectionsOf('anna')).toHaveLength(0));
    await vi.waitFor(() => expect(connectionsOf('igor')[0]?.active).toBe(true));
  });
});
