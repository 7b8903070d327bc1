import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import fastifyStatic from '@fastify/static';
import type { FastifyInstance, FastifyReply, FastifyRequest } from 'fastify';
import type { StorageHost } from '../media/storage-host.ts';
import { missingRoute } from '../realtime/socket-server.ts';
import { contentSecurityPolicy } from './content-security-policy.ts';

/** The paths of the web host that show the client's only page document. */
const PAGES = [
  '/',
  '/m',
  '/m/:chatId',
  '/chats',
  '/chats/:chatId',
  '/settings',
  '/settings/:section',
  '/login',
  '/qr-login',
  '/c/',
  '/c/:handle',
  '/c/:handle/:messageId',
  '/u/',
  '/u/:handle',
  '/invite/',
  '/invite/:token',
  '/notes/invite/:token',
];

const YEAR_S = 31_536_000;
const MONTH_S = 2_592_000;

/** Serves the built client: the page document under every page path, and the files. */
export async function servePages(app: FastifyInstance, distDir: string, storage: StorageHost): Promise<void> {
  if (!existsSync(distDir)) return;
  await app.register(fastifyStatic, {
    root: distDir,
    // The plugin's own route reads the whole folder for each file, including 3,800 emojis.
    serve: false,
    index: false,
    setHeaders: (reply, path) => {
      void reply.header('Cache-Control', cacheControlOf(path.replaceAll('\\', '/')));
    },
  });

  app.get<{ Params: { '*': string } }>('/*', ({ params }, reply) => reply.sendFile(params['*']));
  for (const path of PAGES) app.get(path, (request, reply) => sendPage(reply, distDir, storage.originFor(request)));
}

/** The app shows hundreds of emojis at once. Browsers should request each only once a month. */
function cacheControlOf(path: string): string {
  if (/\/assets\/[^/]+-[\w-]{8}\.\w+$/.test(path)) return `public, max-age=${YEAR_S}, immutable`;
  return path.includes('/assets/images/emoji/') ? `public, max-age=${MONTH_S}` : 'no-cache';
}

/** Answers unknown addresses. For a mistyped address, people get a page that explains this. */
export function sendMissing(
  request: FastifyRequest,
  reply: FastifyReply,
  distDir: string,
  storage: StorageHost,
): FastifyReply {
  const isVisit = request.method === 'GET' && request.headers.accept?.includes('text/html');
  if (isVisit && existsSync(join(distDir, 'index.html')))
    return sendPage(reply.code(404), distDir, storage.originFor(request));
  return reply.code(404).send(missingRoute);
}

function sendPage(reply: FastifyReply, distDir: string, storageOrigin: string): FastifyReply {
  const html = readFileSync(join(distDir, 'index.html'), 'utf8');
  return reply
    .type('text/html; charset=utf-8')
    .header('Cache-Control', 'no-cache')
    .header('Content-Security-Policy', contentSecurityPolicy(html, policySettings(storageOrigin)))
    .send(html);
}

/** The service always uses its own storage, whatever address the client was built with. */
const policySettings = (storageOrigin: string) => ({ ...process.env, VITE_STORAGE_ORIGIN: storageOrigin });
