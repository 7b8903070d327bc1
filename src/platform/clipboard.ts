/*
 * Moves text to and from the clipboard, through the Capacitor plugin on Android and through the
 * browser otherwise. The copy helpers turn a failed write into false, which lets the next one run.
 * Reading falls back only from plugin to browser, whose rejection reaches the caller.
 */
import { isAndroidApp } from './app-kind';

/** Copies a text by the first way that works; false when none did. */
export async function copyTextToClipboard(text: string): Promise<boolean> {
  return (await copyThroughShell(text)) || (await copyThroughBrowser(text)) || copyThroughTextArea(text);
}

/** The clipboard's text; fails when the browser does not let the page read it. */
export async function readClipboardText(): Promise<string> {
  if (isAndroidApp()) {
    try {
      const { Clipboard } = await import('@capacitor/clipboard');
      return (await Clipboard.read()).value;
    } catch {
      // The page's own clipboard may still answer.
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
  // Transparent rather than `display: none`, because an element that is not rendered can be
  // neither focused nor selected for the copy.
  area.style.cssText = 'position: fixed; top: 0; left: 0; opacity: 0; pointer-events: none';
  const focused = document.activeElement;
  try {
    document.body.append(area);
    area.focus({ preventScroll: true });
    // The text area turns CRLF into LF, so "a\r\nb" gives end 4 for a value of length 3; the
    // browser clamps it.
    area.setSelectionRange(0, text.length);
    return document.execCommand('copy');
  } catch {
    return false;
  } finally {
    area.remove();
    // Selecting took the focus from this element.
    if (focused instanceof HTMLElement) focused.focus({ preventScroll: true });
  }
}
