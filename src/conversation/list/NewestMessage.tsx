import { useState } from 'react';
import type { Chat } from '../../core/records/chat';
import type { Message } from '../../core/records/message';
import { isNewer } from '../../core/stores/chat-merge';
import { messageInWords } from '../../message/bubble/bubble-look';

const MAX_LENGTH = 300;

interface NewestMessageProps {
  chat: Chat;
  /** The shown messages, oldest first. */
  messages: readonly Message[];
}

/** Tells screen readers what others write while the chat is open. */
export function NewestMessage({ chat, messages }: NewestMessageProps) {
  const last = messages.at(-1);
  const [newest, setNewest] = useState({ id: chat.lastMessageId ?? last?.id ?? '0', words: '' });
  if (last && isNewer(last.id, newest.id)) {
    const author = chat.kind === 'group' && last.author ? `${last.author}: ` : '';
    setNewest({ id: last.id, words: last.from === 'me' ? '' : author + messageInWords(last, MAX_LENGTH) });
  }
  return (
    <p className="visually-hidden" aria-live="polite">
      <span key={newest.id}>{newest.words}</span>
    </p>
  );
}
