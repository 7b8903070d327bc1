import { onlyFile } from '../media/only-file';
import type { MessageContentProps } from './MessageContent';
import { SingleMedia } from './SingleMedia';

/** A film that stands alone: its first picture, which opens the viewer. */
export const ChatVideo = ({ msg, mediaSizeBadges }: MessageContentProps) => (
  <SingleMedia msg={msg} file={onlyFile(msg)} mediaSizeBadges={mediaSizeBadges} />
);
