import { SkeletonList } from '../ui/look/Skeleton';
import { TCIcon } from '../ui/look/TCIcon';
import styles from './ChatList.module.css';

/** What stands in a list without rows. */
export function EmptyChatList({ isLoading, hasQuery }: { isLoading: boolean; hasQuery: boolean }) {
  if (isLoading) {
    return (
      <div className={styles.loading}>
        <SkeletonList count={8} />
      </div>
    );
  }
  if (hasQuery) return <p className={styles.nothing}>Ничего не найдено</p>;
  return (
    <div className={styles.welcome}>
      <TCIcon name="chat" size={30} />
      <b>Начните общение</b>
      <span>Здесь пока пусто... Создайте новый чат, нажав «+»</span>
    </div>
  );
}
