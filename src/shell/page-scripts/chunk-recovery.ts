import { onAppEvent } from '../../core/events';
import { isRecent } from '../../core/is-recent';
import { isNativeApp } from '../../platform/app-kind';
import { fetchPageDocument } from '../../platform/browser/page-document';
import { pause } from '../../platform/browser/pause';

const LAST_RELOAD_KEY = 'talchat-chunk-recovery';
const LAST_RELOAD_PARAMETER = '__talchat_reload';
const PAUSE_MS = 60_000;
const RETRY_MS = 5000;
/** The addresses of the app's scripts and styles in a build. */
const CODE_PATH = /^\/assets\/.+\.(?:js|css)$/;

const FAILED_LOAD =
  /ChunkLoadError|Loading chunk .+ failed|Failed to load chunk|dynamically imported module|Importing a module script failed/i;

/**
 * Reloads the page once when a code file of the app is missing. This happens when a new release has replaced the files
 * of a page that is still open. A working page stays if there is no newer release.
 */
export default function installChunkRecovery(): void {
  let isBusy = false;

  /** A page without its first files shows nothing, so a reload helps in any case. */
  const recover = async (isPageUsable: boolean) => {
    if (isBusy || isNativeApp()) return;
    const url = new URL(location.href);
    const last = Math.max(toTime(url.searchParams.get(LAST_RELOAD_PARAMETER)), toTime(readLastReload()));
    if (isRecent(last, PAUSE_MS)) return;

    isBusy = true;
    const html = await fetchPageDocument(location.href);
    if (html && !(isPageUsable && html.includes(entryAddress()))) {
      // The user must not lose a recording, a call or a form because of a new release.
      while (isPageUsable && isPageInUse()) await pause(RETRY_MS);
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
        // Parts that load later carry this mark, and report their failures with an event.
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

/** Whether a reload would interrupt the user. Listeners that keep the page from closing stop the reload too. */
const isPageInUse = (): boolean =>
  [...document.querySelectorAll<HTMLInputElement>('[role="dialog"] :is(input, textarea)')].some(isFilledIn) ||
  !window.dispatchEvent(new Event('beforeunload', { cancelable: true }));

const isFilledIn = ({ type, value }: HTMLInputElement): boolean => type.startsWith('text') && value !== '';

/**
 * The address of the app's first script. Each release has a new one. Extensions and antivirus programs put scripts of
 * their own before it.
 */
const entryAddress = (): string => [...document.scripts].find(isAppCode)?.getAttribute('src') ?? '';

function isAppCode(element: HTMLScriptElement | HTMLLinkElement): boolean {
  const { origin, pathname } = new URL('src' in element ? element.src : element.href, location.href);
  return origin === location.origin && CODE_PATH.test(pathname);
}

/** Whether the error means that a part of the app did not load. */
function isFailedLoad(error: unknown): boolean {
  const { name = '', message = error } = (error ?? {}) as Partial<Error>;
  return FAILED_LOAD.test(`${name} ${message}`);
}

const toTime = (text: string | null): number => Number(text) || 0;

function readLastReload(): string | null {
  try {
    return sessionStorage.getItem(LAST_RELOAD_KEY);
  } catch {
    return null; // The address contains the time too.
  }
}

function rememberReload(time: number): void {
  try {
    sessionStorage.setItem(LAST_RELOAD_KEY, String(time));
  } catch {
    // The address contains the time too.
  }
}
