/** The service's full-screen pictures: the welcome, news of a version, advertisements and forced updates. */

import { SCREENS_URL } from '../../config';
import { isNativeApp } from '../../platform/app-kind';
import { getAppVersionInfo } from '../../platform/browser/app-version';
import { readLocalJson, storeLocalValue } from '../../platform/browser/local-storage';
import { asRecord } from '../../core/text/values';
import { compareAppVersions } from '../../core/text/versions';

export interface AppScreen {
  id: string;
  /** "all", or the only version of the app that shows the screen. */
  version: string;
  type: (typeof SCREEN_TYPES)[number];
  /** Contains at least one address. */
  images: string[];
  cta?: ScreenAction;
}

/** A button with a link out of the app. */
export interface ScreenAction {
  label: string;
  url: string;
}

const SCREEN_TYPES = ['welcome', 'update', 'advertisement', 'force_update'] as const;
const EVERY_VERSION = 'all';
/** A version that can be compared with all others. */
const NUMBERS = /^\d+(?:\.\d+){1,3}$/;
const SEEN_KEY = 'talchat:screens:seen';
const WELCOME_SHOWN_KEY = 'talchat:screens:welcome-shown';

/** All screens of the service. Empty if the request fails. */
export async function fetchAppScreens(): Promise<AppScreen[]> {
  try {
    const response = await fetch(`${SCREENS_URL}?_=${Date.now()}`, { cache: 'no-store' });
    const list: unknown = response.ok ? await response.json() : [];
    return Array.isArray(list) ? list.map(parseAppScreen).filter((screen) => screen !== null) : [];
  } catch {
    return []; // Missing pictures are no reason to show an error.
  }
}

/** Reads an entry of the service's list. Null if the entry cannot be shown. */
export function parseAppScreen(value: unknown): AppScreen | null {
  const record = asRecord(value);
  const id = readText(record.id);
  const type = SCREEN_TYPES.find((known) => known === record.type);
  const images = Array.isArray(record.images) ? record.images.map(readText).filter(Boolean) : [];
  const cta = parseAction(record.cta);
  const isUsable = id && images.length > 0 && (type !== 'force_update' || cta);
  return type && isUsable ? { id, version: readText(record.version), type, images, ...(cta && { cta }) } : null;
}

function parseAction(value: unknown): ScreenAction | undefined {
  const record = asRecord(value);
  const label = readText(record.label);
  const url = readText(record.url);
  return label && /^https:\/\//i.test(url) ? { label, url } : undefined;
}

const readText = (value: unknown): string => (typeof value === 'string' ? value.trim() : '');

/** The version of the running app. Empty if the phone does not report it. */
export async function getCurrentAppVersion(): Promise<string> {
  try {
    return (await getAppVersionInfo()).version.trim();
  } catch {
    return '';
  }
}

/** Whether screens appear here by themselves. The pictures are made for phones. */
export function isMobileScreensSurface(): boolean {
  return (
    /[?&]screens=1/.test(location.search) ||
    location.hash === '#screens' ||
    isNativeApp() ||
    matchMedia('(max-width: 820px) and (pointer: coarse)').matches
  );
}

export const resolveForcedUpdateScreens = (list: AppScreen[], version: string): AppScreen[] =>
  list.filter((screen) => screen.type === 'force_update' && isFor(screen, version));

/** A device shows the welcome only once, also after an update. */
export const resolvePendingWelcomeScreens = (list: AppScreen[], version: string): AppScreen[] =>
  readLocalJson(WELCOME_SHOWN_KEY) ? [] : list.filter((screen) => screen.type === 'welcome' && isFor(screen, version));

export const resolvePendingUpdateScreens = (list: AppScreen[], version: string): AppScreen[] =>
  findUnseen(list, version, 'update');

export const resolvePendingAdvertisementScreens = (list: AppScreen[], version: string): AppScreen[] =>
  findUnseen(list, version, 'advertisement');

/** Forgets the shown screens that the service no longer publishes for this version. */
export function pruneStaleScreens(list: AppScreen[], version: string): void {
  if (list.length === 0) return; // An empty list may be a failed request, so keep everything.
  const current = new Set(list.filter((screen) => isFor(screen, version)).map(({ id }) => id));
  storeSeenIds(readSeenIds().filter((id) => current.has(id)));
}

/** Remembers that the user has seen and closed screens. */
export function commitScreensShown(list: AppScreen[], shown: AppScreen[], version: string): void {
  if (shown.some(({ type }) => type === 'welcome')) storeLocalValue(WELCOME_SHOWN_KEY, JSON.stringify('1'));
  const seen = shown.filter(({ type }) => type !== 'force_update').map(({ id }) => id);
  storeSeenIds([...readSeenIds(), ...seen]);
  pruneStaleScreens(list, version);
}

/** The news of the running version. If there are none, the news of the latest earlier version. */
export async function fetchWhatsNewScreens(): Promise<AppScreen[]> {
  const version = await getCurrentAppVersion();
  if (!version) return [];
  const news = (await fetchAppScreens()).filter(({ type }) => type === 'update');
  const shownVersion = news.some((screen) => screen.version === version) ? version : findLatestBefore(news, version);
  return news.filter((screen) => screen.version === EVERY_VERSION || screen.version === shownVersion);
}

function findLatestBefore(screens: AppScreen[], version: string): string | undefined {
  if (!NUMBERS.test(version)) return undefined;
  const earlier = screens
    .map((screen) => screen.version)
    .filter((name) => NUMBERS.test(name) && compareAppVersions(name, version) <= 0);
  return earlier.sort((a, b) => compareAppVersions(b, a))[0];
}

const isFor = (screen: AppScreen, version: string): boolean =>
  screen.version === EVERY_VERSION || (screen.version !== '' && screen.version === version);

function findUnseen(list: AppScreen[], version: string, type: AppScreen['type']): AppScreen[] {
  const seen = readSeenIds();
  return list.filter((screen) => screen.type === type && isFor(screen, version) && !seen.includes(screen.id));
}

function readSeenIds(): string[] {
  const ids = readLocalJson(SEEN_KEY);
  return Array.isArray(ids) ? ids.filter((id) => typeof id === 'string') : [];
}

const storeSeenIds = (ids: string[]) => storeLocalValue(SEEN_KEY, JSON.stringify([...new Set(ids)]));
