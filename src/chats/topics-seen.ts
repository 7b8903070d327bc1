import { getMessages } from '../core/api/message-pages';
import type { Message } from '../core/records/message';
import { findChat } from '../core/stores/chat-store';
import { keepSeenAhead, seenAhead } from '../core/stores/seen-ahead';
import { compareMessageIds, isNumericId } from '../core/text/ids';
import { markChatRead } from './read-mark';

/**
 * Messages of a group may have been deleted before the user has seen them in their topics. If all that are left have been
 * seen, the group is read.
 */
export async function checkSeenTopics(chatId: string): Promise<void> {
  const mark = String(findChat(chatId)?.lastReadMessageId ?? 0);
  const { messages, prevCursor } = await getMessages(chatId);
  const isAfterMark = ({ id }: Message) => isNumericId(id) && compareMessageIds(id, mark) > 0;
  const unread = messages.filter((message) => isAfterMark(message) && message.from === 'them');
  const hasAll = !prevCursor || !messages.every(isAfterMark);
  if (!hasAll) return; // Opening the group loads the rest.
  const seen = new Set(seenAhead(chatId));
  keepSeenAhead(
    chatId,
    unread.map(({ id }) => id),
  );
  // Where no message is left, the user has marked the group as unread.
  const last = unread.at(-1);
  if (last && unread.every(({ id }) => seen.has(id))) await markChatRead(chatId, last.id);
}
