import { readLocalJson, storeLocalValue } from '../../platform/browser/local-storage';
import type { ChatFolder } from '../records/chat';
import { normalizeChatFolder } from '../records/chat-folder';

const KEY_START = 'chat:folders-cache:v1:';
const folderCacheKey = (userId: string | null | undefined): string => KEY_START + (userId || 'default');

/** The folders of the last visit, so that their tabs are shown before the settings arrive. */
export function readFolderCache(userId: string | null | undefined): ChatFolder[] {
  const folders = readLocalJson(folderCacheKey(userId));
  return Array.isArray(folders) ? folders.map(normalizeChatFolder).filter((folder) => folder !== null) : [];
}

export function writeFolderCache(userId: string | null | undefined, folders: readonly ChatFolder[]): void {
  storeLocalValue(folderCacheKey(userId), JSON.stringify(folders));
}
