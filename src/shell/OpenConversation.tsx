import { useEffect } from 'react';
import { useChat } from '../core/stores/chat-store';
import { ConversationWaiting } from '../conversation/ConversationWaiting';
import { EmptyConversationPlaceholder } from '../conversation/EmptyConversationPlaceholder';
import { runWhenIdle } from '../platform/idle';
import { late } from '../ui/layers/late';
import { ConversationError } from './ConversationError';
import { ErrorBoundary } from './ErrorBoundary';
import { backFromChat } from './navigation/open-chat';
import { openUserProfile } from './navigation/open-profile';
import { patchShell, readShell, shownChatId, useShellStore } from './shell-state';

const Conversation = late(
  () => import('../conversation/Conversation').then((module) => module.Conversation),
  ConversationWaiting,
  ConversationError,
);

/** The conversation of the main pane, a new one for every chat. */
export function OpenConversation() {
  const chatId = useShellStore(shownChatId);
  const chat = useChat(chatId);
  const messageNavigation = useShellStore((state) => state.messageNavigation);
  const initialCommentPostId = useShellStore((state) => state.initialCommentPostId);

  // The record of a chat that the address names is on its way.
  if (!chat) return chatId === null && <EmptyConversationPlaceholder />;
  const handleBack = () => {
    // Its user may have gone on to another one, while the service was still deleting this chat.
    if (shownChatId(readShell()) === chat.id) backFromChat();
  };
  return (
    <ErrorBoundary view={ConversationError} subject={chat.id}>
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
}

/** Loads what shows a chat before somebody has chosen one; at once when the address names one. */
export function usePreparedConversation(isListShown: boolean): void {
  useEffect(() => {
    if (readShell().activeChatId) void Conversation.preload();
    else if (isListShown) runWhenIdle(() => void Conversation.preload());
  }, [isListShown]);
}
