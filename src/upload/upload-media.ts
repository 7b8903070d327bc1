/**
 * Uploads files for all parts of the app. Each file is sent directly to the storage. If that fails, it is sent through
 * the service.
 */

import { cleanupUploadedMedia } from '../core/api/media-cleanup';
import { errorStatus } from '../core/api/api-errors';
import { isAppOnline } from '../core/api/online';
import type { Attachment } from '../core/records/message';
import { normalizeBytes } from '../core/text/bytes';
import { API_UPLOAD_ONLY } from '../config';
import { isNativeApp } from '../platform/app-kind';
import { uploadFilesViaApi } from './form-upload-api';
import { type NativePickedFile, uploadNativeFileViaApi } from './form-transports';
import { uploadDirectMultipart } from './multipart-upload';
import { cancelledError, isDirectUploadFallbackEligible } from './upload-errors';
import { validateUploadFiles } from './upload-limits';
import { uploadLog } from './upload-log';
import { pollUploadProcessing } from './upload-processing';
import { reportUpload, reportUploadDone, type UploadOptions, type UploadProgressCallback } from './upload-reports';

/** Uploads files from the page one after the other. Resolves with one attachment for each file, in the same order. */
export async function uploadMedia(
  files: readonly File[],
  onProgress?: UploadProgressCallback,
  options: UploadOptions = {},
): Promise<Attachment[]> {
  const refusal = validateUploadFiles(files);
  if (refusal) throw new Error(refusal);
  if (API_UPLOAD_ONLY) return uploadFilesViaApiAndFinish(files, onProgress, options);

  const totalBytes = files.reduce((sum, { size }) => sum + normalizeBytes(size), 0);
  const attachments: Attachment[] = [];
  let done = 0;
  /** Converts the progress of one file into the progress of all files. */
  const reportFile: UploadProgressCallback = (_percent, { loadedBytes, phase }) => {
    const loaded = Math.min(totalBytes, done + loadedBytes);
    const progress = totalBytes > 0 ? (loaded / totalBytes) * 100 : 0;
    const isLast = phase !== 'done' || loaded === totalBytes;
    reportUpload(onProgress, { loadedBytes: loaded, totalBytes, progress, phase: isLast ? phase : 'uploading' });
  };
  try {
    for (const file of files) {
      attachments.push(await uploadFile(file, reportFile, options));
      done += file.size;
    }
  } catch (error) {
    await cleanupUploadedMedia(attachments);
    throw error;
  }
  reportUploadDone(onProgress, totalBytes);
  return attachments;
}

/** Uploads a file that only the phone has. Null in a browser. */
export async function uploadNativePickedMedia(
  file: NativePickedFile,
  onProgress?: UploadProgressCallback,
  options: UploadOptions = {},
): Promise<Attachment[] | null> {
  const attachments = await uploadNativeFileDirect(file, onProgress, options);
  return attachments && finishUploadedAttachments(attachments, file.size, onProgress, options.signal);
}

async function uploadFile(file: File, onProgress: UploadProgressCallback, options: UploadOptions): Promise<Attachment> {
  const { kind, preserveOriginal = false, logId: uploadId, signal } = options;
  const { name: fileName, size } = file;
  const mime = file.type || 'application/octet-stream';
  try {
    const upload = { file, fileName, mime, size, kind, preserveOriginal, uploadId, signal, onProgress };
    return await uploadDirectMultipart(upload);
  } catch (error) {
    noteFallback('direct-upload:file-fallback', error, { fileName, size }, options);
    const attachments = await uploadFilesViaApiAndFinish([file], onProgress, { ...options, fileName });
    const [attachment] = attachments;
    if (!attachment || attachments.length > 1) throw error;
    return attachment;
  }
}

async function uploadNativeFileDirect(
  file: NativePickedFile,
  onProgress: UploadProgressCallback | undefined,
  options: UploadOptions,
): Promise<Attachment[] | null> {
  if (!isNativeApp() || !file.path) return null;
  const refusal = validateUploadFiles([file]);
  if (refusal) throw new Error(refusal);
  if (API_UPLOAD_ONLY) return uploadNativeFileViaApi(file, onProgress, options);

  const { path: nativePath, name: fileName, size } = file;
  const mime = file.mime || 'application/octet-stream';
  const { preserveOriginal = false, logId: uploadId, signal } = options;
  const kind = options.kind ?? file.kind;
  try {
    const upload = { nativePath, fileName, mime, size, kind, preserveOriginal, uploadId, signal, onProgress };
    return [await uploadDirectMultipart(upload)];
  } catch (error) {
    noteFallback('direct-upload:mobile-fallback', error, { fileName, size }, options);
    const attachments = await uploadNativeFileViaApi(file, onProgress, options);
    if (!attachments?.length) throw error;
    return attachments;
  }
}

/** Decides whether to send the file through the service. If this would not help either, the error is thrown again. */
function noteFallback(
  event: string,
  error: unknown,
  { fileName, size }: { fileName: string; size: number },
  { signal, logId }: UploadOptions,
): void {
  // Without a network, the other way fails too, and the parts that have arrived would be lost.
  if (signal?.aborted || !isAppOnline() || !isDirectUploadFallbackEligible(error)) throw error;
  console.warn('[Upload] 2 режим: загрузка через API (прямая загрузка в хранилище недоступна)', error);
  const status = errorStatus(error);
  const transport = 'direct-multipart';
  uploadLog('warn', event, { uploadId: logId, fileName, transport, status, totalBytes: size, error });
}

async function uploadFilesViaApiAndFinish(
  files: readonly File[],
  onProgress: UploadProgressCallback | undefined,
  options: UploadOptions,
): Promise<Attachment[]> {
  const attachments = await uploadFilesViaApi(files, onProgress, options);
  const total = files.reduce((sum, { size }) => sum + size, 0);
  return finishUploadedAttachments(attachments, total, onProgress, options.signal);
}

/** Waits until the service has processed the files. If the upload was cancelled meanwhile, they are deleted. */
async function finishUploadedAttachments(
  attachments: Attachment[],
  totalBytes: number,
  onProgress: UploadProgressCallback | undefined,
  signal: AbortSignal | undefined,
): Promise<Attachment[]> {
  if (signal?.aborted) {
    void cleanupUploadedMedia(attachments);
    throw cancelledError();
  }
  if (attachments.some(({ meta }) => meta?.processingToken)) {
    return Promise.all(attachments.map((attachment) => pollUploadProcessing(attachment, signal)));
  }
  reportUploadDone(onProgress, totalBytes);
  return attachments.map(withoutProcessingToken);
}

function withoutProcessingToken(attachment: Attachment): Attachment {
  if (!attachment.meta) return attachment;
  const { processingToken: _token, ...meta } = attachment.meta;
  return { ...attachment, meta };
}
