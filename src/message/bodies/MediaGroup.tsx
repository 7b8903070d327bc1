import { AttachmentRows } from './AttachmentRows';
import type { MessageContentProps } from './MessageContent';

/** Several photos, films or files in one message. */
export const MediaGroup = ({ msg }: MessageContentProps) => <AttachmentRows msg={msg} />;
