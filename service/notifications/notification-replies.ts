/*
 * Accepts a reply typed into a notification and publishes it as an ordinary message, after
 * checking membership and then the right to write.
 */
import { requireMember, requireWriting } from '../chats/access.ts';
import { requireText } from '../http/read.ts';
import { publishMessage } from '../messages/publish-message.ts';
import type { Service } from '../service.ts';

const MAX_REPLY = 4000;

/** Text that a user writes into a notification is sent as a message to its chat. */
export function registerNotificationReplies(service: Service): void {
  service.route('POST /notifications/reply', ({ user, body }) => {
    // Comes first because its result is needed for the writing check, the chat id and the chat
    // type.
    const membership = requireMember(service, user, body.chat_id);
    requireWriting(service, user, membership);
    const text = requireText(body.text, 'Введите текст', MAX_REPLY);
    // A reply in a channel is published in the channel's name.
    const { id } = publishMessage(service, {
      chatId: membership.chat.id,
      senderId: user.id,
      ...(membership.chat.type === 'channel' && { asChannel: true }),
      body: text,
      attachments: [],
    });
    return { messageId: id };
  });
}
