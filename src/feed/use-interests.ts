import { useQuery } from '@tanstack/react-query';
import { useState } from 'react';
import { ownKey, queryClient } from '../core/api/query-client';
import { type FeedInterests, getFeedInterests, putFeedInterests } from './feed-api';
import { readTopics } from './feed-filters';

const loadOptions = () => ({
  queryKey: ownKey('feed-interests'),
  queryFn: ({ signal }: { signal: AbortSignal }) => getFeedInterests(signal),
});

interface Typed {
  text: string;
  /** Whether the field already contained the known topics. */
  isWhole: boolean;
}

/** The user's interests as editable text. Topics that load while the user is typing are added later. */
export function useInterests() {
  const { data, error, refetch } = useQuery({ ...loadOptions(), refetchOnWindowFocus: false });
  const [typed, setTyped] = useState<Typed | null>(null);

  const save = async () => {
    const known = data ?? (await queryClient.fetchQuery<FeedInterests>(loadOptions()));
    const topics = readTopics(mergeInterests(typed, known.topics));
    const saved = await putFeedInterests({ topics, demographicsEnabled: known.demographicsEnabled });
    queryClient.setQueryData(ownKey('feed-interests'), { ...saved, topics });
    setTyped(null);
  };

  return {
    text: typed?.text ?? mergeInterests(null, data?.topics ?? []),
    change: (text: string) => setTyped({ text, isWhole: typed?.isWhole ?? data !== undefined }),
    /**
     * The known topics are added when the user leaves the field, because the text must not change while the user types.
     */
    leave: () => {
      if (typed && data) setTyped({ text: mergeInterests(typed, data.topics), isWhole: true });
    },
    save,
    error,
    reload: () => void refetch(),
  };
}

export function mergeInterests(typed: Typed | null, known: readonly string[]): string {
  if (typed?.isWhole) return typed.text;
  const written = readTopics(typed?.text ?? '');
  const missing = known.filter((topic) => !written.includes(topic));
  return [typed?.text.trim(), ...missing].filter(Boolean).join(', ');
}
