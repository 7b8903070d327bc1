import { useMemo, useState } from 'react';
import { groupStories } from '../feed/stories/story-state';
import { preloadStories } from '../feed/stories/use-stories';
import { readLocalValue, storeLocalValue } from '../platform/browser/local-storage';
import { lateExtra } from '../ui/layers/late';
import type { ChatListHeaderProps } from './ChatListHeader';

const StoriesStrip = lateExtra(() => import('../feed/stories/StoriesStrip').then((module) => module.StoriesStrip));

/**
 * The number of people with stories on the last visit. The header reserves room for them, so that the chats do not move
 * when the stories load.
 */
const COUNT_KEY = 'chat:story-authors';

let wishes = 0;

/** The stories of friends for the header, if the user wants them. */
export function useHeaderStories(isEnabled: boolean): ChatListHeaderProps['stories'] {
  const [counted, setCounted] = useState<number | null>(null);
  const [createSignal, setCreateSignal] = useState(0);

  return useMemo(() => {
    if (!isEnabled) return undefined;
    const authorCount = counted ?? (Number(readLocalValue(COUNT_KEY)) || 0);
    const handleCount = (count: number) => {
      setCounted(count);
      keepAuthorCount(count);
    };
    return {
      content: <StoriesStrip mode="header" createSignal={createSignal} onAuthorCountChange={handleCount} />,
      authorCount,
      onCreate: () => setCreateSignal((wishes += 1)),
    };
  }, [isEnabled, counted, createSignal]);
}

/** Asks for the stories before their strip has loaded. */
export async function preloadAuthorCount(): Promise<void> {
  keepAuthorCount(groupStories(await preloadStories()).length);
}

const keepAuthorCount = (count: number) => storeLocalValue(COUNT_KEY, count > 0 ? String(count) : null);
