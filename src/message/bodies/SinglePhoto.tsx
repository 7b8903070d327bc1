import { onlyFile } from '../media/only-file';
import type { MessageContentProps } from './MessageContent';
import { SingleMedia } from './SingleMedia';

/** A message with a single photo. */
export const SinglePhoto = ({ msg, mediaSizeBadges }: MessageContentProps) => (
  <SingleMedia msg={msg} file={onlyFile(msg)} mediaSizeBadges={mediaSizeBadges} />
);
