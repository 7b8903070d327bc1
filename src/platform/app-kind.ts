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

/** The shell adds its bridge to the window before the page's first script runs, so this check needs no loading. */
const bridge = () => globalThis as ShellBridge;

/** Whether the device is an iPhone, iPod or iPad. An iPad calls itself a Mac, but has a touch screen. */
export function isIosDevice(): boolean {
  const { userAgent, platform, maxTouchPoints } = navigator;
  return /iPhone|iPad|iPod/.test(userAgent) || (platform === 'MacIntel' && maxTouchPoints > 1);
}

/** Whether the page was installed from the browser and runs in its own window. */
export const isInstalledApp = (): boolean =>
  matchMedia('(display-mode: standalone)').matches || (navigator as { standalone?: boolean }).standalone === true;
