/**
 * Drafts on this device. Each draft belongs to the account that has written it. Drafts of secret chats, and those of
 * signed-out users, are sealed.
 */

import { isSealedText, sealLocalValue, sealText, unsealText } from '../core/cache/device-seal';
import { getRememberedUserId, getSignedInUserId } from '../core/stores/signed-in-user';
import { localKeys, readLocalValue, storeLocalValue } from '../platform/browser/local-storage';
import { whileStoring } from '../platform/browser/page-hold';
import { deleteDraftMarks, unmarkDraft } from './draft-marks';

const KEY_START = 'chat-draft-';

export type Drafts = Readonly<Record<string, string>>;

/**
 * The account's readable drafts by chat. Drafts from older versions have no account, so the present user gets them.
 */
export function readStoredDrafts(userId: string): Drafts {
  const drafts: Record<string, string> = {};
  for (const { key, chatId, owner } of listStored()) {
    const text = readLocalValue(key);
    if (!chatId || !text?.trim() || (owner ?? userId) !== userId || isSealedText(text)) continue;
    drafts[chatId] = text;
    if (owner !== undefined) continue;
    storeLocalValue(key, null);
    storeDraft(userId, chatId, text);
  }
  return drafts;
}

/**
 * An empty text deletes the draft. A draft that is not readable is sealed, which takes a moment. Without a key store, it
 * lasts only as long as the page.
 */
export function storeDraft(userId: string, chatId: string, text: string, isReadable = true): void {
  const key = keyOf(userId, chatId);
  sealing.delete(key);
  if (!text || isReadable) {
    storeLocalValue(key, text || null);
    return;
  }
  const storing: Promise<void> = sealText(text)
    .catch(() => null)
    .then((sealed) => {
      const isReplaced = sealing.get(key) !== storing;
      if (isReplaced) return;
      sealing.delete(key);
      storeLocalValue(key, sealed);
    });
  sealing.set(key, storing);
  void whileStoring(storing);
}

/** The latest drafts that are being sealed, by storage key. */
const sealing = new Map<string, Promise<void>>();

/** The account's drafts that have to be opened. */
export const listSealedDrafts = (userId: string): StoredDraft[] =>
  listStored().filter(({ key, owner }) => owner === userId && isSealedText(readLocalValue(key) ?? ''));

/** Null when the key of the text is lost. Fails when the text cannot be opened now. */
export async function readSealedDraft({ key }: StoredDraft): Promise<string | null> {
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
  await Promise.all(left.map(sealOrDelete));
}

async function sealOrDelete({ key, chatId, owner }: StoredDraft): Promise<void> {
  if (!owner) return void storeLocalValue(key, null);
  await sealLocalValue(key);
  // Without its text, a marked draft would also be deleted on the service.
  if (readLocalValue(key) === null) unmarkDraft(owner, chatId);
}

export interface StoredDraft {
  key: string;
  chatId: string;
  owner?: string;
}

/** The drafts of all accounts. */
const listStored = (): StoredDraft[] => localKeys(KEY_START).map(readKey);

function readKey(key: string): StoredDraft {
  const [chatId = '', owner] = key.slice(KEY_START.length).split('@');
  return { key, chatId, owner };
}

const keyOf = (userId: string, chatId: string): string => `${KEY_START}${chatId}@${userId}`;

/** The keys of all accounts' drafts in local storage. */
export const storedDraftKeys = (): string[] => localKeys(KEY_START);

/** Set while a tab deletes all drafts. The other tabs keep theirs, because the service still has them. */
const CLEARING_KEY = 'chat-clearing-drafts';

/** Calls the handler when another tab has changed a draft of this user. */
export function onDraftInOtherTab(handler: (chatId: string, text: string) => void): void {
  let isClearing = false;
  window.addEventListener('storage', ({ key, newValue }) => {
    if (key === CLEARING_KEY) isClearing = newValue !== null;
    if (isClearing || !key?.startsWith(KEY_START)) return;
    const draft = readKey(key);
    if (draft.owner !== getSignedInUserId()) return;
    const tell = async () => {
      const text = await readSealedDraft(draft);
      const isUnreadable = text === null && newValue !== null;
      // The other tab may have gone on writing while a sealed draft was opened.
      if (!isUnreadable && readLocalValue(key) === newValue) handler(draft.chatId, text ?? '');
    };
    tell().catch(() => {
      // The next start opens the draft.
    });
  });
}

/**
 * Deletes the drafts of all accounts on this device. Their marks go with them: a missing draft that is marked as unsaved
 * would also be deleted on the service.
 */
export function deleteStoredDrafts(): void {
  sealing.clear();
  storeLocalValue(CLEARING_KEY, '1');
  for (const key of storedDraftKeys()) storeLocalValue(key, null);
  deleteDraftMarks();
  storeLocalValue(CLEARING_KEY, null);
}
