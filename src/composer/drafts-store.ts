import { create } from 'zustand';
import { setChatDraftHttp, setChatDraftOnLeave } from '../core/api/chat-actions-api';
import { isRecent } from '../core/is-recent';
import type { Chat } from '../core/records/chat';
import { getSignedInUserId } from '../core/stores/signed-in-user';
import { findChat } from '../core/stores/chat-store';
import { isNumericId } from '../core/text/ids';
import { entryOf } from '../core/text/values';
import { storeLocalValue } from '../platform/local-storage';
import {
  type Drafts,
  isDraftStored,
  listSealedDrafts,
  markDraftUnsaved,
  readSealedDraft,
  readStoredDrafts,
  readUnsavedDrafts,
  sealStoredDraft,
  storedDraftKeys,
  type StoredText,
  storeDraft,
  storeSentText,
} from './draft-storage';

interface DraftsState {
  /** The drafts by chat id. Chats without a draft are missing. */
  drafts: Drafts;
  /** Stores the user's text at once, and sends it to the service a moment later. */
  setDraft: (chatId: string, text: string) => void;
  clearDraft: (chatId: string) => void;
  /** Uses a draft from another device, unless this device has a newer one. */
  applyRemoteDraft: (chatId: string, text: string) => void;
  /** Uses the drafts that came with the chat list. */
  hydrate: (chats: readonly Chat[]) => void;
}

const SAVE_DELAY_MS = 700;
/** A chat list that was requested before a change can still arrive this much later. */
const LIST_AGE_MS = 30_000;

/** Timers of changes that will be sent to the service. */
const saveTimers = new Map<string, ReturnType<typeof setTimeout>>();
const changeTimes = new Map<string, number>();
let unsaved = new Set<string>();
/** Chats whose sealed drafts are still being opened. */
let sealed = new Set<string>();

export const useDraftsStore = create<DraftsState>()((set, get) => ({
  drafts: {},
  setDraft: (chatId, text) => {
    if ((entryOf(get().drafts, chatId) ?? '') === keepWritten(text)) return;
    changeTimes.set(chatId, Date.now());
    set({ drafts: withDraft(get().drafts, chatId, text) });
    if (isShared(chatId)) saveSoon(chatId);
  },
  clearDraft: (chatId) => get().setDraft(chatId, ''),
  applyRemoteDraft: (chatId, text) => {
    // A sealed draft that is opened later must not replace the service's draft.
    const isKnown = !sealed.has(chatId) && (entryOf(get().drafts, chatId) ?? '') === keepWritten(text);
    if (!isKnown && !unsaved.has(chatId) && isShared(chatId)) set({ drafts: withDraft(get().drafts, chatId, text) });
  },
  hydrate: (chats) => {
    const userId = getSignedInUserId();
    for (const { id, draft, kind } of chats) {
      if (userId && kind === 'secret') void sealStoredDraft(userId, id);
      if (unsaved.has(id)) {
        if (isShared(id)) saveSoon(id);
      } else if (draft !== undefined && !isRecent(changeTimes.get(id) ?? 0, LIST_AGE_MS)) {
        get().applyRemoteDraft(id, draft);
      }
    }
  },
}));

/** Loads the drafts of the signed-in user. Those of other accounts stay stored. */
export function loadOwnDrafts(): void {
  for (const timer of saveTimers.values()) clearTimeout(timer);
  saveTimers.clear();
  changeTimes.clear();
  const userId = getSignedInUserId();
  const drafts = userId ? readStoredDrafts(userId) : {};
  unsaved = userId ? readUnsavedDrafts(userId) : new Set();
  useDraftsStore.setState({ drafts });
  sealed = new Set();
  if (userId) void openSealedDrafts(listSealedDrafts(userId));
}

/** Reads the texts one after the other. A text that cannot be opened now waits for the next start. */
async function openSealedDrafts(texts: readonly StoredText[]): Promise<void> {
  const opening = new Set(texts.map(({ chatId }) => chatId));
  sealed = opening;
  for (const stored of texts) {
    const text = await readSealedDraft(stored).catch(() => undefined);
    if (opening !== sealed) return; // Another user has signed in.
    if (text !== undefined) takeOpened(stored, text);
  }
}

function takeOpened({ key, chatId, owner = '', sentAt }: StoredText, text: string | null): void {
  const { drafts, setDraft } = useDraftsStore.getState();
  const hasWritten = !sealed.delete(chatId);
  if (text === null) {
    // The key is lost, so nobody can read the text any more.
    if (sentAt || !hasWritten) storeLocalValue(key, null);
    if (!hasWritten) markUnsaved(chatId, false);
  } else if (sentAt) {
    const draft = [text, drafts[chatId]].filter(Boolean).join('\n');
    setDraft(chatId, draft);
    markUnsaved(chatId, true);
    // The page may close before the draft is sealed. The next page then needs the old copy.
    void isDraftStored(owner, chatId, draft).then((isStored) => isStored && storeLocalValue(key, null));
  } else if (!hasWritten) {
    useDraftsStore.setState({ drafts: { ...drafts, [chatId]: text } });
    if (unsaved.has(chatId) && isShared(chatId)) saveSoon(chatId);
  }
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

/** Deletes the user's drafts, and those of other accounts on this device. */
export function clearAllDrafts(): void {
  const { drafts, clearDraft } = useDraftsStore.getState();
  for (const chatId of Object.keys(drafts)) clearDraft(chatId);
  for (const key of storedDraftKeys()) storeLocalValue(key, null);
}

const keepWritten = (text: string): string => (text.trim() ? text : '');

function withDraft(drafts: Drafts, chatId: string, text: string): Drafts {
  const { [chatId]: _old, ...others } = drafts;
  const draft = keepWritten(text) || undefined;
  const userId = getSignedInUserId();
  sealed.delete(chatId);
  if (userId) storeDraft(userId, chatId, draft, isReadable(chatId));
  return draft ? { ...others, [chatId]: draft } : others;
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

async function save(chatId: string, send = setChatDraftHttp): Promise<void> {
  const text = entryOf(useDraftsStore.getState().drafts, chatId) ?? '';
  saveTimers.delete(chatId);
  if (sealed.has(chatId)) return;
  try {
    await send(chatId, text);
  } catch {
    return; // The draft stays marked as unsaved, and is sent after the next chat list has loaded.
  }
  if ((entryOf(useDraftsStore.getState().drafts, chatId) ?? '') === text) markUnsaved(chatId, false);
}

function markUnsaved(chatId: string, isUnsaved: boolean): void {
  const userId = getSignedInUserId();
  if (!userId) return;
  if (isUnsaved) unsaved.add(chatId);
  else unsaved.delete(chatId);
  markDraftUnsaved(userId, chatId, isUnsaved);
}
