import { PassThrough, pipeline, type Readable } from 'node:stream';
import { createGzip } from 'node:zlib';
import type { FastifyInstance, FastifyReply } from 'fastify';

const TEXTS = /^(?:text\/(?:html|css|javascript)|image\/svg\+xml|application\/(?:json|javascript|manifest\+json|wasm))/;
const SMALL_BYTES = 1400; // Smaller answers fit into one packet anyway.

/** Compresses texts if the client supports it. Code and chats then load three to four times faster. */
export function compressAnswers(app: FastifyInstance): void {
  app.addHook('onSend', async (request, reply, payload) => {
    if (!isCompressible(reply, payload) || request.method === 'HEAD') return payload;
    reply.header('Vary', [reply.getHeader('Vary'), 'Accept-Encoding'].filter(Boolean).join(', '));
    if (!/\bgzip\b/.test(String(request.headers['accept-encoding']))) return payload;
    reply.header('Content-Encoding', 'gzip').removeHeader('Content-Length').removeHeader('Accept-Ranges');
    // If the client disconnects, `pipeline` closes both streams.
    const source = isStream(payload) ? payload : new PassThrough().end(payload);
    return pipeline(source, createGzip(), () => {});
  });
}

function isCompressible(reply: FastifyReply, payload: unknown): payload is Readable | string | Buffer {
  // Downloads and partial answers must keep their exact length.
  const isWhole = reply.statusCode !== 206 && !['Content-Encoding', 'Content-Disposition'].some(reply.hasHeader, reply);
  if (!isWhole || !TEXTS.test(String(reply.getHeader('Content-Type')))) return false;
  if (isStream(payload)) return !(Number(reply.getHeader('Content-Length')) < SMALL_BYTES);
  return (typeof payload === 'string' || Buffer.isBuffer(payload)) && payload.length >= SMALL_BYTES;
}

const isStream = (payload: unknown): payload is Readable =>
  typeof payload === 'object' && payload !== null && 'pipe' in payload;
