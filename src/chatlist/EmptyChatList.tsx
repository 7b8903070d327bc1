/*
 * Picks what stands in place of the rows: a skeleton, a note that nothing was found, or an
 * invitation to start a chat.
 */
import { Notice } from '../ui/controls/Notice';
import { SkeletonList } from '../ui/look/Skeleton';
import styles from './ChatList.module.css';

/** Shown in a list without rows. */
export function EmptyChatList({ isLoading, hasQuery }: { isLoading: boolean; hasQuery: boolean }) {
  // Loading wins over a query: as long as chats may still arrive, "nothing found" would be
  // premature.
  if (isLoading || hasQuery) {
    return (
      <div className={styles.inset}>
        {isLoading ? <SkeletonList count={8} /> : <Notice state="empty" title="Ничего не найдено" />}
      </div>
    );
  }
  return (
    <Notice
      state="empty"
      icon="chat"
      title="Начните общение"
      note="Здесь пока пусто... Создайте новый чат, нажав «+»"
    />
  );
}
