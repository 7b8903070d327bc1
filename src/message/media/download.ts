/** Saving what a message holds on the user's device. */

import { DIRECT_API } from '../../config';
import { getAuthToken } from '../../core/account/auth-token';
import { downloadProxyUrl, isLocalMedia, resolveMediaUrl, usableMediaSrc } from '../../core/cache/media-addresses';
import { originalMediaFilename, safeDownloadName } from '../../core/text/file-names';
import { mediaDownloadMime } from '../../core/text/mime-types';
import { decodePathPart } from '../../core/text/safe-path';
import { isAndroidApp, isNativeApp } from '../../platform/app-kind';
import { createFolder, downloadToFile, statFile } from '../../platform/files';
import { clickDownloadLink, hasSavePicker, pickSaveFile } from '../../platform/save-picker';
import { downloadToAndroidDownloads } from '../../platform/transfer';
import { showInAppToast } from '../../ui/layers/in-app-toast';

const FOLDER = 'Таво.Чат';

/**
 * Saves a file under its own name, or under that in its address, and tells the user. Done when the file is saved or
 * when the device has taken over; whoever called need say nothing of a failure.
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

export interface DownloadedFile {
  url: string;
  name?: string;
  mime?: string;
}

/** Saves files one after the other. Nobody is asked where to put each of several, and one that fails stops none. */
export async function downloadFiles(files: readonly DownloadedFile[]): Promise<void> {
  const isAsked = files.length === 1 || isNativeApp();
  for (const [index, { url, name, mime }] of files.entries()) {
    if (isAsked) {
      await downloadMedia(url, name, mime).catch(() => undefined); // The user knows by now.
      continue;
    }
    // Of downloads that begin at the same moment a browser may keep only the last.
    if (index > 0) await new Promise((resolve) => setTimeout(resolve, NEXT_DOWNLOAD_MS));
    const fileName = fileNameOf(url, name, mime);
    clickDownloadLink(webSource(url, fileName), fileName);
  }
  if (!isAsked) showDownloadToast('Скачивание начато.', 'notice');
}

const NEXT_DOWNLOAD_MS = 300;

/** The whole address of a file, whatever form its message carries it in. */
export const resolveFileUrl = (address: string): string => resolveMediaUrl(address)?.href ?? address;

async function downloadFileNative(address: string, name: string, mime: string): Promise<void> {
  const url = usableMediaSrc(address);
  const headers = await sessionHeaders(url);
  if (isAndroidApp()) {
    await downloadToAndroidDownloads({ url, name, mime: mime || undefined, headers });
    showDownloadToast('Скачивание начато. Файл появится в «Загрузки/Таво.Чат».', 'notice');
    return;
  }
  await createFolder('documents', FOLDER).catch(() => undefined); // Without it the download says what is wrong.
  await downloadToFile(url, 'documents', `${FOLDER}/${await freeName(name)}`, headers);
  showDownloadToast('Файл сохранён в папку «Таво.Чат».', 'success');
}

/** Nobody but the API host may learn who is signed in. */
async function sessionHeaders(url: string): Promise<Record<string, string>> {
  if (new URL(url).origin !== new URL(DIRECT_API).origin) return {};
  const token = await getAuthToken();
  return token ? { Authorization: `Bearer ${token}` } : {};
}

/** Photos of different people are often called the same; none may take the place of another. */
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

/** Where a browser gets a file from. One that this page made itself lies on no server. */
function webSource(address: string, name: string): string {
  if (isLocalMedia(address)) return address;
  return `${downloadProxyUrl(resolveFileUrl(address), name)}&disposition=attachment`;
}

async function downloadFileWeb(address: string, name: string): Promise<void> {
  const source = webSource(address, name);
  if (!hasSavePicker()) {
    clickDownloadLink(source, name);
    showDownloadToast('Скачивание начато.', 'notice');
    return;
  }
  const file = await pickSaveFile(name);
  if (!file) return;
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
    const reply = await fetch(source);
    if (!reply.ok || !reply.body) throw new Error(`Не удалось скачать файл: HTTP ${reply.status}`);
    await reply.body.pipeTo(target, { preventAbort: true });
  } catch (error) {
    await target.abort().catch(() => undefined); // What matters is the first failure.
    throw error;
  }
}

function nameInAddress(address: string): string {
  const path = URL.canParse(address, location.href) ? new URL(address, location.href).pathname : '';
  return decodePathPart(path.split('/').pop() ?? '') || 'download';
}

const showDownloadToast = (body: string, tone: 'notice' | 'success' | 'error') =>
  showInAppToast({ id: `download-${Date.now()}`, title: 'Загрузки', body, tone });
