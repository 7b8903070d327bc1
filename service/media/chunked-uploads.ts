/*
 * Takes large files in parts over two servers: the main service opens, completes and cancels an
 * upload, while the storage app receives the bytes through signed addresses. The state of an
 * upload lives in memory, in a map shared by all handlers. A client first calls init, then asks
 * for part addresses, sends the parts in any order and finally calls complete, which hands the
 * assembled file to the media store. Once the media is set, the upload accepts neither parts nor a
 * second completion, but it can still be cancelled.
 */
import { createHmac, randomBytes, randomUUID, timingSafeEqual } from 'node:crypto';
import { createWriteStream } from 'node:fs';
import { mkdir, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { Transform } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import type { FastifyRequest } from 'fastify';
import { ApiError, badRequest, forbidden, notFound } from '../http/api-error.ts';
import { readIds, readText } from '../http/read.ts';
import { dropUnusedMedia, type MediaRow, storeMedia } from './media-store.ts';
import type { Processing } from './processing.ts';
import { withSpace } from './storage-errors.ts';
import type { Service } from '../service.ts';

const PART_SIZE = 8 * 1024 * 1024;
const PARTS_AT_ONCE = 16;
/**
 * 15 GiB, which makes at most 1920 parts of 8 MiB.
 */
const MAX_SIZE = 16_106_127_360;
const ABANDONED_AFTER_MS = 24 * 3600_000;

interface Upload {
  id: string;
  token: string;
  ownerId: number;
  name: string;
  mime: string;
  kind: string;
  size: number;
  totalParts: number;
  /** The numbers of the complete parts. */
  received: Set<number>;
  path: string;
  startedAt: number;
  /** The finished file. */
  media?: MediaRow;
}

/** Uploads of large files in parts. Each part is written directly to its place in the final file. */
export async function registerChunkedUploads(service: Service, processing: Processing): Promise<void> {
  const folder = join(service.filesDir, 'uploads');
  const uploads = new Map<string, Upload>();
  // The map starts empty after a restart, so no request could refer to these files any more.
  await rm(folder, { recursive: true, force: true }); // files that were incomplete when the service stopped

  const drop = async (upload: Upload) => {
    uploads.delete(upload.id);
    await rm(upload.path, { force: true });
  };
  const dropOld = async () => {
    // Runs only when a new upload begins. The age counts from init and is not renewed by arriving
    // parts. Deleting from a Map while iterating over it is allowed in JavaScript.
    for (const upload of uploads.values()) if (upload.startedAt + ABANDONED_AFTER_MS < Date.now()) await drop(upload);
  };

  const find = (id: string | undefined, token: unknown, userId: number): Upload => {
    const upload = uploads.get(id ?? '');
    // An unknown id, another owner, a wrong token and a finished upload all get the same answer,
    // so the caller cannot tell them apart.
    if (upload?.ownerId !== userId || upload.token !== token || upload.media)
      throw notFound('Загрузка не найдена, начните заново');
    return upload;
  };

  service.route('POST /upload/multipart/init', async ({ user, body }) => {
    const size = Number(body.size);
    if (!Number.isSafeInteger(size) || size < 0) throw badRequest('Неверный размер файла');
    if (size > MAX_SIZE) throw new ApiError(413, 'Файл больше 15 ГБ');
    await dropOld();

    const id = randomUUID();
    const upload: Upload = {
      id,
      token: randomBytes(24).toString('base64url'),
      ownerId: user.id,
      name: readText(body.fileName, 255),
      mime: readText(body.mime, 100),
      kind: readText(body.kind, 20),
      size,
      totalParts: Math.ceil(size / PART_SIZE),
      received: new Set(),
      path: join(folder, id),
      startedAt: Date.now(),
    };
    await withSpace(async () => {
      await mkdir(folder, { recursive: true });
      // The empty file must exist before the first part arrives, because writePart opens it with
      // "r+", which does not create files.
      await writeFile(upload.path, '');
    });
    uploads.set(id, upload);
    return { sessionId: id, sessionToken: upload.token, totalParts: upload.totalParts, partSize: PART_SIZE };
  });

  service.route('POST /upload/multipart/:sessionId/parts', ({ user, params, body, request }) => {
    const upload = find(params.sessionId, body.sessionToken, user.id);
    const numbers = readIds(body.partNumbers);
    if (!numbers.length || numbers.length > PARTS_AT_ONCE || numbers.some((number) => number > upload.totalParts)) {
      throw badRequest('Неверные номера частей');
    }
    const origin = service.storage.originFor(request);
    return {
      parts: numbers.map((partNumber) => ({
        partNumber,
        url: `${origin}/parts/${upload.id}/${partNumber}?signature=${signatureOf(upload, partNumber)}`,
      })),
    };
  });

  service.route('POST /upload/multipart/:sessionId/complete', async ({ user, params, body }) => {
    const upload = find(params.sessionId, body.sessionToken, user.id);
    // An empty file has zero parts, so it can be completed straight after init.
    if (upload.received.size < upload.totalParts) throw new ApiError(409, 'Загружены не все части файла');
    const { name, mime, kind, ownerId } = upload;
    const media = await storeMedia(service, { move: upload.path }, { name, mime, kind, ownerId });
    // From here on, find() and the part route refuse this upload. The entry stays in the map so
    // that a later cancellation can still reach the media.
    upload.media = media;
    return { attachment: processing.begin(media) };
  });

  // A client may cancel an upload that is already complete. The finished file is then deleted too, unless it is in use.
  service.route('DELETE /upload/multipart/:sessionId', async ({ user, params }) => {
    const upload = uploads.get(params.sessionId ?? '');
    // Cancelling an unknown upload or one of another user ends quietly, so a repeated cancellation
    // is no error.
    if (upload?.ownerId !== user.id) return;
    await drop(upload);
    await dropUnusedMedia(service, [upload.media]);
  });

  service.storage.app.put('/parts/:uploadId/:partNumber', async (request, reply) => {
    const { uploadId, partNumber } = request.params as Record<string, string>;
    const upload = uploads.get(uploadId ?? '');
    const number = Number(partNumber);
    if (!upload || upload.media) throw notFound();
    if (!isSigned(upload, number, request)) throw forbidden('Неверная подпись адреса');
    await withSpace(() => writePart(upload, number, request));
    return reply.send();
  });
}

/**
 * The token is random for each upload and serves as the key, so a signature fits one part of one
 * upload although the message contains only the part number.
 */
const signatureOf = (upload: Upload, partNumber: number) =>
  createHmac('sha256', upload.token).update(String(partNumber)).digest('base64url');

function isSigned(upload: Upload, partNumber: number, { query }: FastifyRequest): boolean {
  const given = Buffer.from(String((query as Record<string, unknown>).signature));
  const right = Buffer.from(signatureOf(upload, partNumber));
  // timingSafeEqual throws if the lengths differ, so they are compared first. A missing signature
  // becomes the text "undefined" and fails there.
  return given.length === right.length && timingSafeEqual(given, right);
}

async function writePart(upload: Upload, partNumber: number, request: FastifyRequest): Promise<void> {
  const start = (partNumber - 1) * PART_SIZE;
  // The last part may be shorter. With a size of 20 MiB, part 3 starts at 16 MiB and must have
  // exactly 4 MiB.
  const expected = Math.min(PART_SIZE, upload.size - start);
  let received = 0;
  const count = new Transform({
    transform(chunk: Buffer, _encoding, done) {
      received += chunk.length;
      // An error discards the chunk that crosses the limit, so it cannot overwrite the start of
      // the next part.
      done(received > expected ? badRequest('Часть больше объявленной') : null, chunk);
    },
  });
  // "r+" keeps the parts that are already in the file; "w" would empty it.
  await pipeline(request.raw, count, createWriteStream(upload.path, { flags: 'r+', start }));
  if (received !== expected) throw badRequest('Часть пришла не целиком');
  // Reached only when the part has its exact length. The set counts a part that is sent again just
  // once.
  upload.received.add(partNumber);
}
