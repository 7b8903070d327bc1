import { emitAppEvent } from '../../core/events';
import { isNativeApp } from '../app-kind';

/** Files that are loaded or loading. */
const files = new Map<string, Promise<void>>();

/**
 * The build replaces every `import()` by this function. It first fetches the files of the part, and imports them when
 * all are there. Browsers may remember a failed import or preload until the page closes, but never a failed fetch. A
 * later attempt can therefore succeed.
 */
export async function loadPart<T>(importPart: () => Promise<T>, paths: readonly string[] = []): Promise<T> {
  try {
    const loads = paths.map(loadOnce);
    // Otherwise the next attempt would join what is still about to fail.
    await Promise.allSettled(loads);
    await Promise.all(loads);
    return await importPart();
  } catch (error) {
    emitAppEvent('chat-part-lost');
    throw error;
  }
}

/** Fetches a file of a part into the browser's cache, for a later time without a network. Does not run it. */
export async function keepPartFile(path: string): Promise<void> {
  const address = import.meta.env.BASE_URL + path;
  if (!files.has(address)) await fetchWhole(address, { priority: 'low' });
}

function loadOnce(path: string): Promise<void> {
  const address = import.meta.env.BASE_URL + path;
  const known = files.get(address);
  if (known) return known;
  const file = loadFile(address).catch((error: unknown) => {
    files.delete(address);
    throw error;
  });
  files.set(address, file);
  return file;
}

async function loadFile(address: string): Promise<void> {
  // The page was loaded with this file.
  if (document.querySelector(`[src="${address}"], [href="${address}"]`)) return;
  if (address.endsWith('.css')) return applyStyles(address);
  // The shell has its scripts on the device.
  if (isNativeApp()) return;
  await fetchWhole(address);
}

/** The cache has a file only after it was read completely. */
async function fetchWhole(address: string, options?: RequestInit): Promise<void> {
  const response = await fetch(address, options);
  if (!response.ok) throw new Error(`${address}: ${response.status}`);
  await response.arrayBuffer();
}

function applyStyles(address: string): Promise<void> {
  const link = Object.assign(document.createElement('link'), { rel: 'stylesheet', crossOrigin: '', href: address });
  link.dataset.part = '';
  return new Promise((resolve, reject) => {
    link.onload = () => resolve();
    link.onerror = () => {
      link.remove();
      reject(new Error(`${address} did not load`));
    };
    document.head.append(link);
  });
}
