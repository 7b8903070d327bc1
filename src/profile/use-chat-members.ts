import { useQuery } from '@tanstack/react-query';
import { ownKey } from '../core/api/query-client';
import { getChatMembers } from '../composer/composer-api';

/** All members of a chat. They are loaded when the list opens. */
export const useChatMembers = (chatId: string, isOpen: boolean) =>
  useQuery({ queryKey: ownKey('chat-members', chatId), queryFn: () => getChatMembers(chatId), enabled: isOpen });
