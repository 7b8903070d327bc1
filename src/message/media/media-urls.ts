import { useEffect, useState } from 'react';
import { STORAGE_ORIGIN } from '../../config';
import { shouldWarmMedia, usableMediaSrc } from '../../core/cache/media-addresses';
import { getCachedMediaUrl, peekCachedMediaUrl, refreshCachedMediaUrl } from '../../core/cache/media-cache';

/** What stays the same of an address while its file does: the storage only counts versions of it up. */
export function mediaUrlIdentity(address: string): string {
  const url = URL.canParse(address) ? new URL(address) : null;
  if (url?.origin !== STORAGE_ORIGIN || !url.search) return address;
  const isOnlyVersion = [...url.searchParams.keys()].every((key) => key === 'mediaVersion');
  url.search = '';
  return isOnlyVersion ? url.href : address;
}

/** The first address given for a file, so that nothing on screen is loaded again for a new one. */
export function useStableMediaUrl(address = '', identitySource = address): string {
  const identity = mediaUrlIdentity(identitySource);
  const [held, setHeld] = useState({ identity, address });
  const isOutdated = identity !== held.identity || (!held.address && address !== '');
  if (isOutdated) setHeld({ identity, address });
  return isOutdated ? address : held.address;
}

/** The address to show a file from: its copy on this device, if there is one. `warm` makes one for the next time. */
export function useCachedMediaUrl(address: string | undefined, warm = false): string {
  const url = useStableMediaUrl(address);
  const [cached, setCached] = useState({ url: '', copy: '' });

  useEffect(() => {
    if (!url) return;
    let isCurrent = true;
    void getCachedMediaUrl(url).then((copy) => {
      if (!isCurrent) return;
      setCached({ url, copy });
      if (warm && copy === url && shouldWarmMedia(url)) void refreshCachedMediaUrl(url);
    });
    return () => {
      isCurrent = false;
    };
  }, [url, warm]);

  return usableMediaSrc(cached.url === url ? cached.copy : (peekCachedMediaUrl(url) ?? url));
}

/**
 * The address to show a picture or film from, and nothing before it is near. It stays as it is while the file does:
 * `source` is what the file is known by.
 */
export function useMediaSrc(address: string | undefined, source: string, isNear: boolean): string {
  const shown = isNear && address ? (peekCachedMediaUrl(address) ?? address) : '';
  return useStableMediaUrl(usableMediaSrc(shown), source);
}

/** A film that has not been started shows a picture from its start instead of nothing. */
export function showFirstVideoFrame(video: HTMLVideoElement): void {
  if (video.currentTime >= 0.05) return;
  try {
    video.currentTime = Number.isFinite(video.duration) && video.duration > 0.2 ? 0.1 : 0.01;
  } catch {
    // It stays without a picture until it is played.
  }
}
