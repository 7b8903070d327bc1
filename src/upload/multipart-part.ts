/** Uploads one part of a file to the storage. After a failure, only this part is repeated. */

import { errorStatus, isRefused } from '../core/api/api-errors';
import { checkServerReachable } from '../core/api/reachability';
import { asRecord } from '../core/text/values';
import { pause } from '../platform/browser/pause';
import { readNativeFileSlice } from '../platform/phone/files';
import { isHttpCarriedByShell } from '../platform/phone/transfer';
import { getPartAddresses, type MultipartSession, type PartAddress } from './multipart-api';
import { isBackSoon } from './short-break';
import { uploadLog } from './upload-log';

const MAX_ATTEMPTS = 3;
const FIRST_WINDOW_MS = 30_000;
/** In the phone shell this also applies to the start, because the shell reports no progress. */
const LATER_WINDOW_MS = 180_000;
const SILENT_STORAGE_WINDOW_MS = 5000;
const TIMEOUT_CODE = 'UPLOAD_PART_TIMEOUT';

/**
 * Some networks swallow whatever goes to the storage. The next small files then soon take the way through the service,
 * which refuses large ones.
 */
let isStorageSilent = false;

export interface PartSource {
  /** A file in the page. */
  file?: Blob;
  /** Or the path of a file on the phone. */
  nativePath?: string;
  mime: string;
  size: number;
}

/**
 * Uploads one part. It tries up to three times, and starts again after a short break of the connection. `onSent` gets
 * the number of sent bytes, and 0 after a failure.
 */
export async function uploadPart(
  source: PartSource,
  session: MultipartSession,
  { partNumber, url }: PartAddress,
  signal: AbortSignal,
  onSent: (bytes: number) => void,
): Promise<void> {
  signal.throwIfAborted();
  const { sessionId, partSize, totalParts } = session;
  const offset = (partNumber - 1) * partSize;
  const length = Math.min(partSize, source.size - offset);
  const about = { uploadId: sessionId, partNumber };
  uploadLog('info', 'direct-upload:read-part', { ...about, totalBytes: length });
  const slice = await readUploadSlice(source, offset, length);

  for (let attempt = 1; ; attempt += 1) {
    signal.throwIfAborted();
    const transport = 'direct-multipart';
    uploadLog('info', 'direct-upload:put-start', { ...about, attempt, totalBytes: slice.size, transport });
    try {
      await putMultipartPart(url, slice, firstWindowMs(totalParts), signal, (bytes) => onSent(Math.min(bytes, length)));
      onSent(length);
      return;
    } catch (error) {
      uploadLog('warn', 'direct-upload:put-failed', { ...about, attempt, error });
      onSent(0);
      const isAnswered = errorStatus(error) !== undefined;
      if (signal.aborted) throw error;
      if (!isAnswered && !(await isServiceReachable(session, partNumber, signal))) {
        // After a broken connection, only this part starts again. The finished parts stay.
        if (!(await isBackSoon(signal))) throw error;
        attempt = 0;
      } else if (attempt < MAX_ATTEMPTS && isWorthRepeating(error)) await pause(350 * attempt, signal);
      else {
        if (asRecord(error).isSilence) isStorageSilent = true;
        throw error;
      }
    }
  }
}

/**
 * Some networks let only the app's own address through. Then the check fails like the storage, but the service answers,
 * and the file can take the way through the service.
 */
async function isServiceReachable(session: MultipartSession, part: number, signal: AbortSignal): Promise<boolean> {
  if (await checkServerReachable(true)) return true;
  return getPartAddresses(session, [part], signal).then(
    () => true,
    (error: unknown) => errorStatus(error) !== undefined,
  );
}

/** With 425, the storage asks to send the part again over a connection that is fully established. */
const isWorthRepeating = (error: unknown): boolean =>
  asRecord(error).code !== TIMEOUT_CODE && (!isRefused(error) || errorStatus(error) === 425);

async function readUploadSlice({ file, nativePath, mime }: PartSource, offset: number, length: number): Promise<Blob> {
  if (file) return file.slice(offset, offset + length, mime);
  if (nativePath) return readNativeFileSlice(nativePath, offset, length, mime);
  throw new Error('Локальный файл недоступен');
}

/** Sends one PUT request. There is no time limit as long as bytes are being sent. */
function putMultipartPart(
  url: string,
  slice: Blob,
  firstLimitMs: number,
  signal: AbortSignal,
  onSent: (bytes: number) => void,
): Promise<void> {
  return new Promise((resolve, reject) => {
    const request = new XMLHttpRequest();
    let most = 0;
    let timer: ReturnType<typeof setTimeout> | undefined;
    let isSettled = false;

    const settle = (end: () => void) => {
      if (isSettled) return;
      isSettled = true;
      clearTimeout(timer);
      signal.removeEventListener('abort', handleAbort);
      end();
    };
    const handleAbort = () => {
      settle(() => reject(signal.reason));
      request.abort();
    };
    const giveUpAfter = (ms: number) => {
      clearTimeout(timer);
      timer = setTimeout(() => {
        settle(() => reject(timeoutError(most === 0)));
        request.abort();
      }, ms);
    };

    signal.addEventListener('abort', handleAbort);
    request.upload.addEventListener('progress', ({ loaded }) => {
      if (isSettled) return;
      if (loaded > most) {
        most = loaded;
        isStorageSilent = false;
        giveUpAfter(LATER_WINDOW_MS);
      }
      onSent(loaded);
    });
    request.addEventListener('load', () => {
      const { status } = request;
      const isStored = status >= 200 && status < 300;
      settle(isStored ? resolve : () => reject(refusalError(status)));
    });
    request.addEventListener('error', () => {
      settle(() => reject(new Error('Не удалось отправить часть файла в хранилище')));
    });
    request.open('PUT', url);
    request.send(toBody(slice));
    giveUpAfter(firstLimitMs);
  });
}

/** How long the storage may take to give a sign of life. */
function firstWindowMs(totalParts: number): number {
  if (isHttpCarriedByShell()) return LATER_WINDOW_MS;
  return isStorageSilent && totalParts === 1 ? SILENT_STORAGE_WINDOW_MS : FIRST_WINDOW_MS;
}

/** The shell can only send files that have a name. */
const toBody = (slice: Blob): Blob =>
  isHttpCarriedByShell() ? new File([slice], 'upload-part.bin', { type: 'application/octet-stream' }) : slice;

const refusalError = (status: number) => Object.assign(new Error(`Хранилище вернуло HTTP ${status}`), { status });

/** `isSilence`: the storage has not taken a single byte. */
const timeoutError = (isSilence: boolean) =>
  Object.assign(new Error('Истекло время ожидания отправки части файла'), { code: TIMEOUT_CODE, isSilence });
