/** Types and functions for reporting the progress of uploads. */

import { calculateUploadProgress, normalizeBytes } from '../core/text/bytes';

export interface UploadProgressInfo {
  loadedBytes: number;
  totalBytes: number;
  /** In percent, not rounded. */
  progress: number;
  /** "processing" means that the service has all bytes and is processing the file. */
  phase: 'uploading' | 'processing' | 'done';
}

/** The first argument is the rounded percentage. Many callers need nothing else. */
export type UploadProgressCallback = (percent: number, info: UploadProgressInfo) => void;

export interface UploadOptions {
  signal?: AbortSignal;
  /** Keeps the file unchanged. Otherwise the service makes pictures and videos smaller. */
  preserveOriginal?: boolean;
  /** The kind of attachment: "photo", "video", "voice", "round", "music" or "file". */
  kind?: string;
  /** The caller's id for the upload. Used in headers and in the log. */
  logId?: string;
  /** Replaces the name of a single file. */
  fileName?: string;
}

export function reportUpload(onProgress: UploadProgressCallback | undefined, info: UploadProgressInfo): void {
  onProgress?.(Math.round(info.progress), info);
}

/** Reports the sent bytes of a form. After the last byte, the service still has to answer. */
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
