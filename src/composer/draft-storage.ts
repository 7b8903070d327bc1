/** Drafts on this device. Each draft belongs to the account that has written it. */

import { localKeys, readLocalValue, storeLocalValue } from '../platform/local-storage';

const KEY_START = 'chat-draft-';
const UNSAVED_KEY = 'chat-unsaved-drafts';

export type Drafts = Readonly<Record<string, string>>;

/** The account's drafts by chat. Drafts from older versions have no account, so the present user gets them. */
export function readStoredDrafts(userId: string): Drafts {
  giveBackSentTexts(userId);
  const drafts: Record<string, string> = {};
  for (const key of localKeys(KEY_START)) {
    const [chatId = '', owner] = key.slice(KEY_START.length).split('@');
    const text = readLocalValue(key);
    if (!chatId || !text?.trim() || (owner ?? userId) !== userId) continue;
    drafts[chatId] = text;
    if (owner !== undefined) continue;
    storeLocalValue(key, null);
    storeDraft(userId, chatId, text);
  }
  return drafts;
}

export function storeDraft(userId: string, chatId: string, text: string | undefined): void {
  storeLocalValue(`${KEY_START}${chatId}@${userId}`, text ?? null);
}

/**
 * Keeps the text of a message that is on its way into a queue. If the page closes before, the next page shows the text as
 * a draft. Returns the function that deletes the text.
 */
export function storeSentText(userId: string, chatId: string, text: string): () => void {
  const key = `${KEY_START}${chatId}@${userId}@${Date.now()}`;
  storeLocalValue(key, text);
  return () => void storeLocalValue(key, null);
}

function giveBackSentTexts(userId: string): void {
  for (const key of localKeys(KEY_START).sort().reverse()) {
    const [chatId = '', owner, sentAt] = key.slice(KEY_START.length).split('@');
    if (owner !== userId || !sentAt) continue;
    const texts = [readLocalValue(key), readLocalValue(`${KEY_START}${chatId}@${userId}`)];
    storeDraft(userId, chatId, texts.filter(Boolean).join('\n'));
    storeUnsavedDrafts(userId, readUnsavedDrafts(userId).add(chatId));
    storeLocalValue(key, null);
  }
}

/** The keys of all accounts' drafts in local storage. */
export const storedDraftKeys = (): string[] => localKeys(KEY_START);

/** Chats with a draft that is not on the service yet. The service's older draft must not replace it. */
export function readUnsavedDrafts(userId: string): Set<string> {
  const ending = `@${userId}`;
  const ofUser = readUnsavedKeys().filter((key) => key.endsWith(ending));
  return new Set(ofUser.map((key) => key.slice(0, -ending.length)));
}

export function storeUnsavedDrafts(userId: string, chatIds: ReadonlySet<string>): void {
  const ofOthers = readUnsavedKeys().filter((key) => !key.endsWith(`@${userId}`));
  const keys = [...ofOthers, ...Array.from(chatIds, (chatId) => `${chatId}@${userId}`)];
  storeLocalValue(UNSAVED_KEY, keys.length > 0 ? keys.join(' ') : null);
}

const readUnsavedKeys = (): string[] => readLocalValue(UNSAVED_KEY)?.split(' ') ?? [];
