/*
 * Sends chats and notes to the phone's widgets, and clears notifications once a chat has been
 * read. Changes in the chat, sign-in and notes stores lead to one delayed update, which reads the
 * stores only when it runs. Notifications are cleared at once, because that needs the chats from
 * before the change.
 */
import { keepTrying } from '../core/on-return';
import { usePageEnd } from '../core/page-end';
import type { Chat } from '../core/records/chat';
import { getSignedInUserId } from '../core/stores/signed-in-user';
import { useAuthStore } from '../core/stores/auth-store';
import { useChatStore } from '../core/stores/chat-store';
import { clearNativeMessageNotifications } from '../platform/phone/local-notifications';
import { updateNativeWidgets } from '../platform/phone/widgets';
import { buildWidgetFeed, type WidgetNotes } from './widget-feed';

/**
 * Each change restarts this wait, so a burst of changes causes one update after the last of them.
 */
const QUIET_MS = 350;
/**
 * Used until the notes store has loaded, so the chats need not wait for it.
 */
const NO_NOTES = { ownerUserId: null, notes: [] };

/**
 * Updates the widgets on Android's home screen when chats change, and removes the notifications of chats that were
 * read. Returns a function that stops this.
 */
export function syncNativeWidgets(): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let readNotes: () => WidgetNotes = () => NO_NOTES;
  let isOver = false;

  const update = () => {
    // After the user has left, the chats must disappear from the home screen.
    const owner = usePageEnd.getState().isCovered ? '' : (getSignedInUserId() ?? '');
    const feed = buildWidgetFeed(owner, useChatStore.getState().chats, readNotes());
    updateNativeWidgets(feed).catch(ignoreFailure);
  };
  const schedule = () => {
    clearTimeout(timer);
    timer = setTimeout(update, QUIET_MS);
  };
  const stops = [
    useChatStore.subscribe(({ chats }, before) => {
      // Other fields of the store change too. Only a new list of chats matters here.
      if (chats === before.chats) return;
      clearReadNotifications(chats, before.chats);
      schedule();
    }),
    useAuthStore.subscribe(schedule),
  ];

  void keepTrying(() => import('../notes/saving/notes-store')).then(({ useNotesStore }) => {
    // The import may finish after the stop. A subscription added then would never be removed.
    if (isOver) return;
    readNotes = useNotesStore.getState;
    stops.push(useNotesStore.subscribe(({ notes }, before) => notes !== before.notes && schedule()));
    schedule();
  });

  // Fills the widgets at the start, before anything has changed.
  schedule();
  // The last update runs at once, because the cancelled timer may have held a change, and the user
  // may just have left.
  return () => {
    isOver = true;
    clearTimeout(timer);
    for (const stop of stops) stop();
    update();
  };
}

function clearReadNotifications(chats: readonly Chat[], before: readonly Chat[]): void {
  const owner = getSignedInUserId();
  if (!owner) return;
  const unreadBefore = new Set(before.filter(({ unread }) => unread > 0).map(({ id }) => id));
  // Only a step from unread to read counts: 3 to 0 clears, while 3 to 1, 0 to 0 or a chat that was
  // not in the list before does not.
  for (const { id, unread, lastMessageId } of chats) {
    if (unread > 0 || !lastMessageId || !unreadBefore.has(id)) continue;
    clearNativeMessageNotifications({ owner, chatId: id, messageId: lastMessageId }).catch(ignoreFailure);
  }
}

function ignoreFailure() {
  // The next change sends the whole content again.
}
