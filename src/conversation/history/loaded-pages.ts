import { createStore, type StoreApi } from 'zustand/vanilla';
import { isRefused } from '../../core/api/api-errors';
import type { MessagesPage } from '../../core/api/message-pages';
import { isRecent } from '../../core/is-recent';
import { moment } from '../../core/moment';
import { nextChance, retryDelay } from '../../core/on-return';
import type { Message } from '../../core/records/message';
import { compareMessageIds, isNumericId, newestMessageId } from '../../core/text/ids';
import { addStretch, endAt, isWithin, rangeOf, type Stretch } from './loaded-stretches';
import { createOutdatedMessages } from './outdated-messages';

interface PageSource {
  loadBefore: (cursor: string) => Promise<MessagesPage>;
  loadAround: (messageId: string) => Promise<MessagesPage>;
  /** The loaded messages of the history, oldest first. */
  messages: () => readonly Message[];
  show: (page: MessagesPage) => void;
  /** Takes away a message that the service no longer has. */
  remove: (messageId: string) => void;
  /** Takes old messages off this device. The service still has them. */
  forget: (isOld: (messageId: string) => boolean) => void;
}

export interface PagesState {
  /** A new array tells the list to look at what is missing near the reader. */
  stretches: readonly Stretch[];
  /** Whether an older page is being loaded. */
  loadingMore: boolean;
}

/** Nobody remembers for longer what has changed in a page since. */
const AHEAD_MAX_AGE_MS = 60_000;

/** The side from which the reader reaches a gap. */
type GapSide = 'older' | 'newer';

/**
 * Loads a history piece by piece: the messages before the oldest loaded one, and the missing ones after a jump. Pages
 * that were loaded elsewhere are noted here too, since the next request depends on them.
 */
export function createLoadedPages(source: PageSource) {
  const state: StoreApi<PagesState> = createStore(() => ({ stretches: [], loadingMore: false }));
  let ahead: { cursor: string; page: Promise<MessagesPage>; at: number } | null = null;
  let olderLoad: Promise<boolean> | null = null;
  let gapLoad: Promise<void> | null = null;
  /** One for all failures: each look may bring the next failure. */
  let nextLook: Promise<void> | null = null;
  /** How many looks in a row have failed. */
  let failures = 0;
  /** Replaced when another history is shown. Answers to requests from before that are dropped. */
  let history = {};
  let doubtedAt = moment();
  /** The last message of the newest page when it was last read. */
  let newestReadId = '0';

  const stretches = () => state.getState().stretches;
  const oldestCursor = () => stretches()[0]?.cursor ?? null;
  const add = (stretch: Stretch) => state.setState({ stretches: addStretch(stretches(), stretch) });

  const lookAgain = () => {
    nextLook = null;
    state.setState({ stretches: [...stretches()] });
  };
  /** After a failure, the reader may have nothing to scroll. So the list looks again by itself. */
  const orLookAgain = (page: Promise<MessagesPage>): Promise<MessagesPage> => {
    page.then(
      () => (failures = 0),
      (error) => {
        if (!isRefused(error)) nextLook ??= nextChance(retryDelay((failures += 1))).then(lookAgain);
      },
    );
    return page;
  };
  const loadBefore = (cursor: string) => orLookAgain(source.loadBefore(cursor));
  const loadAround = (messageId: string) => orLookAgain(source.loadAround(messageId));

  /** Whether events may have been missed since a page was asked for. */
  const isLate = ({ askedAt }: MessagesPage): boolean => askedAt !== undefined && askedAt < doubtedAt;

  /** Notes a page before it is shown. The cursor is null for the newest page. */
  const notePage = (page: MessagesPage, cursor: string | null) => {
    if (!isLate(page)) outdated.noteRead(page.messages, { isNewest: cursor === null });
    if (cursor === null) notePart(page, !isLate(page));
    else noteBefore(page, cursor);
  };

  /** Notes a page that may begin long after the messages that were loaded before. Later messages continue an open one. */
  const notePart = ({ messages, prevCursor }: MessagesPage, isOpen: boolean) => {
    const range = rangeOf(messages);
    if (!range) return;
    const loaded = new Set(source.messages().map(({ id }) => id));
    const missed = messages.find(({ id }) => !loaded.has(id) && isWithin(stretches(), id));
    const known = missed ? endAt(stretches(), lastInPlace(missed.id)) : stretches();
    if (isOpen) newestReadId = range.newestId;
    const newestId = isOpen ? null : range.newestId;
    state.setState({ stretches: addStretch(known, { ...range, newestId, cursor: prevCursor }) });
  };

  /**
   * The last message that surely follows the others, of all or of those before a missed one. Own messages can be sent while
   * those of others do not arrive, so only a page tells what is before them.
   */
  const lastInPlace = (missedId?: string): string => {
    const isInPlace = ({ id, from }: Message) =>
      from !== 'me' && (!missedId || (isNumericId(id) && compareMessageIds(id, missedId) < 0));
    return newestMessageId([{ id: newestReadId }, ...source.messages().filter(isInPlace)]) ?? newestReadId;
  };

  const noteBefore = ({ messages, prevCursor }: MessagesPage, cursor: string) => {
    const next = stretches().find((stretch) => stretch.cursor === cursor);
    const range = rangeOf(messages);
    if (range) {
      add({ oldestId: range.oldestId, newestId: next?.oldestId ?? range.newestId, cursor: prevCursor });
      return;
    }
    // A cursor that leads to itself marks the start of the history.
    const left = prevCursor === cursor ? null : prevCursor;
    state.setState({ stretches: stretches().map((one) => (one === next ? { ...one, cursor: left } : one)) });
  };

  /** Notes the page around a message. This page may be far from all other loaded messages. */
  const noteContext = (page: MessagesPage) => {
    const loaded = source.messages().filter(({ id }) => isNumericId(id));
    notePart(page, false);
    const end = rangeOf(page.messages)?.newestId;
    if (!end || loaded.some(({ id }) => id === end)) return;
    // What an earlier visit has left belongs to no stretch. Without one, nobody would see the gap before it.
    const next = loaded.find(({ id }) => compareMessageIds(id, end) > 0);
    if (next && !isWithin(stretches(), next.id)) add({ oldestId: next.id, newestId: next.id, cursor: undefined });
  };

  const outdated = createOutdatedMessages({
    ...source,
    loadAround,
    show: (page) => {
      noteContext(page);
      source.show(page);
    },
  });

  const prefetchOlder = () => {
    const cursor = oldestCursor();
    if (!cursor || (ahead?.cursor === cursor && isRecent(ahead.at, AHEAD_MAX_AGE_MS))) return;
    const page = loadBefore(cursor);
    ahead = { cursor, page, at: Date.now() };
    page.catch(() => {
      if (ahead?.page === page) ahead = null;
    });
  };

  /** Loads pages until one has a new message. The first ones may hold only messages from an earlier visit. */
  const loadOlderPages = async (): Promise<boolean> => {
    const current = history;
    for (let cursor = oldestCursor(); cursor; cursor = oldestCursor()) {
      prefetchOlder();
      const asked = ahead;
      const page = await asked?.page;
      if (!page || history !== current) return false;
      // The device was away meanwhile, so this page may be outdated.
      if (ahead !== asked) continue;
      const loaded = new Set(source.messages().map(({ id }) => id));
      const hasNews = page.messages.some(({ id }) => !loaded.has(id));
      notePage(page, cursor);
      source.show(page);
      prefetchOlder();
      if (hasNews) return true;
    }
    return false;
  };

  /** Returns true when there were more messages. After a failure, the next call tries again. */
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

  /** Loads messages that are missing before a stretch, starting on the reader's side. */
  const fillGap = (oldestId: string, side: GapSide): Promise<void> => {
    gapLoad ??= fill(oldestId, side)
      .catch(() => {
        // The next attempt comes when the reader reaches the gap again.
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
    if (!older?.newestId || cursor === null) return;
    // The last message before the gap may have been deleted. Then the gap is filled from its newer end.
    const after = side === 'older' ? await loadAround(older.newestId).catch(() => null) : null;
    const goesOn = after?.messages.at(-1)?.id !== older.newestId;
    const before = () => (cursor ? loadBefore(cursor) : loadAround(oldestId));
    const page = after && goesOn ? after : await before();
    if (history !== current) return;
    if (page === after || !cursor) {
      noteContext(page);
      if (!isLate(page)) outdated.noteRead(page.messages);
    } else notePage(page, cursor);
    source.show(page);
  };

  /**
   * Call this when events may have been missed. Until the newest page has come, nobody knows what follows the last loaded
   * message.
   */
  const doubtAll = () => {
    outdated.doubtAll();
    doubtedAt = moment();
    ahead = null;
    state.setState({ stretches: endAt(stretches(), lastInPlace()) });
  };

  /** From this message to the newest one, none is missing. Null while nobody knows. */
  const wholeFrom = (): string | null => {
    const newest = stretches().at(-1);
    return newest?.newestId === null ? newest.oldestId : null;
  };

  /** Reads messages near the reader again that may have changed while the device was away, the first ones first. */
  const refresh = (nearbyIds: () => readonly string[]) => {
    // The other loads may bring them too.
    if (!olderLoad && !gapLoad) void outdated.refresh(nearbyIds);
  };

  /**
   * Forgets everything, since another history will be shown. Nobody will know of the gaps then, so the messages before the
   * newest stretch go. So do those after it, if it was doubted and no newest page has come since.
   */
  const reset = () => {
    const parts = stretches();
    const newest = parts.findLastIndex((part) => isWithin([part], newestReadId));
    const before = (newest < 0 ? parts.at(-1) : parts[newest - 1])?.newestId;
    const end = parts[newest]?.newestId;
    if (before) source.forget((id) => compareMessageIds(id, before) <= 0);
    if (end) source.forget((id) => compareMessageIds(id, end) > 0);
    history = {};
    outdated.doubtAll();
    ahead = null;
    olderLoad = null;
    state.setState({ stretches: [], loadingMore: false });
  };

  return {
    state,
    notePage,
    noteContext,
    prefetchOlder,
    loadMore,
    fillGap,
    refresh,
    doubtAll,
    wholeFrom,
    reset,
  };
}

/** Whether there are messages before the oldest loaded one. */
export const hasOlderPages = ({ stretches }: PagesState): boolean => Boolean(stretches[0]?.cursor);
