/**
 * Decides where media are loaded from. Every address from outside must pass `usableMediaSrc` before it is shown. Only
 * this file builds addresses of the download proxy.
 */

import { DIRECT_API, OWN_ORIGINS, STORAGE_ORIGIN } from '../../config';
import { isNativeApp } from '../../platform/app-kind';
import { isNativeLocalUrl } from '../../platform/phone/file-addresses';
import { getChatWebBase } from '../connection/bases';

const NEVER_WARMED = /\.(mp4|webm|mov|m4v|mkv|avi|mp3|ogg|opus|wav|flac|m4a|pdf|zip|msi)$/i;

/**
 * The address to show media from; empty when there is none. The app's own hosts are asked directly. Foreign hosts are
 * asked through the download proxy, so that they don't learn who is looking. `giver` is the address that the media
 * address came from, if not the API.
 */
export function usableMediaSrc(url: string | null | undefined, giver?: string): string {
  if (!url || (isNativeLocalUrl(url) && !isNativeApp())) return '';
  if (isLocalMedia(url)) return url;
  const address = resolveMediaUrl(url, giver);
  return address ? proxiedMediaUrl(address.href) : '';
}

/** The absolute address of media. A path without a host belongs to the host that gave it. */
export function resolveMediaUrl(url: string, giver: string = DIRECT_API): URL | null {
  if (!URL.canParse(url, giver)) return null;
  const address = new URL(url, giver);
  return address.protocol === 'http:' || address.protocol === 'https:' ? address : null;
}

/** The address to fetch media from. `force` sends the app's own hosts through the proxy too, except the web host. */
export function proxiedMediaUrl(url: string, force = false): string {
  const address = new URL(url);
  const isDirect = isOwnMediaHost(address) && (!force || address.origin === new URL(getChatWebBase()).origin);
  return isDirect ? url : downloadProxyUrl(url);
}

/** The address of a file on the web host's download proxy, which serves the file under this name. */
export function downloadProxyUrl(url: string, name = lastPathSegment(new URL(url)) || 'media'): string {
  return `${getChatWebBase()}/api/download?${new URLSearchParams({ url, name })}`;
}

/** The addresses to try after media at `url` failed to load. `stamp` makes the last one new to every cache. */
export function mediaRecoveryCandidates(url: string, stamp: string | number = Date.now()): string[] {
  const address = url && !isLocalMedia(url) ? resolveMediaUrl(url) : null;
  if (!address) return [];

  const retry = new URL(proxiedMediaUrl(address.href, true));
  const proxied = retry.href;
  retry.searchParams.set('_media_retry', String(stamp));
  return [...new Set([proxiedMediaUrl(address.href), proxied, retry.href])];
}

/** Whether a file may be downloaded before it is needed: pictures may, but not video, sound and documents. */
export function shouldWarmMedia(url: string): boolean {
  const address = resolveMediaUrl(url);
  return address !== null && !NEVER_WARMED.test(address.pathname);
}

/** Whether the media are already on this device. */
export const isLocalMedia = (url: string): boolean => /^(?:blob|data):/i.test(url) || isNativeLocalUrl(url);

/** Whether the app's own hosts serve this address. */
export function isOwnMediaHost({ origin, protocol, host }: URL): boolean {
  const storage = new URL(STORAGE_ORIGIN);
  return OWN_ORIGINS.includes(origin) || (protocol === storage.protocol && host.endsWith(`.${storage.host}`));
}

function lastPathSegment(address: URL): string {
  const segment = address.pathname.split('/').pop() ?? '';
  try {
    return decodeURIComponent(segment);
  } catch {
    return segment; // a stray "%" in a file name
  }
}
