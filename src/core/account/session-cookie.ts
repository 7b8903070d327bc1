const NAME = 'TavToken';

/** The value of an old session's cookie that could not be removed. */
let leftOver: string | null = null;

/** The token in the session cookie. Scripts can read this cookie only in the phone shell. */
export function readSessionCookie(): string | null {
  const value = readValue();
  return value === leftOver ? null : value;
}

/** Removes the cookie, so that it signs nobody in again. */
export function forgetSessionCookie(): void {
  if (!readValue()) return;
  const hostParts = location.hostname.split('.');
  const domains = hostParts.map((_, index) => `; domain=${hostParts.slice(index).join('.')}`);
  for (const domain of ['', ...domains]) document.cookie = `${NAME}=; path=/; max-age=0${domain}`;
  leftOver = readValue();
}

function readValue(): string | null {
  const value = /(?:^|;\s*)TavToken=([^;]*)/.exec(document.cookie)?.[1];
  try {
    return value ? decodeURIComponent(value) : null;
  } catch {
    return null; // The service never sets such a value.
  }
}
