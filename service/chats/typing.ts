/*
 * Passes typing and recording signals from one connection to the other people in the same chat,
 * and keeps track of which chat each connection has open. Both typing events go through one
 * handler factory. It drops a signal silently when the payload names no known chat, or when the
 * sender is not a member or is blocked there.
 */
import { isBlockedIn } from './access.ts';
import { peopleIn } from './announce.ts';
import { setOpenChat } from './open-chats.ts';
import { isRecord, readId } from '../http/read.ts';
import type { Connection } from '../realtime/hub.ts';
import type { Service } from '../service.ts';

const ACTIONS = ['recording_voice', 'recording_round'];

/** Tells the members who is typing or recording, and stores which chat a device shows. */
export function registerTyping(service: Service): void {
  const relay = (event: string) => (connection: Connection, payload: unknown) => {
    const { userId } = connection;
    const chatId = isRecord(payload) ? readId(payload.chatId) : undefined;
    const chat = service.chats.chat(chatId);
    if (!chat || !isRecord(payload) || !service.chats.member(chat.id, userId)) return;
    if (isBlockedIn(service, userId, chat)) return;
    const others = peopleIn(service, chat.id).filter((id) => id !== userId);
    // Any value outside ACTIONS becomes undefined, so free text from a client is not relayed to
    // the others.
    const action = ACTIONS.find((one) => one === payload.action);
    service.hub.emitEach(others, event, () => ({ chatId: chat.id, userId, action }));
  };
  service.hub.on('typing:start', relay('typing:start'));
  service.hub.on('typing:stop', relay('typing:stop'));

  service.hub.on('chat:active', (connection, payload) => {
    // A payload that is not a record has the same effect as chat:inactive.
    setOpenChat(connection, isRecord(payload) ? readId(payload.chatId) : undefined);
  });
  service.hub.on('chat:inactive', (connection) => setOpenChat(connection, undefined));
}
