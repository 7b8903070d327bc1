/*
 * Asks the service about an uploaded file, with a pause before each request, until it returns the
 * finished attachment; an error that ends this loop also starts a request to drop the processing.
 */
import { errorStatus } from '../core/api/api-errors';
import type { Attachment } from '../core/records/message';
import { dropProcessing, getProcessingState } from './multipart-api';
import { pause } from '../platform/browser/pause';

const FIRST_PAUSE_MS = 1500;
const MAX_FAILURES = 5;

/**
 * Waits until the service has processed an uploaded file. An attachment that needs no processing is returned unchanged.
 */
export async function pollUploadProcessing(attachment: Attachment, signal?: AbortSignal): Promise<Attachment> {
  const token = attachment.meta?.processingToken;
  if (typeof token !== 'string' || token === '') return attachment;
  try {
    return await poll(token, signal);
  } catch (error) {
    // Not awaited, so the caller gets the original error without waiting for this request.
    dropProcessing(token).catch(() => {
      // The service deletes unused files on its own.
    });
    throw error;
  }
}

async function poll(token: string, signal?: AbortSignal): Promise<Attachment> {
  let failures = 0;
  let pauseMs = FIRST_PAUSE_MS;
  for (;;) {
    await pause(pauseMs, signal);
    signal?.throwIfAborted();
    try {
      const { attachment, isProcessing, retryAfterMs } = await getProcessingState(token, signal);
      if (attachment) return attachment;
      if (!isProcessing) throw new NothingProcessedError();
      // Only failures in a row count towards the limit. A `retryAfterMs` of 200 becomes 500, 9000
      // becomes 5000, and 0 becomes 1500.
      failures = 0;
      pauseMs = Math.min(5000, Math.max(500, retryAfterMs || FIRST_PAUSE_MS));
    } catch (error) {
      failures += 1;
      const status = errorStatus(error) ?? 0;
      const isRefused = status >= 400 && status < 500;
      const isFinal = isRefused || error instanceof NothingProcessedError || failures >= MAX_FAILURES;
      if (signal?.aborted || isFinal) throw error;
      // After failures one to four the pauses are 3000, 6000, 10000 and 10000 ms. The fifth
      // failure in a row is thrown.
      pauseMs = Math.min(10_000, FIRST_PAUSE_MS * 2 ** failures);
    }
  }
}

class NothingProcessedError extends Error {
  constructor() {
    super('Не удалось получить обработанное медиа');
  }
}
