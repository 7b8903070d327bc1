import type { Attachment } from '../../core/records/message';
import { formatBytes, normalizeBytes } from '../../core/text/bytes';
import { formatMediaDuration } from '../../core/text/times';
import { isVideoAttachment } from './attachment-kinds';

/** The size of a file as a text; empty when it is unknown. */
export const mediaSizeLabel = (bytes: number | undefined): string => (normalizeBytes(bytes) ? formatBytes(bytes) : '');

/** The length of a video or recording according to its message; 0 when it is unknown. */
export const knownDuration = ({ durationSec, meta }: Attachment): number => durationSec || meta?.duration || 0;

/** The label of a picture in an album: the length of a video and, if wanted, the size. */
export function mediaTileMeta(file: Attachment, showSize = false): string {
  const duration = isVideoAttachment(file) ? formatMediaDuration(knownDuration(file)) : '';
  return [duration, showSize ? mediaSizeLabel(file.size) : ''].filter(Boolean).join(' · ');
}
