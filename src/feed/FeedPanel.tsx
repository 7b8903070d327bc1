/*
 * Shows the feed page and ties together the loaded posts, the filter sheet, the interests and the
 * post menu. The state holds the applied filters, an editable draft and a load number; a new
 * number makes the query start again from the top. Edits in the sheet touch only the draft until a
 * save first stores the interests and then applies the draft, while a change of mode reloads at
 * once. The search works apart from this, on posts that are already loaded. When the user comes
 * back, the kept layout decides which posts are drawn first.
 */
import { useDeferredValue, useEffect, useEffectEvent, useRef, useState } from 'react';
import { useShallow } from 'zustand/react/shallow';
import { useToastIfLeft } from '../ui/layers/refusals';
import { messageOf } from '../core/api/api-errors';
import { type AppEvents, onAppEvent } from '../core/events';
import { useChatStore } from '../core/stores/chat-store';
import { cn } from '../ui/cn';
import { IconBtn } from '../ui/controls/IconBtn';
import { Notice } from '../ui/controls/Notice';
import { PageFrame } from '../ui/controls/PageFrame';
import { Announced } from '../ui/controls/Announced';
import { useLoadMoreSentinel } from '../ui/hooks/use-load-more-sentinel';
import { useStableCallbacks } from '../ui/hooks/use-stable-callbacks';
import { OneStop } from '../ui/layers/OneStop';
import type { MenuPoint } from '../ui/menu/context-menu-position';
import { entryOf } from '../core/text/values';
import { type FeedPost, markFeedPostOpened } from './feed-api';
import { areSameFilters, DEFAULT_FEED_FILTERS, type FeedFilters } from './feed-filters';
import { nextLoad } from './feed-state';
import { FeedCard } from './FeedCard';
import { FeedFilterSheet } from './FeedFilterSheet';
import styles from './FeedPanel.module.css';
import { FeedPostMenu } from './FeedPostMenu';
import { searchPosts, useFeed } from './use-feed';
import { useFilterSheet } from './use-filter-sheet';
import { useInterests } from './use-interests';
import { useFeedState, useKeptLayout } from './use-kept-feed';

const SENTINEL_DISTANCE = 500;
/** The number of posts drawn at once around the first visible post. The others are drawn when they come near. */
const DRAWN_AT_ONCE = 4;

interface FeedPanelProps {
  onOpenChannel: (chatId: string) => void;
}

/** Posts of public channels, selected for the user. */
export function FeedPanel({ onOpenChannel }: FeedPanelProps) {
  // The scrolling element of the page. The sheet, the kept layout and the post list share it, and
  // a reload or a tag search scrolls it to the top.
  const scroller = useRef<HTMLDivElement>(null);
  // `change` is given a complete state each time, so a partial update has to spread `state` first.
  const [state, change] = useFeedState();
  const { query, posts } = useFeed(state);
  const interests = useInterests();
  const [search, setSearch] = useState('');
  const sheet = useFilterSheet(scroller, `${state.load} ${search}`);
  const [isSaving, setIsSaving] = useState(false);
  // One text for two actions, a failed save and a failed hiding of a post. An empty string means
  // that there is nothing to report.
  const [failure, setFailure] = useState('');
  const toastIfLeft = useToastIfLeft();
  const [menu, setMenu] = useState<{ post: FeedPost; point: MenuPoint } | null>(null);

  // An entry here wins over `post.following`, which counts only for channels that the chat store
  // doesn't hold. A channel without `isMember` counts as joined, since only `false` excludes it.
  const memberships = useChannelMemberships();
  // An effect event sees the current `sheet` although the effect below subscribes only on mount. A
  // plain closure there would keep the `sheet` of the first render.
  const searchTag = useEffectEvent(({ tag }: AppEvents['chat-search-hashtag']) => {
    sheet.open();
    setSearch(tag.trim());
    scroller.current?.scrollTo({ top: 0 });
  });
  // Returns the result of `onAppEvent` as the cleanup of the effect, so the subscription ends with
  // the panel.
  useEffect(() => onAppEvent('chat-search-hashtag', (event) => searchTag(event)), []);

  // The field shows `search` at once, while the list may lag behind with the older text. This
  // keeps typing smooth when many cards must be filtered.
  const wanted = useDeferredValue(search);
  const found = searchPosts(posts, wanted);
  const { isFetching, isFetchingNextPage, hasNextPage } = query;
  // `isFetching` is also true while a further page loads. Without the second condition, the
  // loading notice for the whole feed would appear at each new page.
  const isLoading = isFetching && !isFetchingNextPage;
  // A search covers only the loaded posts. After a failure the user decides when to try again.
  const mayLoadMore = hasNextPage && !isFetching && !query.isError && wanted.trim() === '';
  const loadMore = () => void query.fetchNextPage();
  const sentinel = useLoadMoreSentinel(mayLoadMore, loadMore, posts.length, SENTINEL_DISTANCE);

  // If the posts have failed to load too, one message is enough.
  const interestsFailure = query.isLoadingError ? '' : interests.error && messageOf(interests.error, INTERESTS_FAILURE);
  // Empty texts drop out, so the page shows no message, one or both.
  const notes = [failure, interestsFailure].filter(Boolean);
  // Kept together with the layout. A failed save or a failed hiding counts too, because its text
  // stands in `notes`.
  const needsReload = isLoading || query.isError || notes.length > 0;
  const layout = useKeptLayout(scroller, { ...state, interests: interests.typed }, needsReload);

  // `findIndex` gives -1 when there is no kept place or the post is not among the found ones, and
  // the first post is used then. With a start index of 10 and `DRAWN_AT_ONCE` of 4, posts 7 to 13
  // start drawn; with 0, posts 0 to 3.
  const startIndex = Math.max(
    0,
    found.findIndex(({ id }) => id === layout.place?.postId),
  );

  /** Loads the posts from the top, with new filters or with the same ones. */
  const reload = (filters: FeedFilters, draft = filters) => {
    setFailure('');
    // Interests are loaded again only after an error.
    if (interests.error) interests.reload();
    scroller.current?.scrollTo({ top: 0 });
    // The new load number makes the posts load again even when the filters are unchanged. The
    // draft follows the filters unless the caller passes its own, as the mode buttons and the
    // refresh button do to keep unsaved edits.
    change({ filters, draft, load: nextLoad() });
  };
  const applyFilters = (filters: FeedFilters) => {
    // Equal filters need no request, so only the draft is replaced. A reset with the default
    // filters already applied thus discards the edits and leaves the posts and the scroll position
    // alone.
    if (areSameFilters(filters, state.filters)) change({ ...state, draft: filters });
    else reload(filters);
  };

  // The interests are stored before the filters are applied, so that a reload can already use
  // them. If storing fails, the filters stay unapplied and the draft keeps its edits.
  const save = async () => {
    setIsSaving(true);
    setFailure('');
    try {
      // This function still holds the state of the render in which the user clicked. The stable
      // callback reaches the current state instead.
      onSaved(await interests.save());
    } catch (error) {
      setFailure(messageOf(error, NOT_SAVED));
      toastIfLeft(NOT_SAVED, error);
    }
    // Also reached after a failure, because the catch block doesn't throw again. Otherwise the
    // buttons would stay disabled.
    setIsSaving(false);
  };

  // `onSaved` is taken out here because the remaining callbacks are spread onto each card.
  const { onSaved, ...cardCallbacks } = useStableCallbacks({
    // `state.draft` also holds changes that the user made while the interests were being saved.
    onSaved: (isWhole: boolean) => {
      applyFilters(state.draft);
      // Interests that the user has corrected meanwhile are not saved yet.
      if (isWhole) sheet.close();
    },
    onMenu: (post: FeedPost, point: MenuPoint) => setMenu({ post, point }),
    onExpand: ({ id }: FeedPost) => markOpened(id),
    onOpenChannel: ({ id, chatId }: FeedPost) => {
      // The mark is not awaited, so opening the channel doesn't wait for the service. The post
      // menu uses this callback too.
      markOpened(id);
      onOpenChannel(chatId);
    },
  });

  return (
    <PageFrame
      ref={scroller}
      narrow
      title="Лента"
      subtitle={isLoading ? 'Загружаем…' : 'лучшие посты под ваш вкус'}
      actions={
        <IconBtn
          icon="search"
          size={19}
          title="Поиск и фильтры"
          aria-expanded={sheet.isOpen}
          // The button stays marked while a search is active, even when the sheet is closed.
          aria-pressed={sheet.isOpen || search !== ''}
          onClick={sheet.isOpen ? sheet.close : sheet.open}
        />
      }
    >
      <div className={styles.feed}>
        {sheet.isOpen && (
          <FeedFilterSheet
            mode={state.filters.mode}
            onMode={(mode) => {
              // Pressing the current mode does nothing. Another mode goes into both the filters
              // and the draft: with an applied period of "all" and a drafted "week", the reload
              // still asks for "all", and "week" waits in the sheet.
              if (mode !== state.filters.mode) reload({ ...state.filters, mode }, { ...state.draft, mode });
            }}
            search={search}
            onSearch={setSearch}
            draft={state.draft}
            onChange={(patch) => change({ ...state, draft: { ...state.draft, ...patch } })}
            interests={interests.text}
            onInterests={interests.change}
            onInterestsLeft={interests.leave}
            isSaving={isSaving}
            onReload={() => reload(state.filters, state.draft)}
            onApply={() => void save()}
            onReset={() => applyFilters(DEFAULT_FEED_FILTERS)}
          />
        )}
        {notes.map((note) => (
          <p key={note} role="alert" className={cn(styles.failure, note === failure && styles.ofAction)}>
            {note}
          </p>
        ))}
        {isLoading && <Notice state="loading" title="Загружаем публикации…" />}
        {query.isLoadingError && !isFetching && (
          <Notice
            state="failed"
            title={messageOf(query.error, 'Не удалось загрузить ленту')}
            onRetry={() => reload(state.filters, state.draft)}
          />
        )}
        {query.isSuccess && posts.length === 0 && (
          <Notice state="empty" icon="globe" title="Публикаций по этим фильтрам пока нет." />
        )}
        <Announced>
          {posts.length > 0 && found.length === 0 && (
            <Notice state="empty" title="В загруженных публикациях ничего не найдено." />
          )}
        </Announced>
        <OneStop list={scroller} items="[data-feed-post]">
          {found.map((post, index) => (
            <FeedCard
              key={post.id}
              post={post}
              isFollowing={entryOf(memberships, post.chatId) ?? post.following}
              height={layout.heights.get(post.id)}
              startsUnfolded={layout.unfolded.has(post.id)}
              startsDrawn={Math.abs(index - startIndex) < DRAWN_AT_ONCE}
              {...cardCallbacks}
            />
          ))}
        </OneStop>
        <div ref={sentinel} className={styles.sentinel} />
        {isFetchingNextPage && <p className={styles.end}>Загружаем ещё…</p>}
        {query.isFetchNextPageError && !isFetching && (
          <Notice
            state="failed"
            title={messageOf(query.error, 'Не удалось загрузить следующие публикации')}
            onRetry={loadMore}
          />
        )}
        {!isFetching && !hasNextPage && found.length > 0 && (
          <p className={styles.end}>Вы посмотрели все доступные публикации</p>
        )}
      </div>
      {menu && (
        <FeedPostMenu
          {...menu}
          onOpenChannel={cardCallbacks.onOpenChannel}
          onFailure={setFailure}
          onClose={() => setMenu(null)}
        />
      )}
    </PageFrame>
  );
}

/** Whether the user is a member of each known channel. This is newer than the information in the posts. */
const useChannelMemberships = (): Readonly<Record<string, boolean>> =>
  useChatStore(
    useShallow(({ chats }) =>
      Object.fromEntries(
        chats.filter(({ kind }) => kind === 'channel').map(({ id, isMember }) => [id, isMember !== false]),
      ),
    ),
  );

/**
 * Declared below the component but set before any render reads it, because the module has run to
 * its end by then.
 */
const NOT_SAVED = 'Не удалось сохранить фильтры';
const INTERESTS_FAILURE = 'Не удалось загрузить настройки рекомендаций';

/**
 * Starts the request and returns at once. The catch handler keeps a failure from becoming an
 * unhandled rejection.
 */
function markOpened(postId: string): void {
  markFeedPostOpened(postId).catch(() => {
    // The service may show the post again.
  });
}
