import { useQuery } from '@tanstack/react-query';
import { useRef, useState } from 'react';
import { ownKey, queryClient } from '../core/api/query-client';
import { saveOver } from '../core/api/save-over';
import { mergeLists } from '../core/list-edits';
import { type FeedInterests, getFeedInterests, putFeedInterests } from './feed-api';
import { readTopics } from './feed-filters';
import { restoreFeedState, type TypedInterests } from './feed-state';

const loadOptions = () => ({
  queryKey: ownKey('feed-interests'),
  queryFn: ({ signal }: { signal: AbortSignal }) => getFeedInterests(signal),
});

/** The user's interests as editable text. Topics that load while the user is typing are added later. */
export function useInterests() {
  const { data, error, refetch } = useQuery({ ...loadOptions(), refetchOnWindowFocus: false });
  const [typed, setTyped] = useState(() => restoreFeedState()?.interests ?? null);
  /** The same, for an answer that arrives after more was typed. */
  const atOnce = useRef(typed);
  const keep = (next: TypedInterests | null) => {
    atOnce.current = next;
    setTyped(next);
  };

  /** Resolves with whether nothing was typed since. */
  const save = async (): Promise<boolean> => {
    const change = (latest: FeedInterests) => ({ ...latest, topics: topicsToSave(typed, latest.topics) });
    const saved = await saveOver('interests', getFeedInterests, change, putFeedInterests);
    queryClient.setQueryData(ownKey('feed-interests'), saved);
    const now = atOnce.current;
    const isWhole = !now || now.text === typed?.text;
    // The topics that were sent are in the field or deleted now.
    keep(isWhole ? null : { ...now, seen: [...now.seen, ...readTopics(typed?.text ?? '')] });
    return isWhole;
  };

  return {
    typed,
    text: typed?.text ?? (data?.topics ?? []).join(', '),
    change: (text: string) => keep({ text, seen: typed?.seen ?? data?.topics ?? [] }),
    /**
     * The known topics are added when the user leaves the field, because the text must not change while the user types.
     */
    leave: () => {
      if (typed && data) keep(withNewTopics(typed, data.topics));
    },
    save,
    error,
    reload: () => void refetch(),
  };
}

/** Adds the topics that the field has never contained to the typed text. */
export function withNewTopics({ text, seen }: TypedInterests, stored: readonly string[]): TypedInterests {
  const known = [...seen, ...readTopics(text)];
  const added = stored.filter((topic) => !known.includes(topic));
  return { text: [text.trim(), ...added].filter(Boolean).join(', '), seen: [...new Set([...seen, ...stored])] };
}

/** Lays the typed topics over the latest ones, which another device may have changed. */
export function topicsToSave(typed: TypedInterests | null, latest: readonly string[]): string[] {
  if (!typed) return [...latest];
  const topics = mergeLists(typed.seen, readTopics(typed.text), latest, (topic) => topic);
  return readTopics(topics.join(' '));
}
