import { onlyFile } from '../media/only-file';
import type { MessageContentProps } from './MessageContent';
import { SingleMedia } from './SingleMedia';

/** A message with a single video. It shows the first frame and opens in the viewer. */
export const ChatVideo = ({ msg, mediaSizeBadges }: MessageContentProps) => (
  <SingleMedia msg={msg} file={onlyFile(msg)} mediaSizeBadges={mediaSizeBadges} />
);
