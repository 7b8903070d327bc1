import { createStore, type StoreApi } from 'zustand/vanilla';
import type { MessagesPage } from '../../core/api/message-pages';
import type { Message } from '../../core/records/message';
import { compareMessageIds, isNumericId } from '../../core/text/ids';
import { addStretch, type Stretch } from './loaded-stretches';

export interface PageSource {
  loadBefore: (cursor: string) => Promise<MessagesPage>;
  loadAround: (messageId: string) => Promise<MessagesPage>;
  /** What of the history is loaded, oldest first. */
  messages: () => readonly Message[];
  show: (page: MessagesPage) => void;
}

export interface PagesState {
  stretches: readonly Stretch[];
  /** An older page is on its way to the screen. */
  loadingMore: boolean;
}

/** From which side the reader comes to a gap. */
export type GapSide = 'older' | 'newer';

/**
 * Loads a history piece by piece: what lies before its oldest loaded message, and what is missing after a jump. It is
 * told of every page that others bring, so that it knows where to go on.
 */
export function createLoadedPages(source: PageSource) {
  const state: StoreApi<PagesState> = createStore(() => ({ stretches: [], loadingMore: false }));
  let ahead: { cursor: string; page: Promise<MessagesPage> } | null = null;
  let olderLoad: Promise<boolean> | null = null;
  let gapLoad: Promise<void> | null = null;
  /** Changes when the history does: answers that were asked for before are dropped. */
  let history = {};

  const stretches = () => state.getState().stretches;
  const oldestCursor = () => stretches()[0]?.cursor ?? null;
  const add = (stretch: Stretch) => state.setState({ stretches: addStretch(stretches(), stretch) });

  /** Notes a page before it is shown: the one before a cursor, or the newest one. */
  const notePage = (page: MessagesPage, cursor: string | null) =>
    cursor === null ? noteNewest(page) : noteBefore(page, cursor);

  const noteNewest = ({ messages, prevCursor }: MessagesPage) => {
    const range = rangeOf(messages);
    if (!range) return;
    // What was loaded so far may end long before the page.
    const newestId = lastLoadedBefore(source.messages(), range.oldestId);
    const known = stretches().map((stretch) => (newestId && !stretch.newestId ? { ...stretch, newestId } : stretch));
    state.setState({ stretches: addStretch(known, { ...range, newestId: null, cursor: prevCursor }) });
  };

  const noteBefore = ({ messages, prevCursor }: MessagesPage, cursor: string) => {
    const next = stretches().find((stretch) => stretch.cursor === cursor);
    const range = rangeOf(messages);
    if (range) {
      add({ oldestId: range.oldestId, newestId: next?.oldestId ?? range.newestId, cursor: prevCursor });
      return;
    }
    // A cursor that leads to itself is the start of the history.
    const left = prevCursor === cursor ? null : prevCursor;
    state.setState({ stretches: stretches().map((one) => (one === next ? { ...one, cursor: left } : one)) });
  };

  /** Notes the page around a message, which may lie far from everything else that is loaded. */
  const noteContext = ({ messages, prevCursor }: MessagesPage) => {
    const range = rangeOf(messages);
    if (range) add({ ...range, cursor: prevCursor });
  };

  const prefetchOlder = () => {
    const cursor = oldestCursor();
    if (!cursor || ahead?.cursor === cursor) return;
    const page = source.loadBefore(cursor);
    ahead = { cursor, page };
    page.catch(() => {
      if (ahead?.page === page) ahead = null;
    });
  };

  /** Goes back until there is something new to see; what was read on an earlier visit may still be loaded. */
  const loadOlderPages = async (): Promise<boolean> => {
    const current = history;
    for (let cursor = oldestCursor(); cursor; cursor = oldestCursor()) {
      prefetchOlder();
      const page = await ahead?.page;
      if (!page || history !== current) return false;
      const loaded = new Set(source.messages().map(({ id }) => id));
      const hasNews = page.messages.some(({ id }) => !loaded.has(id));
      notePage(page, cursor);
      source.show(page);
      prefetchOlder();
      if (hasNews) return true;
    }
    return false;
  };

  /** True when there was more to show. A failed page is asked for again by the next call. */
  const loadMore = (): Promise<boolean> => {
    if (!olderLoad && oldestCursor()) {
      state.setState({ loadingMore: true });
      const load = loadOlderPages()
        .catch(() => false)
        .finally(() => {
          if (olderLoad !== load) return;
          olderLoad = null;
          state.setState({ loadingMore: false });
        });
      olderLoad = load;
    }
    return olderLoad ?? Promise.resolve(false);
  };

  /** Loads what is missing before a stretch, beginning on the side from which the reader comes. */
  const fillGap = (oldestId: string, side: GapSide): Promise<void> => {
    gapLoad ??= fill(oldestId, side)
      .catch(() => {
        // The reader who comes back to the gap tries again.
      })
      .finally(() => {
        gapLoad = null;
      });
    return gapLoad;
  };

  const fill = async (oldestId: string, side: GapSide) => {
    const current = history;
    const index = stretches().findIndex((stretch) => stretch.oldestId === oldestId);
    const older = stretches()[index - 1];
    const cursor = stretches()[index]?.cursor;
    if (!older?.newestId || !cursor) return;
    // The message to read on from may have been deleted: then the gap is closed from its other end.
    const after = side === 'older' ? await source.loadAround(older.newestId).catch(() => null) : null;
    const goesOn = after?.messages.at(-1)?.id !== older.newestId;
    const page = after && goesOn ? after : await source.loadBefore(cursor);
    if (history !== current) return;
    if (page === after) noteContext(page);
    else notePage(page, cursor);
    source.show(page);
  };

  /** Forgets everything, for another history. */
  const reset = () => {
    history = {};
    ahead = null;
    olderLoad = null;
    state.setState({ stretches: [], loadingMore: false });
  };

  return { state, notePage, noteContext, prefetchOlder, loadMore, fillGap, reset };
}

/** Whether there are messages before the oldest loaded one. */
export const hasOlderPages = ({ stretches }: PagesState): boolean => Boolean(stretches[0]?.cursor);

/** The message after which others may be missing before the page that begins with `oldestId`; null if none can be. */
function lastLoadedBefore(loaded: readonly Message[], oldestId: string): string | null {
  if (loaded.some(({ id }) => id === oldestId)) return null;
  const last = loaded.findLast(({ id }) => isNumericId(id) && compareMessageIds(id, oldestId) < 0);
  return last?.id ?? null;
}

function rangeOf(messages: readonly Message[]) {
  const ids = messages
    .map(({ id }) => id)
    .filter(isNumericId)
    .sort(compareMessageIds);
  const [oldestId] = ids;
  const newestId = ids.at(-1);
  return oldestId && newestId ? { oldestId, newestId } : null;
}
