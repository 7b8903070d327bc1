import { useEffect, useState } from 'react';
import { getCachedStickerUrl, peekCachedStickerUrl } from './sticker-cache';

/**
 * The address for showing a sticker: its copy on this device, or the web address when there is no copy. Empty until
 * this is known. So nothing is loaded twice, and nothing is requested without a network.
 */
export function useCachedStickerUrl(url: string): string {
  const [found, setFound] = useState({ url: '', address: '' });

  useEffect(() => {
    if (!url) return;
    let isCurrent = true;
    void getCachedStickerUrl(url).then((address) => {
      if (isCurrent) setFound({ url, address });
    });
    return () => {
      isCurrent = false;
    };
  }, [url]);

  if (!url) return '';
  return found.url === url ? found.address : (peekCachedStickerUrl(url) ?? '');
}
