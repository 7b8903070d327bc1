import { useEffect, useMemo, useRef } from 'react';
import { loadFolders, normalizeFolders } from '../chats/folders-api';
import { readFolderCache, writeFolderCache } from '../core/cache/folder-cache';
import type { ChatFolder } from '../core/records/chat';
import { DEFAULT_HIDDEN_FOLDER_IDS } from '../core/sections';
import { getSignedInUserId } from '../core/stores/signed-in-user';
import { useAuthStore } from '../core/stores/auth-store';
import { useSettingsStore } from '../core/stores/settings-store';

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
    loadFolders().catch(() => {
      askedFor.current = null;
    });
  }, [isMissing, folders]);
}

/** "Все" is a tab of its own. */
const withoutAll = (folders: ChatFolder[]): ChatFolder[] => folders.filter(({ id }) => id !== 'all');
