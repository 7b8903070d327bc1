/*
 * Connects the composer to the events of the app: a change of account, a hidden page, a replaced
 * chat id, a message that leaves, loaded chats and the socket. Draft texts from chat lists and
 * socket events go into the drafts store, and local ones are saved when the page is hidden or a
 * message leaves. `registerComposer` keeps no way to remove its listeners, so a second call would
 * add them again. The outbox and the live location are imported only when they are needed.
 */
import { messageOf } from '../core/api/api-errors';
import { setUnsentCheck } from '../core/cache/chat-cache';
import { onAppEvent } from '../core/events';
import { keepTrying } from '../core/on-return';
import { onChatsLoaded } from '../core/realtime/chat-list-loader';
import { CHAT_ID, readId } from '../core/realtime/event-readers';
import { addSocketHandlers, SOCKET_EVENTS } from '../core/realtime/realtime-sync';
import type { Message } from '../core/records/message';
import { onAccountReset } from '../core/session';
import { useAuthStore } from '../core/stores/auth-store';
import { asRecord } from '../core/text/values';
import { refuseDroppedFiles } from './attaching/refuse-drops';
import { movePendingAttachments } from './attaching/trays';
import { moveComposerMode } from './composer-modes';
import { sealLeftDrafts } from './draft-storage';
import { moveMessageLook } from './message-look';
import { showInAppToast } from '../ui/layers/in-app-toast';
import {
  doubtSavedDrafts,
  followOtherTabs,
  loadOwnDrafts,
  saveDraftNow,
  saveWaitingDrafts,
  useDraftsStore,
} from './drafts-store';
import { onMessageSent } from './sending/sent-messages';
import { uploadQueue } from '../upload/upload-queue';
import { rememberKeyboardHeight } from './use-composer-picker';

/** Synchronises drafts with the user's other devices, and keeps dropped files from replacing the app. */
export function registerComposer(): void {
  useAuthStore.subscribe(({ user }, before) => {
    // Compares ids, because the user object may be replaced while the account stays the same.
    // Signing out also counts as a change.
    if (user?.id !== before.user?.id) loadOwnDrafts();
  });
  followOtherTabs();
  document.addEventListener('visibilitychange', () => {
    // A hidden page may be closed by the system without another event, so waiting drafts cannot be
    // left for later.
    if (document.hidden) saveWaitingDrafts();
  });
  onAccountReset(sealLeftDrafts);
  // Hands over the loader without calling it, so registering does not itself import the outbox.
  setUnsentCheck(loadUnsentCheck);
  rememberKeyboardHeight();
  refuseDroppedFiles();
  // These three keep their state under the chat's id. Whatever is not moved here stays under the
  // placeholder's id.
  onAppEvent('chat-replaced', ({ placeholderId, chatId }) => {
    moveComposerMode(placeholderId, chatId);
    movePendingAttachments(placeholderId, chatId);
    moveMessageLook(placeholderId, chatId);
  });
  // The emptied draft follows its message, because the user may go on at another device.
  onAppEvent('chat-message-leaving', ({ chatId }) => saveDraftNow(chatId));
  // Looks at the first attachment only.
  onMessageSent(({ attachments: [file] }, chatId) => {
    if (file?.meta?.live === true) void startSharing(chatId, String(file.meta.shareId));
  });
  onChatsLoaded((chats, askedAt) => useDraftsStore.getState().hydrate(chats, askedAt));
  addSocketHandlers({
    disconnect: doubtSavedDrafts,
    [SOCKET_EVENTS.CHAT_DRAFT_EVENT]: (payload) => {
      const { draft } = asRecord(payload);
      const chatId = readId(asRecord(payload), ...CHAT_ID);
      // An event without a readable chat id is ignored. A draft that is not a string counts as an
      // empty text.
      if (chatId) useDraftsStore.getState().applyRemoteDraft(chatId, typeof draft === 'string' ? draft : '');
    },
  });
}

/** A message waits in the upload queue until the service has its files, and in the outbox after that. */
async function loadUnsentCheck(): Promise<(message: Message) => boolean> {
  const { findOutboxEntry } = await import('./sending/outbox');
  // A message without a `clientId` is looked up by its own id.
  return ({ id, clientId = id }) => uploadQueue.holds(clientId) || findOutboxEntry(clientId) !== undefined;
}

/** Starts to share the live position when its card has reached the chat. */
async function startSharing(chatId: string, shareId: string): Promise<void> {
  // The caller does not wait for this function, so a failure has to be shown here. It would
  // otherwise end as an unhandled rejection.
  try {
    const { startWaitingLiveLocation } = await keepTrying(() => import('../location/live-location'));
    await startWaitingLiveLocation(chatId, shareId);
  } catch (error) {
    const title = 'Не удалось начать передачу геолокации';
    showInAppToast({ title, body: messageOf(error, 'Проверьте разрешения и повторите.'), tone: 'error', chatId });
  }
}
