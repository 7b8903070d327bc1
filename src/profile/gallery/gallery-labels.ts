import { formatBytes } from '../../core/text/bytes';
import { localFormat } from '../../core/stores/date-formats';
import { formatMediaDuration } from '../../core/text/times';

const KIB = 1024;
const MIB = KIB * KIB;

/** A duration such as "3:05"; empty when it is unknown. */
export const formatGalleryDuration = (seconds: number | undefined): string =>
  seconds && Number.isFinite(seconds) ? formatMediaDuration(seconds) : '';

/** The size of a file. Older entries have it as text, and it is shown in whole kilobytes. */
export function formatGallerySize(size: unknown): string {
  if (typeof size === 'number') return size > 0 ? formatBytes(size) : '';
  const bytes = typeof size === 'string' && size.trim() ? Number(size) : 0;
  if (!Number.isFinite(bytes) || bytes <= 0) return '';
  return bytes < MIB ? `${Math.round(bytes / KIB)} КБ` : `${(bytes / MIB).toFixed(1).replace('.', ',')} МБ`;
}

const dayFormat = localFormat({ day: 'numeric', month: 'short' });

/** "14 июн."; empty without a date. */
export const galleryDay = (createdAt: string | undefined): string =>
  createdAt && !Number.isNaN(Date.parse(createdAt)) ? dayFormat.format(new Date(createdAt)) : '';
