import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import fastifyStatic from '@fastify/static';
import type { FastifyInstance, FastifyReply, FastifyRequest } from 'fastify';
import type { StorageHost } from '../media/storage-host.ts';
import { missingRoute } from '../realtime/socket-server.ts';
import { contentSecurityPolicy } from './content-security-policy.ts';

/** Paths of the web host that show the client's one page document. */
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

/** Serves the client's build: the page document under every page path, files as they are. */
export async function servePages(app: FastifyInstance, distDir: string, storage: StorageHost): Promise<void> {
  if (!existsSync(distDir)) return;
  await app.register(fastifyStatic, {
    root: distDir,
    // Its own route reads the whole folder for each file, among them that of 3,800 emojis.
    serve: false,
    index: false,
    setHeaders: (reply, path) => {
      void reply.header('Cache-Control', cacheControlOf(path.replaceAll('\\', '/')));
    },
  });

  app.get<{ Params: { '*': string } }>('/*', ({ params }, reply) => reply.sendFile(params['*']));
  for (const path of PAGES) app.get(path, (request, reply) => sendPage(reply, distDir, storage.originFor(request)));
}

/** Hundreds of emojis are shown at once: none of them is asked for twice a month. */
function cacheControlOf(path: string): string {
  if (/\/assets\/[^/]+-[\w-]{8}\.\w+$/.test(path)) return `public, max-age=${YEAR_S}, immutable`;
  return path.includes('/assets/images/emoji/') ? `public, max-age=${MONTH_S}` : 'no-cache';
}

/** Answers what nobody else did: a person who mistyped an address gets a page that says so. */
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

/** The service has its own storage, whichever one the client was built for. */
const policySettings = (storageOrigin: string) => ({ ...process.env, VITE_STORAGE_ORIGIN: storageOrigin });
