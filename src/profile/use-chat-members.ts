import { useQuery } from '@tanstack/react-query';
import { membersQuery } from '../composer/composer-api';

/** All members of a chat. They are loaded when the list opens. */
export const useChatMembers = (chatId: string, isOpen: boolean) =>
  useQuery({ ...membersQuery(chatId), enabled: isOpen });
