/*
 * Tests the rules of the feed that are easy to break: reading typed filters and topics, merging
 * interests, combining pages, updating cached posts and keeping the state for a limited time. Most
 * cases call plain functions with fixed values. Two cases use the shared query client and import
 * `loaded-posts`, and they clear the client at the end so that no posts remain for the next test.
 */
import { InfiniteQueryObserver } from '@tanstack/react-query';
import { expect, it, vi } from 'vitest';
import { ownKey, queryClient } from '../core/api/query-client';
import { followMessages } from '../core/realtime/message-copies';
import type { Chat } from '../core/records/chat';
import { transformMessage } from '../core/records/transform-message';
import { useChatStore } from '../core/stores/chat-store';
import type { FeedPage, FeedPost } from './feed-api';
import { readMinimum, readTopics } from './feed-filters';
import { freshFeed, keepFeedState, restoreFeedState } from './feed-state';
import { mergePosts, searchPosts } from './use-feed';
import { topicsToSave, withNewTopics } from './use-interests';

// Wraps the real function, so it still works while the mock records its calls. A later test takes
// the registered callback from that record.
vi.mock('../core/realtime/message-copies', async (load) => {
  const copies = await load<{ followMessages: typeof followMessages }>();
  return { ...copies, followMessages: vi.fn(copies.followMessages) };
});

/**
 * The message is made from the same id and body, so an edit or removal of the message can be
 * matched with its post.
 */
const post = (id: string, body: string, title = 'Птицы'): FeedPost => ({
  id,
  chatId: '1',
  body,
  createdAt: '',
  following: false,
  channel: { title, login: '', avatar: null },
  message: transformMessage({ id, body }, null),
});
const page = (...posts: FeedPost[]): FeedPage => ({ posts, nextCursor: null, hasMore: false });

// "#Музыка" and "музыка" become one topic, "a" is shorter than two characters, and "новости" would
// be the sixth.
it('takes the first five topics from the typed text', () => {
  expect(readTopics('#Музыка, музыка, IT, a, спорт, кино, игры, новости')).toEqual([
    'музыка',
    'it',
    'спорт',
    'кино',
    'игры',
  ]);
  // Only commas and spaces separate topics, so "кино;театр" and "сад." fail the pattern as whole
  // words. One leading # is removed, which leaves "#мёд" invalid.
  expect(readTopics('кино;театр сад. лес_2 ##мёд')).toEqual(['лес_2']);
  expect(['', '-5', '12.7', 'много', '2000000'].map(readMinimum)).toEqual([0, 0, 12, 0, 1_000_000]);
});

it('merges typed interests with stored ones that load later', () => {
  const stored = ['кино', 'лес'];
  // "лес" stands in the field already, so only "кино" is added. Both count as seen from then on.
  const typed = withNewTopics({ text: ' #Сад, лес ', seen: [] }, stored);
  expect(typed).toEqual({ text: '#Сад, лес, кино', seen: stored });
  // The user has deleted "лес" and "кино" from the field. As they are in `seen`, the stored list
  // must not bring them back.
  expect(withNewTopics({ ...typed, text: 'сад' }, stored).text).toBe('сад');
});

// In each typed case the field has once contained "кино" and "лес". In the first, "лес" is missing
// from the text, so the user deleted it, while "чай" was never seen and must be kept. In the
// second, "кино" is gone from the latest list, so it is dropped although it is still typed.
it.each([
  ['another device has changed others', 'кино, сад', ['кино', 'лес', 'чай'], 'кино сад чай'],
  ['another device has deleted one that stands in the field', 'кино, лес, сад', ['лес'], 'лес сад'],
  ['the last save has arrived, but not its answer', 'кино, сад', ['кино', 'сад'], 'кино сад'],
  ['the field is full', 'а1, а2, а3, а4, а5', ['кино', 'лес', 'чай'], 'а1 а2 а3 а4 а5'],
  ['nothing was typed', null, ['чай'], 'чай'],
])('saves the typed interests when %s', (_case, text, latest, saved) => {
  const typed = text === null ? null : { text, seen: ['кино', 'лес'] };
  expect(topicsToSave(typed, latest).join(' ')).toBe(saved);
});

it('shows a repeated post once, and finds posts by text and channel', () => {
  const posts = mergePosts([
    page(post('1', 'старый текст'), post('2', 'Ёж')),
    page(post('3', 'Лось'), post('1', 'новый')),
  ]);
  // Post 1 comes twice: it keeps its first position but takes the body of the later page.
  expect(posts.map(({ id, body }) => id + body)).toEqual(['1новый', '2Ёж', '3Лось']);
  // The query is trimmed and compared without regard to case.
  expect(searchPosts(posts, ' ёЖ ').map(({ id }) => id)).toEqual(['2']);
  // No body contains this word. It matches the default channel title of the three posts.
  expect(searchPosts(posts, 'птицы')).toHaveLength(3);
});

it('keeps a post hidden when it was hidden while the next page was loading', async () => {
  vi.stubGlobal('window', new EventTarget());
  const { dropPost } = await import('./loaded-posts');
  const pages = [page(post('1', ''), post('2', '')), page(post('3', ''))];
  const feed = new InfiniteQueryObserver(queryClient, {
    queryKey: ownKey('feed', 1),
    queryFn: async ({ pageParam }) => pages[pageParam] as FeedPage,
    initialPageParam: 0,
    // The page parameter is an index into `pages`: 0 comes first, and this makes 1 the next.
    getNextPageParam: () => 1,
  });
  const stop = feed.subscribe(() => {});
  await feed.refetch();
  // Not awaited yet, so that `dropPost` runs while the second page is still loading. The arriving
  // page must not bring post 1 back.
  const loading = feed.fetchNextPage();
  dropPost('1');
  await loading;
  await expect
    .poll(() => mergePosts(feed.getCurrentResult().data?.pages ?? []).map(({ id }) => id))
    .toEqual(['2', '3']);
  stop();
  queryClient.clear();
});

it('corrects and removes posts with their messages, but not those of a channel that the user leaves', async () => {
  vi.stubGlobal('window', new EventTarget());
  await import('./loaded-posts');
  const { upsertChat, removeMessage, removeChat } = useChatStore.getState();
  upsertChat({ id: '1', kind: 'channel' } as Chat);
  const queryKey = ownKey('feed', 1);
  // Fills the cache directly, so this test needs no request.
  queryClient.setQueryData(queryKey, { pages: [page(post('1', 'Завтра'), post('2', 'Ёж'))], pageParams: [null] });
  const shown = () =>
    queryClient.getQueryData<{ pages: FeedPage[] }>(queryKey)?.pages[0]?.posts.map(({ body }) => body);
  const edited = transformMessage({ id: 1, body: 'Сегодня' }, null);
  // Calls the first callback that was given to `followMessages`, as if an edit had just arrived.
  vi.mocked(followMessages).mock.calls[0]?.[0]({ chatId: '1', edited, isGone: () => false });
  expect(shown()).toEqual(['Сегодня', 'Ёж']);
  removeMessage('1', '2');
  await expect.poll(shown).toEqual(['Сегодня']);
  removeChat('1');
  // Waits one timer turn, so that a wrong removal would have time to happen. Polling would prove
  // nothing here, because the expected value is already there.
  await new Promise((resolve) => setTimeout(resolve));
  expect(shown()).toEqual(['Сегодня']);
  queryClient.clear();
});

it('keeps the feed for five minutes, and only for the same user', () => {
  const state = {
    ...freshFeed(),
    userId: null,
    interests: null,
    place: null,
    heights: new Map(),
    unfolded: new Set<string>(),
    needsReload: false,
  };
  keepFeedState(state, 1000);
  // Saved at 1000 and read at 301,000, the state is exactly 300,000 ms old, which is still
  // allowed. One millisecond more is too old.
  expect(restoreFeedState(301_000)).toMatchObject({ load: state.load });
  expect(restoreFeedState(301_001)).toBeNull();
  // The expired read above has also cleared the kept state, so even a time within the limit finds
  // nothing.
  expect(restoreFeedState(1000)).toBeNull();
  // Kept under a user id that is not the one signed in, so its age doesn't matter.
  keepFeedState({ ...state, userId: '7' }, 1000);
  expect(restoreFeedState(1000)).toBeNull();
});
