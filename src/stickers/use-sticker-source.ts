import { useEffect, useState } from 'react';
import { isLocalMedia, usableMediaSrc } from '../core/cache/media-addresses';
import { onReturn } from '../core/on-return';
import { redownloadBrokenSticker } from './cache/sticker-cache';
import { remoteStickerUrl, stickerLocalAssetFallback, stickerRemoteAssetFallback } from './sticker-urls';

/**
 * Where to load a sticker from: `first`, then one after the other of the places where the same file may be. When none
 * of them has it, all are tried again once the user or the network returns.
 */
export function useStickerSource(url: string, first: string) {
  const [state, setState] = useState({ first, failures: 0 });
  const failures = state.first === first ? state.failures : 0;
  const source = failures === 0 ? first : (sourcesOf(url, first)[failures] ?? '');
  const hasFailed = first !== '' && source === '';

  useEffect(() => (hasFailed ? onReturn(() => setState({ first, failures: 0 })) : undefined), [hasFailed, first]);

  /** Goes on to the next place; answers whether there is one. */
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
