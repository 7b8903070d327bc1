import { formatBytes, normalizeBytes } from '../../core/text/bytes';

/** The size of a file for people; empty when it is not known. */
export const mediaSizeLabel = (bytes: number | undefined): string => (normalizeBytes(bytes) ? formatBytes(bytes) : '');
