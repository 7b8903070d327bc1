import { beforeEach, expect, it, vi } from 'vitest';
import type { User } from '../records/user';
import { useAuthStore } from '../stores/auth-store';
import { useSettingsStore } from '../stores/settings-store';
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

it('keeps two quick changes, and sends of each only what it changed', async () => {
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

it('takes back what is refused, to what the service holds', async () => {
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

it('leaves the settings of the next account alone', async () => {
  put.mockRejectedValue(new Error('Нельзя'));
  const save = changeSettings({ theme: 'dark' });
  signIn('2');
  await save;
  expect(useSettingsStore.getState().settings?.theme).toBe('dark');
  expect(refusals).toEqual([]);
});
