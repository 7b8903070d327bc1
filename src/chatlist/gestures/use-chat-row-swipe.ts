import { type RefObject, type TouchEvent, useRef, useState } from 'react';
import type { Chat } from '../../core/records/chat';
import { spendPress } from '../../core/user-acts';

/** Three buttons of 72 px. */
const OPEN_OFFSET = -216;
const MAX_OFFSET = -240;
const OPENS_BEYOND = -108;
const DIRECTION_PX = 6;
const MODE_PX = 12;
const PAGE_PX = 24;
const SLIDE_MS = 200;

interface Swipe {
  chatId: string;
  row: HTMLElement;
  x: number;
  y: number;
  direction?: 'horizontal' | 'vertical';
  /** Whether the swipe changes the tab or uncovers the row's buttons. */
  mode?: 'page' | 'reveal';
  /** The offset of the row when it was touched. */
  base: number;
  offset: number;
}

interface RowSwipeOptions {
  isSelecting: boolean;
  /** With tabs, a swipe over a row changes to the next tab. */
  hasTabs: boolean;
  onPage: (steps: number) => void;
}

export interface RowSwipe {
  /** The row whose buttons are uncovered. */
  swipedId: string | null;
  /** The row under the finger. */
  swipingId: string | null;
  /** Whether a row is being swiped sideways. The list then ignores the gesture. */
  isActive: RefObject<boolean>;
  close: () => void;
  onTouchStart: (chat: Chat, event: TouchEvent<HTMLElement>) => void;
  /** Returns whether the finger moves the row or changes the tab. */
  follow: (touch: Touch) => boolean;
  onTouchEnd: (event: TouchEvent<HTMLElement>) => void;
}

/** Handles sideways swipes of a row. The row follows the finger without rendering. */
export function useChatRowSwipe({ isSelecting, hasTabs, onPage }: RowSwipeOptions): RowSwipe {
  const [swipedId, setSwipedId] = useState<string | null>(null);
  const [swipingId, setSwipingId] = useState<string | null>(null);
  const isActive = useRef(false);
  const swipe = useRef<Swipe>(null);
  const openRow = useRef<HTMLElement>(null);
  const coverTimer = useRef<ReturnType<typeof setTimeout>>(undefined);

  /** The buttons stay visible until the row has slid back over them. */
  const coverAfterSlide = () => {
    clearTimeout(coverTimer.current);
    coverTimer.current = setTimeout(() => setSwipingId(null), SLIDE_MS);
  };

  const close = () => {
    if (!openRow.current) return;
    moveRow(openRow.current, 0);
    openRow.current = null;
    setSwipingId(swipedId);
    setSwipedId(null);
    coverAfterSlide();
  };

  const settle = ({ chatId, row }: Swipe, isOpen: boolean) => {
    moveRow(row, isOpen ? OPEN_OFFSET : 0);
    openRow.current = isOpen ? row : null;
    setSwipedId(isOpen ? chatId : null);
    coverAfterSlide();
  };

  return {
    swipedId,
    swipingId,
    isActive,
    close,

    onTouchStart: (chat, { currentTarget: row, touches }) => {
      const touch = touches[0];
      if (!touch || touches.length > 1 || isSelecting || chat.systemVirtual) return;
      if (swipedId !== chat.id) close();
      const base = swipedId === chat.id ? OPEN_OFFSET : 0;
      swipe.current = { chatId: chat.id, row, x: touch.clientX, y: touch.clientY, base, offset: base };
    },

    follow: (touch) => {
      const current = swipe.current;
      if (!current) return false;
      const dx = touch.clientX - current.x;
      const dy = touch.clientY - current.y;
      current.direction ??= readDirection(dx, dy);
      if (current.direction !== 'horizontal') return false;
      isActive.current = true;

      if (!current.mode && Math.abs(dx) >= MODE_PX) {
        current.mode = hasTabs ? 'page' : 'reveal';
        if (current.mode === 'reveal') {
          clearTimeout(coverTimer.current);
          setSwipingId(current.chatId);
        }
      }
      if (current.mode === 'reveal') {
        current.offset = Math.min(0, Math.max(MAX_OFFSET, current.base + dx));
        moveRow(current.row, current.offset, 'none');
      }
      return true;
    },

    onTouchEnd: ({ changedTouches }) => {
      const current = swipe.current;
      swipe.current = null;
      if (current?.direction !== 'horizontal') {
        isActive.current = false;
        return;
      }
      spendPress();
      // The list handles the same touch right after this row.
      setTimeout(() => {
        isActive.current = false;
      });

      settle(current, current.mode !== 'page' && current.offset < OPENS_BEYOND);
      const dx = (changedTouches[0]?.clientX ?? current.x) - current.x;
      if (current.mode === 'page' && hasTabs && Math.abs(dx) > PAGE_PX) onPage(dx < 0 ? 1 : -1);
    },
  };
}

function readDirection(dx: number, dy: number): Swipe['direction'] {
  if (Math.max(Math.abs(dx), Math.abs(dy)) < DIRECTION_PX) return undefined;
  return Math.abs(dx) > Math.abs(dy) ? 'horizontal' : 'vertical';
}

function moveRow(row: HTMLElement, offset: number, transition = ''): void {
  row.style.transition = transition;
  row.style.transform = offset === 0 ? '' : `translateX(${offset}px)`;
}
