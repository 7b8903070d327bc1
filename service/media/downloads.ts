import { type IncomingMessage, request as httpRequest } from 'node:http';
import { Readable } from 'node:stream';
import type { FastifyReply, FastifyRequest } from 'fastify';
import { ApiError, forbidden } from '../http/api-error.ts';
import { fetchOutside } from '../http/fetch-outside.ts';
import { readText } from '../http/read.ts';
import { isPreviewPicture } from '../messages/link-previews.ts';
import type { Service } from '../service.ts';

/** Which addresses and types may be fetched. Also applies to redirects. */
interface Limits {
  isOpen: (url: URL) => boolean;
  type: RegExp;
  maxSize: number;
  timeoutMs: number;
}

const MEDIA: Limits = { isOpen: isMediaHost, type: /^/, maxSize: 2 * 1024 ** 3, timeoutMs: 120_000 };
/** These pictures may come from any public host, so their size limit is lower. */
const PREVIEW_PICTURES: Limits = { isOpen: () => true, type: /^image\//i, maxSize: 10 * 1024 ** 2, timeoutMs: 15_000 };

const PASSED_HEADERS = ['content-length', 'content-range', 'accept-ranges', 'last-modified', 'etag'] as const;

/** Other hosts with media: "storage.example,stickers.example". Includes their subdomains. */
const MEDIA_HOSTS = (process.env.SERVICE_MEDIA_HOSTS ?? '').split(',').filter(Boolean);

/** Returns files of known media hosts and pictures of linked pages from the app's own address. */
export function registerDownloads(service: Service): void {
  service.publicRoute(
    'GET /api/download',
    async ({ query, request, reply }) => {
      const name = readText(query.name, 255) || 'Файл';
      const url = readAddress(query.url, request);
      const isFromPreview = !isMediaHost(url) && isPreviewPicture(service, url.href);
      const limits = isFromPreview ? PREVIEW_PICTURES : MEDIA;
      const file = await open(url, request, service, limits);
      try {
        checkAnswer(file, limits);
      } catch (refusal) {
        file.destroy();
        throw refusal;
      }
      // The client requests this picture each time it shows the message.
      if (isFromPreview) reply.header('Cache-Control', 'private, max-age=86400');
      return pass(file, reply, name, limits);
    },
    { base: 'host' },
  );
}

function isMediaHost({ hostname }: URL): boolean {
  return MEDIA_HOSTS.some((host) => hostname === host || hostname.endsWith(`.${host}`));
}

function checkAnswer({ statusCode = 0, headers }: IncomingMessage, { maxSize, type }: Limits): void {
  if (![200, 206, 416].includes(statusCode)) {
    throw new ApiError(statusCode === 404 ? 404 : 502, 'Не удалось скачать файл');
  }
  if (!type.test(headers['content-type'] ?? '')) throw forbidden('Это не картинка');
  if (Number(headers['content-length'] ?? 0) > maxSize) throw new ApiError(413, 'Файл слишком большой');
}

function readAddress(value: unknown, request: FastifyRequest): URL {
  const text = readText(value, 10_000);
  const base = `http://${request.headers.host ?? 'localhost'}`;
  if (!text || !URL.canParse(text, base)) throw forbidden('Неверный адрес файла');
  return new URL(text, base);
}

async function open(
  url: URL,
  request: FastifyRequest,
  service: Service,
  { isOpen, timeoutMs }: Limits,
): Promise<IncomingMessage> {
  const headers = request.headers.range ? { range: request.headers.range } : undefined;
  if (url.host === request.headers.host) return openOwn(url, service, headers);
  const admit = (hop: URL) => {
    if (!isOpen(hop)) throw forbidden('Файлы с этого адреса не скачиваются');
  };
  return fetchOutside(url.href, { timeoutMs, headers, admit });
}

/** Reads the service's own media and static files without a session. Other paths are not reachable this way. */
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

function pass(file: IncomingMessage, reply: FastifyReply, name: string, { maxSize }: Limits): FastifyReply {
  for (const header of PASSED_HEADERS) if (file.headers[header]) reply.header(header, file.headers[header]);
  return reply
    .code(file.statusCode ?? 200)
    .type(file.headers['content-type'] ?? 'application/octet-stream')
    .header('Content-Disposition', `attachment; filename*=UTF-8''${encodeName(name)}`)
    .send(Readable.from(upTo(maxSize, file), { objectMode: false }));
}

/** Some hosts do not announce the size. Breaking off the stream shows the client that a part is missing. */
async function* upTo(maxSize: number, file: AsyncIterable<Buffer>) {
  let size = 0;
  for await (const chunk of file) {
    size += chunk.length;
    if (size > maxSize) throw new Error('Файл слишком большой');
    yield chunk;
  }
}

const encodeName = (name: string) =>
  encodeURIComponent(name).replace(/['()*]/g, (sign) => `%${sign.charCodeAt(0).toString(16)}`);
