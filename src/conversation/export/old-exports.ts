import { onSignOut } from '../../core/session';
import { isNativeApp } from '../../platform/app-kind';
import { runWhenIdle } from '../../platform/browser/idle';

/** A folder in the phone's cache. The share sheet has copied the exports elsewhere, so the folder can be deleted. */
export const EXPORT_FOLDER = 'exports';

async function clear(): Promise<void> {
  try {
    const { deleteFolder } = await import('../../platform/phone/files');
    await deleteFolder('cache', EXPORT_FOLDER);
  } catch {
    // Most of the time the folder does not exist.
  }
}

let clearing: Promise<void> | undefined;

/** Deletes what earlier pages have exported. A new export waits for this, or it would be deleted, too. */
export const deleteOldExports = (): Promise<void> => (clearing ??= clear());

/** Anybody who gets at the files of the app could read old exports. */
export function clearOldExports(): void {
  if (!isNativeApp()) return;
  runWhenIdle(() => void deleteOldExports());
  onSignOut(clear);
}
