import type { CSSProperties, MouseEvent } from 'react';
import { formatBytes, formatUploadBytesProgress } from '../core/text/bytes';
import { cn } from '../ui/cn';
import { TCIcon } from '../ui/look/TCIcon';
import { uploadQueue } from './upload-queue';
import { type UploadItem, type UploadStatus, useUpload } from './upload-store';
import { named } from '../ui/controls/named';
import { shielded } from '../ui/second-press';
import styles from './UploadProgress.module.css';

interface UploadProgressProps {
  uploadId?: string;
  /** Shows a smaller overlay. */
  compact?: boolean;
  /** Shows only the bytes and a line at the lower edge of the media. */
  slim?: boolean;
}

/** Shows the progress of an upload over the media of a message. The parent element must be positioned. */
export function UploadProgress({ uploadId, compact = false, slim = false }: UploadProgressProps) {
  const item = useUpload(uploadId);
  if (!item || item.status === 'sent') return null;
  const { totalBytes, uploadedBytes, progress, status, error, kind } = item;
  // Screen readers shall not announce this, because it changes several times a second.
  const bytes = totalBytes > 0 ? formatUploadBytesProgress(uploadedBytes, totalBytes) : formatBytes(uploadedBytes);
  const percent = `${Math.round(Math.min(100, Math.max(0, progress)))}%`;
  const look = { '--upload-progress': percent } as CSSProperties;
  const buttons = <UploadButtons item={item} />;

  if (slim) {
    return (
      <span data-message-action className={cn(styles.slim, kind === 'round' && styles.round)} style={look}>
        <span className={styles.pill}>
          {buttons}
          <span role="status" aria-live="off">
            {bytes}
          </span>
        </span>
        <span className={styles.track} />
      </span>
    );
  }
  return (
    <span data-message-action className={cn(styles.overlay, compact && styles.compact)} style={look}>
      <span className={styles.ring}>{percent}</span>
      <span className={styles.text} role="status">
        <b>{UPLOAD_STATUS_LABELS[status] ?? status}</b>
        <small aria-live="off">{bytes}</small>
        {error && <small>{error}</small>}
      </span>
      {buttons}
    </span>
  );
}

const UPLOAD_STATUS_LABELS: Record<UploadStatus, string> = {
  queued: 'В очереди',
  preparing: 'Подготовка',
  uploading: 'Загрузка',
  processing: 'Обработка',
  sent: 'Отправлено',
  failed: 'Ошибка',
  cancelled: 'Отменено',
  paused: 'Пауза',
};

/** A stopped upload can be retried, and an unsent file can be cancelled. */
function UploadButtons({ item: { uploadId, status, error } }: { item: UploadItem }) {
  // A press on these buttons must not open the media or select the message.
  const press = (action: () => void) => (event: MouseEvent) => {
    event.preventDefault();
    event.stopPropagation();
    action();
  };
  const retryLabel = 'Повторить загрузку';
  const cancelLabel = 'Отменить загрузку';
  const isStopped = status === 'paused' || status === 'failed';
  return (
    // When the first button goes, the cross moves to its place. With a new key, the cross is guarded again.
    <span key={String(isStopped)} className={styles.buttons}>
      {isStopped && (
        <button
          type="button"
          title={error ?? retryLabel}
          aria-label={retryLabel}
          onClick={press(() => uploadQueue.retry(uploadId))}
        >
          <TCIcon name="refresh" size={14} />
        </button>
      )}
      <button
        type="button"
        data-guarded
        {...named(cancelLabel)}
        onClick={shielded(press(() => uploadQueue.cancel(uploadId)))}
      >
        <TCIcon name="close" size={14} />
      </button>
    </span>
  );
}
