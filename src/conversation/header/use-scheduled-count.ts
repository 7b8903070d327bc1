import { useQuery } from '@tanstack/react-query';
import { ownKey } from '../../core/api/query-client';
import { isNumericId } from '../../core/text/ids';
import { countScheduled } from '../conversation-api';

/** How many messages of the user wait for their time; 0 until that is known. */
export function useScheduledCount(chatId: string): number {
  const { data = 0 } = useQuery({
    queryKey: ownKey('scheduled-count', chatId),
    queryFn: () => countScheduled(chatId),
    enabled: isNumericId(chatId),
    staleTime: 0,
  });
  return data;
}
