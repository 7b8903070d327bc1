import { AttachmentRows } from './AttachmentRows';
import type { MessageContentProps } from './MessageContent';

/** Something said instead of written. */
export const VoiceMessage = ({ msg }: MessageContentProps) => <AttachmentRows msg={msg} />;
