const ORIGIN = 'https://api.invalid';
const BASE = '/chat-api';
/** The prefixes with which senders write addresses of the chat API, depending on the host they had in mind. */
const PREFIXES = [/^\/?api\/v\d+\/chat(?=[/?#]|$)/i, /^\/?v\d+\/chat(?=[/?#]|$)/i, /^\/?api(?=[/?#]|$)/i];

/**
 * The path under the chat API that a pushed address means; undefined when the address leaves the chat API. The sender
 * of a push chooses what a button requests, and must not reach the other services of the host.
 */
export function chatApiPath(endpoint: string | undefined): string | undefined {
  const address = endpoint?.trim();
  if (!address) return undefined;
  const isWhole = /^https?:\/\//i.test(address);
  if (isWhole && !URL.canParse(address)) return undefined;
  const { pathname, search } = isWhole ? new URL(address) : { pathname: address, search: '' };
  const path = PREFIXES.reduce((rest, prefix) => rest.replace(prefix, ''), pathname + search);

  const resolved = `${ORIGIN}${BASE}${path.startsWith('/') ? '' : '/'}${path}`;
  if (!URL.canParse(resolved)) return undefined;
  const url = new URL(resolved);
  return url.pathname.startsWith(`${BASE}/`) ? url.pathname.slice(BASE.length) + url.search : undefined;
}
