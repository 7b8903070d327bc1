/** Finds the stored files in an answer of the service or the shell, in any of their formats. */

import type { Attachment } from '../core/records/message';
import { normalizeBytes } from '../core/text/bytes';
import { asRecord, firstOf, isRecord, toText } from '../core/text/values';

/** The fields that may contain the files, most reliable first. */
const PLACES = ['attachments', 'data', 'attachment', 'responseBody', 'body'];

export function extractUploadedAttachments(reply: unknown, visited = new Set<unknown>()): Attachment[] {
  const value = parseJsonLenient(reply);
  if (Array.isArray(value)) return value.map(readUploadedAttachment).filter(({ url }) => url);
  if (!isRecord(value) || visited.has(value)) return [];
  visited.add(value);
  for (const place of PLACES) {
    const content = value[place];
    const found = extractUploadedAttachments(place === 'attachment' ? [content] : content, visited);
    if (found.length > 0) return found;
  }
  return [];
}

/** A stored file with uniform field names. All fields of the service stay, because the message sends them back. */
export function readUploadedAttachment(value: unknown): Attachment {
  const record = asRecord(value);
  const url = [record.url, record.mediaUrl].find((address) => typeof address === 'string' && address !== '');
  const id = toText(firstOf(record, 'attachmentId', 'attachment_id', 'id'));
  const size = normalizeBytes(firstOf(record, 'sizeBytes', 'size_bytes', 'size', 'fileSize', 'file_size'));
  return {
    ...record,
    // Macs write "й" as two characters, and a search for the name would miss the file.
    name: toText(record.name)?.normalize(),
    url: toText(url),
    kind: toText(firstOf(record, 'kind', 'mediaKind')) ?? 'file',
    ...(id !== undefined && { attachmentId: id, id }),
    size,
    sizeBytes: size,
  };
}

/** Parses a text as JSON. If this fails, the text itself is returned. */
export function parseJsonLenient(value: unknown): unknown {
  if (typeof value !== 'string') return value;
  try {
    return JSON.parse(value);
  } catch {
    return value;
  }
}
