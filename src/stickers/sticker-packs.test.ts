/*
 * Tests sticker addresses, the stored catalog and the user's own packs without a network or a
 * browser. Each test imports the modules itself, after the setup has replaced the globals, because
 * the catalog keeps its state in module variables and reads the storage while loading. A test
 * queues server replies and then calls the loaders, which use them up in order.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

const memory = new Map<string, string>();
const replies: unknown[] = [];

beforeEach(() => {
  // Without this reset, the catalog cached by one test would still be in memory in the next.
  vi.resetModules();
  memory.clear();
  replies.length = 0;
  vi.stubGlobal('location', new URL('https://chat.example/m'));
  vi.stubGlobal('window', new EventTarget());
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => memory.get(key) ?? null,
    setItem: (key: string, value: string) => void memory.set(key, value),
    removeItem: (key: string) => void memory.delete(key),
  });
  vi.stubGlobal('fetch', async () => {
    const reply = replies.shift();
    // An empty queue acts as a lost connection, so a test causes a failure simply by queuing
    // nothing.
    if (reply === undefined) throw new TypeError('Failed to fetch');
    return Response.json(reply);
  });
});
afterEach(() => vi.unstubAllGlobals());

const pack = (folderName: string, ...stickers: string[]) => ({ folderName, name: folderName, stickers });

test('finds the file for each kind of entry', async () => {
  const { resolveStickerUrl, stickersOf, normalizeStickerPack } = await import('./sticker-urls');
  const resolve = (entry: string) => resolveStickerUrl({ folderName: 'CatX' }, entry);
  const addresses = [
    '12.webp',
    'sub/12.webp',
    './12.webp',
    '/assets/1.webp',
    '//host/x.gif',
    'https://host/x.gif',
    ' ',
  ];
  // A bare name goes into the pack's folder, but a name with a slash starts at the catalog's base,
  // so "sub/12.webp" loses "CatX". Absolute paths and full addresses stay as they are, and a blank
  // entry becomes empty.
  expect(addresses.map(resolve)).toEqual([
    '/api/CatX/12.webp',
    '/api/sub/12.webp',
    '/api/12.webp',
    '/assets/1.webp',
    '//host/x.gif',
    'https://host/x.gif',
    '',
  ]);

  // The key is the file name without "?v=1". The phrases are found under it although the sticker's
  // own `name` keeps the query part.
  const phrases = { '_%20(3).webp': ['привет'] };
  const listed = normalizeStickerPack({
    ...pack('CatX', 'a.webp', 'a.webp', ' ', '/assets/b.webp', 'https://chat.example/assets/b.webp'),
    phrases,
  });
  // The repeated name and the blank entry are gone. The full address counts as the same file as
  // "/assets/b.webp", and the first spelling is kept.
  expect(listed.stickers).toEqual(['a.webp', '/assets/b.webp']);
  const [sticker] = stickersOf({ ...pack('CatX', 'https://host/CatX/_%20(3).webp?v=1'), phrases });
  expect(sticker).toMatchObject({ id: 'CatX:1', packId: 'CatX', name: '_%20(3).webp?v=1', phrases: ['привет'] });
});

test('keeps the last catalog, and installed packs that are no longer in it', async () => {
  const { cachedStickerPacks, loadStickerPacks } = await import('./sticker-catalog');
  const { setPackInstalled } = await import('./installed-packs');
  const names = async () => (await loadStickerPacks()).map(({ folderName }) => folderName);
  // Nothing is stored yet, so the error reaches the caller.
  await expect(loadStickerPacks()).rejects.toThrow('Failed to fetch');

  replies.push({ packs: [pack('a', '1.webp'), pack('b', '1.webp'), pack('empty'), { name: 'broken' }, null] });
  expect(await names()).toEqual(['a', 'b']);
  setPackInstalled('b', true);
  replies.push({ packs: [pack('c', '1.webp')] });
  // "b" is installed but no longer listed, so it moves to the end. "a" was not installed and
  // disappears.
  expect(await names()).toEqual(['c', 'b']);
  replies.push({ packs: 'none' });
  // An unusable reply leaves the last catalog in place.
  expect(await names()).toEqual(['c', 'b']);
  expect(JSON.parse(memory.get('tavochat:sticker-catalog:v1') ?? '')).toEqual(cachedStickerPacks());
});

test('loads the catalog again for a received sticker after a failure', async () => {
  const { isKnownSticker, loadAllStickerPacks, loadStickerPacks } = await import('./sticker-catalog');
  // With no catalog known, a failure gives an empty list and is forgotten, so the next call asks
  // the server again.
  expect(await loadAllStickerPacks()).toEqual([]);
  replies.push({ packs: [pack('b', '1.webp'), { ...pack('a', '1.webp'), system: true }] });
  // "a" comes first because a system pack weighs more than an ordinary one.
  expect((await loadAllStickerPacks()).map(({ name }) => name)).toEqual(['a', 'b']);
  // No reply is queued here, so this passes only because the earlier result is reused.
  expect(await loadAllStickerPacks()).toHaveLength(2);

  // The list for received stickers does not fill the cached catalog, which is what this check
  // reads.
  expect(isKnownSticker('/api/a/1.webp')).toBe(false);
  replies.push({ packs: [pack('a', '1.webp')] });
  await loadStickerPacks();
  const addresses = ['/api/a/1.webp', 'https://chat.example/api/a/1.webp', 'https://other.example/api/a/1.webp'];
  expect(addresses.map(isKnownSticker)).toEqual([true, true, false]);
});

test('makes a user’s pack only from web addresses', async () => {
  const { useCustomStickersStore } = await import('./custom-packs');
  const { addPack } = useCustomStickersStore.getState();
  // No address is left after the check, so no pack is made.
  expect(addPack('Мои', ['data:image/png;base64,'])).toBeNull();
  expect(addPack(' ', ['ftp://x', ' https://a/b.png '])).toMatchObject({
    name: 'Мои стикеры',
    stickers: ['https://a/b.png'],
  });
  expect(JSON.parse(memory.get('chat-custom-sticker-packs') ?? '')).toHaveLength(1);
});
