import { isNativeApp } from '../app-kind';
import { loadShellPlugins } from '../phone/shell';

/** Shows the number of unread messages on the app's icon. 0 removes the number. */
export function setAppBadge(count: number): void {
  void showBadge(count).catch(() => {
    // Many icons cannot show a badge, and the chat list shows the count too.
  });
}

async function showBadge(count: number): Promise<void> {
  if (isNativeApp()) {
    const { ScreenControl } = await loadShellPlugins();
    await ScreenControl.setBadge({ count });
  } else if (count > 0) {
    await navigator.setAppBadge?.(count);
  } else {
    await navigator.clearAppBadge?.();
  }
}
