/** Ways of the shell to move files and data past the page, and the way around it. */

import { isAndroidApp, isNativeApp } from './app-kind';
import { loadShellPlugins } from './shell';

const DOWNLOADS_SUBFOLDER = 'Таво.Чат';

export interface NativeUpload {
  url: string;
  /** The file on the phone; its bytes never pass through the page. */
  path: string;
  /** Name of the form field that carries the file. */
  fileKey: string;
  mimeType: string;
  headers: Record<string, string>;
  readTimeout: number;
  connectTimeout: number;
}

let uploadCount = 0;

/**
 * Posts a file of the phone as a form, in one piece. The answer is as the server gave it, whatever its code.
 * `onProgress` gets the bytes sent and, once known, their total.
 */
export async function uploadNativeFile(
  upload: NativeUpload,
  onProgress: (sentBytes: number, totalBytes?: number) => void,
): Promise<{ responseCode?: string | number; response?: string }> {
  if (!isNativeApp()) throw new Error('Native upload unavailable');
  const { FileTransfer } = await import('@capacitor/file-transfer');
  // Progress is reported by address alone. The fragment, which is never sent, tells uploads to one address apart.
  uploadCount += 1;
  const url = `${upload.url}#${uploadCount}`;
  const progress = await FileTransfer.addListener('progress', (event) => {
    const isOurs = event.type === 'upload' && (!event.url || event.url === url || event.url === upload.url);
    if (isOurs) onProgress(event.bytes, event.contentLength > 0 ? event.contentLength : undefined);
  });
  try {
    return await FileTransfer.uploadFile({ ...upload, url, method: 'POST', progress: true, chunkedMode: false });
  } finally {
    void progress.remove();
  }
}

/** Lets the system know that uploads run, so that it does not stop them with the app in the background. */
export async function startNativeUploadService(): Promise<void> {
  if (!isNativeApp()) return;
  const { Transfers } = await loadShellPlugins();
  await Transfers.startUploadService();
}

export async function stopNativeUploadService(): Promise<void> {
  if (!isNativeApp()) return;
  const { Transfers } = await loadShellPlugins();
  await Transfers.stopUploadService();
}

/** Hands a download to Android, which puts the file into the public folder "Загрузки/Таво.Чат". */
export async function downloadToAndroidDownloads(download: {
  url: string;
  name: string;
  mime?: string;
  headers: Record<string, string>;
}): Promise<void> {
  if (!isAndroidApp()) throw new Error('Downloads folder unavailable');
  const { Transfers } = await loadShellPlugins();
  await Transfers.saveToDownloads({ ...download, folder: DOWNLOADS_SUBFOLDER });
}

/** Reads JSON past the browser's rules for foreign origins; redirects are not followed. */
export async function nativeHttpGet(request: {
  url: string;
  params: Record<string, string>;
  headers: Record<string, string>;
  timeoutMs: number;
}): Promise<{ status: number; data: unknown }> {
  if (!isNativeApp()) throw new Error('Native HTTP unavailable');
  const { CapacitorHttp } = await import('@capacitor/core');
  const { status, data } = await CapacitorHttp.get({
    url: request.url,
    params: request.params,
    headers: request.headers,
    connectTimeout: request.timeoutMs,
    readTimeout: request.timeoutMs,
    responseType: 'json',
    disableRedirects: true,
  });
  return { status, data };
}

/** The web view's own fetch, which the shell keeps aside when it carries the page's requests itself. */
export function originalWebFetch(): typeof fetch | null {
  const shell = globalThis as { CapacitorWebFetch?: typeof fetch };
  return isNativeApp() ? (shell.CapacitorWebFetch?.bind(globalThis) ?? null) : null;
}

/** Whether the shell carries the page's XMLHttpRequests: they then send files only whole, and tell little progress. */
export function isHttpCarriedByShell(): boolean {
  return isNativeApp() && !String(globalThis.XMLHttpRequest).includes('[native code]');
}
