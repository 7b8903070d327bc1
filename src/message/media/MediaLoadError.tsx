import { TCIcon } from '../../ui/look/TCIcon';
import styles from './MediaLoadError.module.css';

/** Says over a picture or film that it could not be loaded, and tries again when it is pressed. */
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
