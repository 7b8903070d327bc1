/** The limits for files that are sent together. */

import { formatBytes, normalizeBytes } from '../core/text/bytes';

const UPLOAD_FILE_COUNT_LIMIT = 200;
export const UPLOAD_TOTAL_SIZE_LIMIT = 16_106_127_360;

const HEADING = 'Не удалось прикрепить файлы';

/** Null when the files can be sent together. Otherwise a message for the user. */
export function validateUploadFiles(files: readonly { size?: number }[]): string | null {
  const total = files.reduce((sum, { size }) => sum + normalizeBytes(size), 0);
  const lines: string[] = [];
  if (files.length > UPLOAD_FILE_COUNT_LIMIT) {
    const excess = files.length - UPLOAD_FILE_COUNT_LIMIT;
    lines.push(
      `• Слишком много файлов: выбрано ${files.length}, можно отправить не больше ${UPLOAD_FILE_COUNT_LIMIT} за раз. ` +
        `Уберите хотя бы ${excess}.`,
    );
  }
  if (total > UPLOAD_TOTAL_SIZE_LIMIT) {
    const excess = formatBytes(total - UPLOAD_TOTAL_SIZE_LIMIT);
    const limit = formatBytes(UPLOAD_TOTAL_SIZE_LIMIT);
    lines.push(`• Превышен общий размер: ${formatBytes(total)} из допустимых ${limit} (лишних ${excess}).`);
  }
  return lines.length > 0 ? `${HEADING}:\n\n${lines.join('\n')}` : null;
}
