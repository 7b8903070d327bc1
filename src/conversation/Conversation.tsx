/*
 * Puts together the screen of one open chat, or a placeholder while there is none. A view object,
 * created once per mounted chat, carries the shared state of history, comments, date filter,
 * scrolling, reply and edit. The hooks work on that view, and the header, list, footer and overlay
 * receive it as well. useShownMessages derives the messages from the view and the chat, so it has
 * to run before the hooks that scroll, poll media or select. Text travels the other way, from the
 * footer through handleSend and handleEdit.
 */
import { useEffect, useMemo, useRef, useState } from 'react';
import { useStore } from 'zustand';
import type { Chat } from '../core/records/chat';
import { isPublicPreviewOnly, mayPin } from '../core/records/chat-rights';
import { isUnreadable } from '../core/secret/cipher';
import { useChat } from '../core/stores/chat-store';
import { useSwitch } from '../core/stores/switches';
import { canEditMessage } from '../message/can-edit-message';
import { hasBackHandler, runTopBackHandler } from '../platform/browser/back-handlers';
import { setNativeSecureScreen } from '../platform/browser/screen-mode';
import { useEscapeKey } from '../ui/hooks/use-escape-key';
import { useStableCallbacks } from '../ui/hooks/use-stable-callbacks';
import { lateExtra } from '../ui/layers/late';
import { askAbout, startEdit, useConversationState } from './view/conversation-state';
import { type ConversationView, createConversationView } from './view/conversation-view';
import { ConversationFooter } from './ConversationFooter';
import { ConversationOverlay } from './ConversationOverlay';
import { EmptyConversationPlaceholder } from './EmptyConversationPlaceholder';
import { endJump, jumpToMessage, type MessageNavigation } from './scroll/jump-to-message';
import { ListNotes } from './list/ListNotes';
import { LoadingPill } from './list/LoadingPill';
import { backgroundProcessingMessageIds, useMediaStatusPolling } from './media-status-polling';
import { MessageList } from './list/MessageList';
import { OpenChatHeader } from './header/OpenChatHeader';
import { NewestMessage } from './list/NewestMessage';
import { PinnedMessagesBanner } from './header/PinnedMessagesBanner';
import { ScrollDownButton } from './list/ScrollDownButton';
import { DateFilterPlace, SearchPlace } from './search/SearchPlaces';
import { TopicBar } from './header/TopicBar';
import { useActiveChatPresence } from './use-active-chat-presence';
import { useChannelViewTracking } from './scroll/use-channel-view-tracking';
import { useChatDetails } from './use-chat-details';
import { useChatHistory } from './use-chat-history';
import { useChatTopics, useOpenTopic } from './header/use-chat-topics';
import { useCommentsThread } from './use-comments-thread';
import { useConversationScroll } from './scroll/use-conversation-scroll';
import { topicToWriteIn, useConversationSend } from './use-conversation-send';
import { useMessageNavigation } from './scroll/use-message-navigation';
import { useMessageSelection } from './actions/use-message-selection';
import { useNewsInSight } from './scroll/use-news-in-sight';
import { useReadTracker } from './scroll/use-read-tracker';
import { useRealChat } from './use-real-chat';
import { useRowActions } from './actions/use-row-actions';
import { useVanishedTargets } from './use-vanished-targets';
import { useShownMessages } from './list/use-shown-messages';
import styles from './Conversation.module.css';
import '../core/realtime/message-copies';
import '../ui/look/icon-glyphs-more';

/**
 * Loaded through a dynamic import, so the audio bar's code is not part of this module's static
 * imports.
 */
const GlobalAudioBar = lateExtra(() =>
  import('../message/audio/GlobalAudioBar').then((module) => module.GlobalAudioBar),
);

interface ConversationProps {
  /** The open chat; null while there is none. */
  chat: Chat | null;
  onBack: () => void;
  onOpenProfile?: (chat: Chat) => void;
  onOpenUserProfile?: (userId: string) => void;
  /** The post whose comments are open from the start. */
  initialCommentPostId?: string;
  messageNavigation?: MessageNavigation | null;
}

/** The open chat with its header, its messages and the composer. */
export const Conversation = ({ chat, ...props }: ConversationProps) =>
  chat ? <OpenConversation key={chat.id} chat={chat} {...props} /> : <EmptyConversationPlaceholder />;

/**
 * Mounted with the chat's id as its key. Switching chats therefore builds a new instance, and no
 * view, ref or selection carries over from the previous chat. Without the key, the view created
 * below would stay bound to the first chat.
 */
function OpenConversation({ chat: given, onBack, ...props }: ConversationProps & { chat: Chat }) {
  // The store's copy is preferred because it follows later changes; the given chat fills in while
  // the store has none.
  const chat = useChat(given.id) ?? given;
  // The initializer function runs only on mount, so later renders keep the same view. Creating it
  // directly in the body would lose the history and scroll state at each render.
  const [view] = useState(() => createConversationView(chat.id));
  // Both refs are filled by MessageList and read by the scroll hook; the read and view trackers
  // use only this one.
  const list = useRef<HTMLDivElement>(null);
  const content = useRef<HTMLDivElement>(null);

  useRealChat(chat.id);
  useChatHistory(view, chat);
  const topicId = useStore(view.history.state, (history) => history.topicId);
  const postId = useCommentsThread(view, props.initialCommentPostId);
  const { messages, now } = useShownMessages(view, chat);
  useConversationScroll(view, messages, list, content);
  useMessageNavigation(view, props.messageNavigation);

  // A visitor sees a public chat only as a preview. For such a chat, reading is not tracked and
  // the status of media is not polled.
  const isVisitor = isPublicPreviewOnly(chat);
  const isThreadOpen = postId !== null;
  const topics = useChatTopics(view, chat.kind);
  const openTopic = useOpenTopic(topics, topicId);
  // A reader of comments does not see the posts, so the posts stay unread.
  useReadTracker(isVisitor || isThreadOpen ? null : chat.id, list, view, openTopic);
  useNewsInSight(view);
  // Views are counted for channels only; for other kinds of chat the hook gets null.
  useChannelViewTracking(chat.kind === 'channel' ? chat.id : null, list, view.scroller);
  useActiveChatPresence(view, topicId);
  useVanishedTargets(view);
  // The ids are joined into one string because two equal strings compare as equal, while a new
  // array would look like a change at each render.
  useMediaStatusPolling(isVisitor ? null : chat.id, backgroundProcessingMessageIds(messages).join());
  useSecureScreen(chat.kind === 'secret');
  useEscape(onBack);

  // Null means that the user is not selecting. An empty array would still count as selecting, so
  // the checks compare with null instead of looking at the length.
  const selected = useMessageSelection(view.state, messages);
  const actions = useRowActions(view, props);
  const { handleSend, handleEdit } = useConversationSend(view);
  const { replyTo, editingMsg } = useConversationState(view.state, (state) => state);

  const isSelecting = selected !== null;
  const details = useChatDetails(chat);
  // Kept between renders so that a change outside the listed values, such as a new message in the
  // list, does not build the bars again. Any further value used inside must be added to the
  // dependencies, or the bars would show an old one.
  const bars = useMemo(
    () => (
      <>
        <PinnedMessagesBanner
          key={postId}
          chat={details}
          parentMessageId={postId}
          isHidden={isSelecting}
          onOpen={(messageId) => void jumpToMessage(view, messageId, { removeMissingPin: true })}
          onUnpin={mayPin(details) ? (messageId) => askAbout(view.state, { about: 'unpin', messageId }) : undefined}
        />
        {!isThreadOpen && <TopicBar {...topics} activeTopicId={topicId} onSelect={(id) => showTopic(view, id)} />}
        <SearchPlace view={view} />
        {!isThreadOpen && !isSelecting && <GlobalAudioBar chatId={view.chatId} />}
      </>
    ),
    [view, details, postId, isThreadOpen, isSelecting, topics, topicId],
  );
  const isUnstartedBot = useIsUnstartedBot(view, chat, messages.length === 0);
  // The topic to write in may differ from the one shown, because the message being replied to also
  // has a say.
  const writtenTopicId = topicToWriteIn(topicId, replyTo?.message);
  // The object stays the same until the topic or the post changes. The footer is memoized and
  // would see a fresh object as a changed prop. The post's id also serves as the composer's key
  // there, so opening another thread starts a new composer.
  const sendContext = useMemo(
    () => ({ topicId: writtenTopicId, parentMessageId: postId ?? undefined }),
    [writtenTopicId, postId],
  );
  const callbacks = useStableCallbacks({
    onBack,
    onOpenProfile: () => props.onOpenProfile?.(chat),
    onCancelReply: () => view.state.setState({ replyTo: null }),
    onCancelEdit: () => view.state.setState({ editingMsg: null }),
    // Finds the newest own message that can be edited, is still pending or cannot be read. Own
    // messages that are none of these are passed over. With an editable message followed by one
    // that is merely too old to edit, the first is opened; with an editable one followed by a
    // pending one, the search stops at the pending one. False means that no edit was started.
    onEditLast: () => {
      const last = messages.findLast(
        (message) =>
          message.from === 'me' && (message.pending || isUnreadable(message) || canEditMessage(message, chat)),
      );
      // While the newest message is still being sent or cannot be read, an older one must not open in its place.
      if (!last || !canEditMessage(last, chat)) return false;
      startEdit(view.state, last);
      return true;
    },
    // Handed to the footer only while the bot's chat counts as unstarted, and sent the same way as
    // typed text.
    startBot: () => handleSend('/start', []),
  });

  return (
    <section aria-label={details.name} className={styles.conversation}>
      <OpenChatHeader
        view={view}
        chat={details}
        isThreadOpen={isThreadOpen}
        onBack={callbacks.onBack}
        onOpenProfile={props.onOpenProfile && callbacks.onOpenProfile}
      >
        {bars}
      </OpenChatHeader>
      <div className={styles.middle}>
        <MessageList
          view={view}
          chat={chat}
          messages={messages}
          now={now}
          actions={actions}
          list={list}
          content={content}
        >
          <ListNotes view={view} chat={chat} isEmpty={messages.length === 0} />
        </MessageList>
        <NewestMessage view={view} chat={chat} messages={messages} />
        <LoadingPill view={view} isEmpty={messages.length === 0} />
        <DateFilterPlace view={view} />
        <ScrollDownButton view={view} unread={isThreadOpen || topicId ? 0 : chat.unread} />
      </div>
      <ConversationFooter
        chat={details}
        view={view}
        selected={selected}
        startBot={isUnstartedBot ? callbacks.startBot : undefined}
        channelCommentMode={isThreadOpen}
        sendContext={sendContext}
        replyTo={replyTo?.message}
        replyQuote={replyTo?.quote}
        isReplyKept={replyTo?.isKept}
        onCancelReply={callbacks.onCancelReply}
        editingMsg={editingMsg}
        onCancelEdit={callbacks.onCancelEdit}
        onSend={handleSend}
        onEdit={handleEdit}
        onEditLast={callbacks.onEditLast}
      />
      <ConversationOverlay view={view} chat={details} onBack={onBack} onOpenUserProfile={props.onOpenUserProfile} />
    </section>
  );
}

/** The reader's place in another topic means nothing in this one. */
function showTopic(view: ConversationView, topicId: string | null): void {
  // A running jump belongs to the topic being left, so it is ended before the history switches.
  endJump(view);
  view.history.selectTopic(topicId);
  view.scroller.goTo(0);
}

/** Whether this is a bot's chat without any messages, where "start" is the first thing to say. */
function useIsUnstartedBot({ history, comments, dates }: ConversationView, { kind }: Chat, isEmpty: boolean): boolean {
  // An empty list alone proves nothing: the history may not be known yet, may still be loading, or
  // may be narrowed to a topic. Without these checks the start bar could appear in a chat that
  // does have messages.
  const isHistoryEmpty = useStore(
    history.state,
    ({ isKnown, isLoading, topicId }) => isKnown && !isLoading && !topicId,
  );
  // An open thread without comments also gives an empty list, and so does a date range without
  // messages. Neither says that the bot was never started.
  const isThreadOpen = useStore(comments.state, ({ postId }) => postId !== null);
  const isFiltered = useStore(dates.state, ({ range }) => range !== null);
  return kind === 'bot' && isEmpty && isHistoryEmpty && !isThreadOpen && !isFiltered;
}

/** Keeps secret chats out of screenshots and of the phone's list of recent apps. */
function useSecureScreen(isSecret: boolean): void {
  // The cleanup lifts the protection when the chat closes or stops being secret, using the same
  // "conversation" name that switched it on. Chats that are not secret return early and so never
  // switch it off.
  useEffect(() => {
    if (!isSecret) return;
    void setNativeSecureScreen(true, 'conversation');
    return () => void setNativeSecureScreen(false, 'conversation');
  }, [isSecret]);
}

/** Escape closes whatever was opened last inside the chat, and then the chat itself. */
function useEscape(onBack: () => void): void {
  const isOn = useSwitch('escapeToClose');
  useEscapeKey(
    () => {
      // A dialog or menu over the chat handles the key itself.
      if (hasBackHandler()) return false;
      // One press does one step: the latest back handler runs if there is one, and only when none
      // has run does the chat close. With a search open inside the chat, for instance, a handler
      // registered for it takes the first press and the second one leaves.
      if (!runTopBackHandler()) onBack();
      return true;
    },
    { enabled: isOn },
  );
}
