import { clearAllMessageCache, clearChatCache } from '../core/cache/chat-cache';
import { clearMediaCache } from '../core/cache/media-cache';
import { isNativeApp } from '../platform/app-kind';
import { exitApp } from '../platform/browser/app-state';

const PENDING_SHARE_KEY = 'chat-pending-share';

/** Clears the caches and restarts the app. Drafts and unsent messages stay. */
export async function reloadWithoutCaches(): Promise<void> {
  await Promise.allSettled([clearAllMessageCache(), clearChatCache(), clearMediaCache()]);
  if (!isNativeApp()) {
    location.reload();
    return;
  }
  localStorage.removeItem(PENDING_SHARE_KEY);
  sessionStorage.clear();
  await exitApp();
}
