import { onSignOut } from '../../core/session';
import { isNativeApp } from '../../platform/app-kind';
import { runWhenIdle } from '../../platform/idle';

/** In the phone's cache: whatever the user shared from there has a copy elsewhere. */
export const EXPORT_FOLDER = 'exports';

/** Exported chats are readable for whoever gets at the files of the app, so that none stays longer than needed. */
export function clearOldExports(): void {
  if (!isNativeApp()) return;
  // Mostly there is no such folder.
  const clear = async () => {
    const { deleteFolder } = await import('../../platform/files');
    await deleteFolder('cache', EXPORT_FOLDER).catch(() => undefined);
  };
  runWhenIdle(() => void clear());
  onSignOut(clear);
}
