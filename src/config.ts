/**
 * Settings fixed when the client is built (`.env`, names beginning with `VITE_`).
 * A host that is not set is the page's own origin, so one build runs on any address that also serves the API.
 */

import { configuredOrigins } from './hosts';

const ownOrigin = location.origin;

const trimmed = (value: string | undefined): string => (value ?? '').trim().replace(/\/+$/, '');
const words = (value: string | undefined, fallback: string): string[] =>
  (value ?? fallback)
    .split(',')
    .map((word) => word.trim().toLowerCase())
    .filter(Boolean);

/** Origin of the API host: the socket, direct calls and every call of the phone shell go there. */
export const DIRECT_API = trimmed(import.meta.env.VITE_API_ORIGIN) || ownOrigin;
/** Origin of the web host: pages, static files, links that people share, the download proxy. */
export const CHAT_WEB_BASE = trimmed(import.meta.env.VITE_WEB_ORIGIN) || ownOrigin;
/** Page of the identity service where people sign in. */
export const IDENTITY_URL = trimmed(import.meta.env.VITE_IDENTITY_URL) || `${ownOrigin}/identity`;
/** Origin of the object storage that holds media. */
export const STORAGE_ORIGIN = trimmed(import.meta.env.VITE_STORAGE_ORIGIN) || ownOrigin;
/** Sends files through the service alone, for places from where the storage cannot be reached. */
export const API_UPLOAD_ONLY = ['1', 'true'].includes((import.meta.env.VITE_API_UPLOAD_ONLY ?? '0').trim());
/** Origin of public profile pages and of the staff badges. */
export const PROFILE_WEB_ORIGIN = trimmed(import.meta.env.VITE_PROFILE_ORIGIN) || ownOrigin;
/** Gives the icon of a site: `?sz=64&domain=<host>`. */
export const SITE_ICONS_URL = trimmed(import.meta.env.VITE_SITE_ICONS_URL) || `${ownOrigin}/site-icons`;
export const STICKER_ASSET_ORIGIN = trimmed(import.meta.env.VITE_STICKER_ORIGIN) || CHAT_WEB_BASE;
/** Where the terms and the privacy rules are read. */
export const DOCUMENTS_ORIGIN = trimmed(import.meta.env.VITE_DOCUMENTS_ORIGIN) || `${ownOrigin}/documents`;
const serviceUrl = (address: string | undefined, name: string): string =>
  trimmed(address) || `${ownOrigin}/services/${name}`;
/**
 * Home pages of the project's services. The app opens them and checks whether they answer; in development the local
 * service stands in for them.
 */
export const SERVICE_URLS = {
  main: serviceUrl(import.meta.env.VITE_MAIN_URL, 'main'),
  profile: serviceUrl(import.meta.env.VITE_PROFILE_ORIGIN, 'profile'),
  security: serviceUrl(import.meta.env.VITE_SECURITY_URL, 'security'),
  cloud: serviceUrl(import.meta.env.VITE_CLOUD_URL, 'cloud'),
  pellix: serviceUrl(import.meta.env.VITE_PELLIX_URL, 'pellix'),
  forms: serviceUrl(import.meta.env.VITE_FORMS_URL, 'forms'),
  nodLab: serviceUrl(import.meta.env.VITE_NOD_LAB_URL, 'nod-lab'),
};
/** Where phones get the app from. */
export const STORE_URLS = {
  googlePlay: trimmed(import.meta.env.VITE_GOOGLE_PLAY_URL) || `${ownOrigin}/services/google-play`,
  ruStore: trimmed(import.meta.env.VITE_RUSTORE_URL) || `${ownOrigin}/services/rustore`,
};
/** Map pages, for links and for the small map inside the app. */
export const MAP_ORIGIN = trimmed(import.meta.env.VITE_MAP_ORIGIN) || ownOrigin;
/** The script that draws maps in the app, and the geocoder that the phone shell uses. Both need the API key. */
export const MAP_SCRIPT_ORIGIN = trimmed(import.meta.env.VITE_MAP_SCRIPT_ORIGIN) || ownOrigin;
export const MAP_GEOCODER_ORIGIN = trimmed(import.meta.env.VITE_MAP_GEOCODER_ORIGIN) || ownOrigin;
export const MAP_SERVICE_API_KEY = (import.meta.env.VITE_MAP_SERVICE_API_KEY ?? '').trim();

/**
 * The project of the push vendor's own client, a second way to send pushes to browsers. It is off without an API key.
 */
export const PUSH_PROJECT = {
  apiKey: (import.meta.env.VITE_PUSH_API_KEY ?? '').trim(),
  authDomain: (import.meta.env.VITE_PUSH_AUTH_DOMAIN ?? '').trim(),
  projectId: (import.meta.env.VITE_PUSH_PROJECT_ID ?? '').trim(),
  storageBucket: (import.meta.env.VITE_PUSH_STORAGE_BUCKET ?? '').trim(),
  messagingSenderId: (import.meta.env.VITE_PUSH_SENDER_ID ?? '').trim(),
  appId: (import.meta.env.VITE_PUSH_APP_ID ?? '').trim(),
  measurementId: (import.meta.env.VITE_PUSH_MEASUREMENT_ID ?? '').trim(),
};
/** The public key that the vendor's client subscribes with. */
export const WEB_FCM_VAPID_KEY = (import.meta.env.VITE_PUSH_VAPID_KEY ?? '').trim();
/** The public key for standard web push, used when the service does not send its own. */
export const WEB_PUSH_PUBLIC_KEY = (import.meta.env.VITE_WEB_PUSH_PUBLIC_KEY ?? '').trim();

/** The origins of this build's own pictures and media. */
export const OWN_ORIGINS: readonly string[] = [ownOrigin, ...configuredOrigins(import.meta.env)];

/** Servers that tell browsers their public address. They are used for calls when the service names no server. */
export const STUN_SERVERS = words(
  import.meta.env.VITE_STUN_SERVERS,
  'stun:stun.cloudflare.com:3478,stun:stun.l.google.com:19302',
);

/** Words that only logins of the service's own accounts contain. */
export const OFFICIAL_LOGINS = words(import.meta.env.VITE_OFFICIAL_LOGINS, 'tavochat,tavolen');
/** Official logins whose chat is in the tab "Системные" even before anything was written there. */
export const VIRTUAL_SYSTEM_CHAT_LOGINS = words(import.meta.env.VITE_VIRTUAL_SYSTEM_CHAT_LOGINS, 'tavochat');

export const APP_VERSION: string = __APP_VERSION__;
export const APP_BUILD: string = __APP_BUILD__;
export const BUILD_DATE: string = __BUILD_DATE__;

export const SCREENS_URL = trimmed(import.meta.env.VITE_SCREENS_URL) || `${DIRECT_API}/assets/json/chat/screens.json`;
export const APK_MANIFEST_URL =
  trimmed(import.meta.env.VITE_APK_MANIFEST_URL) || `${DIRECT_API}/assets/apk/chat/manifest.json`;

export const SUPPORT_EMAIL = (import.meta.env.VITE_SUPPORT_EMAIL ?? 'support@localhost').trim();
export const SUPPORT_CHAT_HANDLE = (import.meta.env.VITE_SUPPORT_CHAT_HANDLE ?? 'tavochat').trim();
/** The word that the service requires before it locks an account. */
export const LOCK_CONFIRMATION = (import.meta.env.VITE_LOCK_CONFIRMATION ?? 'LOCK_ACCOUNT').trim();
/** The salt for the key of encrypted notes. It must equal the salt with which those notes were once encrypted. */
export const NOTES_KEY_SALT = (import.meta.env.VITE_NOTES_KEY_SALT ?? 'tavo-chat-notes-salt-001').trim();
