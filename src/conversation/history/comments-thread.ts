import { createStore, type StoreApi } from 'zustand/vanilla';
import { composerModeOf } from '../../composer/composer-modes';
import { hasBegunMessage, writingPlaceOf } from '../../composer/writing-place';
import { errorStatus, messageOf } from '../../core/api/api-errors';
import { fetchMessagesPage } from '../../core/api/message-pages';
import type { Message } from '../../core/records/message';
import { findMessage, messagesOf, useChatStore } from '../../core/stores/chat-store';
import { newestMessageId } from '../../core/text/ids';
import { showInAppToast } from '../../ui/layers/in-app-toast';
import { fetchComments } from '../conversation-api';
import type { ChatHistory } from './chat-history';
import { fetchContextPage, showHistoryPage } from './history-pages';
import { createLoadedPages } from './loaded-pages';

interface ThreadState {
  /** The channel post whose comments are shown in place of the chat's own messages. */
  postId: string | null;
  isLoading: boolean;
  /**
   * True when the post was loaded together with its comments. The user has not seen it yet, so closing the comments
   * leads there.
   */
  leadsToPost: boolean;
  /** The comments of a deleted post stay open, because the user may be writing there. */
  isPostGone: boolean;
}

export type CommentsThread = ReturnType<typeof createCommentsThread>;

const CLOSED: ThreadState = { postId: null, isLoading: false, leadsToPost: false, isPostGone: false };

/** The comments on one post of the open channel. */
export function createCommentsThread(history: ChatHistory) {
  const { chatId } = history;
  const state: StoreApi<ThreadState> = createStore(() => CLOSED);
  const messages = () => commentsOf(chatId, state.getState().postId);
  /** Only the newest request may still change something. */
  let current = {};
  /** The post whose comments have been loaded at least once. */
  let loadedPostId: string | null = null;

  const pages = createLoadedPages({
    messages,
    loadBefore: (before) => fetchMessagesPage(chatId, { before, parentMessageId: state.getState().postId }),
    loadAround: (messageId) => fetchContextPage(chatId, messageId, null),
    show: (page) => showHistoryPage(chatId, { parentMessageId: state.getState().postId }, page),
    remove: (messageId) => useChatStore.getState().removeMessage(chatId, messageId),
    forget: (isOld) => {
      const { postId } = state.getState();
      const { forgetMessages } = useChatStore.getState();
      forgetMessages(chatId, ({ id, parentMessageId }) => parentMessageId === postId && isOld(id));
    },
  });

  /** Shows the comments of a post and loads the newest ones. */
  const open = async (postId: string): Promise<void> => {
    const run = {};
    current = run;
    const isCurrent = () => current === run;
    const isOpen = state.getState().postId === postId;
    if (!isOpen) pages.reset();
    state.setState({ ...(!isOpen && CLOSED), postId, isLoading: true });
    try {
      await Promise.all([loadPost(postId, isCurrent), loadComments(postId, isCurrent)]);
    } catch (error) {
      noteFailure(postId, error);
      // Comments that were loaded before stay open. New ones come with the connection.
      if (isCurrent() && loadedPostId !== postId) {
        if (!isInUse(postId)) close();
        const body = messageOf(error, 'Не удалось открыть комментарии');
        showInAppToast({ body, tone: 'error', chatId });
      }
    }
    if (isCurrent()) state.setState({ isLoading: false });
  };

  /** Whether the user may be reading or writing there. What they write next must not reach the whole channel. */
  const isInUse = (postId: string): boolean => {
    const hasBegun = hasBegunMessage(writingPlaceOf(chatId, { parentMessageId: postId }));
    // A recording or a picker would close with the comments.
    return hasBegun || composerModeOf(chatId) !== 'text' || messages().length > 0;
  };

  /** Loads an old post together with the messages around it. */
  const loadPost = async (postId: string, isCurrent: () => boolean) => {
    // The newest page removes loaded messages that are not connected to it. So it has to come first.
    await history.waitForLatest();
    if (findMessage(chatId, postId)) return;
    const page = await fetchContextPage(chatId, postId, null).catch(() => null);
    if (!page || !isCurrent()) return;
    history.pages.noteContext(page);
    useChatStore.getState().mergeMessages(chatId, page.messages);
    state.setState({ leadsToPost: true });
  };

  const loadComments = async (postId: string, isCurrent: () => boolean) => {
    const newestKnownId = newestMessageId(messages());
    const countOnScreen = () => findMessage(chatId, postId)?.commentCount;
    const countBefore = countOnScreen();
    const { page, commentCount } = await fetchComments(postId);
    if (!isCurrent()) return;
    loadedPostId = postId;
    pages.notePage(page, null);
    const { replaceThreadMessages, patchMessage } = useChatStore.getState();
    replaceThreadMessages(chatId, postId, page.messages, page.prevCursor !== null, { newestKnownId, allowsGap: true });
    // The event of a new comment may have overtaken this answer.
    if (commentCount !== null && countOnScreen() === countBefore) patchMessage(chatId, postId, { commentCount });
  };

  /** Nobody may have told this device that the post was deleted. Then its comments cannot be read any more. */
  const noteFailure = (postId: string, error: unknown) => {
    if (errorStatus(error) === 404) useChatStore.getState().removeMessage(chatId, postId);
  };

  /** Returns to the channel's posts. */
  const close = () => {
    current = {};
    loadedPostId = null;
    pages.reset();
    state.setState(CLOSED);
  };

  return { state, pages, messages, open, noteFailure, close };
}

/** The comments on a post among the loaded messages. */
function commentsOf(chatId: string, postId: string | null): Message[] {
  return postId ? messagesOf(chatId).filter(({ parentMessageId }) => parentMessageId === postId) : [];
}
