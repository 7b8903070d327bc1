import { useState } from 'react';
import type { Attachment } from '../../core/records/message';
import { downloadMedia } from './download';

export interface Download {
  isDownloading: boolean;
  download: () => Promise<void>;
}

/** Downloads a file after a press. Further presses do nothing until the download ends. */
export function useDownload({ url, name, mime }: Attachment): Download {
  const [isDownloading, setIsDownloading] = useState(false);
  const download = async () => {
    if (!url || isDownloading) return;
    setIsDownloading(true);
    try {
      await downloadMedia(url, name, mime);
    } catch {
      // The user has already been told about the failure.
    } finally {
      setIsDownloading(false);
    }
  };
  return { isDownloading, download };
}
