/** Uploads one file of the queue: finds the file, chooses the way to send it, and handles failures. */

import { wantsAutoRetry } from '../composer/sending/outbox';
import { reportSendFailure } from '../composer/sending/send-failures';
import { errorStatus, messageOf } from '../core/api/api-errors';
import { cleanupUploadedMedia } from '../core/api/media-cleanup';
import { isAppOnline } from '../core/api/online';
import { isSocketConnected } from '../core/connection/socket';
import { isRecent } from '../core/is-recent';
import type { Attachment } from '../core/records/message';
import { formatBytes, normalizeBytes } from '../core/text/bytes';
import { isNativeApp } from '../platform/app-kind';
import { pause } from '../platform/browser/pause';
import { isOnPhone } from '../platform/phone/files';
import { showInAppToast } from '../ui/layers/in-app-toast';
import { MISSING_FILE_TEXT } from './choose-again';
import { pageShown } from './multipart-sessions';
import {
  isRetryableUploadError,
  isServerStorageFullError,
  NO_SPACE_TEXT,
  UploadInterruptedError,
} from './upload-errors';
import { isBackSoon } from './short-break';
import { INTERRUPTED_TEXT } from './stored-uploads';
import { hasLostFile, resolveUploadFile } from './upload-files';
import { uploadLog } from './upload-log';
import { uploadMedia, uploadNativePickedMedia } from './upload-media';
import type { UploadProgressCallback } from './upload-reports';
import { findUpload, type UploadItem, useUploadStore } from './upload-store';
import { describeUpload, syncMessageUploadStatus } from './uploaded-message';
import { uploadRoundWithProgress, uploadVoiceWithProgress } from './voice-api';

/**
 * Counts the tries after the first one. The ninth failure still puts the file back in the queue,
 * and the tenth ends it as failed.
 */
const MAX_RETRIES = 9;
/**
 * Multiplied by the number of failures so far, so the pause grows from 450 ms after the first
 * failure to 4050 ms after the ninth.
 */
const RETRY_STEP_MS = 450;
const PROGRESS_PAUSE_MS = 150;

/** Uploads a file and updates its item. Returns true when the service has the file. Never fails. */
export async function processUpload(item: UploadItem, signal: AbortSignal): Promise<boolean> {
  // These values are a snapshot from the start of the run. Whatever can change during the
  // transfer, such as the size or the retry count, is read again from the store with `findUpload`.
  const { uploadId, clientMessageId, chatId, fileName, totalBytes, retryCount, kind } = item;
  const about = { uploadId, clientMessageId, chatId, fileName };
  uploadLog('info', 'process:start', { ...about, totalBytes, retryCount, kind });
  changeItem(item, { status: 'preparing', error: undefined });
  try {
    const stored = await transferFile(item, signal);
    // The signal can abort just as the transfer ends. The service then holds a file that no
    // message will use, so it is deleted. The throw leads to the catch block, which goes by the
    // signal and not by the error, so a failed cleanup ends the same way.
    if (signal.aborted) {
      await cleanupUploadedMedia([stored]);
      throw signal.reason;
    }
    const attachment = describeStored(item, stored);
    const serverAttachmentId = attachment.attachmentId ?? attachment.id;
    // `transferFile` may have replaced the item's size with the real size of the file, so the
    // store is asked before the snapshot.
    const total = findUpload(uploadId)?.totalBytes ?? totalBytes;
    const sent = { uploadedBytes: total, progress: 100, error: undefined };
    changeItem(item, { status: 'sent', ...sent, attachment, serverAttachmentId });
    uploadLog('info', 'process:sent', { ...about, serverAttachmentId });
    return true;
  } catch (error) {
    // Comes before the other failure handling, so that a lost file neither raises `retryCount` nor
    // shows an error.
    if (!signal.aborted && (await hasLostFile(uploadId))) {
      // The next try takes the stored copy, or asks for the file.
      changeItem(item, { status: 'queued' });
      return false;
    }
    const mayWait = !signal.aborted && !(error instanceof MissingFileError);
    // The order of the conditions matters: the wait starts only if the app is offline and the file
    // is not missing. If the connection returns in time, `isOffline` is false and the failure
    // counts as an ordinary try.
    const isOffline = mayWait && !isAppOnline() && !(await waitForConnection(item, signal));
    // The signal is read again, because it may have aborted during the waits above. Of the aborts,
    // only an interruption changes the item here. After any other reason, its status stays as it
    // is.
    if (!signal.aborted) await handleFailure(item, error, signal, isOffline);
    else if (signal.reason instanceof UploadInterruptedError) {
      changeItem(item, { status: 'paused', error: INTERRUPTED_TEXT });
    }
    return false;
  }
}

/**
 * Tries the path on the phone first and falls back to the file itself. It returns only an
 * attachment with an address; everything else ends as an error for `processUpload`.
 */
async function transferFile(item: UploadItem, signal: AbortSignal): Promise<Attachment> {
  const { uploadId, kind, fileName, mimeType, totalBytes, localFileReference: path, durationSec } = item;
  const isRecording = kind === 'voice' || kind === 'round';
  const onProgress = progressWriter(item);
  const options = { signal, preserveOriginal: kind === 'file', logId: uploadId, fileName };

  // Without a known size, a file on the phone cannot be read in parts.
  if (isNativeApp() && path && totalBytes > 0 && !isRecording && (await isOnPhone(path))) {
    changeItem(item, { status: 'uploading', uploadedBytes: 0, progress: 0 });
    const file = { path, name: fileName, mime: mimeType, size: totalBytes, kind: kindToAskFor(kind) };
    const attachments = await uploadNativePickedMedia(file, onProgress, options);
    // An answer without an address is no failure yet. The code goes on with the second way, which
    // sets the progress back to zero.
    if (attachments?.[0]?.url) return attachments[0];
  }
  const file = await resolveUploadFile(item);
  // Finding the file takes time. Without this check, an upload stopped meanwhile could be treated
  // as a missing file.
  signal.throwIfAborted();
  if (!file) throw new MissingFileError();
  // From here on, the real size of the file replaces the one noted when it was chosen, so that
  // progress and the final total agree.
  changeItem(item, { status: 'uploading', totalBytes: file.size, uploadedBytes: 0, progress: 0 });

  let stored: Attachment | undefined;
  if (kind === 'voice') stored = await uploadVoiceWithProgress(file, durationSec, { signal, onProgress });
  else if (kind === 'round') stored = await uploadRoundWithProgress(file, { signal, onProgress });
  else [stored] = await uploadMedia([file], onProgress, { ...options, kind: kindToAskFor(kind) });
  // Without an address, the file could not be shown.
  if (!stored?.url) throw new Error('Сервер не вернул вложение');
  return stored;
}

/** The file no longer exists, so another attempt would not help. */
class MissingFileError extends Error {
  constructor() {
    super(MISSING_FILE_TEXT);
  }
}

/**
 * The upload request calls audio "music". `describeStored` later puts the item's own kind back.
 */
const kindToAskFor = (kind: UploadItem['kind']): string => (kind === 'audio' ? 'music' : kind);

/** The service's record of the file, with the name and kind that the user has given it. */
function describeStored(item: UploadItem, stored: Attachment): Attachment {
  const { kind, fileName, mimeType, uploadId, totalBytes } = item;
  // For these kinds the item's kind wins over the service's answer. For the others, the service's
  // kind is used if it names one.
  const isOwnKind = kind === 'file' || kind === 'audio' || kind === 'round';
  const size = normalizeBytes(stored.sizeBytes ?? stored.size ?? totalBytes);
  // `shape` is taken out so that it can be added last and win over the service's `meta`. The other
  // known values only fill gaps there.
  const { shape, ...known } = describeUpload(item) ?? {};
  return {
    ...stored,
    kind: isOwnKind ? kind : (stored.kind ?? kind),
    name: fileName.normalize() || stored.name,
    mime: stored.mime || mimeType,
    size,
    sizeBytes: size,
    uploadId,
    uploadStatus: 'sent',
    meta: { ...known, ...stored.meta, ...(shape && { shape }) },
  };
}

/** Limits the progress reports to those that the user can notice. */
function progressWriter(item: UploadItem): UploadProgressCallback {
  let writtenAt = 0;
  return (_percent, { loadedBytes, totalBytes, progress, phase }) => {
    // A report at 40 % that comes 100 ms after the last written one is dropped. Reports with 100 %
    // or with no bytes loaded always pass, so the end and a fresh start are not lost.
    if (isRecent(writtenAt, PROGRESS_PAUSE_MS) && progress < 100 && loadedBytes > 0) return;
    writtenAt = Date.now();
    const status = phase === 'processing' ? 'processing' : 'uploading';
    changeItem(item, { status, uploadedBytes: loadedBytes, totalBytes: totalBytes || item.totalBytes, progress });
  };
}

/** A short break of the connection does not end the upload. */
function waitForConnection(item: UploadItem, signal: AbortSignal): Promise<boolean> {
  changeItem(item, { status: 'queued' });
  return isBackSoon(signal);
}

/**
 * The order of the cases decides what counts as a try: an interruption and a lost connection
 * return before `retryCount` is raised.
 */
async function handleFailure(item: UploadItem, error: unknown, signal: AbortSignal, isOffline: boolean): Promise<void> {
  const { uploadId, clientMessageId, chatId, fileName } = item;
  if (error instanceof UploadInterruptedError) {
    changeItem(item, { status: 'queued' });
    return pageShown();
  }
  if (isOffline) return changeItem(item, { status: 'paused', error: describeOffline() });

  // Read from the store, because a retry by the user sets the count back to zero there.
  const retryCount = (findUpload(uploadId)?.retryCount ?? 0) + 1;
  const about = { uploadId, clientMessageId, chatId, fileName, retryCount, error };
  if (isRetryableUploadError(error) && !(error instanceof MissingFileError) && retryCount <= MAX_RETRIES) {
    uploadLog('warn', 'process:retry', { ...about, attempt: retryCount });
    changeItem(item, { status: 'queued', retryCount, error: undefined });
    // `processUpload` returns only after this pause, though the item is already shown as queued.
    // After the third failure it lasts 1350 ms, unless the signal ends it.
    return pause(RETRY_STEP_MS * retryCount, signal);
  }
  uploadLog('error', 'process:failed', { ...about, status: errorStatus(error) });
  const text = isServerStorageFullError(error) ? NO_SPACE_TEXT : messageOf(error, 'Не удалось загрузить файл');
  reportSendFailure(describeFailure(item, text, retryCount, errorStatus(error)));
  changeItem(item, { status: 'failed', retryCount, error: text });
  toastUploadError(item, text);
}

/**
 * The store is changed first, because the message gets only its id and not the patch.
 */
function changeItem({ uploadId, clientMessageId }: UploadItem, patch: Partial<UploadItem>): void {
  useUploadStore.getState().patchItem(uploadId, patch);
  syncMessageUploadStatus(clientMessageId);
}

const describeOffline = (): string =>
  wantsAutoRetry()
    ? 'Нет сети. Загрузка продолжится после подключения.'
    : 'Нет сети. Нажмите «Повторить» после восстановления подключения.';

/** Recordings get a title, because their file names mean nothing to the user. */
const RECORDING_TITLES: Partial<Record<UploadItem['kind'], string>> = {
  voice: 'Голосовое сообщение',
  round: 'Видеосообщение',
};

export function toastUploadError({ uploadId, chatId, kind, fileName, totalBytes }: UploadItem, text: string): void {
  // A size of zero means that it is unknown, so it is left out of the text.
  const size = totalBytes > 0 ? ` (${formatBytes(totalBytes)})` : '';
  const body = `Не удалось загрузить файл${size}: ${text}`;
  showInAppToast({
    id: `upload-error-${uploadId}`,
    chatId,
    title: RECORDING_TITLES[kind] ?? fileName,
    body,
    tone: 'error',
  });
}

/**
 * `status` is 0 when the error carries no status of its own. `attempts` is capped at 10, the first
 * try and nine more.
 */
function describeFailure(item: UploadItem, text: string, tries: number, status = 0) {
  const { clientMessageId, chatId, kind, fileName, totalBytes, mimeType } = item;
  return {
    clientId: clientMessageId,
    chatId,
    kind: 'media' as const,
    status,
    attempts: Math.min(tries, MAX_RETRIES + 1),
    error: `${text}; file=${fileName}; size=${totalBytes}; mime=${mimeType}`,
    online: isAppOnline(),
    attachmentCount: 1,
    attachmentTypes: [mimeType || kind || 'file'],
    userAgent: navigator.userAgent,
    socketConnected: isSocketConnected(),
    occurredAt: new Date().toISOString(),
  };
}
