/*
 * Shows one button with two roles: it downloads a file, or cancels the upload while the file is
 * still being sent. A running upload found for the file's `uploadId` decides the role, and with it
 * the label, the icon and what a press does.
 */
import type { Attachment } from '../../core/records/message';
import { cn } from '../../ui/cn';
import { Spinner } from '../../ui/look/Spinner';
import { TCIcon } from '../../ui/look/TCIcon';
import { shielded } from '../../ui/second-press';
import { cancelUpload } from '../../upload/upload-queue';
import styles from './DownloadButton.module.css';
import { type Download, useDownload } from './use-download';
import { useRunningUpload } from './use-running-upload';

interface DownloadButtonProps {
  file: Attachment;
  className?: string;
  /** Given when the row beside the button starts the same download. */
  download?: Download;
}

/** Saves a file on the device. While the file is being sent, the button cancels the upload. */
export function DownloadButton({ file, className, download: shared }: DownloadButtonProps) {
  // Called even when a shared download is given, because React needs the same hooks in every
  // render.
  const own = useDownload(file);
  // With a shared download, the spinner also appears here when the row was pressed.
  const { isDownloading, download } = shared ?? own;
  const isUploading = useRunningUpload(file.uploadId) !== undefined;
  const title = isUploading ? 'Отменить загрузку' : 'Скачать';
  return (
    <button
      type="button"
      title={title}
      aria-label={isUploading ? title : 'Скачать файл'}
      disabled={isDownloading}
      data-guarded={isUploading || undefined}
      data-message-action
      className={cn(styles.button, className)}
      onClick={shielded((event) => {
        event.preventDefault();
        // Keeps the press from the row around the button, which could otherwise react to it too.
        event.stopPropagation();
        if (!isUploading) void download();
        else if (file.uploadId) cancelUpload(file.uploadId);
      })}
    >
      {isDownloading ? <Spinner label="Загрузка..." /> : <TCIcon name={isUploading ? 'close' : 'download'} size={18} />}
    </button>
  );
}
