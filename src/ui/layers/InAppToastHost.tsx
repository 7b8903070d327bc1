import { type TouchEvent, useEffect, useRef, useState } from 'react';
import { IconTile } from '../look/IconTile';
import { hideInAppToast, type InAppToast, useInAppToasts } from './in-app-toast';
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
  const [isHeld, setIsHeld] = useState(false);
  const touchY = useRef(0);
  const leadsToChat = Boolean(onOpenChat) && isChatId(toast.chatId);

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
      <IconTile {...TILES[kindOf(toast)]} />
      <span className={styles.text}>
        {toast.chatName && <b className={styles.title}>{toast.chatName}</b>}
        {toast.body && <span className={styles.body}>{toast.body}</span>}
      </span>
    </button>
  );
}

const TILES = {
  notice: { icon: 'bell', tone: 'accent' },
  success: { icon: 'check', tone: 'green' },
  error: { icon: 'warn', tone: 'red' },
} as const;

/** Ids begin with what the toast is about: "copy-message-…", "send-error-…". */
function kindOf({ id, chatId, chatName = '', body }: InAppToast): keyof typeof TILES {
  // What people write in a chat says nothing about the app.
  const isFailure = /error|fail/.test(id) || FAILURE.test(chatName) || (!chatId && FAILURE.test(body));
  if (isFailure) return 'error';
  return /copy|copied/.test(id) ? 'success' : 'notice';
}

const FAILURE = /^(?:Не удалось|Ошибка)/;

/** Chats have digits or a placeholder such as "peer:5" for an id. */
const isChatId = (id: string): boolean => /^\d+$|:/.test(id);

const readingTime = ({ chatName = '', body }: InAppToast): number =>
  Math.min(3000 + 45 * (chatName.length + body.length), 9000);
