/** Files by their own address, and as the shell's local server hands them to the page. */
const LOCAL_URL =
  /^(?:content:|file:|(?:https?|capacitor):\/\/(?:localhost|127\.0\.0\.1)(?::\d+)?\/_capacitor_(?:file|content)_\/)/i;

/** Whether an address names a file on this phone, which only the shell can read. */
export function isNativeLocalUrl(url?: string | null): boolean {
  return LOCAL_URL.test(url ?? '');
}
