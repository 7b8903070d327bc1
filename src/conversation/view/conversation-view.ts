import { type ChatHistory, createChatHistory } from '../history/chat-history';
import { type CommentsThread, createCommentsThread } from '../history/comments-thread';
import { createDateFilter, type DateFilter } from '../history/date-filter';
import { type ConversationStore, createConversationState } from './conversation-state';
import { createListScroller, type ListScroller } from './list-scroller';

/** What the parts of one open chat share. Functions get the view to read the present state and to change it. */
export interface ConversationView {
  chatId: string;
  state: ConversationStore;
  history: ChatHistory;
  comments: CommentsThread;
  dates: DateFilter;
  scroller: ListScroller;
}

export function createConversationView(chatId: string): ConversationView {
  const history = createChatHistory(chatId);
  return {
    chatId,
    state: createConversationState(chatId),
    history,
    comments: createCommentsThread(history),
    dates: createDateFilter(history),
    scroller: createListScroller(),
  };
}
