import { beforeEach, expect, it, vi } from 'vitest';
import type { Settings, User } from '../records/user';
import { useAuthStore } from '../stores/auth-store';
import { askSettings, useSettingsStore } from '../stores/settings-store';
import { changePrivacy, changeSettings } from './change-settings';

const { put } = vi.hoisted(() => ({ put: vi.fn() }));
vi.mock('./api-client', () => ({ apiClient: { put } }));
vi.mock('./socket-request', () => ({ socketApiRequest: vi.fn() }));

const refusals: unknown[] = [];
const extended = () => useSettingsStore.getState().settings?.extendedSettings;
const signIn = (id: string) => useAuthStore.setState({ user: { id } as User });

beforeEach(() => {
  vi.stubGlobal('window', new EventTarget());
  window.addEventListener('chat-setting-refused', (event) =>
    refusals.push((event as CustomEvent<{ error: Error }>).detail.error.message),
  );
  refusals.length = 0;
  put.mockReset();
  signIn('1');
  useSettingsStore.setState({
    settings: { theme: 'light', extendedSettings: { largeEmoji: true, linkPreviews: true } },
    privacy: { invite: 'everyone' },
  });
});

it('keeps two quick changes, and sends only the changed part of each', async () => {
  put.mockImplementation(async (_path: string, patch: object) => ({ data: patch }));
  const saves = [
    changeSettings({ extendedSettings: { largeEmoji: false } }),
    changeSettings({ extendedSettings: { linkPreviews: false } }),
  ];
  expect(extended()).toMatchObject({ largeEmoji: false, linkPreviews: false });
  await Promise.all(saves);
  expect(put.mock.calls.map(([, body]) => body)).toEqual([
    { extendedSettings: { largeEmoji: false } },
    { extendedSettings: { linkPreviews: false } },
  ]);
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
  put.mockRejectedValueOnce(new Error('Нельзя')).mockImplementation(async (_path, patch) => ({ data: patch }));
  const press = (largeEmoji: boolean) => changeSettings({ extendedSettings: { largeEmoji } });
  await Promise.all([press(false), press(true), press(false)]);
  expect(extended()).toMatchObject({ largeEmoji: false });
});

it('accepts changes of other devices, but no answer that is older than a change here', async () => {
  const { setSettings } = useSettingsStore.getState();
  const takeLate = askSettings();
  put.mockResolvedValue({ data: {} });
  const save = changeSettings({ extendedSettings: { largeEmoji: false } });
  const elsewhere = { theme: 'dark', keyboardSettings: { upToEdit: false }, extendedSettings: { largeEmoji: true } };
  const expected = { ...elsewhere, extendedSettings: { largeEmoji: false } };
  setSettings(elsewhere as Settings);
  expect(useSettingsStore.getState().settings).toMatchObject(expected);
  await save;
  takeLate(elsewhere as Settings);
  expect(useSettingsStore.getState().settings).toMatchObject(expected);
});
