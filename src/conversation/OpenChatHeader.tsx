/*
 * Joins the conversation header to the live state of the chat: the status lines, the selected
 * messages and the way back. An open thread replaces the live lines with fixed ones and makes
 * going back close the comments instead of leaving the chat.
 */
import type { Chat } from '../core/records/chat';
import type { ConversationView } from './conversation-view';
import { useConversationState } from './conversation-state';
import { ConversationHeader } from './ConversationHeader';
import { useStatusLines } from './use-status-lines';

interface OpenChatHeaderProps {
  view: ConversationView;
  chat: Chat;
  isThreadOpen: boolean;
  onBack: () => void;
  onOpenProfile?: (chat: Chat) => void;
}

/** The header with what is known of the open chat at this moment. */
export function OpenChatHeader({ view, chat, isThreadOpen, onBack, onOpenProfile }: OpenChatHeaderProps) {
  const selectedMsgs = useConversationState(view.state, ({ selectedIds }) => selectedIds);
  const lines = useStatusLines(view, chat);
  // The live lines are computed even for a thread, because the hook above cannot be called
  // conditionally; here they are merely set aside.
  const { baseStatusLine, actionStatusLine } = isThreadOpen ? COMMENTS : lines;
  return (
    <ConversationHeader
      chat={chat}
      baseStatusLine={baseStatusLine}
      actionStatusLine={actionStatusLine}
      isInsideChat={isThreadOpen}
      selectedMsgs={selectedMsgs}
      exitSelectMode={() => view.state.setState({ selectedIds: null })}
      onBack={isThreadOpen ? view.comments.close : onBack}
      onOpenProfile={onOpenProfile}
    />
  );
}

const COMMENTS = { baseStatusLine: { text: 'Комментарии' }, actionStatusLine: null };
