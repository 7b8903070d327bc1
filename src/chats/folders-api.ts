/** The user's folders of chats. */

import { saveSettings } from '../core/api/save-settings';
import { socketApiRequest } from '../core/api/socket-request';
import type { ChatFolder } from '../core/records/chat';
import { normalizeChatFolder } from '../core/records/chat-folder';
import { DEFAULT_HIDDEN_FOLDER_IDS } from '../core/sections';
import { watchSignedInUser } from '../core/stores/signed-in-user';
import { useSettingsStore } from '../core/stores/settings-store';
import { asRecord } from '../core/text/values';

/** Asks for the folders; an empty reply leaves those that are known. */
export async function loadFolders(): Promise<void> {
  const isSameUser = watchSignedInUser();
  const folders = readFolders(await socketApiRequest({ path: '/folders' }));
  if (folders?.length && isSameUser()) useSettingsStore.getState().patchSettings({ chatFolders: folders });
}

/** Puts a chat into a folder, or takes it out. */
export async function toggleChatInFolder(folder: ChatFolder, chatId: string): Promise<void> {
  const others = folder.chatIds.filter((id) => id !== chatId);
  const chatIds = others.length < folder.chatIds.length ? others : [...folder.chatIds, chatId];
  const isSameUser = watchSignedInUser();
  const path = `/folders/${encodeURIComponent(folder.id)}`;
  const folders = readFolders(await socketApiRequest({ method: 'PATCH', path, body: { chatIds } }));
  // A reply without the list says nothing about it.
  if (folders && isSameUser()) useSettingsStore.getState().patchSettings({ chatFolders: folders });
}

/** Hides a tab of the chat list, or shows it again. */
export function toggleFolderHidden(folderId: string): void {
  const { settings, patchSettings } = useSettingsStore.getState();
  if (!settings) return;
  const hidden = new Set((settings.extendedSettings?.hiddenFolderIds ?? DEFAULT_HIDDEN_FOLDER_IDS).map(String));
  if (!hidden.delete(folderId)) hidden.add(folderId);
  const patch = { extendedSettings: { ...settings.extendedSettings, hiddenFolderIds: [...hidden] } };
  patchSettings(patch);
  saveSettings(patch).catch(() => {
    // The tab stays as the user wants it for as long as the page lives.
  });
}

/** Folders as settings and replies hold them; the service may name chats by number. */
export const normalizeFolders = (folders: readonly unknown[]): ChatFolder[] =>
  folders.map(normalizeChatFolder).filter((folder) => folder !== null);

function readFolders(reply: unknown): ChatFolder[] | null {
  const { folders } = asRecord(reply);
  return Array.isArray(folders) ? normalizeFolders(folders) : null;
}
