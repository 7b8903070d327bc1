import { useQuery } from '@tanstack/react-query';
import { useState } from 'react';
import { ownKey, queryClient } from '../core/api/query-client';
import { type FeedInterests, getFeedInterests, putFeedInterests } from './feed-api';
import { readTopics } from './feed-filters';

const loadOptions = () => ({
  queryKey: ownKey('feed-interests'),
  queryFn: ({ signal }: { signal: AbortSignal }) => getFeedInterests(signal),
});

/** The topics that the user likes, as a text to edit. What is written before they have come joins them. */
export function useInterests() {
  const { data, error, refetch } = useQuery({ ...loadOptions(), refetchOnWindowFocus: false });
  /** What the user has typed, and whether the known topics stood there already. */
  const [typed, setTyped] = useState<{ text: string; isWhole: boolean } | null>(null);
  const text = textOf(typed, data);

  const save = async () => {
    const known = data ?? (await queryClient.fetchQuery<FeedInterests>(loadOptions()));
    const topics = readTopics(textOf(typed, known));
    const saved = await putFeedInterests({ topics, demographicsEnabled: known.demographicsEnabled });
    queryClient.setQueryData(ownKey('feed-interests'), { ...saved, topics });
    setTyped(null);
  };

  return {
    text,
    change: (next: string) => setTyped({ text: next, isWhole: data !== undefined }),
    save,
    error,
    reload: () => void refetch(),
  };
}

export function textOf(typed: { text: string; isWhole: boolean } | null, known: FeedInterests | undefined): string {
  const topics = known?.topics ?? [];
  if (!typed) return topics.join(', ');
  if (typed.isWhole || !known) return typed.text;
  const written = readTopics(typed.text);
  return [typed.text.trim(), ...topics.filter((topic) => !written.includes(topic))].filter(Boolean).join(', ');
}
