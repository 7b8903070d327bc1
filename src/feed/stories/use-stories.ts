import { useQuery } from '@tanstack/react-query';
import { useEffect } from 'react';
import { ownKey, queryClient, readAnew } from '../../core/api/query-client';
import { keepStories, readKeptStories } from './kept-stories';
import { storiesApi, type Story } from './stories-api';
import { markSeen, readSeenStories, rememberSeenStory, SEEN_STORIES_KEY } from './story-state';

const REFRESH_MS = 60_000;
const NONE: readonly Story[] = [];

/** The current stories. With `isHeld` nothing is reloaded, because the user is watching or creating a story. */
export function useStories(isHeld: boolean) {
  const { data = NONE, isSuccess } = useQuery({
    queryKey: ownKey('stories'),
    queryFn: ({ signal }) => loadStories(signal),
    initialData: readKeptStories,
    initialDataUpdatedAt: 0,
    refetchInterval: !isHeld && REFRESH_MS,
    refetchOnWindowFocus: !isHeld,
    refetchOnReconnect: !isHeld,
  });
  useEffect(() => {
    // Other tabs may have marked stories as seen.
    const handleStorage = ({ key }: StorageEvent) => {
      if (key === SEEN_STORIES_KEY) changeStories(markSeenHere);
    };
    window.addEventListener('storage', handleStorage);
    return () => window.removeEventListener('storage', handleStorage);
  }, []);
  return { stories: data, isLoaded: isSuccess };
}

export const storiesOnScreen = (): readonly Story[] => queryClient.getQueryData(ownKey('stories')) ?? NONE;

/** Asks for the stories before their strip has loaded. */
export const preloadStories = (): Promise<readonly Story[]> =>
  queryClient.fetchQuery({ queryKey: ownKey('stories'), queryFn: ({ signal }) => loadStories(signal) });

export const reloadStories = (): Promise<void> => readAnew(ownKey('stories'));

/** Marks a story as seen on this device, and tells the author. */
export function markStorySeen(story: Story): void {
  rememberSeenStory(story);
  void storiesApi.markStoryViewed(story.id);
  changeStories((stories) => markSeen(stories, new Set([story.id])));
}

async function loadStories(signal: AbortSignal): Promise<readonly Story[]> {
  const stories = await storiesApi.getStories(signal);
  keepStories(stories);
  // Read after the request, because the user may have seen stories in the meantime.
  return markSeenHere(stories);
}

const markSeenHere = (stories: readonly Story[]) => markSeen(stories, readSeenStories());

const changeStories = (change: (stories: readonly Story[]) => readonly Story[]) =>
  queryClient.setQueryData<readonly Story[]>(ownKey('stories'), (stories) => stories && change(stories));
