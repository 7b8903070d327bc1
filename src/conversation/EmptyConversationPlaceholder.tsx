import { hidePicture } from '../ui/hide-picture';
import styles from './EmptyConversationPlaceholder.module.css';

/** Stands in the place of the conversation while no chat is open. */
export function EmptyConversationPlaceholder() {
  return (
    <div className={styles.placeholder}>
      <div className={styles.tile} onErrorCapture={hidePicture}>
        <img src="/assets/images/branded/t-blue.svg" alt="Логотип ТАВОЛЕН" width={43} draggable={false} />
      </div>
      <h2>Выберите чат</h2>
      <p>для начала комфортного общения</p>
    </div>
  );
}
