import { useState } from 'react';
import { isLocalMedia, usableMediaSrc } from '../core/cache/media-addresses';
import { useNextAttempt } from '../core/use-next-attempt';
import { redownloadBrokenSticker } from './cache/sticker-cache';
import { remoteStickerUrl, stickerLocalAssetFallback, stickerRemoteAssetFallback } from './sticker-urls';

/**
 * The address for loading a sticker. It starts with `first`. After a failure, other addresses of the same file are
 * tried. When all have failed, they are tried again after the user or the network has returned.
 */
export function useStickerSource(url: string, first: string) {
  const [state, setState] = useState({ first, failures: 0 });
  const failures = state.first === first ? state.failures : 0;
  const source = failures === 0 ? first : (sourcesOf(url, first)[failures] ?? '');
  const hasFailed = first !== '' && source === '';

  useNextAttempt(hasFailed, () => setState({ first, failures: 0 }));

  /** Tries the next address. Returns false when there is none. */
  const recover = (): boolean => {
    if (failures === 0 && isLocalMedia(first)) void redownloadBrokenSticker(url);
    setState({ first, failures: failures + 1 });
    return failures + 1 < sourcesOf(url, first).length;
  };
  return { source, hasFailed, recover };
}

function sourcesOf(url: string, first: string): string[] {
  const elsewhere = [remoteStickerUrl(url), stickerRemoteAssetFallback(url), stickerLocalAssetFallback(url)];
  const addresses = elsewhere.filter(Boolean).map((address) => usableMediaSrc(remoteStickerUrl(address)));
  return [...new Set([first, ...addresses])].filter(Boolean);
}
