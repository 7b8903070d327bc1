import type { Chat } from '../core/records/chat';
import { getSignedInUserId } from '../core/stores/signed-in-user';
import { useAuthStore } from '../core/stores/auth-store';
import { useChatStore } from '../core/stores/chat-store';
import { isAndroidApp } from '../platform/app-kind';
import { clearNativeMessageNotifications } from '../platform/local-notifications';
import { updateNativeWidgets } from '../platform/widgets';
import { buildWidgetFeed } from './widget-feed';

const QUIET_MS = 350;
/** To be read from the notes' own store, once there is one. */
const NO_NOTES = { ownerUserId: null, notes: [] };

/**
 * Keeps the widgets of Android's home screen in step with the chats, and takes away the notifications of chats that
 * were read here or elsewhere. Returns the function that ends it.
 */
export function syncNativeWidgets(): () => void {
  if (!isAndroidApp()) return () => {};
  let timer: ReturnType<typeof setTimeout> | undefined;

  const update = () => {
    const feed = buildWidgetFeed(getSignedInUserId() ?? '', useChatStore.getState().chats, NO_NOTES);
    updateNativeWidgets(feed).catch(ignoreFailure);
  };
  const schedule = () => {
    clearTimeout(timer);
    timer = setTimeout(update, QUIET_MS);
  };
  const stops = [
    useChatStore.subscribe(({ chats }, before) => {
      if (chats === before.chats) return;
      clearReadNotifications(chats, before.chats);
      schedule();
    }),
    useAuthStore.subscribe(schedule),
  ];

  schedule();
  return () => {
    clearTimeout(timer);
    for (const stop of stops) stop();
    // Nobody's chats stay on the home screen of a phone from which they have signed out.
    if (!getSignedInUserId()) update();
  };
}

function clearReadNotifications(chats: readonly Chat[], before: readonly Chat[]): void {
  const owner = getSignedInUserId();
  if (!owner) return;
  const unreadBefore = new Set(before.filter(({ unread }) => unread > 0).map(({ id }) => id));
  for (const { id, unread, lastMessageId } of chats) {
    if (unread > 0 || !lastMessageId || !unreadBefore.has(id)) continue;
    clearNativeMessageNotifications({ owner, chatId: id, messageId: lastMessageId }).catch(ignoreFailure);
  }
}

function ignoreFailure() {
  // The next change sends everything anew.
}
