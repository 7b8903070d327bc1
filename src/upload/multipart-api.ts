/** Requests to the service for direct uploads. The parts themselves are sent to the storage. */

import { apiFetch, type ApiFetchOptions } from '../core/api/api-fetch';
import type { Attachment } from '../core/records/message';
import { asRecord, isRecord, recordsOf } from '../core/text/values';
import { readUploadedAttachment } from './uploaded-attachments';

/** The storage needs time to join the parts of a large file. */
const ASSEMBLY_LIMIT_MS = 10 * 60_000;

export interface MultipartSession {
  sessionId: string;
  sessionToken: string;
  totalParts: number;
  /** The size of each part except the last, in bytes. */
  partSize: number;
}

export interface PartAddress {
  partNumber: number;
  /** An address for one PUT request. It needs no session. */
  url: string;
}

interface NewUpload {
  fileName: string;
  mime: string;
  size: number;
  kind?: string;
  preserveOriginal: boolean;
}

/** Cannot be cancelled. The service could have created an upload that this page would never delete. */
export async function initMultipart(upload: NewUpload): Promise<MultipartSession> {
  const body = { ...upload, asyncProcessing: true, backgroundProcessing: true };
  const reply = asRecord(await send('POST', '/upload/multipart/init', body, {}));
  const session = {
    sessionId: String(reply.sessionId ?? ''),
    sessionToken: String(reply.sessionToken ?? ''),
    totalParts: Number(reply.totalParts ?? 0),
    partSize: Number(reply.partSize ?? 0),
  };
  const coversFile = session.totalParts * session.partSize >= upload.size;
  if (!session.sessionId || !coversFile) throw new Error('Сервер не начал загрузку');
  return session;
}

export async function getPartAddresses(
  session: MultipartSession,
  partNumbers: readonly number[],
  signal: AbortSignal,
): Promise<PartAddress[]> {
  const body = { sessionToken: session.sessionToken, partNumbers };
  const reply = asRecord(await send('POST', `${pathOf(session)}/parts`, body, { signal }));
  const parts = recordsOf(reply.parts).map(({ partNumber, url }) => ({
    partNumber: Number(partNumber),
    url: String(url ?? ''),
  }));
  // A part without an address would be missing in the middle of the file.
  const isComplete = partNumbers.every((number) => parts.some(({ partNumber, url }) => partNumber === number && url));
  if (!isComplete) throw new Error('Сервер не дал адреса для всех частей файла');
  return parts;
}

export async function completeMultipart(session: MultipartSession, signal: AbortSignal): Promise<Attachment> {
  const options = { signal, timeoutMs: ASSEMBLY_LIMIT_MS };
  const { sessionToken } = session;
  const reply = asRecord(await send('POST', `${pathOf(session)}/complete`, { sessionToken }, options));
  if (!isRecord(reply.attachment)) throw new Error('Сервер не вернул вложение');
  return readUploadedAttachment(reply.attachment);
}

/** Tells the service to delete an upload and its parts. This also works while the page is closing. */
export async function dropMultipart(session: MultipartSession): Promise<void> {
  const { sessionToken } = session;
  await send('DELETE', pathOf(session), { sessionToken }, { keepalive: true });
}

interface ProcessingState {
  attachment?: Attachment;
  isProcessing: boolean;
  retryAfterMs: number;
}

export async function getProcessingState(token: string, signal?: AbortSignal): Promise<ProcessingState> {
  const reply = asRecord(await send('POST', '/upload/processing', { token }, { signal, cache: 'no-store' }));
  return {
    attachment: isRecord(reply.attachment) ? readUploadedAttachment(reply.attachment) : undefined,
    isProcessing: reply.processing === true,
    retryAfterMs: Number(reply.retryAfterMs) || 0,
  };
}

/** Tells the service to stop processing a cancelled file and to delete it. */
export async function dropProcessing(token: string): Promise<void> {
  await send('DELETE', '/upload/processing', { token }, { keepalive: true });
}

const pathOf = ({ sessionId }: MultipartSession) => `/upload/multipart/${encodeURIComponent(sessionId)}`;

const send = (method: string, path: string, body: object, options: ApiFetchOptions) =>
  apiFetch(path, { ...options, method, body: JSON.stringify(body) });
