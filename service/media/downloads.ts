import { type IncomingMessage, request as httpRequest } from 'node:http';
import type { FastifyReply, FastifyRequest } from 'fastify';
import { ApiError, forbidden } from '../http/api-error.ts';
import { fetchOutside } from '../http/fetch-outside.ts';
import { readText } from '../http/read.ts';
import type { Service } from '../service.ts';

const MAX_SIZE = 2 * 1024 ** 3;
const TIMEOUT_MS = 120_000;
const PASSED_HEADERS = ['content-length', 'content-range', 'accept-ranges', 'last-modified', 'etag'] as const;

/** Hosts beside this one that hold media: "storage.example,stickers.example". Their subdomains count too. */
const MEDIA_HOSTS = (process.env.SERVICE_MEDIA_HOSTS ?? '').split(',').filter(Boolean);

/** Files of known media hosts, served from the app's own address as downloads. */
export function registerDownloads(service: Service): void {
  service.publicRoute(
    'GET /api/download',
    async ({ query, request, reply }) => {
      const name = readText(query.name, 255) || 'Файл';
      const file = await open(readAddress(query.url, request), request, service);
      if (Number(file.headers['content-length'] ?? 0) > MAX_SIZE) {
        file.destroy();
        throw new ApiError(413, 'Файл слишком большой');
      }
      if (![200, 206, 416].includes(file.statusCode ?? 0)) {
        file.destroy();
        throw new ApiError(file.statusCode === 404 ? 404 : 502, 'Не удалось скачать файл');
      }
      return pass(file, reply, name);
    },
    { base: 'host' },
  );
}

function readAddress(value: unknown, request: FastifyRequest): URL {
  const text = readText(value, 10_000);
  const base = `http://${request.headers.host ?? 'localhost'}`;
  if (!text || !URL.canParse(text, base)) throw forbidden('Неверный адрес файла');
  return new URL(text, base);
}

async function open(url: URL, request: FastifyRequest, service: Service): Promise<IncomingMessage> {
  const headers = request.headers.range ? { range: request.headers.range } : undefined;
  if (url.host === request.headers.host) return openOwn(url, service, headers);
  const admit = ({ hostname }: URL) => {
    if (!MEDIA_HOSTS.some((host) => hostname === host || hostname.endsWith(`.${host}`))) {
      throw forbidden('Файлы с этого адреса не скачиваются');
    }
  };
  return fetchOutside(url.href, { timeoutMs: TIMEOUT_MS, headers, admit });
}

/** Own media and static files, read like any visitor would; nothing else of the service is reachable this way. */
function openOwn(url: URL, { app }: Service, headers: Record<string, string> | undefined): Promise<IncomingMessage> {
  const address = app.server.address();
  if (!/^\/(?:v2\/media|assets)\//.test(url.pathname) || typeof address !== 'object' || !address) {
    throw forbidden('Файлы с этого адреса не скачиваются');
  }
  return new Promise((resolve, reject) => {
    httpRequest({ host: address.address, port: address.port, path: url.pathname, headers }, resolve)
      .on('error', reject)
      .end();
  });
}

function pass(file: IncomingMessage, reply: FastifyReply, name: string): FastifyReply {
  for (const header of PASSED_HEADERS) if (file.headers[header]) reply.header(header, file.headers[header]);
  return reply
    .code(file.statusCode ?? 200)
    .type(file.headers['content-type'] ?? 'application/octet-stream')
    .header('Content-Disposition', `attachment; filename*=UTF-8''${encodeName(name)}`)
    .header('X-Content-Type-Options', 'nosniff')
    .send(file);
}

const encodeName = (name: string) =>
  encodeURIComponent(name).replace(/['()*]/g, (sign) => `%${sign.charCodeAt(0).toString(16)}`);
