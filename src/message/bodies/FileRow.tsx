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
  /** The size as its message tells it, where the file's own record does not. */
  sizeText?: string;
  /** A small picture of what is in it, in place of the icon. */
  preview?: ReactNode;
  /** What a press on it does; without this the file is downloaded. */
  onOpen?: () => void;
}

/** A file by name, and the way to get it. */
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
        // The button beside it does the same.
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
