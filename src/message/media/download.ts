/** Saves media of messages on the user's device. */

import { DIRECT_API } from '../../config';
import { getAuthToken } from '../../core/account/auth-token';
import { downloadProxyUrl, isLocalMedia, resolveMediaUrl, usableMediaSrc } from '../../core/cache/media-addresses';
import { originalMediaFilename, safeDownloadName } from '../../core/text/file-names';
import { mediaDownloadMime } from '../../core/text/mime-types';
import { decodePathPart } from '../../core/text/safe-path';
import { isAndroidApp, isNativeApp } from '../../platform/app-kind';
import { createFolder, downloadToFile, statFile } from '../../platform/phone/files';
import { pause } from '../../platform/browser/pause';
import { clickDownloadLink, pickSaveFile } from '../../platform/browser/save-picker';
import { downloadToAndroidDownloads } from '../../platform/phone/transfer';
import { showInAppToast } from '../../ui/layers/in-app-toast';
import { fetchFile } from './fetch-file';

const FOLDER = 'Таво.Чат';

/**
 * Saves a file and tells the user. The file keeps its name, or gets the name in its address. Resolves when the file is
 * saved or the device has taken over. Callers do not have to report failures.
 */
export async function downloadMedia(address: string, name?: string, mime = ''): Promise<void> {
  const fileName = fileNameOf(address, name, mime);
  if (!isNativeApp()) return downloadFileWeb(address, fileName);
  try {
    await downloadFileNative(address, fileName, mediaDownloadMime(fileName, mime));
  } catch (error) {
    showDownloadToast('Не удалось скачать файл.', 'error');
    throw error;
  }
}

interface DownloadedFile {
  url: string;
  name?: string;
  mime?: string;
}

/**
 * Saves files one after the other. With several files, the browser does not ask where to save each of them. A failed
 * file does not stop the others.
 */
export async function downloadFiles(files: readonly DownloadedFile[]): Promise<void> {
  const isAsked = files.length === 1 || isNativeApp();
  for (const [index, { url, name, mime }] of files.entries()) {
    if (isAsked) {
      await downloadMedia(url, name, mime).catch(() => undefined); // The user has already been told about the failure.
      continue;
    }
    // When several downloads start at once, a browser may keep only the last one.
    if (index > 0) await pause(NEXT_DOWNLOAD_MS);
    const fileName = fileNameOf(url, name, mime);
    clickDownloadLink(webSource(url, fileName), fileName);
  }
  if (!isAsked) showDownloadToast('Скачивание начато.', 'notice');
}

const NEXT_DOWNLOAD_MS = 300;

/** The absolute address of a file. */
export const resolveFileUrl = (address: string): string => resolveMediaUrl(address)?.href ?? address;

async function downloadFileNative(address: string, name: string, mime: string): Promise<void> {
  const url = usableMediaSrc(address);
  const headers = await sessionHeaders(url);
  if (isAndroidApp()) {
    await downloadToAndroidDownloads({ url, name, mime: mime || undefined, headers });
    showDownloadToast('Скачивание начато. Файл появится в «Загрузки/Таво.Чат».', 'notice');
    return;
  }
  // If the folder is missing, the download itself fails and reports that.
  await createFolder('documents', FOLDER).catch(() => undefined);
  await downloadToFile(url, 'documents', `${FOLDER}/${await freeName(name)}`, headers);
  showDownloadToast('Файл сохранён в папку «Таво.Чат».', 'success');
}

/** Only the API host may get the user's session. */
async function sessionHeaders(url: string): Promise<Record<string, string>> {
  if (new URL(url).origin !== new URL(DIRECT_API).origin) return {};
  const token = await getAuthToken();
  return token ? { Authorization: `Bearer ${token}` } : {};
}

/** Many photos have the same name. A new file must not replace an old one. */
async function freeName(name: string): Promise<string> {
  const [, start = name, extension = ''] = /^(.+?)(\.[^.]*)?$/.exec(name) ?? [];
  const isTaken = (candidate: string) =>
    statFile('documents', `${FOLDER}/${candidate}`).then(
      () => true,
      () => false,
    );
  let candidate = name;
  for (let count = 2; await isTaken(candidate); count += 1) candidate = `${start} (${count})${extension}`;
  return candidate;
}

const fileNameOf = (address: string, name: string | undefined, mime?: string): string =>
  safeDownloadName(originalMediaFilename(safeDownloadName(name || nameInAddress(address)), mime, address));

/**
 * The address for a download in the browser. Files that this page has made are not on any server and keep their
 * address.
 */
function webSource(address: string, name: string): string {
  if (isLocalMedia(address)) return address;
  return `${downloadProxyUrl(resolveFileUrl(address), name)}&disposition=attachment`;
}

async function downloadFileWeb(address: string, name: string): Promise<void> {
  const source = webSource(address, name);
  const file = await pickSaveFile(name);
  if (file === 'cancelled') return;
  if (!file) {
    clickDownloadLink(source, name);
    showDownloadToast('Скачивание начато.', 'notice');
    return;
  }
  try {
    await writeInto(file, source);
    showDownloadToast('Файл сохранён.', 'success');
  } catch (error) {
    showDownloadToast('Не удалось скачать файл.', 'error');
    throw error;
  }
}

async function writeInto(file: FileSystemFileHandle, source: string): Promise<void> {
  const target = await file.createWritable();
  try {
    const reply = await fetchFile(source);
    if (!reply.ok || !reply.body) throw new Error(`Не удалось скачать файл: HTTP ${reply.status}`);
    await reply.body.pipeTo(target, { preventAbort: true });
  } catch (error) {
    await target.abort().catch(() => undefined); // The first failure is the one to report.
    throw error;
  }
}

function nameInAddress(address: string): string {
  const path = URL.canParse(address, location.href) ? new URL(address, location.href).pathname : '';
  return decodePathPart(path.split('/').pop() ?? '') || 'download';
}

const showDownloadToast = (body: string, tone: 'notice' | 'success' | 'error') =>
  showInAppToast({ id: `download-${Date.now()}`, title: 'Загрузки', body, tone });
