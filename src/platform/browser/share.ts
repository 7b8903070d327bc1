import { isNativeApp } from '../app-kind';

interface SharedItem {
  title?: string;
  text?: string;
  url?: string;
  /** Native addresses of files. Only for the shell. */
  files?: string[];
  dialogTitle?: string;
}

/**
 * Opens the system's share sheet. Returns false if there is none, so that the caller can copy the text instead. Closing
 * the sheet without sharing still counts as true.
 */
export async function shareContent(item: SharedItem): Promise<boolean> {
  try {
    if (isNativeApp()) {
      const { Share } = await import('@capacitor/share');
      await Share.share(item);
    } else {
      if (typeof navigator.share !== 'function') return false;
      await navigator.share({ title: item.title, text: item.text, url: item.url });
    }
  } catch (error) {
    if (!wasCancelled(error)) throw error;
  }
  return true;
}

function wasCancelled(error: unknown): boolean {
  return error instanceof Error && (error.name === 'AbortError' || /cancel/i.test(error.message));
}
