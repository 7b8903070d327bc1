/** What a block ends. */

import { liveSession, loadCalls } from '../calls/call-store';
import type { Chat } from '../core/records/chat';
import { isDirectChat } from '../core/records/chat-rights';
import { useChatStore } from '../core/stores/chat-store';
import { loadSharing } from '../location/register';
import { readShares } from '../location/stored-shares';

/** Ends what is going on with a person as soon as the user has blocked them, here or on another device. */
export function watchBlocks(): void {
  useChatStore.subscribe(({ chats }, { chats: before }) => {
    if (chats === before) return;
    const isNew = (chat: Chat) =>
      !before.includes(chat) && before.some(({ id, blockedByMe }) => id === chat.id && !blockedByMe);
    for (const chat of chats) if (chat.blockedByMe && isDirectChat(chat) && isNew(chat)) endAllWith(chat);
  });
}

function endAllWith({ id, peerId }: Chat): void {
  if (liveSession()?.peer.id === peerId) void loadCalls().then(({ callController }) => callController.endCall());
  for (const { chatId, shareId } of readShares()) {
    if (chatId !== id) continue;
    loadSharing()
      .then(({ stopLiveLocation }) => stopLiveLocation(chatId, shareId))
      .catch(() => {
        // This device has stopped. The service ends the live positions itself.
      });
  }
}
