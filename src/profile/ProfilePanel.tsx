import { type RefObject, useCallback, useEffect, useLayoutEffect, useRef, useState } from 'react';
import type { AppEventName } from '../core/events';
import type { Chat } from '../core/records/chat';
import { UNKNOWN_NAME } from '../core/records/peer-placeholder';
import { useChat } from '../core/stores/chat-store';
import { cn } from '../ui/cn';
import { useMediaQuery } from '../ui/hooks/use-media-query';
import { useCover } from '../ui/layers/covers';
import { useDismissKeys } from '../ui/layers/use-dismiss-keys';
import { useReturningFocus } from '../ui/layers/use-focus-inside';
import { useWaysOut } from '../ui/layers/use-ways-out';
import { Profile } from './Profile';
import styles from './ProfilePanel.module.css';

/** The duration of the closing animation. */
const CLOSING_MS = 220;
const TO_MESSAGES: readonly AppEventName[] = ['chat-show-message', 'chat-open-message'];

export interface ProfilePanelProps {
  /** A person without a chat is given as a placeholder chat with the known details. */
  chat: Chat;
  onClose: () => void;
  /** Set when "back" returns to the previous profile. */
  onBack?: () => void;
  onOpenUserProfile?: (userId: string) => void;
  onOpenChat?: (chat: Chat) => void;
  /** Called when the user has deleted the chat. */
  onChatRemoved?: (chatId: string) => void;
  /** Set when the chat is already on screen. */
  hideOpenChat?: boolean;
}

/** The profile of a chat or person. A wide window shows it beside the conversation, other windows over it. */
export function ProfilePanel({ onClose, onBack, ...props }: ProfilePanelProps) {
  const panel = useRef<HTMLElement>(null);
  const { isClosing, close } = useSlowClose(props.chat, onClose);
  const leave = onBack ?? close;
  const { name } = useChat(props.chat.id) ?? props.chat;
  useDismissKeys(leave);
  useLayoutEffect(() => {
    const { activeElement } = document;
    if (isClosing && panel.current?.contains(activeElement)) (activeElement as HTMLElement).blur();
  }, [isClosing]);
  useWaysOut(close, TO_MESSAGES);

  return (
    <div className={cn(styles.layer, isClosing && styles.closing)}>
      <div role="presentation" className={styles.backdrop} onClick={close} />
      <aside
        ref={panel}
        aria-label={name === UNKNOWN_NAME ? 'Профиль' : `Профиль: ${name}`}
        tabIndex={-1}
        className={styles.panel}
      >
        <Profile key={props.chat.id} {...props} isClosing={isClosing} onBack={leave} onClose={close} />
      </aside>
      {!isClosing && <PanelFocus panel={panel} chatId={props.chat.id} onClose={close} />}
    </div>
  );
}

interface PanelFocusProps {
  panel: RefObject<HTMLElement | null>;
  chatId: string;
  onClose: () => void;
}

/** Ends when the profile begins to disappear, because the user goes on at once. Must be rendered after the panel. */
function PanelFocus({ panel, chatId, onClose }: PanelFocusProps) {
  // Only a wide window shows enough of the chat beside it.
  const isOver = !useMediaQuery('(min-width: 1180px)');
  useCover(null, onClose, { isWhole: isOver, enabled: isOver });
  useCoveredPanes(isOver);
  useFocusOnProfile(panel, chatId);
  return null;
}

/** Where the panel covers the other panes, keyboard and screen readers cannot reach them. */
function useCoveredPanes(isOver: boolean): void {
  useLayoutEffect(() => {
    const panes = document.querySelector<HTMLElement>('.shell');
    panes?.toggleAttribute('inert', isOver);
    return () => panes?.removeAttribute('inert');
  }, [isOver]);
}

/** Moves the keyboard focus into each profile, and back when the last one is closed. */
function useFocusOnProfile(panel: RefObject<HTMLElement | null>, chatId: string): void {
  useEffect(() => panel.current?.focus({ preventScroll: true }), [panel, chatId]);
  useReturningFocus(panel);
}

/** Closes the profile after its animation. If another profile opens in the meantime, that one stays open. */
function useSlowClose(chat: Chat, onClose: () => void) {
  const [left, setLeft] = useState<Chat | null>(null);
  if (left && left !== chat) setLeft(null);
  const isClosing = left === chat;
  useEffect(() => {
    if (!isClosing) return;
    const timer = setTimeout(onClose, CLOSING_MS);
    return () => clearTimeout(timer);
  }, [isClosing, onClose]);
  return { isClosing, close: useCallback(() => setLeft(chat), [chat]) };
}
