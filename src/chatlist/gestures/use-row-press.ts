import { type KeyboardEvent, type MouseEvent, type PointerEvent, type SyntheticEvent, useRef, useState } from 'react';
import { emitAppEvent } from '../../core/events';
import { returnToWriting } from '../../composer/return-to-writing';
import type { Chat } from '../../core/records/chat';
import { isByPointer } from '../../core/is-by-pointer';
import { isKeyboardInUse, spendPress } from '../../core/user-acts';
import { hapticImpact } from '../../platform/browser/haptics';
import { isFocusFromMouse } from '../../ui/focus/lost-focus';
import { useLongPress } from '../../ui/hooks/use-long-press';
import { shieldFromSecondPress } from '../../ui/second-press';
import { markChatReadFromList } from '../../chats/chat-actions';
import type { SeenRows } from './seen-rows';
import type { RowSwipe } from './use-chat-row-swipe';
import type { ChatSelection } from './use-chat-selection';

const LONG_PRESS_MS = 500;
const MENU_OFFSET = 24;

export interface RowPressOptions {
  activeId: string | null;
  selection: ChatSelection;
  seen: SeenRows;
  swipe: Pick<RowSwipe, 'swipedId' | 'close'>;
  onSelect: (chatId: string) => void;
  onPreload: (chatId: string, options?: { network?: boolean }) => void;
  /** Opens the menu of a chat at a point. */
  onMenu: (chat: Chat, x: number, y: number) => void;
}

/** Opens a chat or its menu, or selects it, by mouse, finger or keyboard. */
export function useRowPress(options: RowPressOptions) {
  const { activeId, selection, seen, swipe, onSelect, onPreload, onMenu } = options;
  const [openingId, setOpeningId] = useOpeningChat(activeId);
  const [longPressedId, setLongPressedId] = useState<string | null>(null);
  const pressedChat = useRef<Chat>(null);

  const openChatFromList = (chat: Chat, event: SyntheticEvent<HTMLElement>) => {
    if (chat.id === activeId && !selection.isOn) return returnToWriting();
    if (chat.id === openingId || chat.id === activeId) return;
    if (swipe.swipedId === chat.id) {
      swipe.close();
    } else if (selection.isOn) {
      if (!chat.systemVirtual) selection.toggle(chat.id);
    } else if (chat.systemVirtual) {
      event.currentTarget.blur();
      const { openHandle = '', peerId: userId, name, avatar } = chat;
      emitAppEvent('chat-open-handle', { handle: openHandle, kind: 'chat', userId, name, avatar });
    } else {
      event.currentTarget.blur();
      if (chat.manualUnread) markChatReadFromList(chat.id);
      setOpeningId(chat.id);
      onSelect(chat.id);
      onPreload(chat.id, { network: true });
    }
  };

  const { handlers: hold } = useLongPress((x, y) => {
    const chat = pressedChat.current;
    if (!chat) return;
    spendPress();
    setLongPressedId(chat.id);
    hapticImpact('medium');
    if (chat.systemVirtual) return;
    if (selection.isOn) selection.toggle(chat.id);
    else onMenu(chat, x, y);
  }, LONG_PRESS_MS);

  return {
    openingId,
    longPressedId,
    openChatFromList,

    handleChatRowPointerDown: (pressed: Chat, event: PointerEvent<HTMLElement>) => {
      const chat = seen.meantBy(pressed, event);
      pressedChat.current = chat;
      if (!chat.systemVirtual) onPreload(chat.id, { network: true });
      if (event.pointerType !== 'mouse') {
        event.currentTarget.setPointerCapture(event.pointerId);
        hold.onPointerDown(event);
        return;
      }
      // On a Mac, a press with Ctrl opens the menu. Elsewhere, its click opens the chat.
      if (event.button !== 0 || event.ctrlKey || selection.isOn || swipe.swipedId || isOnControl(event)) return;
      // The archive then gives way to the other chats, which must not get the rest of the press.
      if (chat.archived) return;
      event.preventDefault();
      // The emojis of the open chat wait for the click that closes them.
      if (chat.id !== activeId) spendPress();
      openChatFromList(chat, event);
    },
    handleChatRowPointerMove: hold.onPointerMove,
    handleChatRowPointerEnd: () => {
      hold.onPointerUp();
      // The menu has opened under the finger.
      if (longPressedId) shieldFromSecondPress();
      setLongPressedId(null);
    },

    handleChatRowClick: (chat: Chat, event: MouseEvent<HTMLElement>) => {
      openChatFromList((isByPointer(event) && pressedChat.current) || chat, event);
    },

    handleChatRowContextMenu: (chat: Chat, event: MouseEvent<HTMLElement>) => {
      if (selection.isOn) return;
      event.preventDefault();
      // The row of the open chat belongs to it.
      const isThere = document.activeElement?.closest('.main-pane');
      if (chat.id === activeId && !isThere && !isKeyboardInUse()) returnToWriting();
      onMenu(seen.meantBy(chat, event), event.clientX, event.clientY);
    },

    handleChatRowKeyDown: (chat: Chat, event: KeyboardEvent<HTMLElement>) => {
      const { key, shiftKey, currentTarget: row } = event;
      if (event.target !== row) return;
      // After a press of the mouse, a row has the focus by chance. Words that are typed now are only for the open chat.
      if (key.length === 1 && activeId && !selection.isOn && isFocusFromMouse())
        return chat.id === activeId ? returnToWriting() : row.blur();
      const isMenuKey = key === 'ContextMenu' || (key === 'F10' && shiftKey);
      if (isMenuKey && !selection.isOn) {
        const { left, top } = row.getBoundingClientRect();
        onMenu(chat, left + MENU_OFFSET, top + MENU_OFFSET);
      } else if (key !== 'Enter' && key !== ' ') return;
      else openChatFromList(chat, event);
      event.preventDefault();
    },
  };
}

/** The chat that the user has just opened, until the main screen shows it or another chat. */
function useOpeningChat(activeId: string | null) {
  const [openingId, setOpeningId] = useState<string | null>(null);
  const [seenActiveId, setSeenActiveId] = useState(activeId);
  if (activeId !== seenActiveId) {
    setSeenActiveId(activeId);
    setOpeningId(null);
  }
  return [openingId, setOpeningId] as const;
}

const isOnControl = ({ target, currentTarget }: PointerEvent<HTMLElement>): boolean => {
  const control = target instanceof Element && target.closest('button, a');
  return control instanceof Element && currentTarget.contains(control);
};
