import { useEffect, useState } from 'react';
import { STORAGE_ORIGIN } from '../../config';
import { usableMediaSrc } from '../../core/cache/media-addresses';
import { getCachedMediaUrl, peekCachedMediaUrl } from '../../core/cache/media-cache';

/** The part of an address that identifies the file. The storage only adds a version number, which can change. */
export function mediaUrlIdentity(address: string): string {
  const url = URL.canParse(address) ? new URL(address) : null;
  if (url?.origin !== STORAGE_ORIGIN || !url.search) return address;
  const isOnlyVersion = [...url.searchParams.keys()].every((key) => key === 'mediaVersion');
  url.search = '';
  return isOnlyVersion ? url.href : address;
}

/** Keeps the first address of a file. A later address of the same file would load everything on screen again. */
export function useStableMediaUrl(address = '', identitySource = address): string {
  const identity = mediaUrlIdentity(identitySource);
  const [held, setHeld] = useState({ identity, address });
  const isOutdated = identity !== held.identity || (!held.address && address !== '');
  if (isOutdated) setHeld({ identity, address });
  return isOutdated ? address : held.address;
}

/** The address to show a file from: its copy on this device, if there is one. */
export function useCachedMediaUrl(address: string | undefined): string {
  const url = useStableMediaUrl(address);
  const [cached, setCached] = useState({ url: '', copy: '' });

  useEffect(() => {
    if (!url) return;
    let isCurrent = true;
    void getCachedMediaUrl(url).then((copy) => {
      if (isCurrent) setCached({ url, copy });
    });
    return () => {
      isCurrent = false;
    };
  }, [url]);

  return usableMediaSrc(cached.url === url ? cached.copy : (peekCachedMediaUrl(url) ?? url));
}

/**
 * The address to show a picture or video from. Empty until the element is near. The address stays the same as long as
 * `source`, which identifies the file, does.
 */
export function useMediaSrc(address: string | undefined, source: string, isNear: boolean): string {
  const shown = isNear && address ? (peekCachedMediaUrl(address) ?? address) : '';
  return useStableMediaUrl(usableMediaSrc(shown), source);
}

/**
 * Shows the first frame of a video that has not been started. Otherwise nothing would be visible. A recording without an
 * index has no known duration, and moving it would fail.
 */
export function showFirstVideoFrame(video: HTMLVideoElement): void {
  if (video.currentTime >= 0.05 || !Number.isFinite(video.duration)) return;
  try {
    video.currentTime = video.duration > 0.2 ? 0.1 : 0.01;
  } catch {
    // The video stays empty until the user plays it.
  }
}
