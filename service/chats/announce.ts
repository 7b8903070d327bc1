import type { Origin } from '../realtime/hub.ts';
import type { Service } from '../service.ts';
import type { ChatRow, MessageRow, UserRow } from '../state/records.ts';
import { chatFor, type ChatViewOptions } from './chat-view.ts';
import { messageFor } from '../messages/message-view.ts';

/** The ids of the users in a chat. */
export const peopleIn = (service: Service, chatId: number): number[] =>
  service.chats
    .membersOf(chatId)
    .filter((member) => member.type === 'user')
    .map((member) => member.userId);

/** Sends an event to connected users. `payloadFor` creates the content for each of them. */
export function tell(
  service: Service,
  userIds: Iterable<number>,
  event: string,
  payloadFor: (user: UserRow) => unknown,
  except?: Origin,
): void {
  const write = (userId: number) => {
    const user = service.users.get(userId);
    return user && payloadFor(user);
  };
  service.hub.emitEach(userIds, event, write, except);
}

interface Audience {
  /** By default, all members of the chat. */
  userIds?: Iterable<number>;
  except?: Origin;
}

/** Tells the members that a chat is new or has changed. */
export function announceChat(
  service: Service,
  chat: ChatRow,
  { userIds = peopleIn(service, chat.id), except }: Audience = {},
  options?: ChatViewOptions,
): void {
  tell(service, userIds, 'chat:upsert', (user) => ({ chat: chatFor(service, user, chat, options) }), except);
}

/** Tells the members that the text, the reactions or the marks of a message have changed. */
export function announceEdit(service: Service, message: MessageRow, { userIds, except }: Audience = {}): void {
  const audience = userIds ?? peopleIn(service, message.chatId).filter((id) => !message.deletedFor.includes(id));
  tell(service, audience, 'message:edit', (user) => ({ message: messageFor(service, user, message) }), except);
}
