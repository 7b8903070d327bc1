/** The user's folders of chats. */

import { changeSettings, tellRefusal } from '../core/api/change-settings';
import { required } from '../core/api/reply-body';
import { saveOver } from '../core/api/save-over';
import { saveSettings } from '../core/api/save-settings';
import { socketApiRequest } from '../core/api/socket-request';
import { createTaskQueue } from '../core/cache/task-queue';
import { withEntry } from '../core/list-edits';
import { hurryOnClose } from '../core/page-closing';
import type { ChatFolder } from '../core/records/chat';
import { normalizeChatFolder } from '../core/records/chat-folder';
import type { Settings } from '../core/records/user';
import { DEFAULT_HIDDEN_FOLDER_IDS } from '../core/sections';
import type { Change } from '../core/stores/changes';
import { noteOwnMove } from '../core/stores/chat-store';
import { settingsChanges, useSettingsStore } from '../core/stores/settings-store';
import { listIn } from '../core/text/values';

/** The folder of all chats. Some services send it as the first folder. */
export const ALL_CHATS_FOLDER_ID = 'all';

/** Loads the folders. An empty reply changes nothing. */
export async function loadFolders(): Promise<void> {
  const folders = await inOrder(requestFolders);
  if (folders.length > 0) takeFolders(folders);
}

/** Fails with the service's reason when the service refuses the folder. */
export async function createChatFolder(name: string): Promise<void> {
  const send = () => socketApiRequest({ method: 'POST', path: '/folders', body: { name } });
  const folders = readFolders(await inOrder(send));
  if (folders) takeFolders(folders);
}

/** Changes the name or the chats of a folder. Resolves with the service's reply. */
const updateChatFolder = (id: string, fields: { name?: string; chatIds?: string[] }): Promise<unknown> =>
  socketApiRequest({ method: 'PATCH', path: folderPath(id), body: fields });

export const renameChatFolder = ({ id }: ChatFolder, name: string): Promise<void> =>
  tellRefusal(
    changeFolders(
      (folders) => folders.map((folder) => (folder.id === id ? { ...folder, name } : folder)),
      () => updateChatFolder(id, { name }),
    ),
  );

export const deleteChatFolder = ({ id }: ChatFolder): Promise<void> =>
  tellRefusal(
    changeFolders(
      (folders) => folders.filter((folder) => folder.id !== id),
      () => socketApiRequest({ method: 'DELETE', path: folderPath(id) }),
    ),
  );

/** Adds a chat to a folder, or removes it. Fails when the service refuses the change. */
export function toggleChatInFolder({ id, chatIds }: ChatFolder, chatId: string): Promise<void> {
  noteOwnMove();
  const isInside = !chatIds.includes(chatId);
  const change: FolderChange = (folders) =>
    folders.map((folder) =>
      folder.id === id ? { ...folder, chatIds: withEntry(folder.chatIds, chatId, isInside) } : folder,
    );
  const write = (folders: readonly ChatFolder[]) =>
    updateChatFolder(id, { chatIds: folders.find((folder) => folder.id === id)?.chatIds });
  return changeFolders(change, () => saveOverFolders(change, write));
}

/**
 * Sorts the folders by these ids. The service can only save the order together with the folders.
 */
export function sortChatFolders(ids: readonly string[]): Promise<void> {
  const change: FolderChange = (folders) => sortByIds(folders, ids);
  const write = async (chatFolders: ChatFolder[]) => {
    await saveSettings({ chatFolders });
    return { folders: chatFolders };
  };
  return tellRefusal(changeFolders(change, () => saveOverFolders(change, write)));
}

/** Hides a tab of the chat list, or shows it again. Older settings may contain the tab under another id. */
export function toggleFolderHidden(folderId: string, formerId?: string): void {
  const { settings } = useSettingsStore.getState();
  if (!settings) return;
  const hiddenIn = ({ extendedSettings }: Settings) =>
    (extendedSettings?.hiddenFolderIds ?? DEFAULT_HIDDEN_FOLDER_IDS).map(String);
  const ids = [folderId, ...(formerId ? [formerId] : [])];
  const isHidden = !hiddenIn(settings).some((id) => ids.includes(id));
  void changeSettings((latest) => ({
    extendedSettings: {
      hiddenFolderIds: ids.reduce((hidden, id) => withEntry(hidden, id, isHidden), hiddenIn(latest)),
    },
  }));
}

/** Reads folders from settings and replies. The service may send the ids of chats as numbers. */
export const normalizeFolders = (folders: readonly unknown[]): ChatFolder[] =>
  folders.map(normalizeChatFolder).filter((folder) => folder !== null);

type FolderChange = (folders: readonly ChatFolder[]) => ChatFolder[];

/** Requests run one after another. A change based on an older list would undo the change before it. */
const inOrder = createTaskQueue();

/** Changes the folders on the screen, and then on the service. Fails when the service refuses the change. */
async function changeFolders(change: FolderChange, send: () => Promise<unknown>): Promise<void> {
  try {
    const folders = readFolders(await settingsChanges.make(withFolders(change), () => inOrder(send)));
    if (folders) takeFolders(folders);
  } catch (error) {
    // The service may have made the change, or refused it because this list is out of date.
    void loadFolders().catch(() => null);
    throw error;
  }
}

/** Changes the latest folders. A closing page cannot wait for them, so it changes those on the screen. */
const saveOverFolders = <Saved>(change: FolderChange, write: (folders: ChatFolder[]) => Promise<Saved>) =>
  hurryOnClose((closing) =>
    saveOver('folders', () => Promise.race([requestFolders(), closing.then(foldersOnScreen)]), change, write),
  );

const withFolders =
  (change: FolderChange): Change<Settings | null> =>
  (settings) =>
    settings && { ...settings, chatFolders: change(normalizeFolders(settings.chatFolders ?? [])) };

/** Shows the folders of the service. */
const takeFolders = (chatFolders: ChatFolder[]) => useSettingsStore.getState().patchSettings({ chatFolders });

const foldersOnScreen = (): ChatFolder[] => useSettingsStore.getState().settings?.chatFolders ?? [];

/** Folders that are missing in the ids stay at the end. */
function sortByIds(folders: readonly ChatFolder[], ids: readonly string[]): ChatFolder[] {
  const placeOf = ({ id }: ChatFolder) => {
    if (id === ALL_CHATS_FOLDER_ID) return -1;
    return ids.includes(id) ? ids.indexOf(id) : ids.length;
  };
  return folders.toSorted((a, b) => placeOf(a) - placeOf(b));
}

const folderPath = (id: string) => `/folders/${encodeURIComponent(id)}`;

const requestFolders = async (): Promise<ChatFolder[]> =>
  required(readFolders(await socketApiRequest({ path: '/folders' })));

function readFolders(reply: unknown): ChatFolder[] | null {
  const folders = listIn(reply, 'folders');
  return folders ? normalizeFolders(folders) : null;
}
