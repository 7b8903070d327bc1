/*
 * Draws the row for a message with one file and decides what a press on it does. The name, address
 * and type are put together from the attachment and the message's own file record, and the type
 * then decides whether the file counts as a picture or video. If so, `FileRow` gets a preview and
 * a handler that opens the viewer; otherwise it gets neither and falls back to its icon and the
 * download. The preview looks for its picture only once it is near the visible part of the page.
 */
import { useRef } from 'react';
import { usableMediaSrc } from '../../core/cache/media-addresses';
import type { Attachment } from '../../core/records/message';
import { fileNameExtension } from '../../core/text/file-names';
import { TCIcon } from '../../ui/look/TCIcon';
import { useCachedMediaUrl } from '../media/media-urls';
import { onlyFile } from '../media/only-file';
import { useMediaRecovery } from '../media/use-media-recovery';
import { useNearViewport } from '../media/use-near-viewport';
import { useShowMediaSizeBadges } from '../media/use-size-badges';
import { FileRow } from './FileRow';
import styles from './FileRow.module.css';
import type { MessageContentProps } from './MessageContent';
import bodyStyles from './MessageContent.module.css';
import { openInViewer } from './open-viewer';

const PICTURES = new Set(['png', 'jpg', 'jpeg', 'gif', 'webp', 'avif', 'bmp']);
const FILMS = new Set(['mp4', 'webm', 'mov', 'm4v']);

/** A message with a single file. Pictures and videos have a preview and open in the viewer. */
export function AttachedFile({ msg, mediaSizeBadges }: MessageContentProps) {
  const showSize = useShowMediaSizeBadges(mediaSizeBadges);
  const sent = onlyFile(msg);
  const name = msg.file?.name ?? sent.name;
  const file = { ...sent, url: sent.url ?? msg.file?.url, name, mime: sent.mime || msg.file?.mime || mimeByName(name) };
  const isPreviewable = Boolean(file.url) && /^(?:image|video)\//.test(file.mime ?? '');
  return (
    <div className={bodyStyles.rows}>
      <FileRow
        file={file}
        showSize={showSize}
        sizeText={msg.file?.size}
        preview={isPreviewable && <FilePreview file={file} />}
        onOpen={isPreviewable ? () => openInViewer(msg, [file], 0, 'file') : undefined}
      />
    </div>
  );
}

/** A small version of the picture, or an icon when the picture cannot be loaded. */
function FilePreview({ file }: { file: Attachment }) {
  const place = useRef<HTMLSpanElement>(null);
  const isNear = useNearViewport(place);
  const cached = useCachedMediaUrl(isNear ? usableMediaSrc(file.url) : undefined);
  const { recoveryUrl, failed, recover } = useMediaRecovery(file.url);
  // An address found by recovery wins over the cached one, because recovery starts after an
  // address has failed to load.
  const url = recoveryUrl || cached;
  const handleError = () => void recover(url);
  return (
    <span ref={place} className={styles.tile}>
      {(!url || failed) && <TCIcon name="doc" size={20} />}
      {url && !failed && file.mime?.startsWith('video/') && (
        <video
          src={`${url}#t=0.1`}
          muted
          playsInline
          preload="metadata"
          className={styles.thumb}
          onError={handleError}
        />
      )}
      {url && !failed && !file.mime?.startsWith('video/') && (
        <img src={url} alt="" decoding="async" className={styles.thumb} onError={handleError} />
      )}
    </span>
  );
}

/** Phones often send files without a type. Then the file name tells it. */
function mimeByName(name: string | undefined): string | undefined {
  // A missing extension becomes an empty string, which is in neither set, so the type stays
  // undefined.
  const extension = fileNameExtension(name) ?? '';
  if (PICTURES.has(extension)) return 'image/*';
  return FILMS.has(extension) ? 'video/*' : undefined;
}
