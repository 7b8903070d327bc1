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
