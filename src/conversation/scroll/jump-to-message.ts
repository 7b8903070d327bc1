import { errorStatus, isRefused } from '../../core/api/api-errors';
import { beginOpening } from '../../core/opening';
import { mayPin } from '../../core/records/chat-rights';
import type { Message } from '../../core/records/message';
import { findChat, findMessage, patchChat, useChatStore } from '../../core/stores/chat-store';
import { isNumericId } from '../../core/text/ids';
import { setMessagePinned } from '../conversation-api';
import type { JumpStatus } from '../view/conversation-state';
import type { ConversationView } from '../view/conversation-view';
import { fetchContextPage } from '../history/history-pages';

/** A request of the main screen to show one message. Every request has its own number. */
export interface MessageNavigation {
  chatId: string;
  messageId: string;
  requestId: number;
}

interface JumpOptions {
  /** Unpins the message if it was deleted. */
  removeMissingPin?: boolean;
}

interface Jump {
  view: ConversationView;
  messageId: string;
  /** False when the user has chosen something else meanwhile. */
  isWanted: () => boolean;
  /** Ends when the user types. */
  opening: AbortController;
}

const FRAMES_TO_WAIT = 48;
const FAILURE_MS = 2400;

/** The present jump of each open chat. */
const running = new WeakMap<ConversationView, Jump>();

/** Scrolls to a message anywhere in the history, puts it in the middle of the screen and highlights it. */
export async function jumpToMessage(
  view: ConversationView,
  messageId: string,
  { removeMissingPin = false }: JumpOptions = {},
): Promise<void> {
  if (running.get(view)?.messageId === messageId) return;
  endJump(view);
  const isWanted = () => running.get(view) === jump;
  const jump: Jump = { view, messageId, isWanted, opening: beginOpening({ takesKeys: false }) };
  running.set(view, jump);
  view.dates.clear();
  const result = await bringUp(jump);
  if (!jump.isWanted()) return;
  endJump(view);
  if (result === 'gone' && removeMissingPin) await unpin(view.chatId, messageId);
  else if (result !== 'shown') showFailure(view, { messageId, status: result === 'gone' ? 'not-found' : result });
}

/** To be called when the user chooses to see something else. A jump that still loads would lead away from there. */
export function endJump(view: ConversationView): void {
  running.get(view)?.opening.abort();
  running.delete(view);
  view.state.setState({ jumpStatus: null });
}

/** Leads the user back to the channel's posts. */
export function closeComments(view: ConversationView): void {
  endJump(view);
  view.comments.close();
}

/** Why a message cannot be shown: the service says that it was deleted, does not know it, or does not answer. */
type Miss = 'gone' | 'not-found' | 'unreachable';

async function bringUp(jump: Jump): Promise<'shown' | Miss> {
  const { view, messageId } = jump;
  await view.history.waitForLatest();
  if (await showLoadedMessage(jump)) return 'shown';
  if (jump.isWanted()) view.state.setState({ jumpStatus: { messageId, status: 'loading' } });
  const miss = await loadAround(jump);
  return (await showLoadedMessage(jump)) ? 'shown' : miss;
}

/** Shows a loaded message in its own list: the chat, a topic or the comments on a post. */
async function showLoadedMessage({ view, messageId, isWanted }: Jump): Promise<boolean> {
  const message = findMessage(view.chatId, messageId);
  if (!message || !isWanted()) return false;
  await openListOf(view, message);
  // The newest page of another topic removes loaded messages that are not connected to it.
  const isLoaded = findMessage(view.chatId, messageId) !== undefined;
  return isLoaded && scrollToLoadedMessage(view, messageId, isWanted);
}

/** Shows the list that has a message. Where all topics are shown together, they stay. */
async function openListOf({ history, comments }: ConversationView, message: Message): Promise<void> {
  const { parentMessageId, topicId = null } = message;
  const { postId } = comments.state.getState();
  if (parentMessageId) {
    if (parentMessageId !== postId) void comments.open(parentMessageId);
    return;
  }
  if (postId) comments.close();
  if (history.state.getState().topicId) history.selectTopic(topicId);
  await history.waitForLatest();
}

function isInOtherList({ history, comments }: ConversationView, { parentMessageId, topicId = null }: Message): boolean {
  const { postId } = comments.state.getState();
  if (parentMessageId || postId) return parentMessageId !== postId;
  const shownTopicId = history.state.getState().topicId;
  return shownTopicId !== null && shownTopicId !== topicId;
}

/** Waits until a message is rendered, then scrolls to it. Returns false when the message does not appear. */
export async function scrollToLoadedMessage(
  { scroller }: ConversationView,
  messageId: string,
  isWanted = () => true,
): Promise<boolean> {
  for (let frame = 0; frame < FRAMES_TO_WAIT && isWanted(); frame += 1) {
    if (scroller.showMessage(messageId)) return true;
    await new Promise(requestAnimationFrame);
  }
  return false;
}

/**
 * Loads the messages around the wanted one. The returned reason applies only if the message is still missing
 * afterwards.
 */
async function loadAround({ view, messageId, isWanted, opening }: Jump): Promise<Miss> {
  const { chatId, history, comments } = view;
  if (!isNumericId(chatId) || !isNumericId(messageId)) return 'not-found';
  try {
    const found = await fetchContextPage(chatId, messageId, null);
    const message = found.messages.find(({ id }) => id === messageId);
    if (!message || !isWanted()) return 'not-found';
    // The rest of a sentence must not go to another topic, or below a post.
    if (opening.signal.aborted && isInOtherList(view, message)) return 'unreachable';
    await openListOf(view, message);
    const isTopicShown = !message.parentMessageId && history.state.getState().topicId !== null;
    const topicId = isTopicShown ? message.topicId : null;
    const page = topicId ? await fetchContextPage(chatId, messageId, topicId) : found;
    // The user may have chosen another topic meanwhile, and come back. Its newest page has to come first.
    await history.waitForLatest();
    if (!isWanted()) return 'not-found';
    if (isInOtherList(view, message)) return 'unreachable';
    const { pages } = message.parentMessageId ? comments : history;
    pages.noteContext(page);
    useChatStore.getState().mergeMessages(chatId, page.messages);
    return 'not-found';
  } catch (error) {
    if (!isRefused(error)) return 'unreachable';
    return errorStatus(error) === 404 ? 'gone' : 'not-found';
  }
}

function showFailure({ state }: ConversationView, jumpStatus: JumpStatus): void {
  state.setState({ jumpStatus });
  setTimeout(() => {
    if (state.getState().jumpStatus === jumpStatus) state.setState({ jumpStatus: null });
  }, FAILURE_MS);
}

async function unpin(chatId: string, messageId: string): Promise<void> {
  const known = findChat(chatId);
  const scope = known && mayPin(known) ? 'all' : 'me';
  await setMessagePinned(chatId, messageId, { pinned: false, scope }).catch(() => {
    // The pin leads nowhere, so this device hides it even when the service keeps it.
  });
  patchChat(chatId, { pinnedMessages: findChat(chatId)?.pinnedMessages?.filter(({ id }) => id !== messageId) });
}
