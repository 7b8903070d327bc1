/** The text and the state of the last message, for a row of the chat list. */

import type { Chat } from '../../core/records/chat';
import type { Message } from '../../core/records/message';
import { lastTopLevelMessage, messagePreview } from '../../core/stores/chat-merge';
import { compareMessageIds, isNumericId } from '../../core/text/ids';
import type { MessageStatus } from '../../core/text/message-status';
import { pluralRu } from '../../core/text/plural';
import { introduceText, previewText } from '../../core/text/preview-text';

/**
 * Limits only the text taken from a loaded message: 70 letters become 64 and an ellipsis.
 */
const PREVIEW_LENGTH = 64;
const OWN = 'Вы';

/**
 * Asks the most reliable source first: the loaded message, then the listed side, then the sender's
 * id. The check for undefined matters, because an unknown user and a missing sender id would
 * otherwise be equal and make the message the user's own.
 */
function isLastMessageMine(chat: Chat, userId: string | undefined): boolean {
  const loaded = currentMessage(chat);
  if (loaded) return loaded.from === 'me';
  if (chat.lastMessageFrom) return chat.lastMessageFrom === 'me';
  return userId !== undefined && chat.lastMessageSenderId === userId;
}

/**
 * A preview listed on the chat wins over the loaded messages, which are used only when it is
 * empty. An empty result stays empty without a prefix, and the row relies on that to show its
 * placeholder.
 */
export function chatPreviewText(chat: Chat, userId: string | undefined): string {
  const last = chat.preview ? undefined : lastTopLevelMessage(chat.messages);
  const text = last ? previewText(messagePreview(last), PREVIEW_LENGTH) : previewText(chat.preview, 0);
  // The listed preview may already begin with «Вы: », and a second prefix would double it.
  const needsPrefix = text !== '' && !text.startsWith(`${OWN}: `) && isLastMessageMine(chat, userId);
  return needsPrefix ? introduceText(OWN, text) : text;
}

/** The delivery state of the user's own last message; undefined when somebody else wrote last. */
export function lastMessageState(
  chat: Chat,
  userId: string | undefined,
  hasReadReceipts: boolean,
): MessageStatus | undefined {
  if (!isLastMessageMine(chat, userId)) return undefined;
  const loaded = currentMessage(chat);
  const own = loaded?.from === 'me' ? loaded : undefined;
  // Without `lastMessageId` nothing ties the listed status to the loaded message, so it is used
  // only when no message is loaded.
  const listed = chat.lastMessageId || !loaded ? chat.lastMessageStatus : undefined;
  const statuses = [own?.status, listed];

  // The loaded message and the list can disagree, and the further state wins: 'read' on the
  // message and 'sent' in the list give 'read'. The peer's read mark counts as much as either
  // status.
  if (statuses.includes('read') || isReadByPeer(chat, loaded)) return hasReadReceipts ? 'read' : 'delivered';
  if (statuses.includes('delivered')) return 'delivered';
  // Comes before the fallback to the statuses. A failed message in a chat listed as 'sent' must
  // still show as failed.
  if (own?.failed) return 'failed';
  if (own?.pending) return 'pending';
  return own?.status ?? listed ?? 'sent';
}

export const formatChatCount = (count: number): string => `${count} ${pluralRu(count, 'чат', 'чата', 'чатов')}`;

export const formatNewCount = (count: number): string => `${count} ${pluralRu(count, 'новое', 'новых', 'новых')}`;

/**
 * `manualUnread` may be missing. The comparison with true keeps the result a boolean.
 */
export const isUnread = ({ unread, manualUnread }: Chat): boolean => unread > 0 || manualUnread === true;

/** The last loaded message; undefined when the chat has a newer one that is not loaded. */
function currentMessage({ messages, lastMessageId }: Chat): Message | undefined {
  const last = lastTopLevelMessage(messages);
  // With '501' listed and '500' as the last one loaded, the result is undefined, so the sender and
  // status of the older message are not taken for those of the newest. Without a listed id the
  // last loaded message counts as current.
  return !lastMessageId || last?.id === lastMessageId ? last : undefined;
}

function isReadByPeer({ lastMessageId, peerReadUpToId = 0 }: Chat, loaded: Message | undefined): boolean {
  const id = lastMessageId ?? loaded?.id;
  // The mark includes its own message: id 500 is read when the mark is 500. Without a mark the
  // limit is 0, which leaves positive ids unread. Ids that are not numeric cannot be ordered
  // against the mark and count as unread.
  return id !== undefined && isNumericId(id) && compareMessageIds(id, String(peerReadUpToId)) <= 0;
}
