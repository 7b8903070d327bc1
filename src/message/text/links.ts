/** Which addresses lead into this app, and what opening them does. */

import { CHAT_WEB_BASE } from '../../config';
import { emitAppEvent } from '../../core/events';
import { openExternalUrl } from '../../platform/external-links';

export interface HandleTarget {
  /** Without "@". */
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

/** What a click hands over; the row below must not take it for a tap on the message. */
export interface LinkEvent {
  preventDefault(): void;
  stopPropagation(): void;
}

/** Reads an address, a path as one of the web app. Throws on what is no address. */
const resolveWebUrl = (address: string): URL => new URL(address, CHAT_WEB_BASE);

/** The same for addresses of strangers. */
export const readWebUrl = (address: string): URL | null =>
  URL.canParse(address, CHAT_WEB_BASE) ? resolveWebUrl(address) : null;

export function isOwnServiceHost({ hostname, origin }: URL): boolean {
  const host = hostname.toLowerCase();
  return host === SERVICE_DOMAIN || host.endsWith(`.${SERVICE_DOMAIN}`) || origin === pageOrigin();
}

/** An address as others can open it: whole, and never on the machine somebody develops on. */
export function toShareableUrl(address: string): string {
  const url = readWebUrl(address);
  if (!url) return address;
  const isLocalPage = isThisMachine(url) && /^\/[cu]\//i.test(url.pathname);
  return isLocalPage ? `${CHAT_WEB_BASE}${pathOf(url)}` : url.href;
}

/** An address as the text of a link that has none of its own. */
export function shortLinkLabel(address: string): string {
  const label = address.replace(/^https?:\/\//i, '').replace(/\/$/, '');
  return label.length > 50 ? `${label.slice(0, 50)}...` : label;
}

/** The person ("/u/ivan") or chat ("/c/news") that an address names. */
export function parseHandleLink(address: string): HandleTarget | null {
  const url = readWebUrl(address);
  const [, page, segment] = (url && isOwnServiceHost(url) && /^\/([uc])\/([^/]+)\/?$/.exec(url.pathname)) || [];
  const handle = segment && decodePart(segment);
  return handle ? { handle, kind: page === 'c' ? 'chat' : 'user' } : null;
}

/** The message that an address of a chat ("/m/12?message=345") names. */
export function parseMessageLink(address: string): MessageTarget | null {
  const url = readWebUrl(address);
  if (!url || !(isWebApp(url) || isThisMachine(url))) return null;
  const [, chatId] = /^\/(?:m|chats)\/(\d+)\/?$/.exec(url.pathname) ?? [];
  const messageId = url.searchParams.get('message') ?? url.searchParams.get('messageId') ?? '';
  return chatId && /^\d+$/.test(messageId) ? { chatId, messageId } : null;
}

/** The public channel ("/c/news") or the post in it ("/c/news/15") that a whole address names. */
export function parseChannelLink(address: string): ChannelTarget | null {
  const url = URL.canParse(address) ? new URL(address) : null;
  if (!url || !(isWebApp(url) || isThisMachine(url))) return null;
  const [, segment, messageId] = /^\/c\/([^/]+)(?:\/(\d+))?\/?$/.exec(url.pathname) ?? [];
  const handle = segment && decodePart(segment);
  return handle && !handle.includes('/') ? { handle, messageId } : null;
}

/** Opens a link where it belongs: in the open app, in its window, or outside. */
export async function openChatLink(
  address: string,
  event: LinkEvent,
  internal?: HandleTarget | null,
  message?: MessageTarget | null,
): Promise<void> {
  event.preventDefault();
  event.stopPropagation();
  const href = toShareableUrl(address);
  const url = readWebUrl(href);
  if (!url) return;

  if (isWebAppHost(url) && HOME_PATHS.has(url.pathname)) return void emitAppEvent('chat-open-home');
  const messageTarget = message ?? parseMessageLink(href);
  if (messageTarget) return void emitAppEvent('chat-open-message', messageTarget);
  if (parseChannelLink(href)?.messageId) return void emitAppEvent('chat-open-channel-link', { url: href });
  const handleTarget = internal ?? parseHandleLink(href);
  if (handleTarget) return void emitAppEvent('chat-open-handle', { ...handleTarget });
  // With the origin in front, a path that begins with "//" names no other host.
  if (isWebAppHost(url)) return location.assign(`${location.origin}${pathOf(url)}`);
  await openExternalUrl(href);
}

const HOME_PATHS = new Set(['/', '/m', '/m/', '/chats', '/chats/']);
const WEB_APP = new URL(CHAT_WEB_BASE);
const SERVICE_DOMAIN = parentDomain(WEB_APP.hostname);

/** "chat.service.example" belongs to "service.example"; a host without a name of its own above it stands alone. */
function parentDomain(hostname: string): string {
  const parent = hostname.slice(hostname.indexOf('.') + 1);
  const isDomain = parent.includes('.') && !/^[\d.]+$/.test(hostname);
  return isDomain ? parent : hostname;
}

const pageOrigin = (): string => (typeof location === 'undefined' ? WEB_APP.origin : location.origin);
const isWebApp = ({ origin }: URL): boolean => origin === WEB_APP.origin || origin === pageOrigin();
const isWebAppHost = (url: URL): boolean =>
  isWebApp(url) || (/^https?:$/.test(url.protocol) && url.host === WEB_APP.host);
const isThisMachine = ({ hostname }: URL): boolean => hostname === 'localhost' || hostname === '127.0.0.1';
const pathOf = ({ pathname, search, hash }: URL): string => pathname + search + hash;

function decodePart(part: string): string | null {
  try {
    return decodeURIComponent(part);
  } catch {
    return null; // Not written as part of an address.
  }
}
