/** Announces new messages while the app is open. Their notifications follow when they are read, edited or deleted. */

import { useCallStore } from '../../calls/call-store';
import { arePanesInSight, onPanesCovered } from '../../calls/panes-in-sight';
import { isPageForeground } from '../../core/connection/foreground';
import { onAppEvent } from '../../core/events';
import { onReturn } from '../../core/on-return';
import { readDeleteEvent, readMessageEvent, readReadEvent } from '../../core/realtime/event-readers';
import { addSocketHandlers } from '../../core/realtime/realtime-sync';
import { isTopicShown, useChatStore } from '../../core/stores/chat-store';
import { onMessagesRemoved } from '../../core/stores/removal-news';
import { getSignedInUserId } from '../../core/stores/signed-in-user';
import { isSwitchOn } from '../../core/stores/switches';
import { toNumber } from '../../core/text/values';
import { isNativeApp } from '../../platform/app-kind';
import { vibrateNotification } from '../../platform/browser/haptics';
import { useNotifHistory } from '../notif-history';
import { isChatBeforeUser } from '../push-audience';
import { areNoticesWanted } from '../settings/do-not-disturb';
import { suppressMessagePushInServiceWorker } from '../worker-messages';
import { closeCallNotification, closeWorkerNotifications, correctWorkerNotification } from '../worker-notifications';
import { chatOfEvent, messageNoticeOf } from './message-notice';
import { playMessageTone } from './message-tone';
import { claimNotice } from './notice-claim';
import { clearDeliveredChatNotifications } from './clear-phone-notifications';
import { RecentIds } from './recent-ids';
import {
  closeAllNotifications,
  closeChatNotifications,
  closeMessageNotification,
  correctNotification,
  noteShownPush,
  notifyUnlessPushed,
} from './tab-notifications';

/**
 * Ids that have been announced, so that a message delivered twice gives one history entry and one
 * tone. Id 0 is never added: all messages without a number share it, and the first would silence
 * the rest.
 */
const notifiedMessages = new RecentIds();

/** Starts announcing. Returns the function that stops it. */
export function watchMessageNotices(): () => void {
  const stops = [watchOpenChat(), watchRinging()];
  if (isNativeApp() || 'Notification' in window) {
    // The last item is not called here. It waits among the stop functions, so the tab's
    // notifications close when the watching ends. A removal without message ids concerns the whole
    // chat and clears everything of it.
    stops.push(
      addSocketHandlers({
        'message:new': handleMessage,
        'message:edit': handleEdit,
        'message:delete': handleDeletion,
        'message:operation': handleDeletion,
        'chat:read': handleRead,
      }),
      onMessagesRemoved(({ chatId, messageIds }) => messageIds || clearChatNotifications(chatId)),
      onAppEvent('chat-push-shown', ({ messageId }) => noteShownPush(toNumber(messageId))),
      closeAllNotifications,
    );
  }
  return () => {
    for (const stop of stops) stop();
  };
}

/**
 * Passes a new message through checks that each end the work. What is left goes into the history
 * first; then a page in the foreground sounds and vibrates, and a browser tab in the background
 * shows a notification. The native app in the background adds only the history entry here.
 */
function handleMessage(payload: unknown): void {
  if (!areNoticesWanted()) return;
  const event = readMessageEvent(payload, getSignedInUserId());
  if (!event || event.message.from === 'me') return;
  const { chatId, message } = event;
  // An open chat is not enough: a message of a topic that is not shown goes on and is announced.
  // For a message in view, the service worker is told to hold back its push too.
  if (isChatBeforeUser(chatId) && isTopicShown(message)) {
    void claimNotice(toNumber(message.id));
    return suppressMessagePushInServiceWorker(message.id);
  }
  const chat = chatOfEvent(event);
  // A chat that is not found counts as not muted, so its message is still announced, under the
  // fallback title.
  if (chat?.muted) return;

  const notice = messageNoticeOf(payload, event, chat, isSwitchOn('notificationPreview'));
  const { messageId, title, body } = notice;
  if (notifiedMessages.has(messageId)) return;
  if (messageId) notifiedMessages.add(messageId);
  useNotifHistory.getState().push({ chatName: title, body, chatId, messageId });

  if (isPageForeground()) {
    void claimNotice(messageId);
    // A silent message is in the history by now; it only goes without tone and vibration.
    if (notice.isSilent) return;
    if (isSwitchOn('notificationSound')) void playMessageTone();
    vibrateNotification('success');
  } else if (!isNativeApp()) notifyUnlessPushed(notice);
}

function handleEdit(payload: unknown): void {
  const event = readMessageEvent(payload, getSignedInUserId());
  // Reactions and votes are edits, too.
  if (!event?.message.editedAt) return;
  // The preview setting is applied again, so an edit does not reveal a text that the first notice
  // had hidden.
  const notice = messageNoticeOf(payload, event, chatOfEvent(event), isSwitchOn('notificationPreview'));
  const { chatId, messageId, body } = notice;
  useNotifHistory.getState().correct(messageId, body);
  correctNotification(notice);
  void correctWorkerNotification(chatId, messageId, body);
}

function handleDeletion(payload: unknown): void {
  const event = readDeleteEvent(payload);
  if (!event) return;
  const { chatId, messageId } = event;
  useNotifHistory.getState().removeByMessageId(messageId);
  closeMessageNotification(chatId, toNumber(messageId));
  // The push of the deleted message may still arrive.
  suppressMessagePushInServiceWorker(messageId);
  // The id comes as text, while the notifications are compared by number, hence the conversion.
  void closeWorkerNotifications(chatId, (id) => id === toNumber(messageId));
  // The phone's notifications can only be removed by chat, so those of its other messages go as
  // well.
  void clearDeliveredChatNotifications(chatId);
}

/** The user has read messages on another device or in another tab. */
function handleRead(payload: unknown): void {
  const event = readReadEvent(payload);
  // Other members' reading is announced by the same event and must not clear this user's
  // notifications.
  if (event?.readerId !== getSignedInUserId()) return;
  clearChatNotifications(event.chatId, event.messageId);
  // The push of the read message may still arrive.
  if (event.messageId) suppressMessagePushInServiceWorker(String(event.messageId));
}

function clearChatNotifications(chatId: string, upToMessageId = 0): void {
  useNotifHistory.getState().clearChat(chatId, upToMessageId);
  closeChatNotifications(chatId, upToMessageId);
  // Without a limit every notification of the chat closes. With a limit of 40, those of messages
  // 38 and 40 close and that of 41 stays.
  void closeWorkerNotifications(chatId, (id) => !upToMessageId || id <= upToMessageId);
  void clearDeliveredChatNotifications(chatId);
}

/** Removes the notifications of the chat that the user is looking at. */
function watchOpenChat(): () => void {
  const clear = () => {
    // The chat is looked up at each call, because two of the three triggers do not say which chat
    // is open.
    const { activeChatId } = useChatStore.getState();
    if (activeChatId && arePanesInSight()) clearChatNotifications(activeChatId);
  };
  const stops = [
    useChatStore.subscribe((state, before) => {
      // The store also changes for other reasons; only a switch of chat needs the clearing.
      if (state.activeChatId !== before.activeChatId) clear();
    }),
    onPanesCovered(clear),
    onReturn(clear),
  ];
  // A chat may already be open when the watching starts, and no trigger would report that.
  clear();
  return () => {
    for (const stop of stops) stop();
  };
}

/**
 * While the page was in the background, a push may have announced the call too. Its notification closes when the
 * ringing ends.
 */
const watchRinging = () =>
  useCallStore.subscribe(({ session }, { session: before }) => {
    // Ringing ends when the call moves to another phase or its session disappears. The id is taken
    // from the earlier state because the new one may have no session.
    if (before?.phase === 'incoming' && session?.phase !== 'incoming') void closeCallNotification(before.id);
  });
