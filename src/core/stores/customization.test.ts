/*
 * Checks how incomplete or damaged customization blocks are completed, and how a device remembers
 * a block for each user. The first group passes plain objects straight to the statically imported
 * function. The second swaps `localStorage` for a map and imports the module afresh, because the
 * module also holds blocks in memory. Within a test the map outlives a module reset, just as
 * storage outlives a page.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { defaultCustomization, normalizeCustomization } from './customization';
import type { Customization } from '../records/user';

describe('normalizeCustomization', () => {
  // The last case has tabs of its own, but `configured: false` discards the whole block, so
  // "notes" doesn't survive.
  it.each([null, undefined, {}, { configured: false, bottomTabs: ['notes'] }])('treats %j as missing', (block) => {
    expect(normalizeCustomization(block)).toEqual(defaultCustomization());
  });

  it('keeps chats and settings reachable, and everything else as stored', () => {
    const block = normalizeCustomization({
      configured: true,
      navigation: { chats: false, settings: false, feed: false },
      settingsSections: [],
      addedLater: 1,
    } as Partial<Customization>);
    // `notes` isn't in the stored navigation, so its `true` comes from the defaults.
    expect(block.navigation).toMatchObject({ chats: true, settings: true, feed: false, notes: true });
    // An empty array counts as a stored choice and isn't replaced by the default sections. Unknown
    // fields pass through the spread.
    expect(block).toMatchObject({ settingsSections: [], addedLater: 1 });
  });

  // In the last case 7 is no string, "settings" is no candidate and the second "notes" is a
  // repeat. That leaves notes, calendar, feed and saved, and the limit of three cuts off "saved".
  it.each<[string, unknown, string[]]>([
    ['a feed that was switched off', { navigation: { feed: false } }, ['saved']],
    ['no word about the feed', { navigation: {} }, ['feed', 'saved']],
    ['an empty list', { bottomTabs: [] }, []],
    [
      'strangers and repeats',
      { bottomTabs: ['notes', 7, 'notes', 'settings', 'calendar', 'feed', 'saved'] },
      ['notes', 'calendar', 'feed'],
    ],
  ])('reads the bottom tabs of %s', (_case, block, tabs) => {
    expect(normalizeCustomization({ configured: true, ...(block as Partial<Customization>) }).bottomTabs).toEqual(tabs);
  });

  it('drops hidden labels that are not in a list', () => {
    // `chats` holds a string where a list belongs. Only that key is dropped.
    const damaged = { configured: true, hiddenContextMenuItems: { chats: 'Закрепить', notes: ['Удалить заметку'] } };
    expect(normalizeCustomization(damaged as unknown as Customization).hiddenContextMenuItems).toEqual({
      notes: ['Удалить заметку'],
    });
  });
});

describe('withRememberedCustomization', () => {
  // The defaults bring `configured: true` and `version: 1`, and a stored block is read back only
  // with both.
  const block = { ...defaultCustomization(), bottomTabs: ['notes'] };
  const stored = new Map<string, string>();
  const storage = {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, value: string) => void stored.set(key, value),
  };

  beforeEach(() => {
    stored.clear();
    vi.resetModules(); // A new page has nothing in memory.
    vi.stubGlobal('localStorage', storage);
  });

  // Must be a dynamic import: the static one at the top keeps its module instance, and so its
  // memory, after a reset.
  const open = async () => (await import('./customization')).withRememberedCustomization;

  it('replaces a missing block by the remembered one, for the same user only', async () => {
    (await open())({ extendedSettings: { customization: block } }, '1');
    // Empties the module's memory, so the next answer has to come from storage.
    vi.resetModules();
    const withRemembered = await open();
    expect(withRemembered({ theme: 'dark' }, '1')).toEqual({
      theme: 'dark',
      extendedSettings: { customization: block },
    });
    expect(withRemembered({ theme: 'dark' }, '2')).toEqual({ theme: 'dark' });
  });

  // "yes" is truthy, but a stored block needs exactly `true`. The string goes into storage raw,
  // because encoding it would make it valid JSON.
  it.each([{ ...block, version: 2 }, { ...block, configured: 'yes' }, 'damaged{'])(
    'ignores the stored %j',
    async (value) => {
      stored.set('chat:customization:1', typeof value === 'string' ? value : JSON.stringify(value));
      expect((await open())({}, '1')).toEqual({});
    },
  );

  it('remembers nothing while nobody is signed in', async () => {
    const settings = { extendedSettings: { customization: block } };
    // The same object comes back, before a storage key is built from the missing id.
    expect((await open())(settings, null)).toBe(settings);
    expect(stored.size).toBe(0);
  });
});
