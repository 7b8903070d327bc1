/** Transfers files and data through the shell instead of the page. */

import { isAndroidApp, isNativeApp } from '../app-kind';
import { loadShellPlugins } from './shell';

const DOWNLOADS_SUBFOLDER = 'Таво.Чат';

interface NativeUpload {
  url: string;
  /** The path of the file on the phone. Its bytes never pass through the page. */
  path: string;
  /** The name of the form field for the file. */
  fileKey: string;
  mimeType: string;
  headers: Record<string, string>;
  readTimeout: number;
  connectTimeout: number;
}

let uploadCount = 0;

/**
 * Uploads a file of the phone as a form, in one request. Returns the server's answer with any status. `onProgress` gets
 * the number of sent bytes and, once known, the total.
 */
export async function uploadNativeFile(
  upload: NativeUpload,
  onProgress: (sentBytes: number, totalBytes?: number) => void,
): Promise<{ responseCode?: string | number; response?: string }> {
  if (!isNativeApp()) throw new Error('Native upload unavailable');
  const { FileTransfer } = await import('@capacitor/file-transfer');
  // Progress events name only the address. A fragment, which is never sent, distinguishes uploads to the same address.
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

/** Tells the system that uploads are running, so that it does not stop them when the app is in the background. */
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

/** Passes a download to Android, which saves the file in the public folder "Загрузки/Таво.Чат". */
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

/** Reads JSON without the browser's limits for other origins. Redirects are not followed. */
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

/** The web view's own `fetch`. The shell keeps it when it replaces `fetch` by its own version. */
export function originalWebFetch(): typeof fetch | null {
  const shell = globalThis as { CapacitorWebFetch?: typeof fetch };
  return isNativeApp() ? (shell.CapacitorWebFetch?.bind(globalThis) ?? null) : null;
}

/** Whether the shell replaces XMLHttpRequest. It then sends files only as a whole and reports little progress. */
export function isHttpCarriedByShell(): boolean {
  return isNativeApp() && !String(globalThis.XMLHttpRequest).includes('[native code]');
}
