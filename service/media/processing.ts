import { randomBytes } from 'node:crypto';
import { ApiError, notFound } from '../http/api-error.ts';
import type { AttachmentRecord } from '../state/records.ts';
import { attachmentOf, type MediaRow } from './media-store.ts';

/** Videos are processed for a moment after their upload. Large ones take longer. */
const SHORTEST_MS = 800;
const LONGEST_MS = 5000;
const BYTES_PER_MS = 20_000;
const ASK_AGAIN_MS = 700;
const KEPT_MS = 60 * 60_000;

interface Job {
  media: MediaRow;
  readyAt: number;
}

/** The processing of media after their upload. */
export class Processing {
  private readonly jobs = new Map<string, Job>();

  /** The attachment of a new upload. While it is being processed, `meta` contains a token. */
  begin(media: MediaRow): AttachmentRecord {
    const attachment = attachmentOf(media);
    if (!media.mime.startsWith('video/')) return attachment;
    for (const [token, { readyAt }] of this.jobs) if (readyAt + KEPT_MS < Date.now()) this.jobs.delete(token);
    const processingToken = randomBytes(24).toString('base64url');
    const duration = Math.min(LONGEST_MS, SHORTEST_MS + media.size / BYTES_PER_MS);
    this.jobs.set(processingToken, { media, readyAt: Date.now() + duration });
    return { ...attachment, meta: { ...attachment.meta, processingToken, backgroundProcessing: true } };
  }

  /** The finished attachment, or the time until the next question. */
  ask(token: string, userId: number) {
    const job = this.jobs.get(token);
    if (job?.media.ownerId !== userId) throw notFound('Файл не найден, загрузите его ещё раз');
    const left = job.readyAt - Date.now();
    return left > 0
      ? { processing: true, retryAfterMs: Math.max(500, Math.min(left, ASK_AGAIN_MS)) }
      : { attachment: attachmentOf(job.media) };
  }

  isWorkingOn(media: MediaRow): boolean {
    return [...this.jobs.values()].some((job) => job.media === media && job.readyAt > Date.now());
  }

  /** Stops the processing and returns the file to delete. Undefined for an unknown token. */
  cancel(token: string, userId: number): MediaRow | undefined {
    const job = this.jobs.get(token);
    if (!job) return undefined;
    if (job.media.ownerId !== userId) throw new ApiError(403, 'Это не ваш файл');
    this.jobs.delete(token);
    return job.media;
  }
}
