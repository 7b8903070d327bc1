import { type ChatRights, mayManage } from '../core/records/chat-rights';
import type { MessageKind } from '../core/message-kinds';
import type { Message } from '../core/records/message';
import { isUnreadable } from '../core/secret/cipher';

const EDITABLE_KINDS = new Set<MessageKind>(['text', 'photo', 'video', 'file', 'voice', 'round', 'media-group']);

/** Whether the user may edit a message: their own, and every post in a channel that they run, but no words of others. */
export function canEditMessage(message: Message, chat: ChatRights | undefined): boolean {
  if (message.system || message.pending || message.failed || message.localOnly || isUnreadable(message)) return false;
  if (isByOther(message)) return false;
  const text = message.text || message.caption || '';
  if (!EDITABLE_KINDS.has(message.kind) && text.trim() === '') return false;
  return isChannelPost(message, chat) ? mayManage(chat) : message.from === 'me';
}

/** Whether a message stands on the user's side: their own, and every post in a channel that they run. */
export function isOutgoingMessage(message: Message, chat: ChatRights | undefined): boolean {
  return message.from === 'me' || (!message.system && isChannelPost(message, chat) && mayManage(chat));
}

/** Forwarded words stand below the name of their author, who would seem to have written the new ones. */
const isByOther = ({ forwardFrom, authorId }: Message): boolean =>
  forwardFrom !== undefined && !(forwardFrom.type === 'user' && forwardFrom.id === authorId);

const isChannelPost = ({ parentMessageId }: Message, chat: ChatRights | undefined): chat is ChatRights =>
  chat?.kind === 'channel' && !parentMessageId;
