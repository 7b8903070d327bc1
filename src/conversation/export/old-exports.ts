import { onSignOut } from '../../core/session';
import { isNativeApp } from '../../platform/app-kind';
import { runWhenIdle } from '../../platform/browser/idle';

/** A folder in the phone's cache. The share sheet has copied the exports elsewhere, so the folder can be deleted. */
export const EXPORT_FOLDER = 'exports';

/** Deletes old exports. Anybody who gets at the files of the app could read them. */
export function clearOldExports(): void {
  if (!isNativeApp()) return;
  // Most of the time the folder does not exist.
  const clear = async () => {
    const { deleteFolder } = await import('../../platform/phone/files');
    await deleteFolder('cache', EXPORT_FOLDER).catch(() => undefined);
  };
  runWhenIdle(() => void clear());
  onSignOut(clear);
}
