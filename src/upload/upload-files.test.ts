/*
 * Puts a readable record straight into an in-memory IndexedDB, seals it in place, then resolves
 * the upload and expects the original text back.
 */
import 'fake-indexeddb/auto';
import { expect, test } from 'vitest';
import { openIndexedDb } from '../platform/browser/indexed-db';
import { resolveUploadFile, sealFormerFiles } from './upload-files';
import type { UploadItem } from './upload-store';

test('a readable file from an older version is sealed, and can still be sent', async () => {
  // Name, version and key path match those in upload-files, so sealFormerFiles opens this same
  // database.
  const database = await openIndexedDb('talchat-upload-files', 1, [{ name: 'files', keyPath: 'uploadId' }]);
  await database.put('files', { uploadId: 'a', blob: new Blob(['не ушло']), lastModified: 5, updatedAt: 5 });
  await sealFormerFiles();
  const [stored] = await database.getAll('files');
  expect(stored).toMatchObject({ uploadId: 'a', lastModified: 5 });
  expect(stored.blob).toBeUndefined();
  expect(await stored.sealed.text()).not.toContain('ушло');

  // Nothing was picked in this page, so the text has to come from unsealing the stored record.
  const file = await resolveUploadFile({ uploadId: 'a', fileName: 'а.txt', mimeType: 'text/plain' } as UploadItem);
  expect(await file?.text()).toBe('не ушло');
});
