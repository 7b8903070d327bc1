import { formatStorageBytes, type StorageStats } from './storage-stats';
import styles from './Storage.module.css';

/** Above this share the browser may soon refuse to store more. */
const NEARLY_FULL_PERCENT = 80;

/** How much storage the app uses, and how much is free. */
export function StorageSummary({ stats }: { stats: StorageStats | undefined }) {
  const { used = 0, quota = 0, stickerBytes = 0 } = stats ?? {};
  const share = quota > 0 ? Math.min(100, Math.round((used / quota) * 100)) : 0;
  const parts = stats ? ` · браузер ${formatStorageBytes(used)} + стикеры ${formatStorageBytes(stickerBytes)}` : '';
  return (
    <div className={styles.summary}>
      <b className={styles.total}>{stats ? formatStorageBytes(used + stickerBytes) : '...'}</b>
      <p>{`занято приложением${parts}`}</p>
      <progress
        aria-label="Занятая доля браузерной квоты"
        className={share > NEARLY_FULL_PERCENT ? styles.full : undefined}
        max={100}
        value={share}
      />
      <p className={styles.legend}>
        <span>{`Браузерная квота: ${share}%`}</span>
        <span>{`Свободно: ${formatStorageBytes(Math.max(0, quota - used))}`}</span>
      </p>
    </div>
  );
}
