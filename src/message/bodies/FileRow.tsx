import type { ReactNode } from 'react';
import type { Attachment } from '../../core/records/message';
import { formatUploadBytesProgress } from '../../core/text/bytes';
import { DownloadButton } from '../media/DownloadButton';
import { FileNameEllipsis } from '../media/FileNameEllipsis';
import { FileTypeIcon } from '../media/FileTypeIcon';
import { mediaSizeLabel } from '../media/media-labels';
import { useDownload } from '../media/use-download';
import { useRunningUpload } from '../media/use-running-upload';
import styles from './FileRow.module.css';
import { UploadLine } from './UploadLine';

interface FileRowProps {
  file: Attachment;
  showSize?: boolean;
  /** The size from the message. Used when the file's record has no size. */
  sizeText?: string;
  /** A small preview in place of the icon. */
  preview?: ReactNode;
  /** Called by a press on the row. Without this, a press downloads the file. */
  onOpen?: () => void;
}

/** The name of a file, and a button to download it. */
export function FileRow({ file, showSize = true, sizeText, preview, onOpen }: FileRowProps) {
  const download = useDownload(file);
  const upload = useRunningUpload(file.uploadId);
  const size = mediaSizeLabel(file.size) || sizeText;
  const details = upload
    ? formatUploadBytesProgress(upload.uploadedBytes, upload.totalBytes || file.size)
    : showSize && size;

  return (
    <div className={styles.row}>
      <button
        type="button"
        // Without `onOpen`, the download button beside it does the same. One stop for the keyboard is enough.
        tabIndex={onOpen ? undefined : -1}
        className={styles.open}
        disabled={upload !== undefined && !onOpen}
        onClick={(event) => {
          event.stopPropagation();
          if (onOpen) onOpen();
          else void download.download();
        }}
      >
        {preview || (
          <span className={styles.tile}>
            <FileTypeIcon file={file} />
          </span>
        )}
        <span className={styles.lines}>
          <FileNameEllipsis name={file.name} />
          <span className={styles.small}>{['Файл', details].filter(Boolean).join(' · ')}</span>
        </span>
      </button>
      <DownloadButton file={file} download={download} />
      {upload && <UploadLine progress={upload.progress} />}
    </div>
  );
}
