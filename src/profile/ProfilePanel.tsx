import { type RefObject, useCallback, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { onAppEvent } from '../core/events';
import type { Chat } from '../core/records/chat';
import { cn } from '../ui/cn';
import { useDismissKeys } from '../ui/layers/use-dismiss-keys';
import { useReturningFocus } from '../ui/layers/use-focus-inside';
import { Profile } from './Profile';
import styles from './ProfilePanel.module.css';

/** As long as the panel takes to slide away. */
const CLOSING_MS = 220;

export interface ProfilePanelProps {
  /** A person without a chat comes as the placeholder of one, with what is known of them. */
  chat: Chat;
  onClose: () => void;
  /** Given when "back" leads to the profile from which this one was opened. */
  onBack?: () => void;
  onOpenUserProfile?: (userId: string) => void;
  onOpenChat?: (chat: Chat) => void;
  /** The user has deleted the chat. */
  onChatRemoved?: (chatId: string) => void;
  /** The chat is on screen already. */
  hideOpenChat?: boolean;
}

/** The profile of a chat or person: beside the conversation in a wide window, over it in others. */
export function ProfilePanel({ onClose, onBack, ...props }: ProfilePanelProps) {
  const panel = useRef<HTMLElement>(null);
  const { isClosing, close } = useSlowClose(props.chat, onClose);
  const leave = onBack ?? close;
  useDismissKeys(leave);
  useCoveredPanes();
  useFocusOnProfile(panel, props.chat.id);
  useEffect(() => {
    const stops = [onAppEvent('chat-show-message', close), onAppEvent('chat-open-message', close)];
    return () => stops.forEach((stop) => stop());
  }, [close]);

  return (
    <div className={cn(styles.layer, isClosing && styles.closing)}>
      <div role="presentation" className={styles.backdrop} onClick={close} />
      <aside ref={panel} aria-label={`Профиль: ${props.chat.name}`} tabIndex={-1} className={styles.panel}>
        <Profile key={props.chat.id} {...props} isClosing={isClosing} onBack={leave} onClose={close} />
      </aside>
    </div>
  );
}

/** Where the panel lies over the panes, neither the keyboard nor a screen reader gets to what is below it. */
function useCoveredPanes(): void {
  useLayoutEffect(() => {
    const panes = document.querySelector<HTMLElement>('.shell');
    const isBeside = matchMedia('(min-width: 1180px)');
    const cover = () => panes?.toggleAttribute('inert', !isBeside.matches);
    cover();
    isBeside.addEventListener('change', cover);
    return () => {
      isBeside.removeEventListener('change', cover);
      panes?.removeAttribute('inert');
    };
  }, []);
}

/** The keyboard follows into each profile, and back when the last one is closed. */
function useFocusOnProfile(panel: RefObject<HTMLElement | null>, chatId: string): void {
  useEffect(() => panel.current?.focus({ preventScroll: true }), [panel, chatId]);
  useReturningFocus(panel);
}

/** Whoever is quick opens the next profile while the last one still slides away: that one stays. */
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
