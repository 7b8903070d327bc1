/** Uploads a file in parts, directly from the device to the storage. The service then joins the parts. */

import { errorStatus } from '../core/api/api-errors';
import { isAppOnline } from '../core/api/online';
import type { Attachment } from '../core/records/message';
import { runWorkers } from '../core/run-workers';
import { getEffectiveConnectionType, isDataSaverOn } from '../platform/browser/network';
import {
  completeMultipart,
  getPartAddresses,
  initMultipart,
  type MultipartSession,
  type PartAddress,
} from './multipart-api';
import { type PartSource, uploadPart } from './multipart-part';
import {
  abortMultipartSession,
  beginSession,
  endSession,
  type KeptUpload,
  keepUpload,
  type RunningSession,
  takeKeptUpload,
} from './multipart-sessions';
import {
  cancelledError,
  isDirectUploadFallbackEligible,
  isRetryableUploadError,
  UploadInterruptedError,
  type UploadStage,
} from './upload-errors';
import { pollUploadProcessing } from './upload-processing';
import { reportUpload, type UploadProgressCallback, type UploadProgressInfo } from './upload-reports';

const PARTS_AT_ONCE = 16;

interface MultipartUploadRequest extends PartSource {
  fileName: string;
  kind?: string;
  preserveOriginal: boolean;
  /** The id of the file's upload. With it, the next attempt continues an interrupted one. */
  uploadId?: string;
  signal?: AbortSignal;
  onProgress?: UploadProgressCallback;
}

/** Uploads one file and waits until it is processed. An error contains the failed step in `uploadStage`. */
export async function uploadDirectMultipart(request: MultipartUploadRequest): Promise<Attachment> {
  const kept = request.uploadId ? takeKeptUpload(request.uploadId, request.file) : undefined;
  try {
    return await runUpload(request, kept);
  } catch (error) {
    // The service has deleted the parts, so the file has to be sent from its beginning.
    if (!kept || !isSessionGone(error)) throw error;
    return runUpload(request);
  }
}

const isSessionGone = (error: unknown): boolean => [404, 410].includes(errorStatus(error) ?? 0);

async function runUpload(request: MultipartUploadRequest, kept?: KeptUpload): Promise<Attachment> {
  const controller = new AbortController();
  const follow = () => {
    const reason: unknown = request.signal?.reason;
    controller.abort(reason instanceof UploadInterruptedError ? reason : cancelledError());
  };
  if (request.signal?.aborted) throw cancelledError();
  request.signal?.addEventListener('abort', follow);

  const run: Run = { stage: 'init', controller, finishedParts: new Set(kept?.finishedParts) };
  try {
    console.info('[Upload] 1 режим: загрузка частями напрямую в хранилище');
    const attachment = await upload(request, run, kept?.session);
    console.info('[Upload] 1 режим: загрузка в хранилище завершена');
    return attachment;
  } catch (thrown) {
    // A cancelled transfer can fail with various errors. The reason for the cancellation says more.
    const wasCancelled = controller.signal.aborted;
    const failure: unknown = wasCancelled ? controller.signal.reason : thrown;
    const error = failure instanceof Error ? failure : new Error(String(failure));
    controller.abort(error);
    const { session, stage, finishedParts } = run;
    Object.assign(error, { uploadStage: stage });
    const mayContinue = !wasCancelled && stage !== 'processing' && isWorthContinuing(error);
    if (session && request.uploadId && mayContinue) {
      keepUpload(request.uploadId, { session, finishedParts, file: request.file });
    } else if (session) await abortMultipartSession(session);
    throw error;
  } finally {
    request.signal?.removeEventListener('abort', follow);
  }
}

/** Whether the parts serve the next attempt: the service is away or busy, and the file takes no other way. */
const isWorthContinuing = (error: unknown): boolean =>
  !isAppOnline() || (isRetryableUploadError(error) && !isDirectUploadFallbackEligible(error));

interface Run {
  stage: UploadStage;
  controller: AbortController;
  finishedParts: Set<number>;
  /** Missing while the service has nothing to delete. */
  session?: RunningSession;
}

async function upload(request: MultipartUploadRequest, run: Run, keptSession?: MultipartSession): Promise<Attachment> {
  const { fileName, mime, size, kind, preserveOriginal } = request;
  const { controller, finishedParts } = run;
  const { signal } = controller;
  const begun = keptSession ?? (await initMultipart({ fileName, mime, size, kind, preserveOriginal }));
  const session = { ...begun, controller };
  run.session = session;
  beginSession(session);
  signal.throwIfAborted();

  const { partSize, totalParts } = session;
  const lengthOf = (part: number) => Math.min(partSize, size - (part - 1) * partSize);
  const sentBytes = new Map([...finishedParts].map((part) => [part, lengthOf(part)]));
  const report = (phase: UploadProgressInfo['phase'] = 'uploading') => {
    if (signal.aborted) return;
    const sum = [...sentBytes.values()].reduce((total, bytes) => total + bytes, 0);
    const loadedBytes = Math.min(size, sum);
    const progress = size > 0 ? (loadedBytes / size) * 100 : 0;
    reportUpload(request.onProgress, { loadedBytes, totalBytes: size, progress, phase });
  };
  const send = async (part: PartAddress) => {
    await uploadPart(request, session, part, signal, (bytes) => {
      sentBytes.set(part.partNumber, bytes);
      report();
    });
    finishedParts.add(part.partNumber);
  };

  for (let first = 1; first <= totalParts; first += PARTS_AT_ONCE) {
    const count = Math.min(PARTS_AT_ONCE, totalParts - first + 1);
    const numbers = Array.from({ length: count }, (_, index) => first + index);
    const isMissing = (part: number) => !finishedParts.has(part);
    if (!numbers.some(isMissing)) continue;
    run.stage = 'parts';
    const parts = await getPartAddresses(session, numbers, signal);
    run.stage = 'upload';
    const missing = parts.filter(({ partNumber }) => isMissing(partNumber));
    await runWorkers(missing, partConcurrencyForNetwork(), async (part) => {
      try {
        await send(part);
      } catch (error) {
        if (errorStatus(error) !== 403 || signal.aborted) throw error;
        // On a slow connection, an address can expire before its turn comes.
        const [fresh] = await getPartAddresses(session, [part.partNumber], signal);
        if (fresh) await send(fresh);
      }
    });
  }

  report('processing');
  run.stage = 'complete';
  const stored = await completeMultipart(session, signal);
  run.stage = 'processing';
  const attachment = await pollUploadProcessing(stored, signal);
  run.session = undefined;
  endSession(session);
  sentBytes.clear();
  sentBytes.set(0, size);
  report('done');
  return attachment;
}

/** How many parts are sent at the same time. */
function partConcurrencyForNetwork(): number {
  const type = getEffectiveConnectionType();
  if (isDataSaverOn() || /(^|-)2g$/.test(type)) return 1;
  return type === '3g' ? 2 : 3;
}
