/*
 * Renders the toasts of the shared store, each as a button with its own timer. A click, an upward
 * swipe and the end of the timer all remove the toast through `hideInAppToast`; a click may also
 * open the chat. The icon and its style follow from the id and the text of the toast.
 */
import { type TouchEvent, useEffect, useRef, useState } from 'react';
import { cn } from './cn';
import { hideInAppToast, type InAppToast, useInAppToasts } from './in-app-toast';
import { type IconName, TCIcon } from './TCIcon';
import styles from './InAppToastHost.module.css';

const SWIPE = 24;

/** Shows the toasts; mounted once, above all screens. */
export function InAppToastHost({ onOpenChat }: { onOpenChat?: (chatId: string) => void }) {
  const toasts = useInAppToasts((state) => state.toasts);
  return (
    <div className={styles.host} aria-live="polite">
      {toasts.map((toast) => (
        <Toast key={toast.id} toast={toast} onOpenChat={onOpenChat} />
      ))}
    </div>
  );
}

function Toast({ toast, onOpenChat }: { toast: InAppToast; onOpenChat?: (chatId: string) => void }) {
  // Set only by a mouse, so a tap does not stop the timer.
  const [isHeld, setIsHeld] = useState(false);
  const touchY = useRef(0);
  const tone = toneOf(toast);
  // When this is false, a click just closes the toast.
  const leadsToChat = Boolean(onOpenChat) && isChatId(toast.chatId);

  // Holding clears the timer, and letting go starts a new one with the full time, not the
  // remainder.
  useEffect(() => {
    if (isHeld) return;
    const timer = setTimeout(() => hideInAppToast(toast), readingTime(toast));
    return () => clearTimeout(timer);
  }, [toast, isHeld]);

  const handleClick = () => {
    hideInAppToast(toast);
    if (leadsToChat) onOpenChat?.(toast.chatId);
  };
  const handleTouchEnd = (event: TouchEvent) => {
    // Y grows downwards, so a move from 200 to 170 gives 30 and hides the toast, while exactly 24
    // does not. A missing touch counts as no movement.
    if (touchY.current - (event.changedTouches[0]?.clientY ?? touchY.current) > SWIPE) hideInAppToast(toast);
  };

  return (
    <button
      type="button"
      className={styles.toast}
      title={leadsToChat ? 'Открыть чат' : 'Скрыть'}
      onClick={handleClick}
      onPointerEnter={(event) => setIsHeld(event.pointerType === 'mouse')}
      onPointerLeave={() => setIsHeld(false)}
      onTouchStart={(event) => {
        touchY.current = event.touches[0]?.clientY ?? 0;
      }}
      onTouchEnd={handleTouchEnd}
    >
      <span className={cn(styles.tile, styles[tone])}>
        <TCIcon name={TONE_ICONS[tone]} size={18} />
      </span>
      <span className={styles.text}>
        {toast.chatName && <b className={styles.title}>{toast.chatName}</b>}
        {toast.body && <span className={styles.body}>{toast.body}</span>}
      </span>
    </button>
  );
}

type Tone = 'notice' | 'success' | 'error';
const TONE_ICONS: Record<Tone, IconName> = { notice: 'bell', success: 'check', error: 'warn' };

/** Ids begin with what the toast is about: "copy-message-…", "send-error-…". */
function toneOf({ id, chatName, body }: InAppToast): Tone {
  // Errors are tested first, so an id with both "copy" and "error" counts as an error. The body is
  // tested only when there is no chat name.
  if (/error|fail/.test(id) || /^(Не удалось|Ошибка)/.test(chatName || body)) return 'error';
  return /copy|copied/.test(id) ? 'success' : 'notice';
}

/** Chats have digits or a placeholder such as "peer:5" for an id. */
const isChatId = (id: string): boolean => /^\d+$|:/.test(id);

/**
 * In milliseconds: 60 characters give 3000 + 45 * 60 = 5700. From 134 characters on, the limit of
 * 9000 applies.
 */
const readingTime = ({ chatName = '', body }: InAppToast): number =>
  Math.min(3000 + 45 * (chatName.length + body.length), 9000);
