const NAME = 'TavToken';

/** Value of the cookie that a finished session has left, should it withstand its removal. */
let leftOver: string | null = null;

/** The token in the session cookie, where scripts may read it: only the phone shell has such cookies. */
export function readSessionCookie(): string | null {
  const value = readValue();
  return value === leftOver ? null : value;
}

/** Gets rid of the present cookie, so that it signs nobody in again. */
export function forgetSessionCookie(): void {
  if (!readValue()) return;
  const hostParts = location.hostname.split('.');
  const domains = hostParts.map((_, index) => `; domain=${hostParts.slice(index).join('.')}`);
  for (const domain of ['', ...domains]) document.cookie = `${NAME}=; path=/; max-age=0${domain}`;
  leftOver = readValue();
}

function readValue(): string | null {
  if (typeof document === 'undefined') return null;
  const value = /(?:^|;\s*)TavToken=([^;]*)/.exec(document.cookie)?.[1];
  try {
    return value ? decodeURIComponent(value) : null;
  } catch {
    return null; // Not a value that the service has set.
  }
}
