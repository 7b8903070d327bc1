import { useState } from 'react';
import type { Attachment } from '../../core/records/message';
import { attachmentDimensions, isSameShape, type MediaSize } from './media-geometry';

/**
 * The dimensions of a picture or video. They come from the message until the returned function sets the real ones. Null
 * while they are unknown.
 */
export function useMediaSize(file: Attachment): [MediaSize | null, (size: MediaSize) => void] {
  const [measured, setMeasured] = useState<{ url?: string; size: MediaSize }>();
  const size = measured && measured.url === file.url ? measured.size : attachmentDimensions(file);
  const measure = (found: MediaSize) => {
    const isNews = found.width > 0 && found.height > 0 && !(size && isSameShape(size, found));
    if (isNews) setMeasured({ url: file.url, size: found });
  };
  return [size, measure];
}
