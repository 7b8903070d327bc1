/*
 * Turns new messages and reactions into pushes. For a message, each member except the sender is
 * checked separately; for a reaction, only the author of the message is. Quiet time, a muted chat
 * or an open chat stops the push for the whole user, while wantsOn goes along to sendPush and
 * decides for each device. Nothing here waits for delivery.
 */
import { notificationMessagePreview, previewText } from '../../src/core/text/preview-text.ts';
import { isWatching } from '../chats/open-chats.ts';
import { peopleIn } from '../chats/announce.ts';
import { authorNameOf } from '../messages/message-view.ts';
import { hasBlocked } from '../people/blocks.ts';
import type { Service } from '../service.ts';
import type { ChatRow, MessageRow, UserRow } from '../state/records.ts';
import { pushWishesOf } from './push-wishes.ts';
import { sendPush } from './send-push.ts';

/** Sends pushes for a new message to all members, except those who already see it or have muted the chat. */
export function pushMessages(service: Service, message: MessageRow): void {
  const chat = service.chats.chat(message.chatId);
  if (!chat || message.system) return;
  for (const userId of peopleIn(service, chat.id)) {
    const user = service.users.get(userId);
    if (user && userId !== message.senderId) pushMessageTo(service, user, chat, message);
  }
}

function pushMessageTo(service: Service, user: UserRow, chat: ChatRow, message: MessageRow): void {
  const { wantsQuiet, wantsTexts, wantsSound, wantsOn } = pushWishesOf(user);
  // Without a membership row, the chat counts as not muted.
  const isMuted = service.chats.member(chat.id, user.id)?.muted === true;
  if (wantsQuiet || isMuted || isWatching(service, user.id, chat.id)) return;
  const author = authorNameOf(service, message) ?? 'Таво.Чат';
  // The text of a secret chat stays out of the push, even if the user wants previews.
  const isSecret = chat.type === 'secret';
  const text = notificationMessagePreview(message, previewText(message.body));
  // Decides whether the body names the author. In a group, Anna's "Hi" becomes "Anna: Hi"; in a
  // private chat, or in a post made as the channel, it stays "Hi".
  const isCrowd = chat.type === 'group' || (chat.type === 'channel' && !message.asChannel);
  // Fields that are undefined, such as the sender of a post made as the channel, disappear when
  // sendPush writes the data as JSON.
  void sendPush(
    service,
    user.id,
    {
      data: {
        type: 'message',
        // Same as the id of the message, so that browsers recognise a message that they already know.
        notificationId: String(message.id),
        chatId: String(chat.id),
        messageId: String(message.id),
        parentMessageId: message.parentMessageId && String(message.parentMessageId),
        senderId: message.asChannel ? undefined : message.senderId && String(message.senderId),
        senderName: author,
        chatKind: chat.type,
        silent: message.silent || !wantsSound,
      },
      notification: {
        title: chat.title ?? author,
        body: isSecret || !wantsTexts ? 'Новое сообщение' : `${isCrowd ? `${author}: ` : ''}${text}`,
      },
    },
    wantsOn,
  );
}

/** Tells the author of a message about a new reaction. */
export function pushReaction(service: Service, message: MessageRow, giver: UserRow, reaction: string): void {
  const author = service.users.get(message.senderId ?? 0);
  const chat = service.chats.chat(message.chatId);
  // Nobody is told about a reaction to their own message, nor about one from a person they have
  // blocked.
  if (!author || !chat || author.id === giver.id || hasBlocked(service, author.id, giver.id)) return;
  const { wantsQuiet, wantsReactions, wantsSound, wantsOn } = pushWishesOf(author);
  const isMuted = service.chats.member(chat.id, author.id)?.muted === true;
  if (wantsQuiet || !wantsReactions || isMuted || isWatching(service, author.id, chat.id)) return;
  // Has no notificationId, so sendPush adds a random one. With the id of the message, browsers
  // could take the reaction for a push they already know.
  void sendPush(
    service,
    author.id,
    {
      data: {
        type: 'reaction',
        chatId: String(chat.id),
        senderId: String(giver.id),
        senderName: giver.username,
        chatKind: chat.type,
        silent: !wantsSound,
      },
      notification: { title: chat.title ?? giver.username, body: `${giver.username}: ${reaction} на ваше сообщение` },
    },
    wantsOn,
  );
}
