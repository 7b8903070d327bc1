import { chatPath } from '../core/api/paths';
import { ownKey } from '../core/api/query-client';
import { socketApiRequest } from '../core/api/socket-request';
import { type ChatMember, readChatMembers } from '../core/records/chat-members';
import { asRecord } from '../core/text/values';

/** All members of a chat. The chat list contains only the first few. */
export const membersQuery = (chatId: string) => ({
  queryKey: ownKey('chat-members', chatId),
  queryFn: () => getChatMembers(chatId),
});

async function getChatMembers(chatId: string): Promise<ChatMember[]> {
  const reply = asRecord(await socketApiRequest({ path: chatPath(chatId) }));
  const { members, participants } = reply.chat ? asRecord(reply.chat) : reply;
  return readChatMembers(members ?? participants);
}
