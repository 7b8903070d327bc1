import { isRecord } from '../text/values';
import type { ChatFolder } from './chat';

/** Reads a folder from the service or from this device's cache. Null when the value is no folder. */
export function normalizeChatFolder(value: unknown): ChatFolder | null {
  if (!isRecord(value) || value.id === undefined || value.id === null || typeof value.name !== 'string') return null;
  return {
    id: String(value.id),
    name: value.name,
    filters: isRecord(value.filters) ? value.filters : {},
    pinned: textsOf(value.pinned),
    autoArchive: Boolean(value.autoArchive),
    categories: textsOf(value.categories),
    chatIds: textsOf(value.chatIds),
  };
}

const textsOf = (value: unknown): string[] => (Array.isArray(value) ? value.map(String) : []);
