/** Uploads a file in parts, directly from the device to the storage. The service then joins the parts. */

import type { Attachment } from '../core/records/message';
import { watchSignedInUser } from '../core/stores/signed-in-user';
import { runWorkers } from '../core/run-workers';
import { getEffectiveConnectionType, isDataSaverOn } from '../platform/network';
import { completeMultipart, getPartAddresses, initMultipart } from './multipart-api';
import { type PartSource, uploadPart } from './multipart-part';
import { abortMultipartSession, beginSession, endSession } from './multipart-sessions';
import { cancelledError, UploadInterruptedError, type UploadStage } from './upload-errors';
import { pollUploadProcessing } from './upload-processing';
import { reportUpload, type UploadProgressCallback, type UploadProgressInfo } from './upload-reports';

const PARTS_AT_ONCE = 16;

interface MultipartUploadRequest extends PartSource {
  fileName: string;
  kind?: string;
  preserveOriginal: boolean;
  signal?: AbortSignal;
  onProgress?: UploadProgressCallback;
}

/** Uploads one file and waits until it is processed. An error contains the failed step in `uploadStage`. */
export async function uploadDirectMultipart(request: MultipartUploadRequest): Promise<Attachment> {
  const controller = new AbortController();
  const follow = () => {
    const reason: unknown = request.signal?.reason;
    controller.abort(reason instanceof UploadInterruptedError ? reason : cancelledError());
  };
  if (request.signal?.aborted) throw cancelledError();
  request.signal?.addEventListener('abort', follow);

  const run: Run = { stage: 'init', controller };
  try {
    console.info('[Upload] 1 режим: загрузка частями напрямую в хранилище');
    const attachment = await upload(request, run);
    console.info('[Upload] 1 режим: загрузка в хранилище завершена');
    return attachment;
  } catch (thrown) {
    // A cancelled transfer can fail with various errors. The reason for the cancellation says more.
    const failure: unknown = controller.signal.aborted ? controller.signal.reason : thrown;
    const error = failure instanceof Error ? failure : new Error(String(failure));
    controller.abort(error);
    await run.abort?.();
    throw Object.assign(error, { uploadStage: run.stage });
  } finally {
    request.signal?.removeEventListener('abort', follow);
  }
}

interface Run {
  stage: UploadStage;
  controller: AbortController;
  /** Tells the service to delete the upload. Missing while there is nothing to delete. */
  abort?: () => Promise<void>;
}

async function upload(request: MultipartUploadRequest, run: Run): Promise<Attachment> {
  const { fileName, mime, size, kind, preserveOriginal } = request;
  const { controller } = run;
  const { signal } = controller;
  const canSend = watchSignedInUser();
  const begun = await initMultipart({ fileName, mime, size, kind, preserveOriginal }, signal);
  const session = { ...begun, controller, canSend };
  run.abort = () => abortMultipartSession(session);
  beginSession(session);

  const sentBytes = new Map<number, number>();
  const report = (phase: UploadProgressInfo['phase'] = 'uploading') => {
    if (signal.aborted) return;
    const sum = [...sentBytes.values()].reduce((total, bytes) => total + bytes, 0);
    const loadedBytes = Math.min(size, sum);
    const progress = size > 0 ? (loadedBytes / size) * 100 : 0;
    reportUpload(request.onProgress, { loadedBytes, totalBytes: size, progress, phase });
  };

  for (let first = 1; first <= session.totalParts; first += PARTS_AT_ONCE) {
    const count = Math.min(PARTS_AT_ONCE, session.totalParts - first + 1);
    const numbers = Array.from({ length: count }, (_, index) => first + index);
    run.stage = 'parts';
    const parts = await getPartAddresses(session, numbers, signal);
    run.stage = 'upload';
    await runWorkers(parts, partConcurrencyForNetwork(), async (part) => {
      await uploadPart(request, session, part, signal, (bytes) => {
        sentBytes.set(part.partNumber, bytes);
        report();
      });
    });
  }

  report('processing');
  run.stage = 'complete';
  const stored = await completeMultipart(session, signal);
  run.stage = 'processing';
  const attachment = await pollUploadProcessing(stored, signal);
  run.abort = undefined;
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
