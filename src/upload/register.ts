import { onAccountReset } from '../core/session';
import { readLocalValue } from '../platform/browser/local-storage';
import { UPLOADS_KEY } from './upload-store';

/** Leaves unsent files and their messages unreadable when their user leaves. */
export function registerUploads(): void {
  onAccountReset(async () => {
    if (readLocalValue(UPLOADS_KEY) === null) return;
    const [{ sealLeftUploads }, { sealFormerFiles }] = await Promise.all([
      import('./stored-uploads'),
      import('./upload-files'),
    ]);
    await Promise.all([sealLeftUploads(), sealFormerFiles()]);
  });
}
