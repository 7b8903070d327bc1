import { useChatStore } from '../core/stores/chat-store';
import { ConversationError } from './ConversationError';
import { ErrorBoundary } from './ErrorBoundary';
import { Conversation } from './interim';
import { backFromChat } from './navigation/open-chat';
import { shownChatId, useShellStore } from './shell-state';

/** The conversation of the main pane, a new one for every chat. */
export function OpenConversation() {
  const chatId = useShellStore(shownChatId);
  const chat = useChatStore(({ chats }) => chats.find(({ id }) => id === chatId)) ?? null;
  const messageNavigation = useShellStore((state) => state.messageNavigation);
  const initialCommentPostId = useShellStore((state) => state.initialCommentPostId);
  const key = chat?.id ?? 'none';
  return (
    <ErrorBoundary view={ConversationError} subject={key}>
      <Conversation
        key={key}
        chat={chat}
        onBack={backFromChat}
        messageNavigation={messageNavigation}
        initialCommentPostId={initialCommentPostId}
      />
    </ErrorBoundary>
  );
}
