import type { Attachment } from '../../core/records/message';
import { formatBytes, normalizeBytes } from '../../core/text/bytes';
import { formatMediaDuration } from '../../core/text/times';
import { isVideoAttachment } from './attachment-kinds';

/** The size of a file for people; empty when it is not known. */
export const mediaSizeLabel = (bytes: number | undefined): string => (normalizeBytes(bytes) ? formatBytes(bytes) : '');

/** How long a film or sound is, as far as its message knows; 0 when it does not. */
export const knownDuration = ({ durationSec, meta }: Attachment): number => durationSec || meta?.duration || 0;

/** What a tile of an album tells of its picture: how long a film is and, where wanted, the size. */
export function mediaTileMeta(file: Attachment, showSize = false): string {
  const duration = isVideoAttachment(file) ? formatMediaDuration(knownDuration(file)) : '';
  return [duration, showSize ? mediaSizeLabel(file.size) : ''].filter(Boolean).join(' · ');
}
