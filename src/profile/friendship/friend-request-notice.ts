/** The silent message that accompanies a friend request. It is deleted when the request is withdrawn. */

import { createPrivateChat } from '../../core/api/chats-api';
import { deleteMessage } from '../../core/api/message-deletion';
import { useChatStore } from '../../core/stores/chat-store';
import { isNumericId } from '../../core/text/ids';
import { asRecord, toText } from '../../core/text/values';
import { readLocalJson, storeLocalValue } from '../../platform/browser/local-storage';
import { personKey } from '../people-records';
import { postFriendNotice } from './friend-notice-api';

/** Messages that are still being sent. A message has to arrive before it can be deleted. */
const sending = new Map<string, Promise<void>>();

export function sendFriendRequestNotice(userId: string): void {
  if (!userId) return;
  const notice = send(userId)
    .catch(ignoreLoss)
    .finally(() => sending.delete(userId));
  sending.set(userId, notice);
}

export async function deleteFriendRequestNotice(userId: string): Promise<void> {
  const key = personKey('friendNotice', userId);
  await sending.get(userId);
  const { chatId, messageId } = asRecord(readLocalJson(key));
  storeLocalValue(key, null);
  if (typeof chatId !== 'string' || typeof messageId !== 'string') return;
  await deleteMessage(chatId, messageId, 'all').catch(ignoreLoss);
}

/**
 * The private chat with a person. It is created if necessary. A secret chat cannot be used, because the message is not
 * encrypted.
 */
async function ensurePeerChatId(userId: string): Promise<string | undefined> {
  const { chats, upsertChat } = useChatStore.getState();
  const known = chats.find(
    ({ id, kind, peerId, saved }) => kind === 'dm' && peerId === userId && !saved && isNumericId(id),
  );
  if (known) return known.id;
  const created = await createPrivateChat(userId).catch(() => null);
  if (!created) return undefined;
  upsertChat(created);
  return created.id;
}

async function send(userId: string): Promise<void> {
  const key = personKey('friendNotice', userId);
  const chatId = await ensurePeerChatId(userId);
  if (!chatId) return;
  const messageId = toText(await postFriendNotice(chatId, userId));
  if (messageId) storeLocalValue(key, JSON.stringify({ chatId, messageId }));
}

function ignoreLoss() {
  // The message is only an extra. The other person also sees the request in the profile.
}
