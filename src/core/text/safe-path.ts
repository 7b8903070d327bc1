const ORIGIN = 'https://app.invalid';

/** The address of a page of this app, or null: nobody outside may choose where a link or a sign-in ends. */
export function safeAppPath(path: string | null | undefined): string | null {
  if (!path?.startsWith('/') || !URL.canParse(path, ORIGIN)) return null;
  const url = new URL(path, ORIGIN);
  // "/..//host" stays on this site while it is parsed, and would leave it when it is opened.
  const isOwn = url.origin === ORIGIN && !url.pathname.startsWith('//');
  return isOwn ? url.pathname + url.search + url.hash : null;
}

/** A part of a path as it was before it became one; a stray "%" stands for itself. */
export function decodePathPart(part: string): string {
  try {
    return decodeURIComponent(part);
  } catch {
    return part;
  }
}
