import { create } from 'zustand';
import { type Moment, moment } from '../core/moment';
import type { Chat } from '../core/records/chat';
import { findChat } from '../core/stores/chat-store';
import { getSignedInUserId } from '../core/stores/signed-in-user';
import { isNumericId } from '../core/text/ids';
import { type Draft, followed, heard, keptText, NO_DRAFT, sending, settled, stored, told, written } from './draft';
import { createDraftSaver } from './draft-saver';
import {
  deleteStoredDrafts,
  type Drafts,
  listSealedDrafts,
  markDraftUnsaved,
  onDraftInOtherTab,
  readSealedDraft,
  readStoredDrafts,
  readUnsavedDrafts,
  sealStoredDraft,
  storeDraft,
  type StoredDraft,
} from './draft-storage';

interface DraftsState {
  /** The drafts by chat id. Chats without a draft are missing. */
  drafts: Drafts;
  /** Stores the user's text at once, and sends it to the service a moment later. */
  setDraft: (chatId: string, text: string) => void;
  clearDraft: (chatId: string) => void;
  /** Uses a draft from another device. If both devices have written, the draft gets both texts. */
  applyRemoteDraft: (chatId: string, text: string) => void;
  /** Uses the drafts that came with chats of the service. */
  hydrate: (chats: readonly Chat[], askedAt?: Moment) => void;
}

/** What the store shows, with everything that is known about it. */
let records = new Map<string, Draft>();
/** When the service has last told or accepted a draft. Answers that were requested earlier have an older one. */
const newsAt = new Map<string, Moment>();

export const useDraftsStore = create<DraftsState>()((_, get) => ({
  drafts: {},
  setDraft: (chatId, text) => {
    const draft = draftOf(chatId);
    const next = written(draft, text);
    if (next.text !== draft.text) change(chatId, next);
  },
  clearDraft: (chatId) => get().setDraft(chatId, ''),
  applyRemoteDraft: (chatId, text) => {
    const now = moment();
    newsAt.set(chatId, now);
    hear(chatId, text, now);
    saveAgain(chatId);
  },
  hydrate: (chats, askedAt = moment()) => {
    const userId = getSignedInUserId();
    for (const { id, draft, kind } of chats) {
      if (userId && kind === 'secret') void sealStoredDraft(userId, id);
      hear(id, draft, askedAt);
      saveAgain(id);
    }
  },
}));

const saver = createDraftSaver({
  unsavedText: (chatId) => {
    const draft = draftOf(chatId);
    return draft.isUnsaved && !draft.isSealed ? keptText(draft) : undefined;
  },
  onRead: ({ id, draft }, askedAt) => hear(id, draft, askedAt),
  onSend: (chatId, text) => keep(chatId, told(draftOf(chatId), text)),
  onSaved: (chatId, text) => {
    newsAt.set(chatId, moment());
    const draft = draftOf(chatId);
    if (keptText(draft) === text) keep(chatId, { ...draft, isUnsaved: false });
    // The service had the present text before, and this older one has replaced it there.
    else if (!draft.isUnsaved) change(chatId, draft);
  },
});

export const { saveNow: saveDraftNow, saveWaiting: saveWaitingDrafts, doubt: doubtSavedDrafts } = saver;

const draftOf = (chatId: string): Draft => records.get(chatId) ?? NO_DRAFT;

/**
 * Empties the draft, because its text is being sent. The text is kept until `queued` settles. If the page closes before,
 * it is a draft again.
 */
export async function sendDraft(chatId: string, queued: Promise<unknown>): Promise<void> {
  const { text } = draftOf(chatId);
  if (!text) return;
  change(chatId, sending(draftOf(chatId)));
  await queued.catch(() => {
    // The composer has put the text back into the draft.
  });
  change(chatId, settled(draftOf(chatId), text));
  saver.saveNow(chatId);
}

/** Keeps what the user has done, and tells the service. */
function change(chatId: string, draft: Draft): void {
  const isUnsaved = isShared(chatId);
  keep(chatId, { ...draft, isUnsaved });
  if (!isUnsaved) return;
  saver.saveSoon(chatId);
  if (document.hidden) saver.saveWaiting();
}

/**
 * Sends a draft that an earlier page could not save, or that has got another device's text. A hidden page also waits a
 * moment: at once, it would answer each letter that the user writes in another tab.
 */
function saveAgain(chatId: string): void {
  if (draftOf(chatId).isUnsaved && isShared(chatId)) saver.saveSoon(chatId);
}

/** Uses the draft that the service has. */
function hear(chatId: string, text: string | undefined, askedAt: Moment): void {
  if (askedAt < (newsAt.get(chatId) ?? 0)) return;
  const draft = draftOf(chatId);
  // A sealed draft has not joined this text yet.
  if (!draft.isSealed) saver.noteKnown(chatId, askedAt);
  if (text === undefined) return;
  const isNews = heard(draft, text) !== draft;
  // Finding a chat takes long in a list of thousands, most of which have no draft at all.
  if (!(isNews || text) || !isShared(chatId)) return;
  if (isNews) keep(chatId, heard(withMark(chatId, draft), text));
  else if (!draft.isUnsaved) dropMark(chatId);
}

/** Another tab may have closed before it could save its text. */
function withMark(chatId: string, draft: Draft): Draft {
  const former = draft.isUnsaved ? undefined : markOf(chatId);
  return former ? told({ ...draft, isUnsaved: true, former }, draft.text) : draft;
}

const markOf = (chatId: string) => readUnsavedDrafts(getSignedInUserId() ?? '').get(chatId);

/** Another tab may have closed before it heard that the service has its text. */
const dropMark = (chatId: string): void => markDraftUnsaved(getSignedInUserId() ?? '', chatId, null);

/** Shows a draft and stores it on this device. */
function keep(chatId: string, draft: Draft): void {
  const before = draftOf(chatId);
  show(chatId, draft);
  const userId = getSignedInUserId();
  if (!userId) return;
  // The other tabs read the mark when they hear of the text.
  if (before.isUnsaved || draft.isUnsaved) markDraftUnsaved(userId, chatId, draft.isUnsaved ? draft.former : null);
  const text = keptText(draft);
  if (before.isSealed || keptText(before) !== text) storeDraft(userId, chatId, text, isReadable(chatId));
}

function show(chatId: string, draft: Draft): void {
  records.set(chatId, draft);
  const { [chatId]: shown = '', ...others } = useDraftsStore.getState().drafts;
  if (draft.text === shown) return;
  useDraftsStore.setState({ drafts: draft.text ? { ...others, [chatId]: draft.text } : others });
}

/** Loads the drafts of the signed-in user. Those of other accounts stay stored. */
export function loadOwnDrafts(): void {
  saver.reset();
  newsAt.clear();
  records = new Map();
  const userId = getSignedInUserId();
  const drafts = userId ? readStoredDrafts(userId) : {};
  useDraftsStore.setState({ drafts });
  if (!userId) return;
  const unsaved = readUnsavedDrafts(userId);
  const sealed = listSealedDrafts(userId);
  for (const chatId of [...Object.keys(drafts), ...unsaved.keys(), ...sealed.map((draft) => draft.chatId)]) {
    records.set(chatId, stored(drafts[chatId] ?? '', unsaved.get(chatId)));
  }
  for (const { chatId } of sealed) records.set(chatId, { ...draftOf(chatId), isSealed: true });
  void openSealedDrafts(sealed);
}

/** Follows the other tabs of this browser. A tab with an old draft would send it to the service again. */
export function followOtherTabs(): void {
  onDraftInOtherTab((chatId, text) => {
    const draft = followed(draftOf(chatId), text, markOf(chatId));
    if (draft.text === text) show(chatId, draft);
    else keep(chatId, draft);
  });
}

/** Reads the drafts one after the other. One that cannot be opened now waits for the next start. */
async function openSealedDrafts(sealed: readonly StoredDraft[]): Promise<void> {
  const opening = records;
  for (const one of sealed) {
    const text = await readSealedDraft(one).catch(() => undefined);
    if (opening !== records) return; // The user has left.
    const draft = draftOf(one.chatId);
    const hasWritten = !draft.isSealed;
    if (text === undefined || hasWritten) continue;
    // Without its key, nobody can read the text any more.
    if (text === null) keep(one.chatId, NO_DRAFT);
    else show(one.chatId, { ...draft, text, isSealed: false });
    saveAgain(one.chatId);
  }
}

/**
 * Deletes the drafts that are stored on this device, for all accounts. The service keeps its own, because the user may be
 * writing them on another device.
 */
export function clearAllDrafts(): void {
  deleteStoredDrafts();
  for (const chatId of records.keys()) if (!isShared(chatId)) show(chatId, NO_DRAFT);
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
