import { createHash } from 'node:crypto';
import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import fastifyStatic from '@fastify/static';
import type { FastifyInstance } from 'fastify';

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
  '/c/:handle',
  '/c/:handle/:messageId',
  '/u/:handle',
  '/invite/:token',
  '/notes/invite/:token',
];

const YEAR_S = 31_536_000;

/** Serves the client's build: the page document under every page path, files as they are. */
export async function servePages(app: FastifyInstance, distDir: string): Promise<void> {
  if (!existsSync(distDir)) return;
  await app.register(fastifyStatic, {
    root: distDir,
    index: false,
    setHeaders: (reply, path) => {
      const hashed = /[/\\]assets[/\\][^/\\]+-[\w-]{8}\.\w+$/.test(path);
      void reply.header('Cache-Control', hashed ? `public, max-age=${YEAR_S}, immutable` : 'no-cache');
    },
  });

  for (const path of PAGES) {
    app.get(path, async (_request, reply) => {
      const html = readFileSync(join(distDir, 'index.html'), 'utf8');
      return reply
        .type('text/html; charset=utf-8')
        .header('Cache-Control', 'no-cache')
        .header('Content-Security-Policy', contentSecurityPolicy(html))
        .header('X-Content-Type-Options', 'nosniff')
        .header('Referrer-Policy', 'strict-origin-when-cross-origin')
        .send(html);
    });
  }
}

/** Own scripts only; the inline ones of the document are let through by their hash. */
export function contentSecurityPolicy(html: string, hosts: string[] = []): string {
  const inline = [...html.matchAll(/<script(?![^>]*\bsrc=)[^>]*>([\s\S]*?)<\/script>/g)].map(
    ([, text]) =>
      `'sha256-${createHash('sha256')
        .update(text ?? '')
        .digest('base64')}'`,
  );
  const outside = hosts.length ? ` ${hosts.join(' ')}` : '';
  return [
    "default-src 'self'",
    `script-src 'self' 'wasm-unsafe-eval' ${inline.join(' ')}${outside}`,
    "style-src 'self' 'unsafe-inline'",
    `img-src 'self' data: blob:${outside}`,
    `media-src 'self' data: blob:${outside}`,
    `connect-src 'self' data: blob: ws: wss:${outside}`,
    `frame-src 'self'${outside}`,
    "worker-src 'self' blob:",
    "object-src 'none'",
    "base-uri 'none'",
    "form-action 'self'",
    "frame-ancestors 'none'",
  ].join('; ');
}
