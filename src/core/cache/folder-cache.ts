import { readLocalValue, storeLocalValue } from '../../platform/local-storage';
import type { ChatFolder } from '../records/chat';
import { normalizeChatFolder } from '../records/chat-folder';

const folderCacheKey = (userId: string | null | undefined): string => `chat:folders-cache:v1:${userId || 'default'}`;

/** The folders as they were last time, so that their tabs stand there before the settings arrive. */
export function readFolderCache(userId: string | null | undefined): ChatFolder[] {
  try {
    const folders: unknown = JSON.parse(readLocalValue(folderCacheKey(userId)) ?? '[]');
    if (!Array.isArray(folders)) return [];
    return folders.map(normalizeChatFolder).filter((folder) => folder !== null);
  } catch {
    return []; // A damaged copy counts as none.
  }
}

export function writeFolderCache(userId: string | null | undefined, folders: readonly ChatFolder[]): void {
  storeLocalValue(folderCacheKey(userId), JSON.stringify(folders));
}
