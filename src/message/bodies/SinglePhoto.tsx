import { AttachmentRows } from './AttachmentRows';
import type { MessageContentProps } from './MessageContent';

/** A photo that stands alone. */
export const SinglePhoto = ({ msg }: MessageContentProps) => <AttachmentRows msg={msg} />;
