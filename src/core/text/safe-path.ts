const ORIGIN = 'https://app.invalid';

/** The address of a page in this app, or null. Links and sign-ins from outside must not lead to another site. */
export function safeAppPath(path: string | null | undefined): string | null {
  if (!path?.startsWith('/') || !URL.canParse(path, ORIGIN)) return null;
  const url = new URL(path, ORIGIN);
  // "/..//host" is parsed as a path of this site, but would open another host.
  const isOwn = url.origin === ORIGIN && !url.pathname.startsWith('//');
  return isOwn ? url.pathname + url.search + url.hash : null;
}

/** Decodes a part of a path. A part with a stray "%" stays as it is. */
export function decodePathPart(part: string): string {
  try {
    return decodeURIComponent(part);
  } catch {
    return part;
  }
}
