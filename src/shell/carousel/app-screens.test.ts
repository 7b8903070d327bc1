/*
 * Checks how entries of the service's list are cleaned or dropped, how a device remembers the
 * screens it has shown, and which news belongs to a version. Storage, the network and the app's
 * version are replaced, so the real functions run against values that each test chooses.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { getAppVersionInfo } from '../../platform/browser/app-version';
import {
  type AppScreen,
  commitScreensShown,
  fetchWhatsNewScreens,
  parseAppScreen,
  pruneStaleScreens,
  resolvePendingAdvertisementScreens,
  resolvePendingUpdateScreens,
  resolvePendingWelcomeScreens,
} from './app-screens';

vi.mock('../../platform/browser/app-version', () => ({ getAppVersionInfo: vi.fn() }));

/**
 * Fits every version unless a test names one, so the version matters only where it is written out.
 */
const screen = (id: string, type: AppScreen['type'], version = 'all'): AppScreen => ({
  id,
  type,
  version,
  images: ['/picture.png'],
});
/**
 * Keeps the order of the list, so one string checks both which screens were chosen and their
 * order.
 */
const idsOf = (screens: AppScreen[]) => screens.map(({ id }) => id).join(' ');

describe('an entry of the list', () => {
  // Has one usable picture: the empty text and the number both become empty when read, and are
  // filtered out.
  const sound = { id: ' a ', version: 'all', type: 'update', images: ['', ' /1.png ', 5] };
  // The check of the scheme ignores case, and the address keeps its capitals.
  const cta = { label: ' Открыть ', url: 'HTTPS://example.org' };

  it('is cleaned', () => {
    expect(parseAppScreen({ ...sound, cta })).toEqual({
      id: 'a',
      version: 'all',
      type: 'update',
      images: ['/1.png'],
      cta: { label: 'Открыть', url: 'HTTPS://example.org' },
    });
  });

  // Each row spoils one field. In the last one, the http address makes the button invalid, and a
  // forced update is dropped without a button, while other types could do without.
  it.each([
    ['without an id', { id: ' ' }],
    ['of an unknown type', { type: 'news' }],
    ['without a picture', { images: [' '] }],
    ['that forces an update without a way to it', { type: 'force_update', cta: { ...cta, url: 'http://example.org' } }],
  ])('%s is left out', (_, change) => {
    expect(parseAppScreen({ ...sound, ...change })).toBeNull();
  });
});

describe('what a device has seen', () => {
  // A new map for each test, so that nothing seen in one test hides screens in the next.
  beforeEach(() => {
    const stored = new Map<string, string>();
    vi.stubGlobal('localStorage', {
      getItem: (key: string) => stored.get(key) ?? null,
      setItem: (key: string, value: string) => stored.set(key, value),
    });
  });

  it('does not appear again, and a welcome does not appear again in another version either', () => {
    const list = [screen('hello', 'welcome'), screen('news', 'update'), screen('ad', 'advertisement', '1.0')];
    commitScreensShown(list, list, '1.0');
    const later = [...list, screen('hello-2', 'welcome', '2.0'), screen('news-2', 'update', '2.0')];
    // The id "hello-2" is new, so only the separate mark for a shown welcome can hide it.
    expect(resolvePendingWelcomeScreens(later, '2.0')).toEqual([]);
    expect(idsOf(resolvePendingUpdateScreens(later, '2.0'))).toBe('news-2');
    // Asks for 1.0, the ad's own version. With 2.0 the ad would be missing anyway, and the test
    // would prove nothing.
    expect(resolvePendingAdvertisementScreens(later, '1.0')).toEqual([]);
  });

  it('is forgotten when the service removes a screen, but not when the service cannot be reached', () => {
    const list = [screen('news', 'update'), screen('other', 'update')];
    commitScreensShown(list, list, '1.0');
    pruneStaleScreens([], '1.0');
    expect(resolvePendingUpdateScreens(list, '1.0')).toEqual([]);
    // Only "other" is still published, so the id of "news" is forgotten and the screen counts as
    // unseen again.
    pruneStaleScreens([screen('other', 'update')], '1.0');
    expect(idsOf(resolvePendingUpdateScreens(list, '1.0'))).toBe('news');
  });
});

describe('the news of a version', () => {
  // Without news of its own, a version gets that of the nearest earlier one: 2.3.1 takes 2.3.0,
  // not 2.2.0. Nothing is earlier than 2.1, and a beta cannot be compared, so both get only "all".
  // An unknown version gets nothing.
  it.each([
    ['2.4.0', 'all exact'],
    ['2.3.1', 'all before'],
    ['2.3', 'all before'],
    ['2.1', 'all'],
    ['2.3.1-beta', 'all'],
    ['', ''],
  ])('%s: %s', async (version, shown) => {
    const list = [
      screen('all', 'update'),
      screen('older', 'update', '2.2.0'),
      screen('before', 'update', '2.3.0'),
      screen('exact', 'update', '2.4.0'),
      screen('ad', 'advertisement'),
    ];
    vi.mocked(getAppVersionInfo).mockResolvedValue({ version, build: '' });
    // The two broken entries must drop out without costing the sound ones.
    vi.stubGlobal('fetch', async () => Response.json([...list, null, 'broken']));
    expect(idsOf(await fetchWhatsNewScreens())).toBe(shown);
  });
});
