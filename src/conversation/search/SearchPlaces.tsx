/** Where the search and the filter by days appear in the open chat. Their code loads at the first use. */

import { useEffect, useRef } from 'react';
import { useStore } from 'zustand';
import { onAppEvent } from '../../core/events';
import { late, Nothing } from '../../ui/layers/late';
import { useDismissKeys } from '../../ui/layers/use-dismiss-keys';
import { useReturningFocus } from '../../ui/layers/use-focus-inside';
import { closeSearch, useConversationState } from '../view/conversation-state';
import type { ConversationView } from '../view/conversation-view';
import { SearchField } from './SearchField';
import styles from './ConversationSearchBar.module.css';

const ConversationSearchBar = late(
  () => import('./ConversationSearchBar').then((module) => module.ConversationSearchBar),
  WaitingSearchBar,
);
const DateFilterBar = late(() => import('./DateFilterBar').then((module) => module.DateFilterBar), Nothing);

/** The search bar below the header. A press on a hashtag opens it too. */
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

/** Escape closes the search even before its code has loaded. The focus then returns to where it was. */
function OpenSearch({ view }: { view: ConversationView }) {
  const place = useRef<HTMLDivElement>(null);
  useDismissKeys(() => closeSearch(view.state));
  useReturningFocus(place);
  return (
    <div ref={place}>
      <ConversationSearchBar view={view} />
    </div>
  );
}

/** The bar over the end of the messages while only some days are shown. */
export function DateFilterPlace({ view }: { view: ConversationView }) {
  const isFiltered = useStore(view.dates.state, ({ range }) => range !== null);
  const isThreadOpen = useStore(view.comments.state, ({ postId }) => postId !== null);
  return isFiltered && !isThreadOpen && <DateFilterBar view={view} />;
}

/** Takes the user's first letters while the code loads. Otherwise they would go into the composer. */
function WaitingSearchBar({ view }: { view: ConversationView }) {
  return (
    <search className={styles.bar}>
      <SearchField view={view} />
    </search>
  );
}
