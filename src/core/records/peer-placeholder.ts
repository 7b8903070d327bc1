import { type AvatarColor, firstTwoLetters } from '../text/initials';
import type { Chat } from './chat';
import { peerChatId } from './chat-id';

/** Colours of people of whom nothing is known yet. */
export const PLACEHOLDER_COLOR: AvatarColor = { bg: '#E5F0FF', fg: '#0075FF' };

/** The private chat with a person before the first message makes a real one of it. */
export function createPeerPlaceholder(userId: string, known: Partial<Chat> = {}): Chat {
  return {
    initials: firstTwoLetters(known.name),
    color: PLACEHOLDER_COLOR,
    preview: '',
    time: '',
    unread: 0,
    pinned: false,
    messages: [],
    ...known,
    id: peerChatId(userId),
    kind: 'dm',
    name: known.name || 'Профиль',
    peerId: userId,
  };
}
