/** Saves a file that the app has written: as a download in the browser, by the share sheet on a phone. */

import { useLockStore } from '../../auth/lock/lock-store';
import { isUserLooking } from '../../auth/lock/user-looking';
import { onReturn } from '../../core/on-return';
import { sanitizeExportFileName } from '../../core/text/file-names';
import { isNativeApp } from '../../platform/app-kind';
import { appendToTextFile, deleteFile, writeTextFile } from '../../platform/phone/files';
import { clickDownloadLink } from '../../platform/browser/save-picker';
import { pause } from '../../platform/browser/pause';
import { shareContent } from '../../platform/browser/share';
import { showInAppToast } from '../../ui/layers/in-app-toast';
import { deleteOldExports, EXPORT_FOLDER } from './old-exports';

/** A text, or a blob, which the browser keeps outside of the page's memory. */
export type TextPiece = string | Blob;

/** Saves a text under a name. A long text comes in pieces. Fails when the file cannot be written. */
export async function exportTextFile(
  fileName: string,
  content: string | readonly TextPiece[],
  type = 'text/plain',
): Promise<void> {
  const pieces = typeof content === 'string' ? [content] : content;
  await save(fileName, pieces, type, 'Файл сохранён во временную папку приложения.');
}

export async function exportJsonFile(fileName: string, data: unknown): Promise<void> {
  const text = JSON.stringify(data, null, 2);
  await save(fileName, [text], 'application/json', 'Лог сохранён во временный файл приложения.');
}

async function save(fileName: string, pieces: readonly TextPiece[], type: string, whereItIs: string): Promise<void> {
  const name = sanitizeExportFileName(fileName);
  if (!isNativeApp()) {
    downloadPieces(name, pieces, type);
    return;
  }
  await deleteOldExports();
  const uri = await writePieces(`${EXPORT_FOLDER}/${name}`, pieces);
  const sharing = untilUserLooks().then(() => share(name, uri, whereItIs));
  // Until then, the phone may sleep.
  if (isUserLooking()) await sharing;
}

async function share(name: string, uri: string, whereItIs: string): Promise<void> {
  try {
    await shareContent({ title: name, text: name, files: [uri], dialogTitle: 'Экспорт логов' });
  } catch (error) {
    console.warn('[fileExport] native export failed', error);
    const body = `Не удалось открыть системный экспорт. ${whereItIs}`;
    showInAppToast({ id: `export-${Date.now()}`, title: 'Экспорт', body, tone: 'error' });
  }
}

/** The phone shows its share sheet above the lock, where anybody could send the file on. */
const untilUserLooks = (): Promise<void> =>
  new Promise((resolve) => {
    const look = async () => {
      await pause(); // Whoever comes back late meets the lock first.
      if (!isUserLooking()) return;
      for (const stop of stops) stop();
      resolve();
    };
    const stops = [useLockStore.subscribe(look), onReturn(look)];
    void look();
  });

/** After this time the browser has taken over the file. */
const RELEASE_MS = 2000;

function downloadPieces(name: string, pieces: readonly TextPiece[], type: string): void {
  const url = URL.createObjectURL(new Blob([...pieces], { type: `${type};charset=utf-8` }));
  clickDownloadLink(url, name);
  setTimeout(() => URL.revokeObjectURL(url), RELEASE_MS);
}

/** How many bytes go to the phone's file system in one call. */
const PART_BYTES = 2 ** 20;

async function writePieces(path: string, pieces: readonly TextPiece[]): Promise<string> {
  const uri = await writeTextFile('cache', path, '');
  try {
    for (const piece of pieces) {
      for await (const text of readInParts(piece)) await appendToTextFile('cache', path, text);
    }
  } catch (error) {
    await deleteFile('cache', path).catch(() => undefined); // The next start of the app deletes the folder.
    throw error;
  }
  return uri;
}

async function* readInParts(piece: TextPiece): AsyncGenerator<string> {
  if (typeof piece === 'string') {
    yield piece;
    return;
  }
  // A cut can split a character. The decoder keeps its first bytes for the next part.
  const decoder = new TextDecoder();
  for (let start = 0; start < piece.size; start += PART_BYTES) {
    const bytes = await piece.slice(start, start + PART_BYTES).arrayBuffer();
    yield decoder.decode(bytes, { stream: true });
  }
}
