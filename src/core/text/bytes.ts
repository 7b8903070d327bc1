/** Sizes of files, and how much of them has been uploaded. */

const BYTE_UNITS = ['Б', 'КБ', 'МБ', 'ГБ', 'ТБ', 'ПБ'] as const;

/** A whole number of bytes from whatever names a size; 0 for what names none. */
export function normalizeBytes(value: unknown): number {
  const isText = typeof value === 'string' && value.trim() !== '';
  const bytes = isText || typeof value === 'number' || typeof value === 'bigint' ? Number(value) : 0;
  return Number.isFinite(bytes) && bytes > 0 ? Math.floor(bytes) : 0;
}

export interface ByteFormat {
  /** Digits after the comma, at most. */
  decimals?: number;
  /** Whether 1024 bytes make a kilobyte, or 1000. */
  binary?: boolean;
}

/** A size for people: "1,5 МБ". */
export function formatBytes(value: unknown, { decimals = 1, binary = true }: ByteFormat = {}): string {
  const base = binary ? 1024 : 1000;
  let amount = normalizeBytes(value);
  let unit = 0;
  while (amount >= base && unit < BYTE_UNITS.length - 1) {
    amount /= base;
    unit += 1;
  }
  return `${numberFormat(decimals).format(amount)} ${BYTE_UNITS[unit]}`;
}

export interface UploadProgress {
  uploadedBytes: number;
  totalBytes: number;
  /** Percent. */
  progress: number;
}

export function calculateUploadProgress(uploaded: unknown, total: unknown): UploadProgress {
  const totalBytes = normalizeBytes(total);
  const sent = normalizeBytes(uploaded);
  const uploadedBytes = totalBytes > 0 ? Math.min(sent, totalBytes) : sent;
  return { uploadedBytes, totalBytes, progress: totalBytes > 0 ? (uploadedBytes / totalBytes) * 100 : 0 };
}

export function formatUploadBytesProgress(uploaded: unknown, total: unknown): string {
  const { uploadedBytes, totalBytes } = calculateUploadProgress(uploaded, total);
  return `${formatBytes(uploadedBytes)} из ${formatBytes(totalBytes)}`;
}

const numberFormats = new Map<number, Intl.NumberFormat>();

function numberFormat(decimals: number): Intl.NumberFormat {
  const format = numberFormats.get(decimals) ?? new Intl.NumberFormat('ru-RU', { maximumFractionDigits: decimals });
  numberFormats.set(decimals, format);
  return format;
}
