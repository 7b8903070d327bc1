import { late } from '../../ui/layers/late';
import { useCachedMediaUrl } from '../media/media-urls';
import type { MessageContentProps } from './MessageContent';
import styles from './MessageContent.module.css';

const StickerMessage = late(
  () => import('../../stickers/StickerMessage').then((module) => module.StickerMessage),
  () => <div className={styles.sticker} />,
);

/** A sticker. */
export function StickerBody({ msg }: MessageContentProps) {
  const rawUrl = msg.mediaUrl ?? msg.attachments?.[0]?.url ?? '';
  const cachedUrl = useCachedMediaUrl(rawUrl);
  return <StickerMessage msg={msg} rawUrl={rawUrl} cachedUrl={cachedUrl} />;
}
