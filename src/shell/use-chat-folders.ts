/*
 * Supplies the folder tabs for display and keeps a copy of them on the device. The settings store
 * is the source for both hooks: one prefers its folders and falls back to the copy, the other
 * writes that copy whenever folders arrive.
 */
import { useEffect, useMemo, useRef } from 'react';
import { loadFolders, normalizeFolders } from '../chats/folders-api';
import { readFolderCache, writeFolderCache } from '../core/cache/folder-cache';
import type { ChatFolder } from '../core/records/chat';
import { DEFAULT_HIDDEN_FOLDER_IDS } from '../core/sections';
import { getSignedInUserId } from '../core/stores/signed-in-user';
import { useAuthStore } from '../core/stores/auth-store';
import { useSettingsStore } from '../core/stores/settings-store';

/** The user's folders and hidden tabs. The folders stored on this device are available at once. */
export function useChatFolders(): { folders: ChatFolder[]; hiddenFolderIds: readonly string[] } {
  const userId = useAuthStore((state) => state.user?.id);
  const saved = useSettingsStore((state) => state.settings?.chatFolders);
  const hidden = useSettingsStore((state) => state.settings?.extendedSettings?.hiddenFolderIds);
  // Read again only when the user changes. Later writes to the copy are not noticed here, but by
  // then the saved folders take its place.
  const cached = useMemo(() => readFolderCache(userId), [userId]);
  // Any saved array wins over the copy, even an empty one.
  const folders = useMemo(() => withoutAll(Array.isArray(saved) ? normalizeFolders(saved) : cached), [saved, cached]);
  // An empty list is kept and hides nothing. Only a missing one gets the defaults.
  return { folders, hiddenFolderIds: hidden ?? DEFAULT_HIDDEN_FOLDER_IDS };
}

/** Stores the folders on this device. If the settings came without folders, requests them once. */
export function useFolderUpkeep(isSignedIn: boolean): void {
  const settings = useSettingsStore((state) => state.settings);
  const folders = settings?.chatFolders;
  const askedFor = useRef<string | null>(null);

  useEffect(() => {
    // While the settings have no folder array, the copy from the last visit stays untouched.
    if (Array.isArray(folders)) writeFolderCache(getSignedInUserId(), folders);
  }, [folders]);

  // An empty list counts as missing too, but settings that are still null do not.
  const isMissing = isSignedIn && settings !== null && !folders?.length;
  useEffect(() => {
    const userId = getSignedInUserId();
    // Remembering the user rather than a flag gives another account its own request. It also ends
    // the matter if the answer is another empty list, which runs this effect again.
    if (!isMissing || askedFor.current === userId) return;
    askedFor.current = userId;
    loadFolders().catch(() => {
      // Allows another attempt, but changing a ref renders nothing, so it waits for the next run
      // of the effect.
      askedFor.current = null;
    });
  }, [isMissing, folders]);
}

/** "Все" is a separate tab. */
const withoutAll = (folders: ChatFolder[]): ChatFolder[] => folders.filter(({ id }) => id !== 'all');
