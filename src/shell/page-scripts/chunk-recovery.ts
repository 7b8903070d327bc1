import { onAppEvent } from '../../core/events';
import { isNativeApp } from '../../platform/app-kind';

const LAST_RELOAD_KEY = 'talchat-chunk-recovery';
const LAST_RELOAD_PARAMETER = '__talchat_reload';
const PAUSE_MS = 60_000;
const RETRY_MS = 5000;
/** The app's code and its styles, where the build puts them. */
const CODE_PATH = /^\/assets\/.+\.(?:js|css)$/;

const FAILED_LOAD =
  /ChunkLoadError|Loading chunk .+ failed|Failed to load chunk|dynamically imported module|Importing a module script failed/i;

/**
 * Reloads the page once when one of the app's code files is gone: a new release has replaced those that a page
 * opened before it still names. The page that works stays when a reload would bring nothing newer.
 */
export default function installChunkRecovery(): void {
  let isBusy = false;

  /** Without the files it came with, a page shows nothing: there a reload helps in any case. */
  const recover = async (isPageUsable: boolean) => {
    if (isBusy || isNativeApp()) return;
    const url = new URL(location.href);
    const last = Math.max(toTime(url.searchParams.get(LAST_RELOAD_PARAMETER)), toTime(readLastReload()));
    if (Date.now() - last < PAUSE_MS) return;

    isBusy = true;
    const html = await fetchPage();
    if (html && !(isPageUsable && html.includes(entryAddress()))) {
      // Whoever records, calls or fills in a form shall not lose it to a new release.
      while (isPageUsable && isPageInUse()) await new Promise((resolve) => setTimeout(resolve, RETRY_MS));
      const now = Date.now();
      rememberReload(now);
      url.searchParams.set(LAST_RELOAD_PARAMETER, String(now));
      location.replace(url);
      return;
    }
    isBusy = false;
    if (!isPageUsable) setTimeout(() => void recover(false), RETRY_MS);
  };

  window.addEventListener(
    'error',
    (event) => {
      const { target } = event;
      if (target instanceof HTMLScriptElement || target instanceof HTMLLinkElement) {
        // The app marks the files that it asks for later, and tells of them itself.
        if (isAppCode(target) && !('part' in target.dataset)) void recover(false);
      } else if (isFailedLoad(event.error ?? event)) void recover(true);
    },
    true,
  );
  onAppEvent('chat-part-lost', () => void recover(true));
  window.addEventListener('unhandledrejection', ({ reason }) => {
    if (isFailedLoad(reason)) void recover(true);
  });
}

/** Whoever would have the browser ask before the page is closed is heard here as well. */
const isPageInUse = (): boolean =>
  [...document.querySelectorAll<HTMLInputElement>('[role="dialog"] :is(input, textarea)')].some(isFilledIn) ||
  !window.dispatchEvent(new Event('beforeunload', { cancelable: true }));

const isFilledIn = ({ type, value }: HTMLInputElement): boolean => type.startsWith('text') && value !== '';

/** The page document as the web host has it now; null while it cannot be had. */
async function fetchPage(): Promise<string | null> {
  try {
    const response = await fetch(location.href, { cache: 'no-store', headers: { accept: 'text/html' } });
    const html = await response.text();
    // A hotel's sign-in page is a document too.
    return html.includes(LAST_RELOAD_KEY) ? html : null;
  } catch {
    return null;
  }
}

/** Where the app begins: every release has another address for it. */
const entryAddress = (): string => document.querySelector('script[src]')?.getAttribute('src') ?? '';

function isAppCode(element: HTMLScriptElement | HTMLLinkElement): boolean {
  const { origin, pathname } = new URL('src' in element ? element.src : element.href, location.href);
  return origin === location.origin && CODE_PATH.test(pathname);
}

/** Whether the error says that a part of the app could not be loaded. */
function isFailedLoad(error: unknown): boolean {
  const { name = '', message = error } = (error ?? {}) as Partial<Error>;
  return FAILED_LOAD.test(`${name} ${message}`);
}

const toTime = (text: string | null): number => Number(text) || 0;

function readLastReload(): string | null {
  try {
    return sessionStorage.getItem(LAST_RELOAD_KEY);
  } catch {
    return null; // The address remembers it too.
  }
}

function rememberReload(time: number): void {
  try {
    sessionStorage.setItem(LAST_RELOAD_KEY, String(time));
  } catch {
    // The address remembers it too.
  }
}
