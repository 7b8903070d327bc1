/*
 * Shows one small notice over the list, drawn from the jump, the history, its older pages and the
 * chosen dates of one view. A failed jump is told at once, while a running load has to last
 * `SLOW_MS` first.
 */
import { useStore } from 'zustand';
import { useDelayedFlag } from '../../ui/hooks/use-delayed-flag';
import { useConversationState } from '../view/conversation-state';
import type { ConversationView } from '../view/conversation-view';
import styles from './ListOverlays.module.css';

const SLOW_MS = 4000;

/** A notice over the list: loading takes long, or a message could not be shown. */
export function LoadingPill({ view, isEmpty }: { view: ConversationView; isEmpty: boolean }) {
  const { chatId, history, dates, state } = view;
  const jump = useConversationState(state, ({ jumpStatus }) => jumpStatus);
  const isLoading = useStore(history.state, (current) => current.isLoading);
  const loadingMore = useStore(history.pages.state, (pages) => pages.loadingMore);
  const days = useStore(dates.state, ({ isLoading: areDaysLoading, range }) => (areDaysLoading ? range : null));
  const isJumping = jump?.status === 'loading';

  // The first running load names the key, so dates win over a jump, and a jump over older pages.
  // In chat 7, a jump to message 42 while older messages load gives `jump:7:42`. An empty list
  // counts only for the first load.
  const key = [
    days && `date:${chatId}:${days.from}:${days.to}`,
    isJumping && `jump:${chatId}:${jump.messageId}`,
    isLoading && isEmpty && `initial:${chatId}`,
    loadingMore && `older:${chatId}`,
  ].find(Boolean);
  const isSlow = useDelayedFlag(key || null, SLOW_MS);

  if (jump?.status === 'unreachable') return <div className={styles.pill}>Нет связи с сервером</div>;
  if (jump?.status === 'not-found') return <div className={styles.pill}>Сообщение не найдено в истории</div>;
  if (!isSlow) return null;
  return (
    <div className={styles.pill} role="status">
      <i className={styles.spinner} />
      <span>{isJumping ? 'Загружаем историю...' : 'Загрузка...'}</span>
    </div>
  );
}
