/*
 * Drives `changeSettings`, `changePrivacy` and `askSettings` against the real stores, with the
 * HTTP client and the socket request mocked. `stored` plays the service: `get` hands out copies of
 * it and `put` writes into it. The settings store plays the screen, so a test can compare what is
 * shown, what is sent and what remains. Failures arrive as window events and collect in
 * `refusals`. The tests share all of this, so `beforeEach` sets it up anew.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import type { Settings, User } from '../records/user';
import { useAuthStore } from '../stores/auth-store';
import { askSettings, useSettingsStore } from '../stores/settings-store';
import { changePrivacy, changeSettings } from './change-settings';

const { get, put } = vi.hoisted(() => ({ get: vi.fn(), put: vi.fn() }));
vi.mock('./api-client', () => ({ apiClient: { get, put } }));
vi.mock('./socket-request', () => ({ socketApiRequest: vi.fn() }));

/** What the service has. It takes each block as it is sent. */
let stored: Settings;
/**
 * `Object.assign` replaces a block as a whole: if `{ largeEmoji: false }` were sent alone as the
 * extended settings, `linkPreviews` would be lost.
 */
const store = async (_path: string, patch: Partial<Settings>) => ({ data: { settings: Object.assign(stored, patch) } });
const refusals: unknown[] = [];
const extended = () => useSettingsStore.getState().settings?.extendedSettings;
const signIn = (id: string) => useAuthStore.setState({ user: { id } as User });

beforeEach(() => {
  // A new target per test drops the listeners of earlier tests, which would otherwise add each
  // refusal several times.
  vi.stubGlobal('window', new EventTarget());
  window.addEventListener('chat-setting-refused', (event) =>
    refusals.push((event as CustomEvent<{ error: Error }>).detail.error.message),
  );
  refusals.length = 0;
  stored = { theme: 'light', extendedSettings: { largeEmoji: true, linkPreviews: true } };
  // The copy keeps later writes to `stored` from reaching the store through a shared object.
  get.mockReset().mockImplementation(async () => ({ data: { settings: structuredClone(stored) } }));
  put.mockReset().mockImplementation(store);
  signIn('1');
  useSettingsStore.setState({ settings: structuredClone(stored), privacy: { invite: 'everyone' } });
});

it('keeps two quick changes of extended settings, and what another device has changed since', async () => {
  // Only the service knows this key; the screen has not seen it.
  stored.extendedSettings = { ...stored.extendedSettings, quickReactions: ['fire'] };
  const saves = [
    changeSettings({ extendedSettings: { largeEmoji: false } }),
    changeSettings({ extendedSettings: { linkPreviews: false } }),
  ];
  expect(extended()).toMatchObject({ largeEmoji: false, linkPreviews: false });
  await Promise.all(saves);
  expect(stored.extendedSettings).toEqual({ largeEmoji: false, linkPreviews: false, quickReactions: ['fire'] });
  expect(extended()).toEqual(stored.extendedSettings);
});

it('returns to the value of the service after a refusal', async () => {
  put.mockRejectedValue(new Error('Нельзя'));
  const saves = [
    changeSettings({ theme: 'dark', extendedSettings: { largeEmoji: false } }),
    changeSettings({ theme: 'light' }),
    changeSettings({ theme: 'dark' }),
  ];
  await Promise.all(saves);
  expect(useSettingsStore.getState().settings?.theme).toBe('light');
  expect(extended()).toMatchObject({ largeEmoji: true, linkPreviews: true });
  await changePrivacy({ invite: 'nobody' });
  expect(useSettingsStore.getState().privacy?.invite).toBe('everyone');
  expect(refusals).toEqual(['Нельзя', 'Нельзя', 'Нельзя', 'Нельзя']);
});

it('shows the value of the service after three quick changes of which the first was refused', async () => {
  // The first `put` fails and later ones reach `store`. Starting from true, the presses ask for
  // false, true and false, and the last one must win.
  put.mockRejectedValueOnce(new Error('Нельзя'));
  const press = (largeEmoji: boolean) => changeSettings({ extendedSettings: { largeEmoji } });
  await Promise.all([press(false), press(true), press(false)]);
  expect(extended()).toMatchObject({ largeEmoji: false });
});

describe('a change inside a block that another device has changed since', () => {
  // The patch is a function, so it can be worked out again from newer settings: `{ upToEdit: false
  // }` on the screen becomes both switches once `get` has told of `escapeToClose`.
  const switchKey = (key: 'escapeToClose' | 'upToEdit') =>
    changeSettings(({ keyboardSettings }) => ({ keyboardSettings: { ...keyboardSettings, [key]: false } }));
  const blockOnScreen = () => useSettingsStore.getState().settings?.keyboardSettings;

  it('keeps the other switch, on the service and on the screen', async () => {
    get.mockResolvedValue({ data: { settings: { keyboardSettings: { escapeToClose: false, upToEdit: true } } } });
    const save = switchKey('upToEdit');
    expect(blockOnScreen()).toEqual({ upToEdit: false });
    await save;
    const both = { escapeToClose: false, upToEdit: false };
    expect(put.mock.calls.map(([, body]) => body)).toEqual([{ keyboardSettings: both }]);
    expect(blockOnScreen()).toEqual(both);
  });

  it('sends nothing and tells the user when the latest settings cannot be read', async () => {
    get.mockRejectedValue(new Error('Нет связи'));
    await switchKey('upToEdit');
    // The block goes out whole, so sending it without the latest settings could undo a switch of
    // another device.
    expect(put).not.toHaveBeenCalled();
    expect([blockOnScreen(), refusals]).toEqual([undefined, ['Нет связи']]);
  });

  it('takes the settings that it knows when the page closes', async () => {
    // This read never ends, so `pagehide` has to release the saves.
    get.mockReturnValue(new Promise(() => {}));
    const saves = [switchKey('escapeToClose'), switchKey('upToEdit')];
    // The event must come after the read has begun. Both changes share that one read.
    await vi.waitFor(() => expect(get).toHaveBeenCalledTimes(1));
    window.dispatchEvent(new Event('pagehide'));
    await Promise.all(saves);
    expect(put.mock.lastCall?.[1]).toEqual({ keyboardSettings: { escapeToClose: false, upToEdit: false } });
  });
});

it('accepts changes of other devices, but no answer that is older than a change here', async () => {
  const { setSettings } = useSettingsStore.getState();
  // The question is put before the change, so its answer counts as older, even when it arrives
  // after the save.
  const takeLate = askSettings();
  const save = changeSettings({ extendedSettings: { largeEmoji: false } });
  const elsewhere = { theme: 'dark', keyboardSettings: { upToEdit: false }, extendedSettings: { largeEmoji: true } };
  const expected = { ...elsewhere, extendedSettings: { largeEmoji: false } };
  setSettings(elsewhere as Settings);
  expect(useSettingsStore.getState().settings).toMatchObject(expected);
  await save;
  takeLate(elsewhere as Settings);
  expect(useSettingsStore.getState().settings).toMatchObject(expected);
});
