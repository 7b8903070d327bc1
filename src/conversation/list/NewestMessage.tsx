import { useState } from 'react';
import { useStore } from 'zustand';
import type { Chat } from '../../core/records/chat';
import type { Message } from '../../core/records/message';
import { isNewer } from '../../core/stores/chat-merge';
import { messageInWords } from '../../message/bubble/bubble-look';
import type { ConversationView } from '../view/conversation-view';

const MAX_LENGTH = 300;

interface NewestMessageProps {
  view: ConversationView;
  chat: Chat;
  /** The shown messages, oldest first. */
  messages: readonly Message[];
}

/** Tells screen readers what others write while the chat is open. */
export function NewestMessage({ view, chat, messages }: NewestMessageProps) {
  const last = messages.at(-1);
  const isKnown = useStore(view.history.state, (history) => history.isKnown);
  const [newest, setNewest] = useState({ id: chat.lastMessageId ?? last?.id, words: '' });
  if (newest.id === undefined) {
    // Of a channel that the user has not joined, the first page is old too.
    if (isKnown) setNewest({ id: last?.id ?? '0', words: '' });
  } else if (last && isNewer(last.id, newest.id)) {
    const author = chat.kind === 'group' && last.author ? `${last.author}: ` : '';
    setNewest({ id: last.id, words: last.from === 'me' ? '' : author + messageInWords(last, MAX_LENGTH) });
  }
  return (
    <p className="visually-hidden" aria-live="polite">
      <span key={newest.id}>{newest.words}</span>
    </p>
  );
}
