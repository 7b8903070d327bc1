/** What follows from the record of the open chat. */

import type { Chat } from '../../core/records/chat';

type ChatPart<Key extends keyof Chat> = Pick<Chat, Key>;

export const isDirectChat = ({ kind }: ChatPart<'kind'>): boolean => kind === 'dm' || kind === 'secret';

/** Whether the user only looks at a public chat without belonging to it. */
export function isPublicPreviewOnly(chat: ChatPart<'kind' | 'publicPreview' | 'privateAccess' | 'isMember'>): boolean {
  const isOpen = chat.publicPreview === true || chat.privateAccess === false;
  return isOpen && chat.isMember === false && !isDirectChat(chat);
}

/** Whether messages can be written there; everybody may comment on a channel's posts. */
export function canWriteIn(chat: Chat, isThreadOpen: boolean): boolean {
  if (isThreadOpen) return true;
  const isReader = chat.kind === 'channel' && chat.myRole !== 'owner' && chat.myRole !== 'admin';
  return !isReader && !isPublicPreviewOnly(chat) && !chat.blockedByMe && !chat.blockedByThem;
}

/** What somebody is doing in the chat right now. */
export function typingLabel(action: string | undefined): string {
  if (action === 'recording_voice') return 'записывает голосовое...';
  return action === 'recording_round' ? 'записывает видео...' : 'печатает...';
}
