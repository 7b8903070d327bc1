import { useQuery } from '@tanstack/react-query';
import { ownKey, queryClient } from '../../core/api/query-client';
import { storiesApi, type Story } from './stories-api';
import { readSeenStories, rememberSeenStory } from './story-state';

const REFRESH_MS = 60_000;
const NONE: readonly Story[] = [];

/** The stories there are. Nothing is loaded while `isHeld`: somebody looks at one, or makes one. */
export function useStories(isHeld: boolean) {
  const { data = NONE, isSuccess } = useQuery({
    queryKey: ownKey('stories'),
    queryFn: ({ signal }) => loadStories(signal),
    refetchInterval: !isHeld && REFRESH_MS,
    refetchOnWindowFocus: !isHeld,
    refetchOnReconnect: !isHeld,
  });
  return { stories: data, isLoaded: isSuccess };
}

export const reloadStories = (): Promise<void> => queryClient.invalidateQueries({ queryKey: ownKey('stories') });

/** Remembers here and tells the author. */
export function markStorySeen(story: Story): void {
  rememberSeenStory(story);
  void storiesApi.markStoryViewed(story.id);
  queryClient.setQueryData<readonly Story[]>(ownKey('stories'), (stories) =>
    stories?.map((one) => (one.id === story.id && !one.seen ? { ...one, seen: true } : one)),
  );
}

async function loadStories(signal: AbortSignal): Promise<readonly Story[]> {
  const stories = await storiesApi.getStories(signal);
  // Afterwards: some may have been seen meanwhile.
  const seenHere = readSeenStories();
  return stories.map((story) => (seenHere.has(story.id) ? { ...story, seen: true } : story));
}
