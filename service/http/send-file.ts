import { createReadStream } from 'node:fs';
import { Readable } from 'node:stream';
import { setTimeout } from 'node:timers/promises';
import type { FastifyReply, FastifyRequest } from 'fastify';

interface SentFile {
  path: string;
  size: number;
  mime: string;
  /** Bytes per second, for a file that should load slowly. */
  pace?: number;
}

interface Range {
  start: number;
  end: number;
}

/** Answers with a file, or with the requested part of it. */
export function sendFile(
  request: FastifyRequest,
  reply: FastifyReply,
  { path, size, mime, pace }: SentFile,
): FastifyReply {
  const range = readRange(request.headers.range, size);
  reply.header('Accept-Ranges', 'bytes').type(mime);
  if (range === 'unsatisfiable') {
    return reply.code(416).header('Content-Range', `bytes */${size}`).send();
  }
  if (range) reply.code(206).header('Content-Range', `bytes ${range.start}-${range.end}/${size}`);
  const length = range ? range.end - range.start + 1 : size;
  reply.header('Content-Length', length);
  // An empty stream keeps the length that was set above. For an empty text, the server would replace it.
  if (request.method === 'HEAD' || length === 0) return reply.send(Readable.from([]));
  const file = createReadStream(path, range);
  return reply.send(pace ? Readable.from(slowly(file, pace), { objectMode: false }) : file);
}

const STEP_MS = 100;

async function* slowly(file: AsyncIterable<Buffer>, pace: number) {
  const step = Math.ceil((pace * STEP_MS) / 1000);
  for await (const chunk of file) {
    for (let at = 0; at < chunk.length; at += step) {
      await setTimeout(STEP_MS);
      yield chunk.subarray(at, at + step);
    }
  }
}

/** Reads a single range of bytes. For several ranges, the whole file is sent, which the standard allows. */
function readRange(header: string | undefined, size: number): Range | 'unsatisfiable' | undefined {
  const match = /^bytes=(\d*)-(\d*)$/.exec(header ?? '');
  if (!match || (!match[1] && !match[2])) return undefined;
  const [, first = '', last = ''] = match;
  const start = first ? Number(first) : Math.max(0, size - Number(last));
  const end = first && last ? Math.min(Number(last), size - 1) : size - 1;
  if (first && last && Number(last) < Number(first)) return undefined;
  return start < size ? { start, end } : 'unsatisfiable';
}
