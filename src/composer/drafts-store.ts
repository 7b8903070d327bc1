import { create } from 'zustand';
import { type Moment, moment } from '../core/moment';
import type { Chat } from '../core/records/chat';
import { findChat } from '../core/stores/chat-store';
import { getSignedInUserId } from '../core/stores/signed-in-user';
import { isNumericId } from '../core/text/ids';
import { agreed, type Draft, heard, keptText, NO_DRAFT, sending, settled, stored, told, written } from './draft';
import { afterWriter, isWrittenHere, leaveDraft, markDraft, readDraftMarks, unmarkDraft } from './draft-marks';
import { createDraftSaver } from './draft-saver';
import {
  deleteStoredDrafts,
  type Drafts,
  listSealedDrafts,
  onDraftInOtherTab,
  readSealedDraft,
  readStoredDrafts,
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
/** The texts as the user has last changed them on this device. */
const ownTexts = new Map<string, string>();
/** When the service has last told or accepted a draft. Answers that were requested earlier have an older one. */
const newsAt = new Map<string, Moment>();

export const useDraftsStore = create<DraftsState>()((_, get) => ({
  drafts: {},
  setDraft: (chatId, text) => {
    const draft = draftOf(chatId);
    const next = written(draft, text);
    ownTexts.set(chatId, next.text);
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
    if (draft.isElsewhere) return;
    if (keptText(draft) === text) keep(chatId, agreed(draft));
    // The service had the present text before, and this older one has replaced it there.
    else if (!draft.isUnsaved) change(chatId, draft);
  },
});

export const { saveNow: saveDraftNow, saveWaiting: saveWaitingDrafts, doubt: doubtSavedDrafts } = saver;

const draftOf = (chatId: string): Draft => records.get(chatId) ?? NO_DRAFT;

/** The draft of a chat, unless another device has written it. */
export function ownDraft(chatId: string): string {
  const { text } = draftOf(chatId);
  return text === ownTexts.get(chatId) ? text : '';
}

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
  const draft = draftOf(chatId);
  // The user may have gone on with the text in another tab.
  if (!draft.leaving.includes(text)) return;
  change(chatId, settled(draft, text));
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

/** Sends a draft that another page could not save, or that has got another device's text. */
function saveAgain(chatId: string): void {
  if (draftOf(chatId).isUnsaved && isShared(chatId)) saver.saveSoon(chatId);
}

/** Uses the draft that the service has. */
function hear(chatId: string, text: string | undefined, askedAt: Moment): void {
  if (askedAt < (newsAt.get(chatId) ?? 0)) return;
  const draft = draftOf(chatId);
  if (draft.isElsewhere) return saver.forget(chatId);
  // A sealed draft has not joined this text yet.
  if (!draft.isSealed) saver.noteKnown(chatId, askedAt);
  if (text === undefined) return;
  const next = heard(draft, text);
  // Finding a chat takes long in a list of thousands, most of which have no draft at all.
  if (next !== draft && isShared(chatId)) keep(chatId, next);
}

/** Shows a draft and stores it on this device. */
function keep(chatId: string, draft: Draft): void {
  const before = draftOf(chatId);
  show(chatId, draft);
  const userId = getSignedInUserId();
  if (!userId) return;
  // The other pages read the mark when they hear of the text.
  if (draft.isUnsaved) markDraft(userId, chatId, draft.former);
  else if (before.isUnsaved) unmarkDraft(userId, chatId);
  if (draft.isSealed) return; // Its text is still being opened.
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
  ownTexts.clear();
  records = new Map();
  const userId = getSignedInUserId();
  const drafts = userId ? readStoredDrafts(userId) : {};
  useDraftsStore.setState({ drafts });
  if (!userId) return;
  const marks = readDraftMarks(userId);
  const sealed = listSealedDrafts(userId);
  for (const chatId of [...Object.keys(drafts), ...marks.keys(), ...sealed.map((draft) => draft.chatId)]) {
    records.set(chatId, stored(drafts[chatId] ?? '', marks.get(chatId)?.former));
  }
  for (const { chatId } of sealed) records.set(chatId, { ...draftOf(chatId), isSealed: true });
  for (const chatId of marks.keys()) void waitForWriter(chatId);
  void openSealedDrafts(sealed);
}

/** Shows what the other pages of this browser store. */
export function followOtherTabs(): void {
  onDraftInOtherTab((chatId, text) => {
    const mark = markOf(chatId);
    // That page has not heard yet that the user writes here.
    if (mark && isWrittenHere(chatId, mark)) return;
    leaveDraft(chatId);
    newsAt.set(chatId, moment());
    const isAwaited = draftOf(chatId).isElsewhere;
    show(chatId, stored(text, mark?.former));
    if (!isAwaited) void waitForWriter(chatId);
  });
}

const markOf = (chatId: string) => readDraftMarks(getSignedInUserId() ?? '').get(chatId);

/** Waits until the page that writes a draft has saved it. If that page ends before, this one goes on. */
async function waitForWriter(chatId: string): Promise<void> {
  const draft = draftOf(chatId);
  if (!draft.isElsewhere) return;
  const mark = markOf(chatId);
  if (!mark) {
    newsAt.set(chatId, moment());
    show(chatId, { ...draft, isElsewhere: false });
    return;
  }
  await afterWriter(mark, () => {
    const isLeft = draftOf(chatId) === draft && markOf(chatId)?.writer === mark.writer;
    if (!isLeft) return;
    keep(chatId, { ...draft, isElsewhere: false, isUnsaved: true });
    saveAgain(chatId);
  });
  await waitForWriter(chatId);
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
    else show(one.chatId, told({ ...draft, text, isSealed: false }, text));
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
