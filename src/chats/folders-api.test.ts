/*
 * Runs the folder actions against a small service kept in memory, whose folders are in `held`, and
 * compares them with the folders in the settings store. Requests answer after a delay that shrinks
 * with each call, so changes sent side by side would finish in the wrong order. Sorting is saved
 * through the settings instead, which also writes to `held`. Each test starts with the same three
 * folders on both sides.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { saveSettings } from '../core/api/save-settings';
import { socketApiRequest } from '../core/api/socket-request';
import { normalizeChatFolder } from '../core/records/chat-folder';
import type { ChatFolder } from '../core/records/chat';
import type { Settings, User } from '../core/records/user';
import { useAuthStore } from '../core/stores/auth-store';
import { useSettingsStore } from '../core/stores/settings-store';
import { pause } from '../platform/browser/pause';
import { deleteChatFolder, renameChatFolder, sortChatFolders, toggleChatInFolder } from './folders-api';

vi.mock('../core/api/socket-request');
vi.mock('../core/api/save-settings');

/**
 * The name equals the id by default, so a list of names also shows the order.
 */
const folder = (id: string, fields: Partial<ChatFolder> = {}) =>
  normalizeChatFolder({ id, name: id, ...fields }) as ChatFolder;
const shown = () => useSettingsStore.getState().settings?.chatFolders ?? [];
const names = () => shown().map(({ name }) => name);

/** The folders of the service. It answers the first call slowly, and each later call faster. */
let held: ChatFolder[];
let delay: number;

beforeEach(() => {
  vi.stubGlobal('window', new EventTarget());
  held = ['А', 'Б', 'В'].map((id) => folder(id));
  delay = 30;
  useAuthStore.setState({ user: { id: '1' } as User });
  useSettingsStore.setState({ settings: { chatFolders: held } as never });
  vi.mocked(socketApiRequest).mockImplementation(async ({ method = 'GET', path, body }) => {
    // The first three calls take 20, 10 and 0 ms.
    await pause((delay -= 10));
    const id = decodeURIComponent(path.replace('/folders/', ''));
    // Every deletion is refused, which the tests of undoing rely on.
    if (method === 'DELETE') throw new Error('Нельзя');
    if (method === 'PATCH') held = held.map((one) => (one.id === id ? { ...one, ...body } : one));
    return { folders: held };
  });
  vi.mocked(saveSettings).mockImplementation(async (patch) => {
    held = (patch as Settings).chatFolders ?? held;
    return {};
  });
});

test('two quick changes are both kept, and neither disappears in between', async () => {
  // The set keeps each order once, in order of appearance. If both changes vanished for a moment,
  // the original "А,Б,В" would show up as a further entry.
  const seen = new Set<string>();
  const stop = useSettingsStore.subscribe(() => seen.add(names().join()));
  await Promise.all([sortChatFolders(['А', 'В', 'Б']), sortChatFolders(['В', 'А', 'Б'])]);
  expect([held.map(({ id }) => id).join(), ...seen]).toEqual(['В,А,Б', 'А,В,Б', 'В,А,Б']);
  stop();

  const [first] = shown() as [ChatFolder];
  // Both calls get the same folder without chats. The second must build on the list that the first
  // one saved, or chat 5 would be lost.
  await Promise.all([toggleChatInFolder(first, '5'), toggleChatInFolder(first, '6')]);
  expect(held[0]?.chatIds).toEqual(['5', '6']);
});

test('a chat joins the folder as other devices have left it, or not at all', async () => {
  const [first] = shown() as [ChatFolder];
  // Another device has added chat 7, which the screen and `first` do not know yet.
  held = [{ ...first, chatIds: ['7'] }];
  await toggleChatInFolder(first, '5');
  expect([held[0]?.chatIds, shown()[0]?.chatIds]).toEqual([
    ['7', '5'],
    ['7', '5'],
  ]);

  // A reply without folders gives no list to build on, so nothing may be written. Reads pass no
  // method, so a call with one would be a write.
  vi.mocked(socketApiRequest).mockClear().mockResolvedValue({});
  await expect(toggleChatInFolder(first, '6')).rejects.toThrow();
  await sortChatFolders(['А']);
  expect(vi.mocked(socketApiRequest).mock.calls.filter(([{ method }]) => method)).toEqual([]);
  // A sort saved over an empty list would leave no first folder here.
  expect(held[0]?.chatIds).toEqual(['7', '5']);
});

test('a refused change is undone, and changes made meanwhile stay', async () => {
  const [first, second] = held as [ChatFolder, ChatFolder];
  // The refused deletion puts "А" back, and the rename queued behind it must survive that.
  await Promise.all([deleteChatFolder(first), renameChatFolder(second, 'Сад')]);
  expect(names()).toEqual(['А', 'Сад', 'В']);

  // Now reloading the folders fails too, so the old names can only come from undoing the changes
  // on the screen.
  vi.mocked(socketApiRequest).mockRejectedValue(new Error('Нет связи'));
  await Promise.all([renameChatFolder(first, 'Река'), renameChatFolder(second, 'Лес')]);
  expect(names()).toEqual(['А', 'Сад', 'В']);
});

test('settings without folders do not confirm a deletion under way', async () => {
  vi.mocked(socketApiRequest).mockRejectedValue(new Error('Нет связи'));
  const [first] = held as [ChatFolder];
  const deletion = deleteChatFolder(first);
  // These settings arrive while the deletion is under way and lack folders. The folder must stay
  // hidden now, and still be there to return after the refusal.
  useSettingsStore.getState().setSettings({ language: 'ru' } as never);
  expect(names()).toEqual(['Б', 'В']);
  await deletion;
  expect(names()).toEqual(['А', 'Б', 'В']);
});
