import { emitAppEvent } from '../core/events';
import { isNativeApp } from './app-kind';

/** The files that are there or on their way. */
const files = new Map<string, Promise<void>>();

/**
 * What the build makes of every `import()`. The files of the part are fetched first, and imported once all of them are
 * there: browsers may remember for the life of a page that the import or the preloading of a file has failed, but never
 * that a fetch has. So whoever asks again for a part that did not load gets it as soon as it can be had.
 */
export async function loadPart<T>(importPart: () => Promise<T>, paths: readonly string[] = []): Promise<T> {
  try {
    await Promise.all(paths.map(loadOnce));
    return await importPart();
  } catch (error) {
    emitAppEvent('chat-part-lost');
    throw error;
  }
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
  // The page came with it.
  if (document.querySelector(`[src="${address}"], [href="${address}"]`)) return;
  if (address.endsWith('.css')) return applyStyles(address);
  // The shell has its scripts on the device.
  if (isNativeApp()) return;
  const response = await fetch(address);
  if (!response.ok) throw new Error(`${address}: ${response.status}`);
  await response.arrayBuffer(); // Only a whole file is kept for the import.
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
