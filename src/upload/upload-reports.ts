/** How the ways of a file tell what they do. */

import { calculateUploadProgress, normalizeBytes } from '../core/text/bytes';

export interface UploadProgressInfo {
  loadedBytes: number;
  totalBytes: number;
  /** Percent, not rounded. */
  progress: number;
  /** "processing": the service has all bytes and works on the file. */
  phase: 'uploading' | 'processing' | 'done';
}

/** The first argument is the rounded percentage, for callers that want nothing else. */
export type UploadProgressCallback = (percent: number, info: UploadProgressInfo) => void;

export interface UploadOptions {
  signal?: AbortSignal;
  /** Keeps the file as it is; pictures and films are otherwise made smaller by the service. */
  preserveOriginal?: boolean;
  /** What the file is to become: "photo", "video", "voice", "round", "music" or "file". */
  kind?: string;
  /** The caller's name for the upload, in headers and in the diary. */
  logId?: string;
  /** A name for a single file in place of its own. */
  fileName?: string;
}

export function reportUpload(onProgress: UploadProgressCallback | undefined, info: UploadProgressInfo): void {
  onProgress?.(Math.round(info.progress), info);
}

/** Bytes of a form. Once all of them are sent, the service still has to answer. */
export function reportApiUploadProgress(
  onProgress: UploadProgressCallback | undefined,
  loaded: number,
  total: number,
): void {
  const { uploadedBytes: loadedBytes, totalBytes, progress } = calculateUploadProgress(loaded, total);
  const isSent = totalBytes > 0 && loadedBytes === totalBytes;
  reportUpload(onProgress, {
    loadedBytes,
    totalBytes,
    progress: isSent ? Math.min(99, progress) : progress,
    phase: isSent ? 'processing' : 'uploading',
  });
}

export function reportUploadDone(onProgress: UploadProgressCallback | undefined, total: number): void {
  const totalBytes = normalizeBytes(total);
  reportUpload(onProgress, { loadedBytes: totalBytes, totalBytes, progress: 100, phase: 'done' });
}
