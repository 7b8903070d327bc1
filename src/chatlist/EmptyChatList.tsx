import { SkeletonList } from '../ui/Skeleton';
import { TCIcon } from '../ui/TCIcon';
import styles from './ChatList.module.css';

/** What stands in a list without rows. */
export function EmptyChatList({ isLoading, hasQuery }: { isLoading: boolean; hasQuery: boolean }) {
  if (isLoading) return <SkeletonList count={8} />;
  if (hasQuery) return <p className={styles.nothing}>Ничего не найдено</p>;
  return (
    <div className={styles.welcome}>
      <TCIcon name="chat" size={30} />
      <b>Начните общение</b>
      <span>Здесь пока пусто... Создайте новый чат, нажав «+»</span>
    </div>
  );
}
