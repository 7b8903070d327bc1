import { isNativeApp } from '../app-kind';
import { loadShellPlugins } from '../phone/shell';

const WEB_PROTOCOLS = ['http:', 'https:'];
const APP_PROTOCOLS = ['mailto:', 'tel:'];

/** Opens a web, mail or phone address outside the app. Ignores all others, because strangers write links. */
export async function openExternalUrl(address: string): Promise<void> {
  const url = readOutsideUrl(address);
  if (!url) return;
  if (isNativeApp()) await openThroughShell(url);
  else openThroughBrowser(url);
}

/** For links with a `target`. The shell cannot open new windows, so the link is opened outside the app instead. */
export function handleExternalLinkClick(event: { preventDefault(): void }, address: string): void {
  if (!isNativeApp()) return;
  event.preventDefault();
  void openExternalUrl(address);
}

/** Shows a place in the phone's map app. Returns false if there is none. */
export async function openNativeMap(lat: number, lng: number, title: string): Promise<boolean> {
  if (!isNativeApp()) return false;
  const { OutsideApps } = await loadShellPlugins();
  return (await OutsideApps.openMap({ lat, lng, title })).opened;
}

/** Shows a page over the app, for signing in at the identity service. Fails outside the shell. */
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
    return null; // Not a complete address.
  }
}

async function openThroughShell(url: URL): Promise<void> {
  try {
    const { OutsideApps } = await loadShellPlugins();
    await OutsideApps.openUrl({ url: url.href });
  } catch {
    openThroughBrowser(url); // The web view passes unknown addresses to the system too.
  }
}

function openThroughBrowser(url: URL): void {
  const link = document.createElement('a');
  link.href = url.href;
  link.rel = 'noopener noreferrer';
  // Mail and phone addresses open another app, so a new tab would stay empty.
  if (WEB_PROTOCOLS.includes(url.protocol)) link.target = '_blank';
  link.click();
}
