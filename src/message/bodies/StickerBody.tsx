import { late } from '../../ui/layers/late';
import type { MessageContentProps } from './MessageContent';
import styles from './MessageContent.module.css';

const StickerMessage = late(
  () => import('../../stickers/StickerMessage').then((module) => module.StickerMessage),
  () => <div className={styles.sticker} />,
);

/** A message with a sticker. */
export const StickerBody = ({ msg }: MessageContentProps) => <StickerMessage msg={msg} />;
