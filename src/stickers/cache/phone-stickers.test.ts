/*
 * Tests the phone's sticker store against a pretend phone: one map holds its files, another the
 * files on the web, and a counter records the download calls. The mocked file functions read and
 * change this shared object, while the index, location and log modules are the real ones.
 * Resetting the modules drops their memory but leaves the maps alone, which is how a test imitates
 * a restart of the app.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

/** The phone's files by path, and the files on the web by address. */
const phone = vi.hoisted(() => ({ files: new Map<string, string>(), web: new Map<string, string>(), downloads: 0 }));

vi.mock('../../platform/app-kind', () => ({ isNativeApp: () => true, isAndroidApp: () => true }));
// Reading a missing file throws, as does downloading an unknown address. The store relies on such
// failures to notice lost files and to try again.
vi.mock('../../platform/phone/files', () => {
  const read = (path: string) => {
    const content = phone.files.get(path);
    if (content === undefined) throw new Error('File does not exist');
    return content;
  };
  return {
    createFolder: async () => {},
    deleteFile: async (_folder: string, path: string) => void phone.files.delete(path),
    deleteFolder: async (_folder: string, path: string) => {
      for (const name of phone.files.keys()) if (name.startsWith(`${path}/`)) phone.files.delete(name);
    },
    downloadToFile: async (url: string, _folder: string, path: string) => {
      phone.downloads += 1;
      const content = phone.web.get(url);
      if (content === undefined) throw new Error('HTTP 404');
      phone.files.set(path, content);
    },
    getFileUri: async (_folder: string, path: string) => `file:///data/${path}`,
    isNativeLocalUrl: (url: string) => url.startsWith('file:'),
    readTextFile: async (_folder: string, path: string) => read(path),
    // The size is the length of the text, so "cat" counts as 3 bytes.
    statFile: async (_folder: string, path: string) => ({ size: read(path).length, uri: `file:///data/${path}` }),
    toWebViewFileUrl: (path: string) => path,
    writeTextFile: async (_folder: string, path: string, text: string) => void phone.files.set(path, text),
  };
});

const HOST = 'https://chat.example/assets/images/stickers';
const item = (packId: string, file: string) => ({ packId, url: `${HOST}/${encodeURIComponent(packId)}/${file}` });
const folder = 'stickers/packs';

beforeEach(() => {
  // The store keeps its index, claims and running lookups in module variables. They must not pass
  // from one test to the next.
  vi.resetModules();
  // The fake clock also moves on by itself, so delayed work such as writing the index still
  // happens.
  vi.useFakeTimers({ now: 1_000_000_000_000, shouldAdvanceTime: true, advanceTimeDelta: 300 });
  vi.stubGlobal('location', new URL('https://chat.example/m'));
  vi.stubGlobal('localStorage', { getItem: () => null });
  // The object stays the same and only its contents are replaced, because the mocks hold on to it.
  Object.assign(phone, { files: new Map(), web: new Map(), downloads: 0 });
});
afterEach(() => vi.useRealTimers());

/**
 * Imports the store anew after each reset. An import at the top would keep the old module state.
 */
const load = async () => (await import('./phone-stickers')).phoneStickers;

test('each pack gets a folder, even when two names are alike, and invalid addresses are skipped', async () => {
  // Both Cyrillic names become "_", so their files compete for one path. The ".." is resolved
  // within the address, which then no longer looks like a pack's and goes to "_external". The bare
  // "%" cannot be decoded, so that item is dropped and 3 of 4 remain.
  const items = [item('Утро', '1.webp'), item('Ночь', '1.webp'), item('..', '2.webp'), item('Утро', '100%.webp')];
  for (const { url } of items) phone.web.set(url, url);
  const stickers = await load();
  expect(await stickers.sync(items)).toEqual({ remote: 3, already: 0, downloaded: 3, failed: 0 });

  const paths = [...phone.files.keys()].filter((path) => path.endsWith('.webp'));
  expect(paths).toHaveLength(3);
  expect(paths).toContain(`${folder}/_/1.webp`);
  expect(paths.every((path) => /^stickers\/packs\/(?:_|_external)\/[\w.-]+$/.test(path))).toBe(true);
  for (const { url } of items.slice(0, 3)) {
    // Each file holds its own address as content, so a mix-up of two stickers would show here.
    expect(phone.files.get(String(await stickers.find(url)).replace('file:///data/', ''))).toBe(url);
  }
});

test('files are found again after a restart, and damaged ones are downloaded again', async () => {
  const { url } = item('cat', '1.webp');
  phone.web.set(url, 'cat');
  const shown = await (await load()).find(url);
  expect(shown).toBe(`file:///data/${folder}/cat/1.webp`);
  // The index is written with a delay. A restart before that would lose the entry.
  await vi.waitFor(() => expect(phone.files.has('stickers/index.json')).toBe(true));

  vi.resetModules();
  const stickers = await load();
  expect(await stickers.find(url)).toBe(shown);
  expect([stickers.peek(url), phone.downloads]).toEqual([shown, 1]);
  // The index recorded 3 bytes and this text has 10, so the copy counts as damaged.
  phone.files.set(`${folder}/cat/1.webp`, 'half a cat');
  expect([await stickers.find(url), phone.files.get(`${folder}/cat/1.webp`)]).toEqual([shown, 'cat']);
  expect((await stickers.info()).count).toBe(1);
  await stickers.clear();
  // Clearing deletes the whole folder and then writes an empty index, which is the one file left.
  expect([(await stickers.info()).count, [...phone.files.keys()]]).toEqual([0, ['stickers/index.json']]);
});

test('a download is tried three times, and simultaneous requests for a sticker share it', async () => {
  const stickers = await load();
  const { url } = item('cat', '1.webp');
  const lookups = [stickers.find(url), stickers.find(url)];
  // One attempt makes two calls, first to the sticker's address and then to the proxy. Four calls
  // mean that two attempts have failed, and the third finds the file added below.
  await vi.waitFor(() => expect(phone.downloads).toBe(4));
  phone.web.set(url, 'cat');
  expect(new Set(await Promise.all(lookups)).size).toBe(1);
  expect(await stickers.find(item('cat', 'lost.webp').url)).toBeUndefined();
  // Imported here to get the same log module that the freshly loaded store writes to.
  const { getStickerLogs } = await import('./sticker-log');
  expect(getStickerLogs().at(-1)).toMatchObject({ level: 'error', msg: expect.stringContaining('(after 3 attempts)') });
});
