import { AttachmentRows } from './AttachmentRows';
import type { MessageContentProps } from './MessageContent';

/** A file of any other kind. */
export const AttachedFile = ({ msg }: MessageContentProps) => <AttachmentRows msg={msg} />;
