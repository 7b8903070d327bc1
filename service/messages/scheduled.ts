/*
 * Lists a user's own scheduled messages in a chat, and publishes due ones from a timer. The right
 * to write is checked when the message falls due, not taken over from the time of scheduling. A
 * message that passes is removed and stored again as a new one, and one that fails stays in place,
 * marked as missed.
 */
import { requireMember, writingRefusal } from '../chats/access.ts';
import { every } from '../every.ts';
import { publishMessage } from './publish-message.ts';
import type { Service } from '../service.ts';
import type { MessageRow } from '../state/records.ts';
import { messageFor } from './message-view.ts';

const CHECK_MS = 250;

/** Scheduled messages: the author's list, and publishing them on time. */
export function registerScheduled(service: Service): void {
  service.route('GET /chats/:chatId/scheduled', ({ user, params }) => {
    const { chat } = requireMember(service, user, params.chatId);
    const messages = service.chats
      .scheduled(chat.id)
      .filter((message) => message.senderId === user.id)
      .sort((a, b) => Date.parse(a.scheduledAt ?? '') - Date.parse(b.scheduledAt ?? ''));
    return { messages: messages.map((message) => messageFor(service, user, message)) };
  });

  every(service, CHECK_MS, () => {
    const now = new Date().toISOString();
    for (const message of service.chats.withDeadline()) {
      // Both times are compared as text, which agrees with time order while both have the form
      // that toISOString gives. The missed mark keeps a refused message from being tried again on
      // every tick.
      if (!message.scheduledAt || message.scheduledAt > now || message.missed) continue;
      if (mayAppear(service, message)) publish(service, message);
      else message.missed = true;
      service.state.changed();
    }
  });
}

/** The message needs a new id. With the old one, it would be among older messages. */
function publish(service: Service, message: MessageRow): void {
  // Without createdAt the new row gets the present time, or one millisecond after the last message
  // if that is later. Without scheduledAt, storeMessage treats it as written now.
  const { id: _id, createdAt: _createdAt, scheduledAt: _scheduledAt, ...content } = message;
  service.chats.removeMessage(message);
  publishMessage(service, content);
}

/** Whether the author may still write in the chat. */
function mayAppear(service: Service, { senderId, senderBotId, chatId, parentMessageId }: MessageRow): boolean {
  // For a bot, membership alone decides. The checks below need a user record.
  if (senderBotId) return service.chats.member(chatId, senderBotId, 'bot') !== undefined;
  const user = service.users.get(senderId ?? 0);
  const chat = service.chats.chat(chatId);
  const member = service.chats.member(chatId, senderId);
  if (!user || !chat || !member) return false;
  return !writingRefusal(service, user, { chat, member }, parentMessageId !== undefined);
}
