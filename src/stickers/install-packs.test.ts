/*
 * Checks which outcome installStickerPack derives from the counts of a download. The download and
 * the list of installed packs are both mocked, so only the decision itself runs.
 */
import { expect, test, vi } from 'vitest';
import { installStickerPack } from './install-packs';

/**
 * Vitest moves vi.mock above the imports, so the mock function has to be created in vi.hoisted to
 * exist by then.
 */
const { downloadStickerPack } = vi.hoisted(() => ({ downloadStickerPack: vi.fn() }));
vi.mock('./cache/sticker-sync', () => ({ downloadStickerPack }));
vi.mock('./installed-packs', () => ({ setPackInstalled: vi.fn() }));

test.each([
  ['the first time', { already: 3, downloaded: 28, failed: 0 }, 'installed'],
  ['with a lost file', { already: 3, downloaded: 27, failed: 1 }, 'partial'],
  ['with a lost file once more', { already: 30, downloaded: 0, failed: 1 }, 'partial'],
  ['when only its preview is here', { already: 3, downloaded: 0, failed: 28 }, 'unavailable'],
  ['when nothing is here', { already: 0, downloaded: 0, failed: 1 }, 'unavailable'],
])('installs a pack %s', async (_when, result, outcome) => {
  downloadStickerPack.mockResolvedValue(result);
  expect(await installStickerPack({ folderName: 'cat', name: 'cat', stickers: [] })).toBe(outcome);
});
