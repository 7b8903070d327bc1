import { type KeyboardEvent, type MouseEvent, type PointerEvent, type SyntheticEvent, useRef } from 'react';
import type { Chat } from '../../core/records/chat';
import type { SeenRows } from './seen-rows';
import { useLongPress } from '../../ui/hooks/use-long-press';
import { isByPointer } from '../../ui/is-by-pointer';

const PEEK_MS = 560;

interface AvatarPressOptions {
  seen: SeenRows;
  onOpen: (chat: Chat, event: SyntheticEvent<HTMLElement>) => void;
  onPeek: (chat: Chat) => void;
}

/** Pressing the avatar of a row opens the chat. Holding it shows the last messages without marking them as read. */
export function useAvatarPress({ seen, onOpen, onPeek }: AvatarPressOptions) {
  const pressedChat = useRef<Chat>(null);
  const isPeeking = useRef(false);

  const peek = () => {
    // An account without a chat has no messages to show.
    if (!pressedChat.current || pressedChat.current.systemVirtual) return;
    isPeeking.current = true;
    onPeek(pressedChat.current);
  };
  const { handlers: hold } = useLongPress(peek, PEEK_MS);

  return {
    handleAvatarPointerDown: (chat: Chat, event: PointerEvent<HTMLElement>) => {
      event.preventDefault();
      event.stopPropagation();
      event.currentTarget.setPointerCapture(event.pointerId);
      pressedChat.current = seen.meantBy(chat, event);
      isPeeking.current = false;
      hold.onPointerDown(event);
    },
    handleAvatarPointerMove: hold.onPointerMove,
    handleAvatarPointerEnd: hold.onPointerUp,
    handleAvatarClick: (chat: Chat, event: MouseEvent<HTMLElement>) => {
      event.stopPropagation();
      if (!isPeeking.current) onOpen((isByPointer(event) && pressedChat.current) || chat, event);
    },
    /** A held space bar repeats its events. */
    handleAvatarKeyDown: (chat: Chat, { key, repeat }: KeyboardEvent<HTMLElement>) => {
      pressedChat.current = chat;
      if (!repeat) isPeeking.current = false;
      else if (key === ' ' && !isPeeking.current) peek();
    },
  };
}
