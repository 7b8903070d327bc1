interface ShellBridge {
  androidBridge?: unknown;
  webkit?: { messageHandlers?: { bridge?: unknown } };
}

/** Whether the page runs inside the phone shell. */
export function isNativeApp(): boolean {
  return isAndroidApp() || Boolean(bridge().webkit?.messageHandlers?.bridge);
}

export function isAndroidApp(): boolean {
  return Boolean(bridge().androidBridge);
}

/** The shell puts its bridge on the window before the page's first script, so nothing has to be loaded to ask. */
const bridge = () => globalThis as ShellBridge;

/** An iPhone, iPod or iPad; the latter calls itself a Mac, but has a touch screen. */
export function isIosDevice(): boolean {
  const { userAgent, platform, maxTouchPoints } = navigator;
  return /iPhone|iPad|iPod/.test(userAgent) || (platform === 'MacIntel' && maxTouchPoints > 1);
}

/** Whether a browser shows the page as an app of its own, from the home screen. */
export const isInstalledApp = (): boolean =>
  matchMedia('(display-mode: standalone)').matches || (navigator as { standalone?: boolean }).standalone === true;
