import { createStore, type StoreApi } from 'zustand/vanilla';
import { isRefused } from '../../core/api/api-errors';
import { getMessagesByDateRange } from '../../core/api/message-pages';
import { nextChance } from '../../core/on-return';
import { isPlaceholderId } from '../../core/records/chat-id';
import type { Message } from '../../core/records/message';
import { prepareMessages } from '../../core/secret/prepare-messages';
import { messagesOf, useChatStore } from '../../core/stores/chat-store';
import { showInAppToast } from '../../ui/layers/in-app-toast';
import type { ChatHistory } from './chat-history';
import { fetchContextPage } from './history-pages';

/** Local days as "2025-03-07". Both days are included. */
export interface DayRange {
  from: string;
  to: string;
}

interface DateFilterState {
  /** Only messages of these days are shown; null for all days. */
  range: DayRange | null;
  /** The first day of a possible range. The next pick completes the range. */
  rangeStart: string | null;
  /** The messages that these days had in the last answer. */
  messageIds: ReadonlySet<string>;
  isLoading: boolean;
  /** True when the days have more messages than the service returns at once. */
  isTruncated: boolean;
  /** The loaded messages at the moment of the pick. */
  before: readonly Message[];
}

export type DateFilter = ReturnType<typeof createDateFilter>;

const NO_IDS: ReadonlySet<string> = new Set();

const ALL_DAYS: DateFilterState = {
  range: null,
  rangeStart: null,
  messageIds: NO_IDS,
  isLoading: false,
  isTruncated: false,
  before: [],
};

/**
 * Shows only some days of the open chat. Their messages join the loaded ones, so that edits and deletions reach them.
 * When the filter ends, the user can read on around them.
 */
export function createDateFilter({ chatId, pages, state: history, waitForLatest }: ChatHistory) {
  const state: StoreApi<DateFilterState> = createStore(() => ALL_DAYS);
  /** Only the newest request may still change something. */
  let current = {};

  /** Asks for the picked days until the service answers. */
  const load = async () => {
    const run = {};
    current = run;
    const isCurrent = () => current === run;
    const { range } = state.getState();
    if (!range || isPlaceholderId(chatId)) return;
    state.setState({ isLoading: true });
    for (let isFirst = true; isCurrent(); isFirst = false) {
      try {
        const { messages: sent, truncated = false } = await getMessagesByDateRange(chatId, range.from, range.to);
        const messages = await prepareMessages(chatId, sent);
        const [first] = messages;
        // This page tells how the history continues before these days.
        const surroundings = first && (await fetchContextPage(chatId, first.id, null));
        // The newest page removes loaded messages that are not connected to it. So it has to come first.
        await waitForLatest();
        if (!isCurrent()) return;
        if (surroundings) {
          pages.noteContext(surroundings);
          pages.noteContext({ messages, prevCursor: null });
          useChatStore.getState().mergeMessages(chatId, [...surroundings.messages, ...messages]);
        }
        const messageIds = new Set(messages.map(({ id }) => id));
        state.setState({ messageIds, isTruncated: truncated, isLoading: false });
        return;
      } catch (error) {
        if (!isCurrent()) return;
        const body = 'Проверьте соединение и попробуйте выбрать дату ещё раз.';
        if (isFirst) showInAppToast({ title: 'Не удалось загрузить сообщения', body, tone: 'error', chatId });
        // Until the service answers, nobody knows whether these days are empty.
        if (isRefused(error)) return state.setState({ isLoading: false });
        await nextChance();
      }
    }
  };

  /** Picks one day. The next pick makes a range of both. Returns true when the choice is complete. */
  const pickDay = (day: string): boolean => {
    const { rangeStart } = state.getState();
    const [from = day, to = day] = [rangeStart ?? day, day].sort();
    state.setState({
      ...ALL_DAYS,
      range: { from, to },
      rangeStart: rangeStart ? null : day,
      before: messagesOf(chatId),
    });
    void load();
    return rangeStart !== null;
  };

  const clear = () => {
    current = {};
    state.setState(ALL_DAYS);
  };

  // Another topic begins with its newest messages alone.
  history.subscribe(({ topicId }, earlier) => {
    if (topicId !== earlier.topicId) void load();
  });

  return { state, pickDay, clear };
}
