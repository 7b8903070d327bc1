import { keepPreviousData, useQuery } from '@tanstack/react-query';
import { searchUsers } from '../core/api/people-api';
import { ownKey } from '../core/api/query-client';
import type { SearchEntry } from '../core/records/user';
import { useSettledValue } from '../ui/hooks/use-settled-value';

const PAUSE_MS = 300;

/** Searches people while the user is typing. Only the given `kinds` are returned. */
export function usePeopleSearch(query: string, kinds: readonly SearchEntry['kind'][], pauseMs = PAUSE_MS) {
  const wanted = query.trim();
  const asked = useSettledValue(wanted, pauseMs);
  const search = useQuery({
    queryKey: ownKey('people-search', asked),
    queryFn: ({ signal }) => searchUsers(asked, signal),
    enabled: asked !== '',
    placeholderData: keepPreviousData,
  });

  if (wanted === '') return { found: [], isSearching: false };
  return {
    found: search.data?.filter(({ kind }) => kinds.includes(kind)) ?? [],
    isSearching: wanted !== asked || search.isPending || search.isPlaceholderData,
    /** The props of a `Notice` after a failed search. Known results stay as they are. */
    failure: search.isLoadingError
      ? {
          state: 'failed' as const,
          title: 'Не удалось выполнить поиск',
          error: search.error,
          onRetry: () => void search.refetch(),
        }
      : null,
  };
}

/** The ids of people and bots overlap, so the key needs the kind too. */
export const personKey = ({ id, kind }: Pick<SearchEntry, 'id'> & { kind: string }): string => `${kind}:${id}`;
