/*
 * Checks how settings reach the service when saves overlap, hang or meet a closing page. `get` and
 * `put` stand in for the HTTP client, so a test decides when an answer comes and what it holds.
 * The queue of saves is shared by the whole module: a save left open at the end of one test could
 * hold up the next.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { pause } from '../../platform/browser/pause';
import type { User } from '../records/user';
import { saveSettings } from './save-settings';
import { useAuthStore } from '../stores/auth-store';
import { useSettingsStore } from '../stores/settings-store';

const { get, put } = vi.hoisted(() => ({ get: vi.fn(), put: vi.fn() }));
vi.mock('./api-client', () => ({ apiClient: { get, put } }));
vi.mock('./socket-request', () => ({ socketApiRequest: vi.fn() }));

const signIn = (id: string) => useAuthStore.setState({ user: { id } as User });

beforeEach(() => {
  vi.stubGlobal('window', new EventTarget());
  put.mockReset();
  signIn('1');
});

it('sends the saves one after another, also after a failed one', async () => {
  const underWay: string[] = [];
  put.mockImplementation(async (path: string, patch: { theme: string }) => {
    underWay.push(`${path} ${patch.theme}`);
    expect(underWay).toHaveLength(1);
    await pause(1);
    underWay.pop();
    if (patch.theme === 'dark') throw new Error('Нет связи');
    return { data: { settings: patch } };
  });
  const saves = [saveSettings({ theme: 'dark' }), saveSettings({ theme: 'light' })];
  await expect(saves[0]).rejects.toThrow('Нет связи');
  await expect(saves[1]).resolves.toEqual({ theme: 'light' });
});

it('does not wait for ever for an answer', async () => {
  vi.useFakeTimers();
  // Without a `timeout`, the default `Infinity` leaves this promise open for ever, and the second
  // save with it. `isEndless` is needed because `setTimeout` would run at once with an infinite
  // delay. With the limit of 30 s, the failure comes within the 60 s below.
  put.mockImplementationOnce((_path, _patch, { timeout = Infinity }: { timeout?: number }) => {
    const isEndless = timeout === Infinity;
    return new Promise((_resolve, reject) => isEndless || setTimeout(() => reject(new Error('Нет ответа')), timeout));
  });
  put.mockResolvedValue({ data: { theme: 'light' } });
  const saves = Promise.allSettled([saveSettings({ theme: 'dark' }), saveSettings({ theme: 'light' })]);
  await vi.advanceTimersByTimeAsync(60_000);
  vi.useRealTimers();
  expect(put).toHaveBeenCalledTimes(2);
  expect((await saves).map(({ status }) => status)).toEqual(['rejected', 'fulfilled']);
});

it('sends the waiting changes when the page closes', async () => {
  const ends: ((reply: object) => void)[] = [];
  put.mockImplementation(() => new Promise((resolve) => ends.push(resolve)));
  const saves = [saveSettings({ theme: 'dark' }), saveSettings({ theme: 'light' })];
  await vi.waitFor(() => expect(put).toHaveBeenCalledTimes(1));
  // The first save still has no answer; the event lets the second one overtake it.
  window.dispatchEvent(new Event('pagehide'));
  await vi.waitFor(() => expect(put).toHaveBeenCalledTimes(2));
  expect(put.mock.lastCall).toMatchObject(['/settings', { theme: 'light' }, { keepalive: true }]);
  for (const end of ends) end({ data: {} });
  await Promise.all(saves);
});

it('sends no extended settings from a closing page that knows none: the rest would be deleted', async () => {
  const stored = { settings: { extendedSettings: { largeEmoji: true, quickReactions: ['fire'] } } };
  let answer = (_reply: object) => {};
  get.mockReturnValueOnce(new Promise((resolve) => (answer = resolve)));
  put.mockResolvedValue({ data: {} });
  const save = saveSettings({ extendedSettings: { largeEmoji: false } });
  window.dispatchEvent(new Event('pagehide'));
  await pause(1);
  // The store knows no settings yet, so the closing page still waits for its read. The store must
  // stay empty until here, which holds because the tests above save only a theme and read nothing.
  expect(put).not.toHaveBeenCalled();
  answer({ data: stored });
  await save;
  expect(put.mock.lastCall?.[1]).toEqual({ extendedSettings: { largeEmoji: false, quickReactions: ['fire'] } });
});

it('does not wait for the latest settings while the user is asked whether to close the page', async () => {
  // An empty object counts as known settings, since only `null` and `undefined` fall through to
  // the read.
  useSettingsStore.setState({ settings: {} });
  get.mockReturnValue(new Promise(() => {}));
  put.mockResolvedValue({ data: {} });
  window.addEventListener('beforeunload', (event) => event.preventDefault());
  // A function as patch forces the read, which here never ends: only the closing can let this save
  // finish.
  const save = saveSettings(() => ({ theme: 'dark' }));
  await vi.waitFor(() => expect(get).toHaveBeenCalled());
  // If they leave, the browser breaks off the reading before the page hears of it.
  window.dispatchEvent(new Event('beforeunload', { cancelable: true }));
  await save;
  expect(put).toHaveBeenCalledWith('/settings', { theme: 'dark' }, expect.anything());
});
