import type { Chat } from '../../core/records/chat';
import type { useAvatarPress } from './use-avatar-press';
import type { RowSwipe } from './use-chat-row-swipe';
import type { useRowPress } from './use-row-press';

/** What a row tells the list; the callbacks never change, so that only news of its own chat draw a row again. */
export type RowCallbacks = Pick<RowSwipe, 'onTouchStart' | 'onTouchEnd'> &
  Omit<ReturnType<typeof useRowPress>, 'openingId' | 'longPressedId' | 'openChatFromList'> &
  ReturnType<typeof useAvatarPress> & {
    onHover: (chat: Chat) => void;
    closeSwipedRow: () => void;
  };
