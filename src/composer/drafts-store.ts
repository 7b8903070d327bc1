import { create } from 'zustand';
import { isRefused } from '../core/api/api-errors';
import { setChatDraftHttp, setChatDraftOnLeave } from '../core/api/chat-actions-api';
import { isAppOnline } from '../core/api/online';
import type { Chat } from '../core/records/chat';
import { getSignedInUserId } from '../core/stores/signed-in-user';
import { chatChanges, findChat } from '../core/stores/chat-store';
import { createTurns } from '../core/stores/turns';
import { hashOf } from '../core/text/hash';
import { isNumericId } from '../core/text/ids';
import { entryOf } from '../core/text/values';
import { storeLocalValue } from '../platform/local-storage';
import {
  deleteStoredDrafts,
  type Drafts,
  isDraftStored,
  listSealedDrafts,
  listSentTexts,
  markDraftUnsaved,
  onDraftInOtherTab,
  readSealedDraft,
  readStoredDrafts,
  readUnsavedDrafts,
  sealStoredDraft,
  type StoredText,
  storeDraft,
  storeSentText,
  takeOverSentText,
  type UnsavedDrafts,
} from './draft-storage';
import { joinTexts } from './join-texts';

interface DraftsState {
  /** The drafts by chat id. Chats without a draft are missing. */
  drafts: Drafts;
  /** Stores the user's text at once, and sends it to the service a moment later. */
  setDraft: (chatId: string, text: string) => void;
  clearDraft: (chatId: string) => void;
  /** Uses a draft from another device. If both devices have written, the draft gets both texts. */
  applyRemoteDraft: (chatId: string, text: string) => void;
  /** Uses the drafts that came with the chat list. */
  hydrate: (chats: readonly Chat[]) => void;
}

const SAVE_DELAY_MS = 700;
const RETRY_DELAY_MS = 5000;

/** Timers of changes that will be sent to the service. */
const saveTimers = new Map<string, ReturnType<typeof setTimeout>>();
/** Chats whose drafts the user has changed on this page. */
const changedHere = new Set<string>();
/** Unsaved drafts that hold only what another device has written, so that device may still send or delete them. */
const adopted = new Set<string>();
/** The latest texts that this page has had for a chat. When the service sends one of them again, it is no news. */
const knownTexts = new Map<string, string[]>();
const MAX_KNOWN_TEXTS = 100;
/** The next page remembers this many of them, because the service may still have one. */
const MAX_FORMER_TEXTS = 20;
let unsaved = new Set<string>();
/** The unsaved drafts of an earlier page, each with what the service may still have instead, until the first chat list. */
let inherited: UnsavedDrafts = new Map();
/** Chats whose sealed drafts are still being opened. */
let sealed = new Set<string>();

export const useDraftsStore = create<DraftsState>()((set, get) => ({
  drafts: {},
  setDraft: (chatId, text) => {
    if ((entryOf(get().drafts, chatId) ?? '') === keepWritten(text)) return;
    changedHere.add(chatId);
    adopted.delete(chatId);
    set({ drafts: withDraft(get().drafts, chatId, text) });
    if (isShared(chatId)) saveSoon(chatId);
  },
  clearDraft: (chatId) => get().setDraft(chatId, ''),
  applyRemoteDraft: (chatId, text) => {
    noteSaved(chatId, text);
    takeSaved(chatId, text);
  },
  hydrate: (chats) => {
    const userId = getSignedInUserId();
    for (const { id, draft, kind } of chats) {
      if (userId && kind === 'secret') void sealStoredDraft(userId, id);
      if (draft && inherited.get(id)?.includes(hashOf(draft))) noteTexts(id, draft);
      inherited.delete(id);
      const isUnsaved = unsaved.has(id);
      if (draft !== undefined) takeSaved(id, draft);
      if (isUnsaved && isShared(id)) saveSoon(id);
    }
  },
}));

/** Chat lists that were requested earlier have an older draft. */
const noteSaved = (chatId: string, draft: string): void =>
  chatChanges.note(chatId, (listed) => listed && { ...listed, draft });

/** Uses the draft that the service has. */
function takeSaved(chatId: string, text: string): void {
  if (!isShared(chatId)) return;
  const { drafts, setDraft } = useDraftsStore.getState();
  const own = entryOf(drafts, chatId) ?? '';
  // A sealed draft that is opened later must not replace the service's draft.
  const isSealed = sealed.has(chatId);
  if (!unsaved.has(chatId) || adopted.has(chatId)) {
    if (isSealed || own !== keepWritten(text)) useDraftsStore.setState({ drafts: withDraft(drafts, chatId, text) });
  } else if (!isSealed && text && !knownTexts.get(chatId)?.includes(text)) {
    // This device is about to replace what the other one has saved.
    const both = joinTexts(text, own);
    setDraft(chatId, both);
    if (both === text) adopted.add(chatId);
  }
}

/** Loads the drafts of the signed-in user. Those of other accounts stay stored. */
export function loadOwnDrafts(): void {
  for (const timer of saveTimers.values()) clearTimeout(timer);
  saveTimers.clear();
  changedHere.clear();
  adopted.clear();
  knownTexts.clear();
  const userId = getSignedInUserId();
  const drafts = userId ? readStoredDrafts(userId) : {};
  inherited = userId ? readUnsavedDrafts(userId) : new Map();
  unsaved = new Set(inherited.keys());
  useDraftsStore.setState({ drafts });
  if (userId) void openSealedDrafts(listSealedDrafts(userId)).then(() => takeSentTexts(listSentTexts(userId)));
}

/** Follows the other tabs of this browser. A tab with an old draft would send it to the service again. */
export function followOtherTabs(): void {
  onDraftInOtherTab((chatId, text) => {
    const { drafts } = useDraftsStore.getState();
    const isWritingHere = changedHere.has(chatId) && unsaved.has(chatId);
    if (isWritingHere || (entryOf(drafts, chatId) ?? '') === text) return;
    const { [chatId]: _old, ...others } = drafts;
    useDraftsStore.setState({ drafts: text ? { ...others, [chatId]: text } : others });
  });
}

/** Reads the drafts one after the other. One that cannot be opened now waits for the next start. */
async function openSealedDrafts(stored: readonly StoredText[]): Promise<void> {
  const opening = new Set(stored.map(({ chatId }) => chatId));
  sealed = opening;
  for (const draft of stored) {
    const text = await readSealedDraft(draft).catch(() => undefined);
    if (opening !== sealed) return; // The user has left.
    if (text !== undefined) takeOpened(draft, text);
  }
}

function takeOpened({ key, chatId }: StoredText, text: string | null): void {
  const hasWritten = !sealed.delete(chatId);
  if (hasWritten) return;
  if (text === null) {
    // The key is lost, so nobody can read the text any more.
    storeLocalValue(key, null);
    markUnsaved(chatId, false);
    return;
  }
  useDraftsStore.setState({ drafts: { ...useDraftsStore.getState().drafts, [chatId]: text } });
  if (unsaved.has(chatId) && isShared(chatId)) saveSoon(chatId);
}

/** Makes drafts of the messages whose page was closed before a queue had stored them. */
async function takeSentTexts(stored: readonly StoredText[]): Promise<void> {
  for (const sent of stored) {
    const release = await takeOverSentText(sent);
    if (!release) continue;
    const text = await readSealedDraft(sent).catch(() => undefined);
    // It was passed on, or its key is lost.
    if (text === null) storeLocalValue(sent.key, null);
    // A draft of the chat that could not be opened must not be replaced.
    else if (text && !sealed.has(sent.chatId)) await giveBack(sent, text);
    release();
  }
}

async function giveBack({ key, chatId, owner = '' }: StoredText, text: string): Promise<void> {
  const { drafts, setDraft } = useDraftsStore.getState();
  const draft = [text, entryOf(drafts, chatId)].filter(Boolean).join('\n');
  setDraft(chatId, draft);
  markUnsaved(chatId, true);
  // The page may close before the draft is sealed. The next page then needs the old copy.
  if (await isDraftStored(owner, chatId, draft)) storeLocalValue(key, null);
}

/** Keeps the text of a sent message on this device until `queued` settles, in case the page closes before. */
export async function keepSentText(chatId: string, text: string, queued: Promise<unknown>): Promise<void> {
  const userId = getSignedInUserId();
  if (!userId || !text.trim()) return;
  const forget = storeSentText(userId, chatId, text, isReadable(chatId));
  await queued.catch(() => {
    // The composer shows the text again.
  });
  // After a change of the account, the text waits for its writer.
  if (getSignedInUserId() === userId) forget();
}

/**
 * Deletes the drafts that are stored on this device, for all accounts. The service keeps its own, because the user may be
 * writing them on another device.
 */
export function clearAllDrafts(): void {
  deleteStoredDrafts();
  const shared = Object.entries(useDraftsStore.getState().drafts).filter(([chatId]) => isShared(chatId));
  useDraftsStore.setState({ drafts: Object.fromEntries(shared) });
}

const keepWritten = (text: string): string => (text.trim() ? text : '');

function withDraft(drafts: Drafts, chatId: string, text: string): Drafts {
  const { [chatId]: old, ...others } = drafts;
  const draft = keepWritten(text) || undefined;
  const userId = getSignedInUserId();
  noteTexts(chatId, old ?? '', text);
  sealed.delete(chatId);
  if (userId) storeDraft(userId, chatId, draft, isReadable(chatId));
  return draft ? { ...others, [chatId]: draft } : others;
}

function noteTexts(chatId: string, ...texts: string[]): void {
  knownTexts.set(chatId, [...(knownTexts.get(chatId) ?? []), ...texts].slice(-MAX_KNOWN_TEXTS));
}

/** Drafts of secret chats stay on this device. So do drafts of chats that do not exist on the service yet. */
function isShared(chatId: string): boolean {
  const chat = findChat(chatId);
  return isNumericId(chatId) && chat !== undefined && chat.kind !== 'secret';
}

/** Whether the device may store the draft as it is. Drafts of secret chats, and of chats without a known kind, are sealed. */
function isReadable(chatId: string): boolean {
  // Comments on a post have the id of their chat before the colon.
  const chat = findChat(chatId) ?? findChat(chatId.split(':')[0] ?? '');
  return chat !== undefined && chat.kind !== 'secret';
}

function saveSoon(chatId: string): void {
  markUnsaved(chatId, true);
  clearTimeout(saveTimers.get(chatId));
  saveTimers.set(chatId, setTimeout(save, SAVE_DELAY_MS, chatId));
  if (document.hidden) saveWaitingDrafts();
}

/** Sends all drafts at once, because a hidden page can end at any moment. */
export function saveWaitingDrafts(): void {
  for (const [chatId, timer] of saveTimers) {
    clearTimeout(timer);
    void save(chatId, setChatDraftOnLeave);
  }
}

const turns = createTurns();
const saveInTurn = (chatId: string, text: string) => turns.take([chatId], () => setChatDraftHttp(chatId, text));

async function save(chatId: string, send = saveInTurn): Promise<void> {
  const text = entryOf(useDraftsStore.getState().drafts, chatId) ?? '';
  saveTimers.delete(chatId);
  if (sealed.has(chatId)) return;
  try {
    await send(chatId, text);
  } catch (error) {
    // The draft stays marked as unsaved. Without a connection, it is sent after the next chat list has loaded.
    const mayRetry = isAppOnline() && !isRefused(error) && !saveTimers.has(chatId);
    if (mayRetry) saveTimers.set(chatId, setTimeout(save, RETRY_DELAY_MS, chatId));
    return;
  }
  if ((entryOf(useDraftsStore.getState().drafts, chatId) ?? '') !== text) return;
  noteSaved(chatId, text);
  markUnsaved(chatId, false);
}

function markUnsaved(chatId: string, isUnsaved: boolean): void {
  const userId = getSignedInUserId();
  if (!userId) return;
  if (isUnsaved) unsaved.add(chatId);
  else unsaved.delete(chatId);
  const formerTexts = isShared(chatId) ? (knownTexts.get(chatId) ?? []).slice(-MAX_FORMER_TEXTS) : [];
  markDraftUnsaved(userId, chatId, isUnsaved ? formerTexts.map(hashOf) : null);
}
