/*
 * Looks for missed messages at the start, every minute, when the user returns, when the socket
 * connects and on a hint for the shown part. All of these lead to the same request function, whose
 * recovery works with the canFetch, fetchPage and takePage given here. Pages go to the comments
 * thread if the part has a parent message, and otherwise to the history.
 */
import { isBrowserOnline } from '../../core/api/online';
import { getSocket } from '../../core/connection/socket';
import { onAppEvent } from '../../core/events';
import { onReturn } from '../../core/on-return';
import { getSignedInUserId } from '../../core/stores/signed-in-user';
import { newestMessageId } from '../../core/text/ids';
import type { ChatHistory } from './chat-history';
import type { CommentsThread } from './comments-thread';
import { fetchRecoveryPage, type HistoryPart, showHistoryPage } from './history-pages';
import { createHistoryRecovery } from './history-recovery';

const RECOVERY_EVERY_MS = 60_000;

/**
 * Finds the messages that the shown list has missed, until the returned function is called. While the reader needs only the
 * newest ones, it also keeps the list short.
 */
export function watchForMissedMessages(
  history: ChatHistory,
  comments: CommentsThread,
  part: HistoryPart,
  isReaderAtEnd: () => boolean,
): () => void {
  const { chatId } = history;
  const { pages, messages } = part.parentMessageId ? comments : history;
  const isTooLong = () => !part.parentMessageId && history.isTooLong() && isReaderAtEnd();
  const recovery = createHistoryRecovery({
    canFetch: () => {
      // A hidden page needs no missed messages. But others may write thousands before the user is back.
      const isNeeded = !document.hidden || isTooLong();
      return isNeeded && isBrowserOnline() && !comments.state.getState().isPostGone;
    },
    fetchPage: async (cursor) => {
      await history.waitForLatest();
      // Taken before the request leaves, so that messages arriving during it do not count as
      // known. Only the newest page, which has no cursor, needs it.
      const newestKnownId = cursor === null ? newestMessageId(messages()) : undefined;
      try {
        return { ...(await fetchRecoveryPage(chatId, cursor, part)), newestKnownId };
      } catch (error) {
        if (part.parentMessageId) comments.noteFailure(part.parentMessageId, error);
        throw error;
      }
    },
    // The page is noted and shown first, and the length is checked after that. In a list that is
    // too long, only the newest page may shorten it, and the result is false.
    takePage: (page, cursor) => {
      pages.notePage(page, cursor);
      showHistoryPage(chatId, part, page);
      if (!part.parentMessageId) history.noteAnswer(page);
      if (!isTooLong()) return true;
      if (cursor === null) history.shorten(page);
      return false;
    },
  });
  const { request, stop } = recovery;

  const isForThisPart = (hint: { chatId: string; parentMessageId: string; recipientId: string }) =>
    hint.chatId === chatId &&
    hint.parentMessageId === (part.parentMessageId ?? '') &&
    (!hint.recipientId || hint.recipientId === getSignedInUserId());
  const catchUp = () => {
    // Edits and deletions may have been missed too, so what is loaded is doubted before new pages
    // are asked for.
    history.pages.doubtAll();
    comments.pages.doubtAll();
    request();
  };
  const timer = setInterval(request, RECOVERY_EVERY_MS);
  const socket = getSocket();
  const stops = [onReturn(request), onAppEvent('chat-message-hint', (hint) => isForThisPart(hint) && request())];
  socket.on('connect', catchUp);
  request();

  return () => {
    stop();
    clearInterval(timer);
    for (const stopListening of stops) stopListening();
    socket.off('connect', catchUp);
  };
}
