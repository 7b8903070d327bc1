import { APK_MANIFEST_URL, CHAT_WEB_BASE, SERVICE_URLS, STORE_URLS } from '../../config';
import { asRecord } from '../../core/text/values';
import type { IconName } from '../../ui/look/TCIcon';

interface AboutLink {
  label: string;
  note: string;
  icon: IconName;
  url: string;
}

const hostOf = (url: string): string => new URL(url).host;

/** The websites of the app and its makers. The address of the latest app package has to be requested first. */
export const ABOUT_LINKS: readonly AboutLink[] = [
  { label: 'ТАВОЛЕН', note: hostOf(SERVICE_URLS.main), icon: 'globe', url: SERVICE_URLS.main },
  { label: 'Таво.Чат', note: hostOf(CHAT_WEB_BASE), icon: 'globe', url: CHAT_WEB_BASE },
  { label: 'Google Play', note: 'Официальная версия для Android', icon: 'globe', url: STORE_URLS.googlePlay },
  { label: 'RuStore', note: 'Российский магазин приложений', icon: 'globe', url: STORE_URLS.ruStore },
  { label: '.apk', note: 'Последняя сборка напрямую с сервера', icon: 'download', url: APK_MANIFEST_URL },
];

/** The address of the latest app package. If it cannot be found, the list that contains it. */
export async function findPackageUrl(): Promise<string> {
  try {
    const response = await fetch(APK_MANIFEST_URL, { cache: 'no-store' });
    const { apkUrl } = asRecord(response.ok ? await response.json() : null);
    return typeof apkUrl === 'string' && apkUrl ? new URL(apkUrl, APK_MANIFEST_URL).href : APK_MANIFEST_URL;
  } catch {
    return APK_MANIFEST_URL;
  }
}
