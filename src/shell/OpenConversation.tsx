import { memo, useEffect, useState } from 'react';
import { flushSync } from 'react-dom';
import { useShallow } from 'zustand/react/shallow';
import { invalidateMessagesCache } from '../core/api/message-pages';
import { clearChatMessageCache } from '../core/cache/chat-cache';
import { useChat, useChatStore } from '../core/stores/chat-store';
import { ConversationWaiting } from '../conversation/ConversationWaiting';
import { EmptyConversationPlaceholder } from '../conversation/EmptyConversationPlaceholder';
import { runWhenIdle } from '../platform/browser/idle';
import { late } from '../ui/layers/late';
import { ConversationError } from './ConversationError';
import { ErrorBoundary } from '../ui/layers/ErrorBoundary';
import { backFromChat } from './navigation/open-chat';
import { readingOf } from './navigation/preload-chat';
import { openUserProfile } from './navigation/open-profile';
import { patchShell, readShell, type ShellState, shownChatId, useShellStore } from './shell-state';

const Conversation = late(
  () => import('../conversation/Conversation').then((module) => module.Conversation),
  ConversationWaiting,
  ConversationError,
);

/** A chat that opens waits at most this long for its messages. */
const LONGEST_WAIT_MS = 50;

/** The conversation of the main pane. */
export const OpenConversation = () => <ReadyConversation {...useReadyChat()} />;

type OpenedChat = Pick<ShellState, 'messageNavigation' | 'initialCommentPostId'> & { chatId: string | null };

/** Each chat gets a new component. While the next chat is being read, the previous one does not render again. */
const ReadyConversation = memo(function ReadyConversation(opened: OpenedChat) {
  const { chatId, messageNavigation, initialCommentPostId } = opened;
  const chat = useChat(chatId);

  // The address names a chat whose record is still loading.
  if (!chat) return chatId === null && <EmptyConversationPlaceholder />;
  const handleBack = () => {
    // The user may have opened another chat while the service was deleting this one.
    if (shownChatId(readShell()) === chat.id) backFromChat();
  };
  return (
    <ErrorBoundary view={ConversationError} subject={chat.id} onFailure={() => dropStoredMessages(chat.id)}>
      <Conversation
        key={chat.id}
        chat={chat}
        onBack={handleBack}
        onOpenProfile={(profileChat) => patchShell({ profileChat })}
        onOpenUserProfile={openUserProfile}
        messageNavigation={messageNavigation}
        initialCommentPostId={initialCommentPostId}
      />
    </ErrorBoundary>
  );
});

/**
 * The chat to draw. The messages of a newly opened chat are usually on this device, a few milliseconds away. Until they
 * are there, the previous chat stays, and then the new chat is drawn once instead of twice.
 */
function useReadyChat(): OpenedChat {
  const opened = useShellStore(
    useShallow((state) => ({
      chatId: shownChatId(state),
      messageNavigation: state.messageNavigation,
      initialCommentPostId: state.initialCommentPostId,
    })),
  );
  const [drawn, setDrawn] = useState(opened);
  const { chatId } = opened;
  const reading = chatId !== null && chatId !== drawn.chatId ? readingOf(chatId) : undefined;
  if (drawn !== opened && !reading) setDrawn(opened);

  useEffect(() => {
    if (!reading) return;
    let isOver = false;
    const draw = () => {
      if (!isOver) setDrawn(opened);
    };
    const timer = setTimeout(draw, LONGEST_WAIT_MS);
    void reading.then(draw);
    // What the user types is meant for the new chat. The browser writes a letter into the field of this moment.
    const drawNow = () => flushSync(draw);
    window.addEventListener('keydown', drawNow, true);
    return () => {
      isOver = true;
      clearTimeout(timer);
      window.removeEventListener('keydown', drawNow, true);
    };
  }, [reading, opened]);
  return drawn;
}

/** The stored messages may be what failed. The next attempt begins with those of the service. */
function dropStoredMessages(chatId: string): void {
  useChatStore.getState().unloadMessages(chatId);
  invalidateMessagesCache(chatId);
  void clearChatMessageCache(chatId);
}

/** Loads the code of the conversation before the user opens a chat. If the address names a chat, loads it at once. */
export function usePreparedConversation(isListShown: boolean): void {
  useEffect(() => {
    if (readShell().activeChatId) void Conversation.preload();
    else if (isListShown) runWhenIdle(() => void Conversation.preload());
  }, [isListShown]);
}
