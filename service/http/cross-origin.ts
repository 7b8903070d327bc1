import type { FastifyInstance } from 'fastify';
import { forbidden } from './api-error.ts';

const METHODS = 'GET,POST,PUT,PATCH,DELETE,OPTIONS';
const HEADERS =
  'Authorization,Content-Type,X-Chat-Device-Id,X-Chat-App-Version,X-Upload-Id,X-Chat-Upload-Metadata,Range';

/** Whether a page may call the service with the user's session. Pages on this machine and in the phone shell may. */
export function isClientOrigin(origin: string | undefined): boolean {
  if (!origin) return true;
  return /^(?:https?|capacitor):\/\/(?:localhost|127\.0\.0\.1|\[::1\])(?::\d+)?$/.test(origin);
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
