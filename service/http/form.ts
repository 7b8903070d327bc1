/*
 * Gives a handler the same `Form` whether the request was multipart or JSON. Uploaded files are
 * first written to `folder` under random names, and the cleanup runs whether reading or handling
 * succeeds or fails. Any other body gives an empty form.
 */
import { createWriteStream } from 'node:fs';
import { mkdir, rm } from 'node:fs/promises';
import { randomUUID } from 'node:crypto';
import { join } from 'node:path';
import { pipeline } from 'node:stream/promises';
import type { FastifyRequest } from 'fastify';
import { badRequest } from './api-error.ts';
import { isRecord } from './read.ts';

interface FormFile {
  field: string;
  name: string;
  mime: string;
  /** The temporary file. To keep it, the handler must move it. */
  path: string;
}

export interface Form {
  fields: Record<string, string>;
  files: FormFile[];
}

/** Reads a form with files, or JSON with the same fields. Then deletes the files that the handler has not moved. */
export async function withForm<T>(
  request: FastifyRequest,
  folder: string,
  handle: (form: Form) => T | Promise<T>,
): Promise<T> {
  const form: Form = { fields: {}, files: [] };
  try {
    if (request.isMultipart()) await readParts(request, folder, form);
    else if (isRecord(request.body)) {
      for (const [name, value] of Object.entries(request.body)) form.fields[name] = String(value ?? '');
    }
    return await handle(form);
  } finally {
    // `force` ignores files that are already gone because the handler moved them.
    await Promise.all(form.files.map(({ path }) => rm(path, { force: true })));
  }
}

async function readParts(request: FastifyRequest, folder: string, form: Form): Promise<void> {
  await mkdir(folder, { recursive: true });
  for await (const part of request.parts()) {
    if (part.type === 'field') {
      form.fields[part.fieldname] = String(part.value ?? '');
      continue;
    }
    const path = join(folder, randomUUID());
    // Listed before it is written, so a file whose upload breaks off is deleted too.
    form.files.push({ field: part.fieldname, name: part.filename ?? '', mime: part.mimetype, path });
    await pipeline(part.file, createWriteStream(path));
    // Whether the size limit cut the file is known only after its stream has been read.
    if (part.file.truncated) throw badRequest('Файл слишком большой');
  }
}
