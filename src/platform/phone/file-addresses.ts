/** Addresses of files on the phone, and the addresses under which the shell's local server offers them to the page. */
const LOCAL_URL =
  /^(?:content:|file:|(?:https?|capacitor):\/\/(?:localhost|127\.0\.0\.1)(?::\d+)?\/_capacitor_(?:file|content)_\/)/i;

/** Whether the address belongs to a file on this phone. Only the shell can read such files. */
export function isNativeLocalUrl(url?: string | null): boolean {
  return LOCAL_URL.test(url ?? '');
}
