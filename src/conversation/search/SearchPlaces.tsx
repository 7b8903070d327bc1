/** The places of the search and of the filter by days in the open chat. Their code comes with their first use. */

import { useEffect, useLayoutEffect, useState } from 'react';
import { useStore } from 'zustand';
import { onAppEvent } from '../../core/events';
import { late, Nothing } from '../../ui/layers/late';
import { useDismissKeys } from '../../ui/layers/use-dismiss-keys';
import { returnFocus } from '../../ui/layers/use-focus-inside';
import { closeSearch, useConversationState } from '../view/conversation-state';
import type { ConversationView } from '../view/conversation-view';
import { SearchField } from './SearchField';
import styles from './ConversationSearchBar.module.css';

const ConversationSearchBar = late(
  () => import('./ConversationSearchBar').then((module) => module.ConversationSearchBar),
  WaitingSearchBar,
);
const DateFilterBar = late(() => import('./DateFilterBar').then((module) => module.DateFilterBar), Nothing);

/** Below the header. A hashtag opens it too. */
export function SearchPlace({ view }: { view: ConversationView }) {
  const isOpen = useConversationState(view.state, ({ isSearchOpen }) => isSearchOpen);
  useEffect(
    () =>
      onAppEvent('chat-search-hashtag', ({ tag }) => {
        if (tag.trim()) view.state.setState({ isSearchOpen: true, searchQuery: tag.trim() });
      }),
    [view],
  );
  return isOpen && <OpenSearch view={view} />;
}

/** Closes by Escape also before its code is there, and gives the keyboard back to where it was. */
function OpenSearch({ view }: { view: ConversationView }) {
  const [opener] = useState(() => document.activeElement);
  useDismissKeys(() => closeSearch(view.state));
  useLayoutEffect(() => () => returnFocus(opener, document.activeElement?.closest('search') ?? null), [opener]);
  return <ConversationSearchBar view={view} />;
}

/** Over the end of the messages. */
export function DateFilterPlace({ view }: { view: ConversationView }) {
  const isFiltered = useStore(view.dates.state, ({ range }) => range !== null);
  const isThreadOpen = useStore(view.comments.state, ({ postId }) => postId !== null);
  return isFiltered && !isThreadOpen && <DateFilterBar view={view} />;
}

/** Who opens the search types at once, and not into the message below. */
function WaitingSearchBar({ view }: { view: ConversationView }) {
  return (
    <search className={styles.bar}>
      <SearchField view={view} />
    </search>
  );
}
