import { QueryObserver } from '@tanstack/react-query';
import { useEffect } from 'react';
import { readQuickRepliesAhead } from '../business/quick-replies';
import { queryClient } from '../core/api/query-client';
import type { Chat } from '../core/records/chat';
import { runWhenIdle } from '../platform/browser/idle';
import { membersQuery } from './composer-api';

/** On a slow line, the names of a larger group would hold up its messages. They load with the first "@". */
const MAX_MEMBERS = 500;

/**
 * Loads the suggestions while the page is idle. At the first "/" or "@" it would be too late on a slow line: whoever
 * presses Enter before the answer sends the letters themselves.
 */
export function useSuggestionsAhead({ id, kind, subscribers = 0 }: Chat, loadLists: () => unknown): void {
  const hasNames = kind === 'group' && subscribers <= MAX_MEMBERS;
  useEffect(() => {
    let stop: (() => void) | undefined;
    let isOver = false;
    runWhenIdle(() => {
      if (isOver) return;
      void loadLists();
      void readQuickRepliesAhead();
      if (!hasNames) return;
      // An observer keeps the names for as long as the chat is open. The opened list asks whether they have changed.
      const names = new QueryObserver(queryClient, { ...membersQuery(id), staleTime: Number.POSITIVE_INFINITY });
      stop = names.subscribe(() => {});
    });
    return () => {
      isOver = true;
      stop?.();
    };
  }, [id, hasNames, loadLists]);
}
