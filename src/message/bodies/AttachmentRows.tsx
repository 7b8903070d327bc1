/*
 * Lists the attachments of a message as plain cards, each with an icon, a label for its kind, and
 * its name or else its size. Nothing here can be pressed or loaded.
 */
import type { Attachment } from '../../core/records/message';
import { menuKindLabel } from '../../core/text/kind-labels';
import { type IconName, TCIcon } from '../../ui/look/TCIcon';
import { mediaSizeLabel } from '../media/media-labels';
import type { MessageContentProps } from './MessageContent';
import styles from './MessageContent.module.css';

/**
 * A kind without an entry gets the `doc` icon.
 */
const ICONS: Record<string, IconName> = {
  photo: 'image',
  video: 'video',
  round: 'video',
  voice: 'mic',
  music: 'music',
  audio: 'music',
  sticker: 'sticker',
  location: 'map',
};

/** The attachments of a message by name, one below the other, for kinds that are not shown themselves yet. */
export function AttachmentRows({ msg }: Pick<MessageContentProps, 'msg'>) {
  // A missing or empty list becomes one made-up attachment with the message's kind, so one card is
  // still drawn. It has no id, so its key is the index.
  const files: Attachment[] = msg.attachments?.length ? msg.attachments : [{ kind: msg.kind }];
  return (
    <div className={styles.rows}>
      {files.map((file, index) => (
        <div key={file.id ?? index} className={styles.card}>
          <span className={styles.tile}>
            <TCIcon name={ICONS[file.kind] ?? 'doc'} size={18} />
          </span>
          <span className={styles.lines}>
            <b>{menuKindLabel(file.kind) ?? 'Файл'}</b>
            <span className={styles.small}>{file.name || mediaSizeLabel(file.size)}</span>
          </span>
        </div>
      ))}
    </div>
  );
}
