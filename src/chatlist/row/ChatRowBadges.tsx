import { ChatBadges, type ChatBadgesProps } from '../../chats/ChatBadges';

/** The badges in the sizes of a chat list row. */
export function ChatRowBadges({ chat, size = 13 }: Pick<ChatBadgesProps, 'chat' | 'size'>) {
  return <ChatBadges chat={chat} size={size} verifSize={size} />;
}
