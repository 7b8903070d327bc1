import { useEffect, useState } from 'react';
import { getCachedStickerUrl, peekCachedStickerUrl } from './sticker-cache';

/**
 * The address to show a sticker from: its copy on this device, or that on the web when there can be none. It is empty
 * until that is known, so that nothing is loaded twice, or from a network that is not there.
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
