/** The possible errors of an upload, and how to handle them. */

import { ApiError, errorStatus } from '../core/api/api-errors';
import { isPassingStatus } from '../core/passing-status';
import { asRecord } from '../core/text/values';

export type UploadTransport = 'xhr' | 'webfetch' | 'file-transfer';

interface TransportFailure {
  /** Missing when there was no answer. */
  status?: number;
  transport: UploadTransport;
  retryable?: boolean;
}

/** A form has not arrived. The message is for the user. */
export class UploadTransportError extends ApiError {
  readonly transport: UploadTransport;
  readonly retryable: boolean;

  constructor(message: string, { status, transport, retryable = true }: TransportFailure) {
    super(message, status);
    this.name = 'UploadTransportError';
    this.transport = transport;
    this.retryable = retryable;
  }
}

/** The user has cancelled the upload. */
export const cancelledError = () => new DOMException('Upload cancelled', 'AbortError');

/** The page was closed during an upload. The user has not cancelled it. */
export class UploadInterruptedError extends Error {
  override readonly name = 'UploadInterruptedError';

  constructor() {
    super('Загрузка была прервана');
  }
}

export const isCancellation = (error: unknown): boolean => asRecord(error).name === 'AbortError';

/** Whether another attempt can succeed. A full storage is excluded, because it stays full for a while. */
export const isRetryableUploadStatus = (status: number): boolean => isPassingStatus(status) && status !== 507;

const NO_SPACE = /\bENOSPC\b|no space left on device|TEMP_STORAGE_FULL/i;
export const NO_SPACE_TEXT =
  'На сервере временно недостаточно места для обработки файла. Файл не отправлен; попробуйте позже.';

export const isServerStorageFullError = (error: unknown): boolean =>
  errorStatus(error) === 507 || NO_SPACE.test(String(asRecord(error).message ?? ''));

export function isRetryableUploadError(error: unknown): boolean {
  if (isServerStorageFullError(error)) return false;
  if (error instanceof UploadTransportError) return error.retryable;
  const status = errorStatus(error);
  return status === undefined || isRetryableUploadStatus(status);
}

/** The message for the user after a form was refused or interrupted. */
export function uploadFailureMessage(transport: UploadTransport, status?: number, text = ''): string {
  if (status === 507 || NO_SPACE.test(text)) return NO_SPACE_TEXT;
  if (status === 413) return 'Сервер отклонил файл: превышен лимит размера upload/proxy (HTTP 413).';
  const failure = `Загрузка оборвалась через ${transport}`;
  if (status === undefined) return failure;
  return `${failure}: HTTP ${status}${text && `: ${text.slice(0, 180)}`}`;
}

/** The failed step of a direct upload. */
export type UploadStage = 'init' | 'parts' | 'upload' | 'complete' | 'processing';

const FINAL_STATUSES = new Set([401, 413, 422, 423, 429]);
const UNAVAILABLE_STATUSES = new Set([404, 405, 409, 501, 503]);

/** Whether a file can be sent to the service as a form after its direct upload has failed. */
export function isDirectUploadFallbackEligible(error: unknown): boolean {
  if (isCancellation(error) || error instanceof UploadInterruptedError) return false;
  const status = errorStatus(error) ?? 0;
  if (FINAL_STATUSES.has(status)) return false;
  const { uploadStage } = asRecord(error);
  if (uploadStage === 'upload') return true;
  return UNAVAILABLE_STATUSES.has(status) && uploadStage !== 'processing';
}
