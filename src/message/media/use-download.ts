import { useState } from 'react';
import type { Attachment } from '../../core/records/message';
import { downloadMedia } from './download';

export interface Download {
  isDownloading: boolean;
  download: () => Promise<void>;
}

/** Saves a file at a press; while that lasts, further presses do nothing. */
export function useDownload({ url, name, mime }: Attachment): Download {
  const [isDownloading, setIsDownloading] = useState(false);
  const download = async () => {
    if (!url || isDownloading) return;
    setIsDownloading(true);
    try {
      await downloadMedia(url, name, mime);
    } catch {
      // The user has been told.
    } finally {
      setIsDownloading(false);
    }
  };
  return { isDownloading, download };
}
