import { useQuery } from '@tanstack/react-query';
import { ownKey } from '../../core/api/query-client';
import { isNumericId } from '../../core/text/ids';
import { countScheduled } from '../conversation-api';

/** How many scheduled messages the user has in the chat; 0 until the answer comes. */
export function useScheduledCount(chatId: string): number {
  const { data = 0 } = useQuery({
    queryKey: ownKey('scheduled-count', chatId),
    queryFn: () => countScheduled(chatId),
    enabled: isNumericId(chatId),
    staleTime: 0,
  });
  return data;
}
