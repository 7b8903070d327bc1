import { AttachmentRows } from './AttachmentRows';
import type { MessageContentProps } from './MessageContent';

/** A video note. */
export const RoundVideo = ({ msg }: MessageContentProps) => <AttachmentRows msg={msg} />;
