import { hasCacheStorage } from '../../platform/browser/cache-storage';
import { PAGE_MEDIA_CACHE, WORKER_MEDIA_CACHE } from './media-space';

/** Deletes the stored copies of the page and of the service worker. */
export async function deleteMediaCopies(): Promise<void> {
  navigator.serviceWorker?.controller?.postMessage({ type: 'chat-clear-media-cache' });
  try {
    // After a forced reload, no worker controls the page and gets the message. Its copies are still there.
    if (hasCacheStorage()) await Promise.all([PAGE_MEDIA_CACHE, WORKER_MEDIA_CACHE].map((name) => caches.delete(name)));
  } catch {
    // A storage that cannot be opened holds no copies.
  }
}
