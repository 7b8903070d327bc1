import { chatPath } from '../core/api/paths';
import { ownKey, queryClient, readAnew } from '../core/api/query-client';
import { socketApiRequest } from '../core/api/socket-request';
import { onChatEvents } from '../core/realtime/chat-news';
import { type ChatMember, readChatMembers } from '../core/records/chat-members';
import { asRecord } from '../core/text/values';

/** All members of a chat. The chat list contains only the first few. */
export const membersQuery = (chatId: string) => ({
  queryKey: membersKey(chatId),
  queryFn: () => {
    followMembers(chatId);
    return getChatMembers(chatId);
  },
});

const membersKey = (chatId: string) => ownKey('chat-members', chatId);

const followed = new Set<string>();

/** News of a chat outdate its members, also while no list shows them: "@" would still offer whom it has lost. */
function followMembers(chatId: string): void {
  if (followed.has(chatId)) return;
  followed.add(chatId);
  const queryKey = membersKey(chatId);
  const isMember = (userId: string) =>
    queryClient.getQueryData<ChatMember[]>(queryKey)?.some(({ id, type }) => id === userId && type === 'user') === true;
  onChatEvents(chatId, () => void readAnew(queryKey), isMember);
}

async function getChatMembers(chatId: string): Promise<ChatMember[]> {
  const reply = asRecord(await socketApiRequest({ path: chatPath(chatId) }));
  const { members, participants } = reply.chat ? asRecord(reply.chat) : reply;
  return readChatMembers(members ?? participants);
}
