import { isNativeApp } from '../../platform/app-kind';

const LAST_RELOAD_KEY = 'talchat-chunk-recovery';
const LAST_RELOAD_PARAMETER = '__talchat_reload';
const PAUSE_MS = 60_000;
/** Where the build puts the app's code. */
const CODE_PATH = '/assets/';

const FAILED_LOAD =
  /ChunkLoadError|Loading chunk .+ failed|Failed to load chunk|dynamically imported module|Importing a module script failed/i;

/**
 * Reloads the page once when one of the app's code files is gone: a new release has replaced those that a page
 * opened before it still names.
 */
export default function installChunkRecovery(): void {
  let hasStarted = false;

  const recover = () => {
    // Without a network a reload would bring nothing newer, only take away the page that still works.
    if (hasStarted || isNativeApp() || !navigator.onLine) return;
    const now = Date.now();
    const url = new URL(location.href);
    const last = Math.max(toTime(url.searchParams.get(LAST_RELOAD_PARAMETER)), toTime(readLastReload()));
    if (now - last < PAUSE_MS) return;

    hasStarted = true;
    rememberReload(now);
    url.searchParams.set(LAST_RELOAD_PARAMETER, String(now));
    location.replace(url);
  };

  window.addEventListener(
    'error',
    (event) => {
      const { target } = event;
      const isLost = target instanceof HTMLScriptElement ? isAppCode(target.src) : isFailedLoad(event.error ?? event);
      if (isLost) recover();
    },
    true,
  );
  window.addEventListener('unhandledrejection', ({ reason }) => {
    if (isFailedLoad(reason)) recover();
  });
  // Sent for every part of the app that fails to load, also when the screen that wanted it shows the failure itself.
  window.addEventListener('vite:preloadError', recover);
}

function isAppCode(address: string): boolean {
  const { origin, pathname } = new URL(address, location.href);
  return origin === location.origin && pathname.startsWith(CODE_PATH);
}

/** Whether the error says that a part of the app could not be loaded. */
export function isFailedLoad(error: unknown): boolean {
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
