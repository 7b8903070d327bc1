/**
 * The addresses of the services. A browser calls paths of its own page, which the web host forwards with the session
 * cookie. The phone shell calls the API host directly.
 */

import { CHAT_WEB_BASE, DIRECT_API } from '../../config';
import { isNativeApp } from '../../platform/app-kind';

export const getApiBase = () => (isNativeApp() ? getDirectChatBase() : '/api/chat');
export const getProfileBase = () => (isNativeApp() ? `${DIRECT_API}/v2/profile` : '/api/profile');
export const getProductsBase = () => (isNativeApp() ? `${DIRECT_API}/v2` : '/api/products');
export const getIpBase = () => (isNativeApp() ? `${DIRECT_API}/v2/ip` : '/api/ip');

export function getSystemNoticesUrl(service: string): string {
  const base = isNativeApp() ? `${DIRECT_API}/v2/system-notices` : '/api/system-notices';
  return `${base}?service=${encodeURIComponent(service)}`;
}

/** The chat API on the API host itself, not through the web host. */
export const getDirectChatBase = () => `${DIRECT_API}/v2/chat`;

/** Origin of the web app, for links that people share. */
export const getChatWebBase = () => (isNativeApp() ? CHAT_WEB_BASE : location.origin);

export const getSocketUrl = () => DIRECT_API;
