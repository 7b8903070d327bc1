import { type KeyboardEvent, type MouseEvent, type PointerEvent, type SyntheticEvent, useRef } from 'react';
import type { Chat } from '../../core/records/chat';
import { isByPointer } from '../../core/is-by-pointer';
import { spendPress } from '../../core/user-acts';
import type { SeenRows } from './seen-rows';
import { useLongPress } from '../../ui/hooks/use-long-press';

const PEEK_MS = 560;

interface AvatarPressOptions {
  seen: SeenRows;
  onOpen: (chat: Chat, event: SyntheticEvent<HTMLElement>) => void;
  onPeek: (chat: Chat) => void;
}

/** Pressing the avatar of a row opens the chat. Holding it shows the last messages without marking them as read. */
export function useAvatarPress({ seen, onOpen, onPeek }: AvatarPressOptions) {
  const pressedChat = useRef<Chat>(null);
  const isKeyHeld = useRef(false);

  /** Returns whether there is something to see. An account without a chat has no messages. */
  const peek = (): boolean => {
    const chat = pressedChat.current;
    if (!chat || chat.systemVirtual) return false;
    onPeek(chat);
    return true;
  };
  const { handlers: hold } = useLongPress(() => {
    if (peek()) spendPress();
  }, PEEK_MS);

  return {
    handleAvatarPointerDown: (chat: Chat, event: PointerEvent<HTMLElement>) => {
      event.preventDefault();
      event.stopPropagation();
      event.currentTarget.setPointerCapture(event.pointerId);
      pressedChat.current = seen.meantBy(chat, event);
      hold.onPointerDown(event);
    },
    handleAvatarPointerMove: hold.onPointerMove,
    handleAvatarPointerEnd: hold.onPointerUp,
    handleAvatarClick: (chat: Chat, event: MouseEvent<HTMLElement>) => {
      event.stopPropagation();
      onOpen((isByPointer(event) && pressedChat.current) || chat, event);
    },
    /** A held space bar repeats its events. */
    handleAvatarKeyDown: (chat: Chat, { key, repeat }: KeyboardEvent<HTMLElement>) => {
      pressedChat.current = chat;
      if (!repeat) isKeyHeld.current = false;
      else if (key === ' ' && !isKeyHeld.current) isKeyHeld.current = peek();
    },
    /** The end of a held space bar would press the avatar. */
    handleAvatarKeyUp: (event: KeyboardEvent) => {
      if (isKeyHeld.current) event.preventDefault();
    },
  };
}
