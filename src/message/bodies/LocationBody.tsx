import { AttachmentRows } from './AttachmentRows';
import type { MessageContentProps } from './MessageContent';

/** A place, or where somebody is right now. */
export const LocationBody = ({ msg }: MessageContentProps) => <AttachmentRows msg={msg} />;
