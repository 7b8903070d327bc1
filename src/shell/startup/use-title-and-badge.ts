import { useEffect } from 'react';
import { setAppBadge } from '../../platform/browser/badge';
import { useUnreadCount } from '../use-unread-count';

const TITLE = 'Таво.Чат';
const BLINK_MS = 1200;

/** Shows the number of unread messages on the app's icon and in the title, which blinks in the background. */
export function useTitleAndBadge(): void {
  const unread = useUnreadCount();
  useEffect(() => setAppBadge(unread), [unread]);
  useEffect(() => showInTitle(unread), [unread]);
}

function showInTitle(unread: number): () => void {
  const titleBefore = document.title;
  let shown = '';
  let timer: ReturnType<typeof setInterval> | undefined;

  const show = (title: string) => {
    shown = title;
    document.title = title;
  };
  const update = () => {
    clearInterval(timer);
    const isBlinking = document.hidden && unread > 0;
    show(unread > 0 && !isBlinking ? `(${unread}) ${TITLE}` : TITLE);
    if (!isBlinking) return;
    timer = setInterval(() => show(shown === TITLE ? `(${unread}) Новое сообщение` : TITLE), BLINK_MS);
  };

  update();
  document.addEventListener('visibilitychange', update);
  return () => {
    clearInterval(timer);
    document.removeEventListener('visibilitychange', update);
    // Another page may have set its own title in the meantime.
    if (document.title === shown) document.title = titleBefore;
  };
}
