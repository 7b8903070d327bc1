/**
 * The ways to send a form from the phone shell. The shell handles large forms of its pages badly, so they go around it
 * or straight from the phone's storage. Each way returns null when another way should be tried.
 */

import { getAuthToken } from '../core/account/auth-token';
import { confirmSender } from '../core/api/sender';
import { getApiBase } from '../core/connection/bases';
import type { Attachment } from '../core/records/message';
import { normalizeBytes } from '../core/text/bytes';
import { isNativeApp } from '../platform/app-kind';
import { originalWebFetch, uploadNativeFile } from '../platform/phone/transfer';
import {
  cancelledError,
  isCancellation,
  isRetryableUploadStatus,
  uploadFailureMessage,
  type UploadTransport,
  UploadTransportError,
} from './upload-errors';
import { uploadLog } from './upload-log';
import {
  reportApiUploadProgress,
  reportUploadDone,
  type UploadOptions,
  type UploadProgressCallback,
} from './upload-reports';
import { extractUploadedAttachments, parseJsonLenient } from './uploaded-attachments';

/**
 * A file that is still in the phone's storage and is named by its path. With an empty `path`,
 * `uploadNativeFileViaApi` returns null before it logs or sends anything.
 */
export interface NativePickedFile {
  /** The path of the file on the phone. */
  path: string;
  name: string;
  mime?: string;
  size: number;
  kind?: string;
}

/**
 * Milliseconds, passed to the shell's uploader only. Connecting gets one minute, while reading
 * gets 24 * 3,600,000 = 86,400,000 ms, a whole day, so that a long transfer is not cut off by the
 * read limit.
 */
const CONNECT_LIMIT_MS = 60_000;
const READ_LIMIT_MS = 24 * 3600_000;

/** Sends the form by XMLHttpRequest, which reports the progress. Null when not a single byte was sent. */
export async function uploadViaXhr(
  url: string,
  form: FormData,
  total: number,
  onProgress?: UploadProgressCallback,
  signal?: AbortSignal,
  options: UploadOptions = {},
): Promise<Attachment[] | null> {
  const headers = await buildHeaders(options.logId);
  // The signal may have fired while the headers were awaited. An abort listener added afterwards
  // would not be called for that, and the form would be sent in spite of the cancellation.
  if (signal?.aborted) throw cancelledError();
  const about = aboutUpload('xhr', options);
  uploadLog('info', 'xhr:start', { ...about, totalBytes: total });

  // Outlives the promise below, because the amount sent decides whether a network error ends the
  // upload or lets another way be tried.
  let sent = 0;
  // Three outcomes: any HTTP answer resolves, even a 500; a network error resolves with null; a
  // cancellation rejects. The status is judged only after the await.
  const reply = await new Promise<{ status: number; text: string } | null>((resolve, reject) => {
    const request = new XMLHttpRequest();
    const cancel = () => request.abort();
    request.upload.addEventListener('progress', (event) => {
      // The browser's total covers the whole request body, including the form's own parts, and so
      // matches `loaded` better than the file size. `total` stands in when the browser does not
      // know the length.
      const known = event.lengthComputable && event.total > 0 ? event.total : total;
      sent = event.loaded;
      reportApiUploadProgress(onProgress, sent, known);
      const progress = known > 0 ? Math.round((sent / known) * 100) : undefined;
      uploadLog('info', 'xhr:progress', { ...about, loadedBytes: sent, totalBytes: known, progress });
    });
    request.addEventListener('load', () => resolve({ status: request.status, text: request.responseText }));
    request.addEventListener('error', () => resolve(null));
    request.addEventListener('abort', () => reject(cancelledError()));
    // `loadend` follows success, error and abort alike, so the listener is gone in each case and a
    // signal that lives longer does not hold on to a finished request.
    request.addEventListener('loadend', () => signal?.removeEventListener('abort', cancel));
    signal?.addEventListener('abort', cancel);
    // `setRequestHeader` throws before `open`, so the headers must come after it.
    request.open('POST', url);
    request.withCredentials = true;
    for (const [name, value] of Object.entries(headers)) request.setRequestHeader(name, value);
    request.send(form);
  });

  if (!reply) {
    uploadLog(sent > 0 ? 'error' : 'warn', 'xhr:network-error', { ...about, loadedBytes: sent, totalBytes: total });
    // Once bytes have left, the service may already have part of the form or all of it. Throwing
    // instead of returning null keeps the caller from taking this as a sign to send it another
    // way.
    if (sent > 0) throw new UploadTransportError(uploadFailureMessage('xhr'), { transport: 'xhr' });
    return null;
  }
  const { status, text } = reply;
  if (status < 200 || status >= 300) {
    uploadLog('error', 'xhr:http-error', { ...about, status, loadedBytes: sent, totalBytes: total, error: text });
    throw refusal('xhr', status, text);
  }
  return finish('xhr', text, total, onProgress, options);
}

/**
 * Sends the form by the web view's own fetch, without the shell. This can neither be cancelled nor report its progress.
 */
export async function uploadViaNativeFetch(
  form: FormData,
  total: number,
  onProgress?: UploadProgressCallback,
  options: UploadOptions = {},
): Promise<Attachment[] | null> {
  const webFetch = originalWebFetch();
  if (!webFetch) return null;
  const about = { ...aboutUpload('webfetch', options), totalBytes: total };
  uploadLog('info', 'webfetch:start', about);
  try {
    // Inside the `try`, so a failure while building the headers also ends in null, unless it is an
    // `UploadTransportError`.
    const headers = await buildHeaders(options.logId);
    const url = `${getApiBase()}/upload`;
    const reply = await webFetch(url, { method: 'POST', body: form, credentials: 'include', headers });
    // A body that cannot be read counts as empty text, so the status still decides between
    // `finish` and a refusal.
    const text = await reply.text().catch(() => '');
    if (reply.ok) return finish('webfetch', text, total, onProgress, options);
    uploadLog('error', 'webfetch:http-error', { ...about, status: reply.status, error: text });
    throw refusal('webfetch', reply.status, text);
  } catch (error) {
    // The refusal thrown above lands here as well. It is an answer of the service and must reach
    // the caller; only other failures become null.
    if (error instanceof UploadTransportError) throw error;
    uploadLog('warn', 'webfetch:network-error', { ...about, error });
    return null;
  }
}

/**
 * Sends the file with the shell's own uploader, directly from the phone's storage. The page does not have to load the
 * file.
 */
export async function uploadNativeFileViaApi(
  file: NativePickedFile,
  onProgress?: UploadProgressCallback,
  options: UploadOptions = {},
): Promise<Attachment[] | null> {
  if (!isNativeApp() || !file.path) return null;
  if (options.signal?.aborted) throw cancelledError();
  const { preserveOriginal = false } = options;
  const size = normalizeBytes(file.size);
  const about = { ...aboutUpload('file-transfer', options), fileName: file.name };
  uploadLog('info', 'file-transfer:start', { ...about, totalBytes: size, preserveOriginal });
  try {
    const upload = {
      url: `${getApiBase()}/upload`,
      path: file.path,
      fileKey: 'files',
      mimeType: file.mime || 'application/octet-stream',
      headers: { 'X-Chat-Upload-Metadata': describeFile(file, options), ...(await buildHeaders(options.logId)) },
      readTimeout: READ_LIMIT_MS,
      connectTimeout: CONNECT_LIMIT_MS,
    };
    // The default applies only when the uploader passes no total. If the total is 0, the
    // percentage is left undefined instead of dividing by zero.
    const result = await uploadNativeFile(upload, (sent, known = size) => {
      reportApiUploadProgress(onProgress, sent, known);
      const progress = known > 0 ? Math.round((sent / known) * 100) : undefined;
      uploadLog('info', 'file-transfer:progress', { ...about, loadedBytes: sent, totalBytes: known, progress });
    });
    const code = Number(result.responseCode);
    if (code >= 200 && code < 300) {
      return finish('file-transfer', result.response || result, size, onProgress, { ...options, fileName: file.name });
    }
    // `Number('')` is 0, which would look like a real status. An empty or non-numeric code
    // therefore becomes undefined, and `refusal` then marks the error as retryable.
    const status = Number.isFinite(code) && result.responseCode !== '' ? code : undefined;
    const error = result.response;
    uploadLog('error', 'file-transfer:http-error', { ...about, status: status ?? 'unknown', totalBytes: size, error });
    throw refusal('file-transfer', status, error);
  } catch (error) {
    // Must come first: a cancellation that became null would make the caller try another way to
    // send a file the user has given up.
    if (options.signal?.aborted || isCancellation(error)) throw error;
    const isFinal = error instanceof UploadTransportError && !error.retryable;
    uploadLog(isFinal ? 'error' : 'warn', 'file-transfer:error', { ...about, totalBytes: size, error });
    if (error instanceof UploadTransportError) throw error;
    return null;
  }
}

/** The uploader's form contains only the file. So the other data is sent in a header. */
function describeFile({ name, kind }: NativePickedFile, options: UploadOptions): string {
  // `JSON.stringify` leaves out `kind` when neither the options nor the file has one.
  const metadata = {
    chatUploadFileName: name,
    asyncProcessing: 'true',
    backgroundProcessing: 'true',
    compressionPolicy: options.preserveOriginal ? 'original' : 'compressed',
    kind: options.kind ?? kind,
  };
  // Header values cannot carry arbitrary Unicode, and file names often contain it. Encoding leaves
  // plain ASCII: "ф.jpg" becomes "%D1%84.jpg".
  return encodeURIComponent(JSON.stringify(metadata));
}

/** The stored files in the answer to a form. Null when the answer contains none. */
function finish(
  transport: UploadTransport,
  reply: unknown,
  total: number,
  onProgress: UploadProgressCallback | undefined,
  options: UploadOptions,
): Attachment[] | null {
  // Comes before the answer is parsed, so completion is reported even if no attachments are found
  // and the result is null.
  reportUploadDone(onProgress, total);
  const attachments = extractUploadedAttachments(parseJsonLenient(reply));
  const done = { loadedBytes: total, totalBytes: total, progress: 100 };
  uploadLog('info', `${transport}:done`, { ...aboutUpload(transport, options), ...done });
  return attachments.length > 0 ? attachments : null;
}

function refusal(transport: UploadTransport, status: number | undefined, text = ''): UploadTransportError {
  // Without a status there was no clear answer, so trying again is allowed. Otherwise the status
  // alone decides; the text only goes into the message.
  const retryable = status === undefined || isRetryableUploadStatus(status);
  return new UploadTransportError(uploadFailureMessage(transport, status, text), { status, transport, retryable });
}

const aboutUpload = (transport: UploadTransport, { logId, fileName }: UploadOptions) => ({
  uploadId: logId,
  fileName,
  transport,
});

async function buildHeaders(logId?: string): Promise<Record<string, string>> {
  // Awaited before the token is read, so a rejection here stops the upload before any request is
  // made.
  await confirmSender();
  const token = await getAuthToken();
  // A missing token or id adds no header at all. Content-Type is left out on purpose: for a
  // `FormData` body the browser must set it itself, together with the boundary that separates the
  // parts.
  return { ...(token && { Authorization: `Bearer ${token}` }), ...(logId && { 'X-Upload-Id': logId }) };
}
