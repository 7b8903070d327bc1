import { TCIcon } from '../../ui/look/TCIcon';
import styles from './MediaLoadError.module.css';

/** Says that a picture or video could not be loaded. A press tries again. */
export function MediaLoadError({ failed, onRetry }: { failed: boolean; onRetry: () => void }) {
  if (!failed) return null;
  return (
    <button
      type="button"
      data-message-action
      className={styles.retry}
      onClick={(event) => {
        event.stopPropagation();
        onRetry();
      }}
    >
      <TCIcon name="refresh" size={22} />
      Загрузить ещё раз
    </button>
  );
}
