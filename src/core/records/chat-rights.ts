/** What the user may do in a chat. */

import type { Chat } from './chat';

type ChatPart<Key extends keyof Chat> = Pick<Chat, Key>;

/** What the user's rights depend on. */
export type ChatRights = ChatPart<'kind' | 'isMember' | 'myRole'>;

export const isDirectChat = ({ kind }: ChatPart<'kind'>): boolean => kind === 'dm' || kind === 'secret';

/** Whether the user sees a public chat without being a member. */
export function isPublicPreviewOnly(chat: ChatPart<'kind' | 'publicPreview' | 'privateAccess' | 'isMember'>): boolean {
  const isOpen = chat.publicPreview === true || chat.privateAccess === false;
  return isOpen && chat.isMember === false && !isDirectChat(chat);
}

/** Whether the user may manage a group or channel, as its owner or an admin. */
export const mayManage = (chat: ChatRights): boolean =>
  (chat.kind === 'group' || chat.kind === 'channel') && isInCharge(chat);

/** Whether the user may write messages in the chat. Everybody may comment on the posts of a channel. */
export function mayWrite(chat: Chat): boolean {
  const isReader = chat.kind === 'channel' && !mayManage(chat);
  return !isReader && !isPublicPreviewOnly(chat) && !chat.blockedByMe && !chat.blockedByThem;
}

/** Whether the user may pin messages, for themselves and for the others. */
export const mayPin = (chat: ChatRights): boolean => isDirectChat(chat) || isInCharge(chat);

const isInCharge = ({ isMember, myRole }: ChatPart<'isMember' | 'myRole'>): boolean =>
  isMember !== false && (myRole === 'owner' || myRole === 'admin');
