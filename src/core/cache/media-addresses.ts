/** Where media may be loaded from: directly, or through the web host's download proxy. */

import { CHAT_WEB_BASE, DIRECT_API, STORAGE_ORIGIN } from '../../config';

const NEVER_WARMED = /\.(mp4|webm|mov|m4v|mkv|avi|mp3|ogg|opus|wav|flac|m4a|pdf|zip|msi)$/i;

/** Whether a file may be downloaded ahead of use: pictures and the like, never video, sound and documents. */
export function shouldWarmMedia(url: string): boolean {
  const address = parseHttpUrl(url, CHAT_WEB_BASE);
  return address !== null && !NEVER_WARMED.test(address.pathname);
}

/** The address to fetch media from: foreign hosts, and with `force` every other host, go through the proxy on `base`. */
export function proxiedMediaUrl(url: string, base: string, force = false): string {
  const address = parseHttpUrl(url);
  if (!address || address.origin === new URL(base).origin) return url;
  if (isTrustedMediaHost(address) && !force) return url;

  const proxy = new URL('/api/download', base);
  proxy.searchParams.set('url', url);
  proxy.searchParams.set('name', lastPathSegment(address) || 'media');
  return proxy.href;
}

/** The addresses to try, in order, after media at `url` failed to load; the last one is new for every `stamp`. */
export function mediaRecoveryCandidates(url: string, base: string, stamp: string | number = Date.now()): string[] {
  const address = url ? parseHttpUrl(url, base) : null;
  if (!address) return [];

  const proxied = proxiedMediaUrl(address.href, base, true);
  const retry = new URL(proxied);
  if (retry.origin === new URL(base).origin) retry.searchParams.set('_media_retry', String(stamp));
  return [...new Set([address.href, proxied, retry.href])];
}

export function parseHttpUrl(url: string, base?: string): URL | null {
  if (!URL.canParse(url, base)) return null;
  const address = new URL(url, base);
  return address.protocol === 'http:' || address.protocol === 'https:' ? address : null;
}

function isTrustedMediaHost(address: URL): boolean {
  const storage = new URL(STORAGE_ORIGIN);
  return (
    address.origin === new URL(DIRECT_API).origin ||
    address.origin === storage.origin ||
    (address.protocol === storage.protocol && address.host.endsWith(`.${storage.host}`))
  );
}

function lastPathSegment(address: URL): string {
  const segment = address.pathname.split('/').pop() ?? '';
  try {
    return decodeURIComponent(segment);
  } catch {
    return segment; // a stray "%" in a file name
  }
}
