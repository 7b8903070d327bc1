import { useEffect, useMemo, useRef } from 'react';
import { socketApiRequest } from '../core/api/socket-request';
import { readFolderCache, writeFolderCache } from '../core/cache/folder-cache';
import type { ChatFolder } from '../core/records/chat';
import { normalizeChatFolder } from '../core/records/chat-folder';
import { saveSettings } from '../core/api/save-settings';
import { DEFAULT_HIDDEN_FOLDER_IDS } from '../core/sections';
import { getSignedInUserId, watchSignedInUser } from '../core/stores/signed-in-user';
import { useAuthStore } from '../core/stores/auth-store';
import { useSettingsStore } from '../core/stores/settings-store';
import { asRecord } from '../core/text/values';

/** The folders of the signed-in user, at once from this device, and the tabs they have hidden. */
export function useChatFolders(): { folders: ChatFolder[]; hiddenFolderIds: readonly string[] } {
  const userId = useAuthStore((state) => state.user?.id);
  const saved = useSettingsStore((state) => state.settings?.chatFolders);
  const hidden = useSettingsStore((state) => state.settings?.extendedSettings?.hiddenFolderIds);
  const cached = useMemo(() => readFolderCache(userId), [userId]);
  const folders = useMemo(() => withoutAll(Array.isArray(saved) ? normalizeFolders(saved) : cached), [saved, cached]);
  return { folders, hiddenFolderIds: hidden ?? DEFAULT_HIDDEN_FOLDER_IDS };
}

/** Keeps the folders on this device, and asks for them once where the settings came without any. */
export function useFolderUpkeep(isSignedIn: boolean): void {
  const settings = useSettingsStore((state) => state.settings);
  const folders = settings?.chatFolders;
  const askedFor = useRef<string | null>(null);

  useEffect(() => {
    if (Array.isArray(folders)) writeFolderCache(getSignedInUserId(), folders);
  }, [folders]);

  const isMissing = isSignedIn && settings !== null && !folders?.length;
  useEffect(() => {
    const userId = getSignedInUserId();
    if (!isMissing || askedFor.current === userId) return;
    askedFor.current = userId;
    ensureFolderList().catch(() => {
      askedFor.current = null;
    });
  }, [isMissing, folders]);
}

async function ensureFolderList(): Promise<void> {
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

function readFolders(reply: unknown): ChatFolder[] | null {
  const { folders } = asRecord(reply);
  return Array.isArray(folders) ? normalizeFolders(folders) : null;
}

/** The service may name chats by number. */
const normalizeFolders = (folders: readonly unknown[]): ChatFolder[] =>
  folders.map(normalizeChatFolder).filter((folder) => folder !== null);

/** "Все" is a tab of its own. */
const withoutAll = (folders: ChatFolder[]): ChatFolder[] => folders.filter(({ id }) => id !== 'all');
