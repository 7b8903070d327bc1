import { isNativeApp } from './app-kind';
import { loadShellPlugins } from './shell';

const WEB_PROTOCOLS = ['http:', 'https:'];
const APP_PROTOCOLS = ['mailto:', 'tel:'];

/** Opens a web, mail or phone address outside the app. Any other address is ignored: texts of strangers hold links. */
export async function openExternalUrl(address: string): Promise<void> {
  const url = readOutsideUrl(address);
  if (!url) return;
  if (isNativeApp()) await openThroughShell(url);
  else openThroughBrowser(url);
}

/** For links with a target of their own: in the shell, where no new window exists, takes the click over. */
export function handleExternalLinkClick(event: { preventDefault(): void }, address: string): void {
  if (!isNativeApp()) return;
  event.preventDefault();
  void openExternalUrl(address);
}

/** Shows a point in the phone's map application; false when there is none. */
export async function openNativeMap(lat: number, lng: number, title: string): Promise<boolean> {
  if (!isNativeApp()) return false;
  const { OutsideApps } = await loadShellPlugins();
  return (await OutsideApps.openMap({ lat, lng, title })).opened;
}

/** Shows a page over the app, for the sign-in at the identity service; fails where there is no such browser. */
export async function openInAppBrowser(url: string): Promise<void> {
  if (!isNativeApp()) throw new Error('In-app browser unavailable');
  const { Browser } = await import('@capacitor/browser');
  await Browser.open({ url });
}

export async function closeInAppBrowser(): Promise<void> {
  if (!isNativeApp()) return;
  const { Browser } = await import('@capacitor/browser');
  await Browser.close();
}

function readOutsideUrl(address: string): URL | null {
  try {
    const url = new URL(address.trim());
    return [...WEB_PROTOCOLS, ...APP_PROTOCOLS].includes(url.protocol) ? url : null;
  } catch {
    return null; // Not a whole address.
  }
}

async function openThroughShell(url: URL): Promise<void> {
  try {
    const { OutsideApps } = await loadShellPlugins();
    await OutsideApps.openUrl({ url: url.href });
  } catch {
    openThroughBrowser(url); // The web view hands unknown addresses to the system as well.
  }
}

function openThroughBrowser(url: URL): void {
  const link = document.createElement('a');
  link.href = url.href;
  link.rel = 'noopener noreferrer';
  // Mail and phone addresses open an application; a new tab for them would stay empty.
  if (WEB_PROTOCOLS.includes(url.protocol)) link.target = '_blank';
  link.click();
}
