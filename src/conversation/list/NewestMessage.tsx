import { useState } from 'react';
import { useStore } from 'zustand';
import type { Chat } from '../../core/records/chat';
import type { Message } from '../../core/records/message';
import { isNewer } from '../../core/stores/chat-merge';
import { newestMessageId } from '../../core/text/ids';
import { messageInWords } from '../../message/bubble/bubble-look';
import { useUploadStore } from '../../upload/upload-store';
import type { ConversationView } from '../view/conversation-view';

const MAX_LENGTH = 300;
/** More would take too long to hear, for example after a break of the line. */
const MOST_TOLD = 5;

interface Told {
  id: string;
  words: string;
}

const NOTHING: readonly Told[] = [];

interface NewestMessageProps {
  view: ConversationView;
  chat: Chat;
  /** The shown messages, oldest first. */
  messages: readonly Message[];
}

/** Tells screen readers what others write and correct while the chat is open, and which file waits for the network. */
export function NewestMessage({ view, chat, messages }: NewestMessageProps) {
  // Own messages have no number while they are being sent.
  const newestId = newestMessageId(messages);
  const isKnown = useStore(view.history.state, (history) => history.isKnown);
  const [{ upToId, told }, setTold] = useState({
    upToId: newestMessageId([{ id: chat.lastMessageId ?? '' }, ...messages]),
    told: NOTHING,
  });
  const isCurrent = ({ id, words }: Told) =>
    messages.some((message) => message.id === id && wordsOf(message, chat) === words);
  if (upToId === null) {
    // Of a channel that the user has not joined, the first page is old too.
    if (isKnown) setTold({ upToId: newestId ?? '0', told: NOTHING });
  } else if (newestId && isNewer(newestId, upToId)) {
    const news = messages.filter(({ id, from }) => from === 'them' && isNewer(id, upToId));
    const inWords = news.slice(-MOST_TOLD).map((message) => ({ id: message.id, words: wordsOf(message, chat) }));
    // The earlier ones stay, because a screen reader may still be speaking.
    setTold({ upToId: newestId, told: [...told, ...inWords].slice(-MOST_TOLD) });
  } else if (!told.every(isCurrent)) {
    // Nobody shall find deleted words here, or hear a message again after a look into another topic.
    setTold({ upToId, told: told.filter(isCurrent) });
  }
  const edited = useEditedMessage(messages, isKnown);
  const waiting = messages.findLast(({ uploadStatus }) => uploadStatus === 'paused');
  const reason = useUploadStore(
    ({ items }) => waiting && Object.values(items).find((item) => item.clientMessageId === waiting.id)?.error,
  );
  return (
    <div className="visually-hidden" aria-live="polite">
      {told.map(({ id, words }) => (
        <p key={id}>{words}</p>
      ))}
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
