import { AttachmentRows } from './AttachmentRows';
import type { MessageContentProps } from './MessageContent';

/** A sticker. */
export const StickerBody = ({ msg }: MessageContentProps) => <AttachmentRows msg={msg} />;
