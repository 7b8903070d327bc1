/*
 * Turns the untyped attachment list of a request into records for storing. A value that is no list
 * gives an empty list and entries that are no records are dropped, but too many entries or an
 * address of a wrong kind refuse the whole request.
 */
import { attachmentKindOf } from '../../src/core/message-kinds.ts';
import type { AttachmentRecord } from '../state/records.ts';
import { badRequest } from '../http/api-error.ts';
import { isRecord, readId, readText } from '../http/read.ts';

const MAX_ATTACHMENTS = 200;

/** Reads the attachments of a message for storing: only known fields, safe addresses and no secrets. */
export function readAttachments(value: unknown): AttachmentRecord[] {
  if (!Array.isArray(value)) return [];
  // Counts the raw list, so entries that the filter would drop count too.
  if (value.length > MAX_ATTACHMENTS) throw badRequest(`Можно приложить не больше ${MAX_ATTACHMENTS} файлов`);
  return value.filter(isRecord).map(readAttachment);
}

function readAttachment(value: Record<string, unknown>): AttachmentRecord {
  const { refreshToken: _secret, ...meta } = isRecord(value.meta) ? value.meta : {};
  // A missing size becomes NaN and fails the integer check below, so both size fields are left
  // out. '12' gives 12, while 1.5 and -1 give no size.
  const size = Number(value.sizeBytes ?? value.size);
  const text = isRecord(value.transcription) ? readText(value.transcription.text) : readText(value.transcription);
  return {
    attachmentId: readId(value.attachmentId ?? meta.attachmentId),
    kind: attachmentKindOf(value.kind),
    url: readAddress(value.url) ?? '',
    downloadUrl: readAddress(value.downloadUrl),
    previewUrl: readAddress(value.previewUrl),
    mime: readText(value.mime, 200) || undefined,
    name: readText(value.name, 500) || undefined,
    ...(Number.isSafeInteger(size) && size >= 0 && { size, sizeBytes: size }),
    ...(text && { transcription: { text } }),
    meta,
  };
}

/** Allows only addresses that are safe to open: web addresses, phone numbers and paths of this app. */
export function readAddress(value: unknown): string | undefined {
  const address = readText(value, 4000);
  if (!address) return undefined;
  // One leading slash is a path, but two name another host: /files/1 passes and //host/1 is
  // refused.
  if (/^(?:https?:\/\/|tel:|\/(?!\/))/i.test(address)) return address;
  throw badRequest('Вложение с таким адресом отправить нельзя');
}
