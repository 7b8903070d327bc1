import { onAppEvent } from '../core/events';
import { onChatsLoaded } from '../core/realtime/chat-list-loader';
import { CHAT_ID, readId } from '../core/realtime/event-readers';
import { addSocketHandlers, SOCKET_EVENTS } from '../core/realtime/realtime-sync';
import { onAccountReset } from '../core/session';
import { useAuthStore } from '../core/stores/auth-store';
import { asRecord } from '../core/text/values';
import { forgetPendingAttachments, movePendingAttachments } from './attaching/trays';
import { forgetComposerModes, moveComposerMode } from './composer-modes';
import { loadOwnDrafts, saveWaitingDrafts, useDraftsStore } from './drafts-store';

/** Keeps what waits in composers that of the signed-in user, and drafts in step with the user's other devices. */
export function registerComposer(): void {
  loadOwnDrafts();
  useAuthStore.subscribe(({ user }, before) => {
    if (user?.id !== before.user?.id) loadOwnDrafts();
  });
  document.addEventListener('visibilitychange', () => {
    if (document.hidden) saveWaitingDrafts();
  });
  onAccountReset(forgetComposerModes);
  onAccountReset(forgetPendingAttachments);
  onAppEvent('chat-replaced', ({ placeholderId, chatId }) => {
    moveComposerMode(placeholderId, chatId);
    movePendingAttachments(placeholderId, chatId);
  });
  onChatsLoaded((chats) => useDraftsStore.getState().hydrate(chats));
  addSocketHandlers({
    [SOCKET_EVENTS.CHAT_DRAFT_EVENT]: (payload) => {
      const { draft } = asRecord(payload);
      const chatId = readId(asRecord(payload), ...CHAT_ID);
      if (chatId) useDraftsStore.getState().applyRemoteDraft(chatId, typeof draft === 'string' ? draft : '');
    },
  });
}
