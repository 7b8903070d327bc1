import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import Fastify, { type FastifyInstance } from 'fastify';
import { Server } from 'socket.io';
import { Control, mountControl } from './control.ts';
import { seedDemo } from './demo/seed.ts';
import { ApiError } from './http/api-error.ts';
import { compressAnswers } from './http/compress.ts';
import { allowClientOrigins, isClientOrigin } from './http/cross-origin.ts';
import { guardAnswers } from './http/guard-answers.ts';
import { StorageHost } from './media/storage-host.ts';
import { Hub } from './realtime/hub.ts';
import { serveSockets } from './realtime/socket-server.ts';
import { registerResources } from './register-resources.ts';
import { Service } from './service.ts';
import { Sessions } from './state/sessions.ts';
import { State } from './state/state.ts';
import { serveIdentity } from './web/identity.ts';
import { serveOutside } from './web/outside.ts';
import { sendMissing, servePages } from './web/pages.ts';
import { serveNeighbours } from './web/neighbours.ts';

const BODY_LIMIT = 48 * 1024 * 1024;

interface ServiceOptions {
  /** 0 selects any free port. */
  port: number;
  host?: string;
  /** The port of the storage, which has its own address. Any free port by default. */
  storagePort?: number;
  /** The folder for data that must survive a restart. With null, everything stays in memory. */
  dataDir: string | null;
  /** The folder of the built client. */
  distDir: string;
  /** Adds the calls that let tests control the service. */
  control?: boolean;
  /** Fills an empty service with users and their chats. On by default. */
  demo?: boolean;
}

export interface RunningService {
  url: string;
  /** The address for uploads in parts. */
  storageUrl: string;
  service: Service;
  close(): Promise<void>;
}

/** The web host has other paths for the same calls, so they are mapped here. */
const FORWARDED: [RegExp, string][] = [
  [/^\/api\/(chat|profile|ip|system-notices)(?=[/?]|$)/, '/v2/$1'],
  [/^\/api\/products(?=[/?]|$)/, '/v2'],
];

const forward = (url: string) => FORWARDED.reduce((path, [from, to]) => path.replace(from, to), url);

/** Starts the local replacement for the backend. The client is on the same address. */
export async function startService(options: ServiceOptions): Promise<RunningService> {
  const filesDir = options.dataDir ? join(options.dataDir, 'files') : mkdtempSync(join(tmpdir(), 'tavo-files-'));
  const app = Fastify({
    bodyLimit: BODY_LIMIT,
    forceCloseConnections: true,
    routerOptions: { ignoreTrailingSlash: true, maxParamLength: 1000 },
    rewriteUrl: (request) => forward(request.url ?? '/'),
  });
  const io = new Server(app.server, {
    path: '/v2/chat/socket.io',
    cors: { origin: (origin, done) => done(null, isClientOrigin(origin)), credentials: true },
    maxHttpBufferSize: BODY_LIMIT,
  });
  const state = new State(options.dataDir);
  const control = options.control ? new Control() : undefined;
  const storage = new StorageHost(control);
  const service = new Service(app, state, new Sessions(state), new Hub(io), filesDir, storage);

  acceptEmptyJson(app);
  guardAnswers(app);
  compressAnswers(app);
  // Confirmed changes must survive even if the service is killed.
  app.addHook('onSend', async ({ method }, reply) => {
    if (!['GET', 'HEAD', 'OPTIONS'].includes(method) && reply.statusCode < 400) await state.saved();
  });
  allowClientOrigins(app);
  if (control) mountControl(app, service, control);
  app.setErrorHandler((error, _request, reply) => {
    if (error instanceof ApiError) return reply.code(error.status).send(error.toJSON());
    const status = (error as { statusCode?: number }).statusCode ?? 500;
    if (status >= 500) console.error(error);
    const message = status >= 500 ? 'Внутренняя ошибка сервера' : 'Неверный запрос';
    return reply.code(status).send({ message });
  });
  app.setNotFoundHandler((request, reply) => sendMissing(request, reply, resolve(options.distDir), storage));

  app.get('/health', async () => ({ ok: true }));
  await registerResources(service);
  serveIdentity(service);
  serveOutside(app);
  serveNeighbours(service);
  await servePages(app, resolve(options.distDir), storage);
  if (options.demo !== false && service.users.size === 0) await seedDemo(service);
  serveSockets(io, service, control);

  const host = options.host ?? '127.0.0.1';
  await storage.listen(options.storagePort ?? 0, host);
  await app.listen({ port: options.port, host });
  const address = app.server.address();
  const port = typeof address === 'object' && address ? address.port : options.port;
  return {
    url: `http://localhost:${port}`,
    storageUrl: storage.originFor({ hostname: 'localhost' }),
    service,
    close: async () => {
      control?.close();
      state.save();
      // A client that has not read its answer completely would otherwise block the shutdown.
      app.server.closeAllConnections();
      await storage.close();
      await io.close();
      await app.close();
      if (!options.dataDir) rmSync(filesDir, { recursive: true, force: true });
    },
  };
}

/** Clients send the JSON content type with every call, even if the body is empty. */
function acceptEmptyJson(app: FastifyInstance): void {
  const parseJson = app.getDefaultJsonParser('error', 'error');
  app.addContentTypeParser('application/json', { parseAs: 'string' }, (request, body: string, done) => {
    if (body === '') done(null);
    else void parseJson(request, body, done);
  });
}
