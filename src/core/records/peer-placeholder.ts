import { type AvatarColor, firstTwoLetters } from '../text/initials';
import type { Chat } from './chat';
import { peerChatId } from './chat-id';

/** The colours of people whose profile is not loaded yet. */
export const PLACEHOLDER_COLOR: AvatarColor = { bg: '#E5F0FF', fg: '#0075FF' };

/** The name of people whose profile is not loaded yet. */
export const UNKNOWN_NAME = 'Профиль';

/** The private chat with a person, as shown before its first message creates it on the service. */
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
    name: known.name || UNKNOWN_NAME,
    peerId: userId,
  };
}
