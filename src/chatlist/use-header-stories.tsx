import { useMemo, useState } from 'react';
import { readLocalValue, storeLocalValue } from '../platform/local-storage';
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
  const [authorCount, setAuthorCount] = useState(() => Number(readLocalValue(COUNT_KEY)) || 0);
  const [createSignal, setCreateSignal] = useState(0);

  return useMemo(() => {
    if (!isEnabled) return undefined;
    const handleCount = (count: number) => {
      setAuthorCount(count);
      storeLocalValue(COUNT_KEY, count > 0 ? String(count) : null);
    };
    return {
      content: <StoriesStrip mode="header" createSignal={createSignal} onAuthorCountChange={handleCount} />,
      authorCount,
      onCreate: () => setCreateSignal((wishes += 1)),
    };
  }, [isEnabled, authorCount, createSignal]);
}
