/** Uploads files as a form to the service. This is used when the storage cannot be reached directly. */

import { apiClient } from '../core/api/api-client';
import { apiFetch } from '../core/api/api-fetch';
import { getApiBase } from '../core/connection/bases';
import type { Attachment } from '../core/records/message';
import { normalizeBytes } from '../core/text/bytes';
import { isNativeApp } from '../platform/app-kind';
import { uploadViaNativeFetch, uploadViaXhr } from './form-transports';
import { isCancellation, UploadTransportError } from './upload-errors';
import { validateUploadFiles } from './upload-limits';
import { uploadLog } from './upload-log';
import {
  reportApiUploadProgress,
  reportUploadDone,
  type UploadOptions,
  type UploadProgressCallback,
} from './upload-reports';
import { extractUploadedAttachments } from './uploaded-attachments';

/** Uploads files in one form. Resolves with the stored files; there may be none. */
export async function uploadFilesViaApi(
  files: readonly File[],
  onProgress?: UploadProgressCallback,
  options: UploadOptions = {},
): Promise<Attachment[]> {
  // A refusal is a message, not an exception. Throwing it here rejects the promise before a form
  // is built or a byte is sent.
  const refusal = validateUploadFiles(files);
  if (refusal) throw new Error(refusal);
  const form = buildUploadForm(files, options);
  // Counts only the files, not the form's other fields. It serves as the total when a progress
  // event has none, and as the final amount in the done report.
  const total = files.reduce((sum, { size }) => sum + normalizeBytes(size), 0);
  return (isNativeApp() ? sendFromShell : sendFromBrowser)(form, total, onProgress, options);
}

type Send = (
  form: FormData,
  total: number,
  onProgress: UploadProgressCallback | undefined,
  options: UploadOptions,
) => Promise<Attachment[]>;

const sendFromBrowser: Send = async (form, total, onProgress, { signal, logId, fileName }) => {
  const about = { uploadId: logId, fileName, transport: 'apiClient' };
  uploadLog('info', 'apiClient:start', { ...about, totalBytes: total });
  const { data } = await apiClient.post('/upload', form, {
    headers: uploadIdHeader(logId),
    signal,
    // For an event without a total, the size of the files is used: 512 loaded bytes of a 2048-byte
    // file give 25 percent.
    onUploadProgress: ({ loaded, total: known = total }) => {
      reportApiUploadProgress(onProgress, loaded, known);
      // Empty files can make the total 0, and dividing by it would not give a usable number.
      const progress = known > 0 ? Math.round((loaded / known) * 100) : undefined;
      uploadLog('info', 'apiClient:progress', { ...about, loadedBytes: loaded, totalBytes: known, progress });
    },
  });
  reportUploadDone(onProgress, total);
  uploadLog('info', 'apiClient:done', { ...about, loadedBytes: total, totalBytes: total, progress: 100 });
  return extractUploadedAttachments(data);
};

/**
 * The shell may handle the page's requests itself, which works badly for large forms. So several ways are tried one
 * after the other.
 */
const sendFromShell: Send = async (form, total, onProgress, options) => {
  const { signal, logId, fileName } = options;
  const about = { uploadId: logId, fileName };
  const url = `${getApiBase()}/upload`;
  const byXhr = await uploadViaXhr(url, form, total, onProgress, signal, options).catch((error: unknown) => {
    // A cancelled upload must not start again by the next way, even when the aborted request fails
    // with some other error. An UploadTransportError ends the upload too. Other errors are logged,
    // and null leads on to the next way.
    if (signal?.aborted || isCancellation(error) || error instanceof UploadTransportError) throw error;
    uploadLog('warn', 'xhr:fallback', { ...about, transport: 'xhr', totalBytes: total, error });
    return null;
  });
  if (byXhr?.length) return byXhr;
  // An empty list from the first way counts like null, so the same form is sent again. An error
  // here is not caught and ends the upload.
  const byWebFetch = await uploadViaNativeFetch(form, total, onProgress, options);
  if (byWebFetch?.length) return byWebFetch;

  uploadLog('info', 'apiFetch:start', { ...about, transport: 'apiFetch', totalBytes: total });
  const headers = uploadIdHeader(logId);
  // This last way gets no progress callback, so the caller hears only the done report. Its result
  // is returned even when it is empty.
  const reply = await apiFetch('/upload', { method: 'POST', body: form, headers, signal, timeoutMs: null });
  reportUploadDone(onProgress, total);
  const done = { loadedBytes: total, totalBytes: total, progress: 100 };
  uploadLog('info', 'apiFetch:done', { ...about, transport: 'apiFetch', ...done });
  return extractUploadedAttachments(reply);
};

const uploadIdHeader = (logId?: string): Record<string, string> => (logId ? { 'X-Upload-Id': logId } : {});

function buildUploadForm(
  files: readonly File[],
  { fileName, preserveOriginal = false, kind }: UploadOptions,
): FormData {
  const form = new FormData();
  // Only a lone file can take the name from the options. With two files, both would get that name,
  // so each keeps its own.
  const [single] = files.length === 1 ? files : [];
  for (const file of files) form.append('files', file, (single && fileName) || file.name);
  // Spreading undefined or false adds nothing, so an optional field is absent instead of being
  // sent as the text "undefined". With preserveOriginal, compress is false and the three quality
  // fields are missing.
  const fields = {
    ...(single && { chatUploadFileName: fileName || single.name }),
    asyncProcessing: true,
    backgroundProcessing: true,
    compressionPolicy: preserveOriginal ? 'original' : 'compressed',
    preserveOriginal,
    original: preserveOriginal,
    compress: !preserveOriginal,
    ...(kind && { kind }),
    ...(!preserveOriginal && {
      compressionMode: 'high-quality',
      videoCompression: 'high-quality',
      videoQuality: 'source',
    }),
  };
  for (const [name, value] of Object.entries(fields)) form.append(name, String(value));
  return form;
}
