/** File sizes, and the progress of uploads. */

const BYTE_UNITS = ['Б', 'КБ', 'МБ', 'ГБ', 'ТБ', 'ПБ'] as const;
/** Created on first use, because this is slow and the first screen shows no sizes. */
let numberFormat: Intl.NumberFormat | undefined;

/** Converts a value to a whole number of bytes. 0 if the value is no size. */
export function normalizeBytes(value: unknown): number {
  const isText = typeof value === 'string' && value.trim() !== '';
  const bytes = isText || typeof value === 'number' || typeof value === 'bigint' ? Number(value) : 0;
  return Number.isFinite(bytes) && bytes > 0 ? Math.floor(bytes) : 0;
}

/** A size as text for people: "1,5 МБ". */
export function formatBytes(value: unknown): string {
  let amount = normalizeBytes(value);
  let unit = 0;
  while (amount >= 1024 && unit < BYTE_UNITS.length - 1) {
    amount /= 1024;
    unit += 1;
  }
  numberFormat ??= new Intl.NumberFormat('ru-RU', { maximumFractionDigits: 1 });
  return `${numberFormat.format(amount)} ${BYTE_UNITS[unit]}`;
}

interface UploadedShare {
  uploadedBytes: number;
  totalBytes: number;
  /** In percent. */
  progress: number;
}

export function calculateUploadProgress(uploaded: unknown, total: unknown): UploadedShare {
  const totalBytes = normalizeBytes(total);
  const sent = normalizeBytes(uploaded);
  const uploadedBytes = totalBytes > 0 ? Math.min(sent, totalBytes) : sent;
  return { uploadedBytes, totalBytes, progress: totalBytes > 0 ? (uploadedBytes / totalBytes) * 100 : 0 };
}

export function formatUploadBytesProgress(uploaded: unknown, total: unknown): string {
  const { uploadedBytes, totalBytes } = calculateUploadProgress(uploaded, total);
  return `${formatBytes(uploadedBytes)} из ${formatBytes(totalBytes)}`;
}
