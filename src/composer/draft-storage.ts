/**
 * Drafts on this device. Each draft belongs to the account that has written it. Drafts of secret chats, and those of
 * signed-out users, are sealed.
 */

import { isSealedText, sealLocalValue, sealText, unsealText } from '../core/cache/device-seal';
import { withEntry } from '../core/list-edits';
import { getRememberedUserId } from '../core/stores/signed-in-user';
import { localKeys, readLocalValue, storeLocalValue } from '../platform/local-storage';
import { whileStoring } from '../platform/page-hold';

const KEY_START = 'chat-draft-';
const UNSAVED_KEY = 'chat-unsaved-drafts';

export type Drafts = Readonly<Record<string, string>>;

/**
 * The account's readable drafts by chat. Drafts from older versions have no account, so the present user gets them.
 */
export function readStoredDrafts(userId: string): Drafts {
  giveBackSentTexts(userId);
  const drafts: Record<string, string> = {};
  for (const { key, chatId, owner, sentAt } of listStored()) {
    const text = readLocalValue(key);
    if (!chatId || !text?.trim() || (owner ?? userId) !== userId || sentAt || isSealedText(text)) continue;
    drafts[chatId] = text;
    if (owner !== undefined) continue;
    storeLocalValue(key, null);
    storeDraft(userId, chatId, text);
  }
  return drafts;
}

/** A draft that is not readable is sealed. Without a key store, it lasts only as long as the page. */
export function storeDraft(userId: string, chatId: string, text: string | undefined, isReadable = true): void {
  void storeText(keyOf(userId, chatId), text ?? null, isReadable);
}

/** Resolves with whether this draft, or a newer one, is in the storage. Sealing takes a moment. */
export async function isDraftStored(userId: string, chatId: string, text: string): Promise<boolean> {
  const key = keyOf(userId, chatId);
  return sealing.get(key) ?? readLocalValue(key) === text;
}

/**
 * Keeps the text of a message that is on its way into a queue. If the page closes before, the next page shows the text as
 * a draft. Returns the function that deletes the text.
 */
export function storeSentText(userId: string, chatId: string, text: string, isReadable: boolean): () => void {
  const key = `${keyOf(userId, chatId)}@${Date.now()}`;
  void storeText(key, text, isReadable);
  return () => void storeText(key, null, true);
}

/** Resolves with whether the text is stored, or the newer text that has replaced it meanwhile. */
async function storeText(key: string, text: string | null, isReadable: boolean): Promise<boolean> {
  sealing.delete(key);
  if (text === null || isReadable) return storeLocalValue(key, text);
  const storing: Promise<boolean> = sealText(text)
    .catch(() => null)
    .then((sealed) => {
      const latest = sealing.get(key);
      if (latest !== storing) return latest ?? true;
      sealing.delete(key);
      return storeLocalValue(key, sealed) && sealed !== null;
    });
  sealing.set(key, storing);
  return whileStoring(storing);
}

/** The latest texts that are being sealed, by storage key. */
const sealing = new Map<string, Promise<boolean>>();

function giveBackSentTexts(userId: string): void {
  for (const { key, chatId, owner, sentAt } of listStored().toReversed()) {
    if (owner !== userId || !sentAt) continue;
    const texts = [key, keyOf(userId, chatId)].map((one) => readLocalValue(one) ?? '');
    if (texts.some(isSealedText)) continue;
    // This makes room for the draft.
    storeLocalValue(key, null);
    storeDraft(userId, chatId, texts.filter(Boolean).join('\n'));
    markDraftUnsaved(userId, chatId, true);
  }
}

/** The account's drafts and sent texts that have to be opened. The latest sent text comes first, after all drafts. */
export function listSealedDrafts(userId: string): StoredText[] {
  const isWaiting = ({ key, owner, sentAt }: StoredText) =>
    owner === userId && (Boolean(sentAt) || isSealedText(readLocalValue(key) ?? ''));
  const waiting = listStored().toReversed().filter(isWaiting);
  return [...waiting.filter(({ sentAt }) => !sentAt), ...waiting.filter(({ sentAt }) => sentAt)];
}

/** Null when the key of the text is lost. Fails when the text cannot be opened now. */
export async function readSealedDraft({ key }: StoredText): Promise<string | null> {
  const text = readLocalValue(key);
  return text && isSealedText(text) ? unsealText(text) : text;
}

/** Older versions stored the drafts of secret chats in readable form. */
export const sealStoredDraft = (userId: string, chatId: string): Promise<void> => sealLocalValue(keyOf(userId, chatId));

/**
 * Leaves no readable draft of a user who is not signed in. All drafts wait sealed for their user, because nothing here
 * tells which of them the service has. A draft of an older version without an account could reach another user, so such
 * a draft is deleted.
 */
export async function sealLeftDrafts(): Promise<void> {
  const left = listStored().filter(({ owner }) => owner !== getRememberedUserId());
  await Promise.all(left.map(({ key, owner }) => (owner ? sealLocalValue(key) : storeLocalValue(key, null))));
}

export interface StoredText {
  key: string;
  chatId: string;
  owner?: string;
  /** Set for the text of a message that was sent. */
  sentAt?: string;
}

/** The texts of all accounts. The sent texts of a chat are in the order of sending. */
const listStored = (): StoredText[] =>
  localKeys(KEY_START)
    .toSorted()
    .map((key) => {
      const [chatId = '', owner, sentAt] = key.slice(KEY_START.length).split('@');
      return { key, chatId, owner, sentAt };
    });

const keyOf = (userId: string, chatId: string): string => `${KEY_START}${chatId}@${userId}`;

/** The keys of all accounts' drafts in local storage. */
export const storedDraftKeys = (): string[] => localKeys(KEY_START);

/** Chats with a draft that is not on the service yet. The service's older draft must not replace it. */
export function readUnsavedDrafts(userId: string): Set<string> {
  const ending = `@${userId}`;
  const ofUser = readUnsavedKeys().filter((key) => key.endsWith(ending));
  return new Set(ofUser.map((key) => key.slice(0, -ending.length)));
}

/** Other tabs have their own marks in the same place, so these are read each time. */
export function markDraftUnsaved(userId: string, chatId: string, isUnsaved: boolean): void {
  const keys = withEntry(readUnsavedKeys(), `${chatId}@${userId}`, isUnsaved);
  storeLocalValue(UNSAVED_KEY, keys.length > 0 ? keys.join(' ') : null);
}

const readUnsavedKeys = (): string[] => readLocalValue(UNSAVED_KEY)?.split(' ') ?? [];
