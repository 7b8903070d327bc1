import { useEffect, useState } from 'react';
import { searchUsers } from '../core/api/people-api';
import type { SearchEntry } from '../core/records/user';

const PAUSE_MS = 300;

/** Looks people up while their name is being typed; `kinds` are those that may be picked. */
export function usePeopleSearch(query: string, kinds: readonly SearchEntry['kind'][], pauseMs = PAUSE_MS) {
  const [answer, setAnswer] = useState<{ wanted: string; entries: SearchEntry[] }>({ wanted: '', entries: [] });
  const wanted = query.trim();

  useEffect(() => {
    if (!wanted) return;
    let isWanted = true;
    const search = async () => {
      // A search that fails has found nobody.
      const entries = await searchUsers(wanted).catch((): SearchEntry[] => []);
      if (isWanted) setAnswer({ wanted, entries });
    };
    const timer = setTimeout(() => void search(), pauseMs);
    return () => {
      isWanted = false;
      clearTimeout(timer);
    };
  }, [wanted, pauseMs]);

  return {
    found: wanted ? answer.entries.filter(({ kind }) => kinds.includes(kind)) : [],
    isSearching: wanted !== '' && wanted !== answer.wanted,
  };
}

/** People and bots are numbered apart, so an id alone names two of them. */
export const personKey = ({ id, kind }: Pick<SearchEntry, 'id'> & { kind: string }): string => `${kind}:${id}`;
