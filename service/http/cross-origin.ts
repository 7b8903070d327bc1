import { networkInterfaces } from 'node:os';
import type { FastifyInstance } from 'fastify';
import { configuredOrigins } from '../../src/hosts.ts';
import { forbidden } from './api-error.ts';

const METHODS = 'GET,POST,PUT,PATCH,DELETE,OPTIONS';
const HEADERS =
  'Authorization,Content-Type,X-Chat-Device-Id,X-Chat-App-Version,X-Upload-Id,X-Chat-Upload-Metadata,Range';

/** The page's address when a web server stands before this one. */
const WEB_ORIGINS = configuredOrigins({ VITE_WEB_ORIGIN: process.env.VITE_WEB_ORIGIN });

/**
 * Whether a page may call the service with the user's session. Pages on this machine and in the phone shell may. If the
 * service also listens to the network, so may the pages that other devices open at an address of this machine. A foreign
 * page can let its own name lead here, but it never has such an address.
 */
export function isClientOrigin(origin: string | undefined, listensAt = process.env.HOST || '127.0.0.1'): boolean {
  if (!origin || WEB_ORIGINS.includes(origin)) return true;
  if (/^(?:https?|capacitor):\/\/(?:localhost|127\.0\.0\.1|\[::1\])(?::\d+)?$/.test(origin)) return true;
  return URL.canParse(origin) && addressesOf(listensAt).includes(new URL(origin).hostname);
}

/** The addresses at which a server answers that listens at `host`. */
function addressesOf(host: string): string[] {
  if (host !== '0.0.0.0' && host !== '::') return [host];
  const all = Object.values(networkInterfaces()).flatMap((addresses = []) => addresses);
  return all.map(({ address, family }) => (family === 'IPv6' ? `[${address}]` : address));
}

export function allowClientOrigins(app: FastifyInstance): void {
  app.addHook('onRequest', async (request, reply) => {
    const { origin } = request.headers;
    if (!origin) return;
    if (!isClientOrigin(origin)) {
      if (request.method !== 'GET') throw forbidden('Чужая страница');
      return;
    }
    reply
      .header('Access-Control-Allow-Origin', origin)
      .header('Access-Control-Allow-Credentials', 'true')
      .header('Access-Control-Allow-Methods', METHODS)
      .header('Access-Control-Allow-Headers', HEADERS)
      .header('Access-Control-Expose-Headers', 'Content-Length,Content-Range,Accept-Ranges')
      .header('Vary', 'Origin');
    if (request.method === 'OPTIONS') return reply.code(204).send();
  });
}
