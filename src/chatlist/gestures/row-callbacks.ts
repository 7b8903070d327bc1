import type { Chat } from '../../core/records/chat';
import type { useAvatarPress } from './use-avatar-press';
import type { RowSwipe } from './use-chat-row-swipe';
import type { useRowPress } from './use-row-press';

/** The callbacks of a row. They never change, so a row is drawn again only when its own chat changes. */
export type RowCallbacks = Pick<RowSwipe, 'onTouchStart' | 'onTouchEnd'> &
  Omit<ReturnType<typeof useRowPress>, 'openingId' | 'longPressedId' | 'openChatFromList'> &
  ReturnType<typeof useAvatarPress> & {
    onHover: (chat: Chat) => void;
    closeSwipedRow: () => void;
  };
