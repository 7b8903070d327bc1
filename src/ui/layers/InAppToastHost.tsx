/*
 * Draws the toasts from the shared in-app-toast store and decides when each one goes. The host
 * works out whether the user can see them and passes that down; each Toast then runs its own
 * timer, and a click or an upward swipe ends it sooner. Every way out calls hideInAppToast, so the
 * store alone decides what is listed.
 */
import { type TouchEvent, useEffect, useRef, useState } from 'react';
import { usePageInSight } from '../hooks/use-page-in-sight';
import { IconTile } from '../look/IconTile';
import { hideInAppToast, type ShownToast, useInAppToasts } from './in-app-toast';
import { useReturningFocus } from './use-focus-inside';
import styles from './InAppToastHost.module.css';

/**
 * In CSS pixels. The finger must move up by more than this.
 */
const SWIPE = 24;

interface InAppToastHostProps {
  onOpenChat?: (chatId: string) => void;
  /** The chat before the user's eyes. A toast about it only disappears. */
  chatInSight?: string | null;
  /** Whether the user cannot see the toasts now. They then stay until they were seen. */
  isCovered?: boolean;
}

/** Shows the toasts. Mounted once, above all screens. */
export function InAppToastHost({ onOpenChat, chatInSight, isCovered = false }: InAppToastHostProps) {
  const toasts = useInAppToasts((state) => state.toasts);
  // While this is false, no toast has a running timer.
  const isInSight = usePageInSight() && !isCovered;
  return (
    <div data-in-passing className={styles.host} aria-live="polite">
      {toasts.map((toast) => (
        <Toast
          key={toast.id}
          toast={toast}
          isInSight={isInSight}
          onOpenChat={toast.chatId === chatInSight ? undefined : onOpenChat}
        />
      ))}
    </div>
  );
}

interface ToastProps {
  toast: ShownToast;
  isInSight: boolean;
  onOpenChat?: (chatId: string) => void;
}

function Toast({ toast, isInSight, onOpenChat }: ToastProps) {
  // True under a mouse or with keyboard focus, so a toast does not vanish while it is being read.
  // A touch does not hold it through onPointerEnter.
  const [isHeld, setIsHeld] = useState(false);
  const button = useRef<HTMLButtonElement>(null);
  useReturningFocus(button);
  const touchY = useRef(0);
  const { title, body, tone = 'notice', chatId, onPress } = toast;
  const leadsToChat = Boolean(onOpenChat && chatId);
  const action = onPress ? 'Открыть' : 'Скрыть';

  // Each change of these dependencies clears the timer, and the next one starts with the full
  // reading time, not with the rest of it.
  useEffect(() => {
    if (isHeld || !isInSight || toast.stays) return;
    const timer = setTimeout(() => hideInAppToast(toast), readingTime(toast));
    return () => clearTimeout(timer);
  }, [toast, isHeld, isInSight]);

  // The toast is hidden first; then the chat opens and onPress runs, both if the toast has both.
  const handleClick = () => {
    hideInAppToast(toast);
    if (chatId) onOpenChat?.(chatId);
    onPress?.();
  };
  const handleTouchEnd = (event: TouchEvent) => {
    // Y shrinks upwards: from 200 to 170 gives 30 and hides the toast, from 200 to 176 gives 24
    // and does not. Without a touch point the difference is 0.
    if (touchY.current - (event.changedTouches[0]?.clientY ?? touchY.current) > SWIPE) hideInAppToast(toast);
  };

  return (
    <button
      ref={button}
      type="button"
      data-keeps-focus={leadsToChat || onPress ? undefined : true}
      className={styles.toast}
      title={leadsToChat ? 'Открыть чат' : action}
      onClick={handleClick}
      onPointerEnter={(event) => setIsHeld(event.pointerType === 'mouse')}
      onPointerLeave={() => setIsHeld(false)}
      onFocus={() => setIsHeld(true)}
      onBlur={() => setIsHeld(false)}
      onTouchStart={(event) => {
        touchY.current = event.touches[0]?.clientY ?? 0;
      }}
      onTouchEnd={handleTouchEnd}
    >
      <IconTile {...TILES[tone]} />
      <span className={styles.text}>
        {title && <b className={styles.title}>{title}</b>}
        {body && <span className={styles.body}>{body}</span>}
      </span>
    </button>
  );
}

const TILES = {
  notice: { icon: 'bell', tone: 'accent' },
  success: { icon: 'check', tone: 'green' },
  error: { icon: 'warn', tone: 'red' },
} as const;

/**
 * Milliseconds: 11 characters give 3495, and from 134 characters on the limit of 9000 applies.
 */
const readingTime = ({ title = '', body = '' }: ShownToast): number =>
  Math.min(3000 + 45 * (title.length + body.length), 9000);
