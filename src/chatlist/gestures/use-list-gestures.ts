/*
 * Joins the separate gesture hooks of the chat list into one set of row callbacks, row state and
 * list handlers. The row swipe is created first, because the archive pull reads its active flag
 * and the row press closes its open row.
 */
import type { RefObject } from 'react';
import type { Chat } from '../../core/records/chat';
import { useStableCallbacks } from '../../ui/hooks/use-stable-callbacks';
import type { RowCallbacks } from './row-callbacks';
import { useArchivePull } from './use-archive-pull';
import { useAvatarPress } from './use-avatar-press';
import { useChatRowSwipe } from './use-chat-row-swipe';
import type { ChatSelection } from './use-chat-selection';
import { type RowPressOptions, useRowPress } from './use-row-press';
import { useTouchMove } from './use-touch-move';

interface ListGestureOptions extends Omit<RowPressOptions, 'swipe'> {
  list: RefObject<HTMLElement | null>;
  selection: ChatSelection;
  hasTabs: boolean;
  canPull: boolean;
  onTurnTabs: (steps: number) => void;
  onPeek: (chat: Chat) => void;
}

/** All gestures, mouse actions and keys of the list, and the state that the rows show for them. */
export function useListGestures(options: ListGestureOptions) {
  const { list, selection, hasTabs, canPull, onTurnTabs, onPeek, onPreload } = options;
  const swipe = useChatRowSwipe({ isSelecting: selection.isOn, hasTabs, onPage: onTurnTabs });
  // A 60 px swipe over a row passes the limits of both hooks, 24 and 50 px. The shared flag keeps
  // it from turning two tabs.
  const pull = useArchivePull({
    list,
    isEnabled: canPull,
    hasTabs,
    onPage: onTurnTabs,
    isRowSwiped: swipe.isActive,
  });
  // The row goes first: once it takes a sideways movement, the pull is not asked.
  useTouchMove(list, (touch) => swipe.follow(touch) || pull.follow(touch));
  // State is split off here, so that `press` holds only callbacks.
  const { openingId, longPressedId, openChatFromList, ...press } = useRowPress({ ...options, swipe });
  const avatar = useAvatarPress({ seen: options.seen, onOpen: openChatFromList, onPeek });

  const callbacks: RowCallbacks = useStableCallbacks({
    ...press,
    ...avatar,
    onTouchStart: swipe.onTouchStart,
    onTouchEnd: swipe.onTouchEnd,
    onHover: (chat) => {
      if (!chat.systemVirtual) onPreload(chat.id);
    },
    closeSwipedRow: swipe.close,
  } satisfies RowCallbacks);

  const { swipedId, swipingId } = swipe;
  return {
    callbacks,
    rowIds: { openingId, longPressedId, swipedId, swipingId },
    pull,
  };
}
