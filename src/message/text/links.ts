/** Finds out which addresses belong to this app. */

import { CHAT_WEB_BASE } from '../../config';

export interface HandleTarget {
  /** The name without "@". */
  handle: string;
  kind: 'chat' | 'user';
}

export interface MessageTarget {
  chatId: string;
  messageId: string;
}

export interface ChannelTarget {
  handle: string;
  messageId?: string;
}

/** Reads an address. A path belongs to the web app. Throws when the address is invalid. */
const resolveWebUrl = (address: string): URL => new URL(address, CHAT_WEB_BASE);

/** Reads an address from a message. Null when the address is invalid. */
export const readWebUrl = (address: string): URL | null =>
  URL.canParse(address, CHAT_WEB_BASE) ? resolveWebUrl(address) : null;

export function isOwnServiceHost({ hostname, origin }: URL): boolean {
  const host = hostname.toLowerCase();
  return host === SERVICE_DOMAIN || host.endsWith(`.${SERVICE_DOMAIN}`) || origin === location.origin;
}

/** The full address for other people. A developer's local address is replaced by the public one. */
export function toShareableUrl(address: string): string {
  const url = readWebUrl(address);
  if (!url) return address;
  const isLocalPage = isThisMachine(url) && /^\/[cu]\//i.test(url.pathname);
  return isLocalPage ? `${CHAT_WEB_BASE}${pathOf(url)}` : url.href;
}

/** The person ("/u/ivan") or chat ("/c/news") that an address leads to. */
export function parseHandleLink(address: string): HandleTarget | null {
  const url = readWebUrl(address);
  const [, page, segment] = (url && isOwnServiceHost(url) && /^\/([uc])\/([^/]+)\/?$/.exec(url.pathname)) || [];
  const handle = segment && decodePart(segment);
  return handle ? { handle, kind: page === 'c' ? 'chat' : 'user' } : null;
}

/** The message that an address ("/m/12?message=345") leads to. */
export function parseMessageLink(address: string): MessageTarget | null {
  const url = readWebUrl(address);
  if (!url || !(isWebApp(url) || isThisMachine(url))) return null;
  const chatId = chatIdOf(url);
  const messageId = url.searchParams.get('message') ?? url.searchParams.get('messageId') ?? '';
  return chatId && /^\d+$/.test(messageId) ? { chatId, messageId } : null;
}

/** The public channel ("/c/news") or its post ("/c/news/15") that a full address leads to. */
export function parseChannelLink(address: string): ChannelTarget | null {
  const url = URL.canParse(address) ? new URL(address) : null;
  if (!url || !(isWebApp(url) || isThisMachine(url))) return null;
  const [, segment, messageId] = /^\/c\/([^/]+)(?:\/(\d+))?\/?$/.exec(url.pathname) ?? [];
  const handle = segment && decodePart(segment);
  return handle && !handle.includes('/') ? { handle, messageId } : null;
}

const WEB_APP = new URL(CHAT_WEB_BASE);
const SERVICE_DOMAIN = parentDomain(WEB_APP.hostname);

/** "chat.service.example" becomes "service.example". IP addresses and short host names stay. */
function parentDomain(hostname: string): string {
  const parent = hostname.slice(hostname.indexOf('.') + 1);
  const isDomain = parent.includes('.') && !/^[\d.]+$/.test(hostname);
  return isDomain ? parent : hostname;
}

const isWebApp = ({ origin }: URL): boolean => origin === WEB_APP.origin || origin === location.origin;
export const isWebAppHost = (url: URL): boolean =>
  isWebApp(url) || (/^https?:$/.test(url.protocol) && url.host === WEB_APP.host);
const isThisMachine = ({ hostname }: URL): boolean => hostname === 'localhost' || hostname === '127.0.0.1';
export const chatIdOf = ({ pathname }: URL): string | undefined => /^\/(?:m|chats)\/(\d+)\/?$/.exec(pathname)?.[1];

export const pathOf = ({ pathname, search, hash }: URL): string => pathname + search + hash;

function decodePart(part: string): string | null {
  try {
    return decodeURIComponent(part);
  } catch {
    return null; // The address is not encoded correctly.
  }
}
