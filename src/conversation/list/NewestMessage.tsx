import { useState } from 'react';
import { useStore } from 'zustand';
import type { Chat } from '../../core/records/chat';
import type { Message } from '../../core/records/message';
import { isNewer } from '../../core/stores/chat-merge';
import { messageInWords } from '../../message/bubble/bubble-look';
import { useUploadStore } from '../../upload/upload-store';
import type { ConversationView } from '../view/conversation-view';

const MAX_LENGTH = 300;

interface NewestMessageProps {
  view: ConversationView;
  chat: Chat;
  /** The shown messages, oldest first. */
  messages: readonly Message[];
}

/** Tells screen readers what others write and correct while the chat is open, and which file waits for the network. */
export function NewestMessage({ view, chat, messages }: NewestMessageProps) {
  const last = messages.at(-1);
  const isKnown = useStore(view.history.state, (history) => history.isKnown);
  const [newest, setNewest] = useState({ id: chat.lastMessageId ?? last?.id, words: '' });
  if (newest.id === undefined) {
    // Of a channel that the user has not joined, the first page is old too.
    if (isKnown) setNewest({ id: last?.id ?? '0', words: '' });
  } else if (last && isNewer(last.id, newest.id)) {
    setNewest({ id: last.id, words: last.from === 'me' ? '' : wordsOf(last, chat) });
  } else if (newest.words && !isAmong(messages, newest.id)) {
    // Nobody shall find the words of a deleted message here.
    setNewest({ ...newest, words: '' });
  }
  const edited = useEditedMessage(messages, isKnown);
  const waiting = messages.findLast(({ uploadStatus }) => uploadStatus === 'paused');
  const reason = useUploadStore(
    ({ items }) => waiting && Object.values(items).find((item) => item.clientMessageId === waiting.id)?.error,
  );
  return (
    <div className="visually-hidden" aria-live="polite">
      <p key={newest.id}>{newest.words}</p>
      {edited && <p key={`${edited.id} ${edited.editedAt}`}>Изменено: {wordsOf(edited, chat)}</p>}
      {waiting && reason && (
        <p key={`${waiting.id} ${reason}`}>
          {messageInWords(waiting, MAX_LENGTH)}. {reason}
        </p>
      )}
    </div>
  );
}

const isAmong = (messages: readonly Message[], messageId: string): boolean =>
  messages.some(({ id }) => id === messageId);

function wordsOf(message: Message, { kind }: Chat): string {
  const author = kind === 'group' && message.author ? `${message.author}: ` : '';
  return author + messageInWords(message, MAX_LENGTH);
}

/** The message of somebody else that was edited last, if the user could read its old words here. */
function useEditedMessage(messages: readonly Message[], isKnown: boolean): Message | undefined {
  const [shown, setShown] = useState({ messages, isKnown });
  const [edited, setEdited] = useState<Message>();
  if (shown.messages !== messages || shown.isKnown !== isKnown) {
    setShown({ messages, isKnown });
    // The first answer of the service also brings what was edited before the chat was opened.
    const changed = shown.isKnown && findEdited(shown.messages, messages);
    if (changed) setEdited(changed);
    else if (edited && !isAmong(messages, edited.id)) setEdited(undefined);
  }
  return edited;
}

function findEdited(before: readonly Message[], now: readonly Message[]): Message | undefined {
  const known = new Map(before.map((message) => [message.id, message]));
  return now.findLast(({ id, from, editedAt }) => {
    const old = known.get(id);
    return old && from === 'them' && old.editedAt !== editedAt;
  });
}
