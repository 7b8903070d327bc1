/** Large files are not stored on this device. After the page was closed, the user has to choose them again. */

import { normalizeBytes } from '../core/text/bytes';
import { askToConfirm } from '../ui/layers/confirm-action';
import { measureMedia } from './measure-media';
import { keepUploadFile } from './upload-files';
import { type UploadItem, useUploadStore } from './upload-store';

export const MISSING_FILE_TEXT = 'Локальный файл недоступен. Выберите его повторно.';

export const isMissingFile = ({ status, error }: UploadItem): boolean =>
  status === 'failed' && error === MISSING_FILE_TEXT;

/**
 * Asks the user for the files of these uploads. Resolves with the uploads that have a file again. The result is empty
 * when the user cancels.
 */
export async function chooseAgain(missing: readonly UploadItem[]): Promise<UploadItem[]> {
  const isWilling = await askToConfirm({
    title: missing.length > 1 ? 'Нужны файлы' : 'Нужен файл',
    message: describeMissing(missing),
    confirmLabel: 'Выбрать',
    cancelLabel: 'Отмена',
    danger: false,
  });
  const files = isWilling ? await askForFiles(missing.length > 1) : [];
  const found = missing.flatMap((item) => {
    const file = files.find(({ name }) => name === item.fileName) ?? (missing.length === 1 ? files[0] : undefined);
    return file ? [{ item, file }] : [];
  });
  const { patchItem } = useUploadStore.getState();
  for (const { item, file } of found) {
    const localUrl = URL.createObjectURL(file);
    const changes = {
      fileName: file.name,
      mimeType: file.type || item.mimeType,
      totalBytes: normalizeBytes(file.size),
      // The new version may have another size or length.
      ...(await measureMedia(localUrl, item.kind)),
    };
    patchItem(item.uploadId, { ...changes, localUrl, localFileReference: undefined });
    await keepUploadFile(item.uploadId, file);
  }
  return found.map(({ item }) => item);
}

/** The browser's file dialog alone would not explain why it opens or which file is needed. */
function describeMissing(missing: readonly UploadItem[]): string {
  const names = missing.map(({ fileName }) => `«${fileName}»`).join(', ');
  return missing.length > 1
    ? `Больше не удаётся прочитать файлы ${names}. Выберите их ещё раз.`
    : `Больше не удаётся прочитать файл ${names}. Выберите его ещё раз.`;
}

function askForFiles(multiple: boolean): Promise<File[]> {
  return new Promise((resolve) => {
    const input = Object.assign(document.createElement('input'), { type: 'file', multiple });
    input.addEventListener('change', () => resolve([...(input.files ?? [])]));
    input.addEventListener('cancel', () => resolve([]));
    input.click();
  });
}
