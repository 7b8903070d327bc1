import { asRecord } from '../text/values';
import { onChatsLoaded } from './chat-list-loader';
import { readEventChatId, readId } from './event-readers';
import { addSocketHandlers, SOCKET_EVENTS } from './realtime-sync';

/** Several events often come together. */
const PAUSE_MS = 250;

const CHAT_EVENTS = [
  SOCKET_EVENTS.CHAT_UPSERT_EVENT,
  SOCKET_EVENTS.CHAT_DELETE_EVENT,
  'chat-topic-deleted',
  'message-status-removed',
];

/**
 * Tells of events about what the chat store does not hold of a chat: its members, topics and statuses. Of people, only those
 * concern the chat whom `isMember` knows. Returns a function that stops it. For queries this is enough: after a break of the
 * connection, they are read again by themselves.
 */
export function onChatEvents(chatId: string, tell: () => void, isMember = (_userId: string) => false): () => void {
  let pause: ReturnType<typeof setTimeout> | undefined;
  const tellSoon = () => {
    clearTimeout(pause);
    pause = setTimeout(tell, PAUSE_MS);
  };
  const hearChat = (payload: unknown) => {
    if (readEventChatId(payload) === chatId) tellSoon();
  };
  const hearPerson = (payload: unknown) => {
    if (isMember(readId(asRecord(payload), 'userId', 'id'))) tellSoon();
  };
  const stop = addSocketHandlers({
    ...Object.fromEntries(CHAT_EVENTS.map((event) => [event, hearChat])),
    [SOCKET_EVENTS.USER_UPDATE_EVENT]: hearPerson,
  });
  return () => {
    clearTimeout(pause);
    stop();
  };
}

/** The same for what no query holds. Events may have been lost before a list of chats, so each list counts as news. */
export function onChatNews(...[chatId, tell, isMember]: Parameters<typeof onChatEvents>): () => void {
  const stops = [onChatEvents(chatId, tell, isMember), onChatsLoaded(tell)];
  return () => {
    for (const stop of stops) stop();
  };
}
