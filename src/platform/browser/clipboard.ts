import { isAndroidApp } from '../app-kind';

/** Copies a text in the first way that works. Returns false if none does. */
export async function copyTextToClipboard(text: string): Promise<boolean> {
  return (await copyThroughShell(text)) || (await copyThroughBrowser(text)) || copyThroughTextArea(text);
}

/** The text in the clipboard. Fails if the browser does not allow the page to read it. */
export async function readClipboardText(): Promise<string> {
  if (isAndroidApp()) {
    try {
      const { Clipboard } = await import('@capacitor/clipboard');
      return (await Clipboard.read()).value;
    } catch {
      // The browser's clipboard may still work.
    }
  }
  if (typeof navigator.clipboard?.readText !== 'function') throw new Error('Clipboard read unavailable');
  return navigator.clipboard.readText();
}

async function copyThroughShell(text: string): Promise<boolean> {
  if (!isAndroidApp()) return false;
  try {
    const { Clipboard } = await import('@capacitor/clipboard');
    await Clipboard.write({ string: text });
    return true;
  } catch {
    return false;
  }
}

async function copyThroughBrowser(text: string): Promise<boolean> {
  if (!window.isSecureContext || !navigator.clipboard) return false;
  try {
    await navigator.clipboard.writeText(text);
    return true;
  } catch {
    return false;
  }
}

function copyThroughTextArea(text: string): boolean {
  const area = document.createElement('textarea');
  area.value = text;
  area.readOnly = true;
  area.setAttribute('aria-hidden', 'true');
  area.style.cssText = 'position: fixed; top: 0; left: 0; opacity: 0; pointer-events: none';
  const focused = document.activeElement;
  try {
    document.body.append(area);
    area.focus({ preventScroll: true });
    area.setSelectionRange(0, text.length);
    return document.execCommand('copy');
  } catch {
    return false;
  } finally {
    area.remove();
    if (focused instanceof HTMLElement) focused.focus({ preventScroll: true });
  }
}
