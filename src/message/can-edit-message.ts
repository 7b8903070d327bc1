import type { Chat } from '../core/records/chat';
import type { Message, MessageKind } from '../core/records/message';

/** What a message's place in its chat depends on. */
export type ChatRights = Pick<Chat, 'kind' | 'isMember' | 'myRole'>;

const EDITABLE_KINDS = new Set<MessageKind>(['text', 'photo', 'video', 'file', 'voice', 'round', 'media-group']);

/** Whether the user may change a message: their own, and in a channel they run every post. */
export function canEditMessage(message: Message, chat: ChatRights | undefined): boolean {
  if (message.system || message.pending || message.failed || message.localOnly) return false;
  const text = message.text || message.caption || '';
  if (!EDITABLE_KINDS.has(message.kind) && text.trim() === '') return false;
  return isChannelPost(message, chat) ? runsChannel(chat) : message.from === 'me';
}

/** Whether a message stands on the user's side: their own, and in a channel they run every post. */
export function isOutgoingMessage(message: Message, chat: ChatRights | undefined): boolean {
  return message.from === 'me' || (!message.system && isChannelPost(message, chat) && runsChannel(chat));
}

const isChannelPost = ({ parentMessageId }: Message, chat: ChatRights | undefined): boolean =>
  chat?.kind === 'channel' && !parentMessageId;

const runsChannel = (chat: ChatRights | undefined): boolean =>
  chat?.isMember !== false && (chat?.myRole === 'owner' || chat?.myRole === 'admin');
