import { AttachmentRows } from './AttachmentRows';
import type { MessageContentProps } from './MessageContent';

/** A film that stands alone. */
export const ChatVideo = ({ msg }: MessageContentProps) => <AttachmentRows msg={msg} />;
