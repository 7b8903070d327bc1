import { create } from 'zustand';
import { isRefused } from '../core/api/api-errors';
import { setChatDraftHttp, setChatDraftOnLeave } from '../core/api/chat-actions-api';
import { getChat } from '../core/api/chats-api';
import { isAppOnline } from '../core/api/online';
import { type Moment, moment } from '../core/moment';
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
  listSealedDrafts,
  markDraftUnsaved,
  onDraftInOtherTab,
  readSealedDraft,
  readStoredDrafts,
  readUnsavedDrafts,
  sealStoredDraft,
  storeDraft,
  type StoredDraft,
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
  /** Uses the drafts that came with chats of the service. */
  hydrate: (chats: readonly Chat[], askedAt?: Moment) => void;
}

const SAVE_DELAY_MS = 700;
const RETRY_DELAY_MS = 5000;
/** A timer that is later than this has slept with its device. A busy page delays it less. */
const SLEEP_MS = 3000;

/** Timers of changes that will be sent to the service. */
const saveTimers = new Map<string, ReturnType<typeof setTimeout>>();
/** Chats whose drafts the user has changed on this page. */
const changedHere = new Set<string>();
/**
 * What remains of an unsaved draft if another device sends or deletes its own part of it. Missing for drafts that this
 * device alone has written.
 */
const ownParts = new Map<string, string>();
/** When the service has last told its draft of a chat. */
const heardAt = new Map<string, Moment>();
/** Drafts of other devices may have been missed until then. */
let deafUntil = moment();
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
/** Texts of sent messages that no queue has stored yet. */
const leaving = new Set<{ chatId: string; text: string }>();

export const useDraftsStore = create<DraftsState>()((_, get) => ({
  drafts: {},
  setDraft: (chatId, text) => {
    if (draftOf(chatId) === keepWritten(text)) return;
    changedHere.add(chatId);
    ownParts.delete(chatId);
    putDraft(chatId, text);
    if (isShared(chatId)) saveSoon(chatId);
  },
  clearDraft: (chatId) => get().setDraft(chatId, ''),
  applyRemoteDraft: (chatId, text) => {
    noteSaved(chatId, text);
    heardAt.set(chatId, moment());
    takeSaved(chatId, text);
  },
  hydrate: (chats, askedAt = moment()) => {
    const userId = getSignedInUserId();
    for (const { id, draft, kind } of chats) {
      heardAt.set(id, askedAt);
      if (userId && kind === 'secret') void sealStoredDraft(userId, id);
      if (draft && inherited.get(id)?.includes(hashOf(draft))) noteTexts(id, draft);
      inherited.delete(id);
      const isUnsaved = unsaved.has(id);
      if (draft !== undefined) takeSaved(id, draft);
      if (isUnsaved && isShared(id)) saveSoon(id);
    }
  },
}));

const draftOf = (chatId: string): string => entryOf(useDraftsStore.getState().drafts, chatId) ?? '';

/** What the device and the service keep: the draft, after the texts that could still be lost with this page. */
function keptText(chatId: string): string {
  const texts = [...leaving].filter((sent) => sent.chatId === chatId).map(({ text }) => text);
  return [...texts, draftOf(chatId)].filter(Boolean).join('\n');
}

/**
 * Empties the draft, because its text is being sent. The text is kept until `queued` settles. If the page closes before,
 * it is a draft again.
 */
export async function sendDraft(chatId: string, queued: Promise<unknown>): Promise<void> {
  const sent = { chatId, text: draftOf(chatId) };
  if (!sent.text) return;
  leaving.add(sent);
  useDraftsStore.getState().clearDraft(chatId);
  await queued.catch(() => {
    // The composer has put the text back into the draft.
  });
  leaving.delete(sent);
  storeOnDevice(chatId);
  if (isShared(chatId)) saveSoon(chatId);
}

/** Chat lists that were requested earlier have an older draft. */
const noteSaved = (chatId: string, draft: string): void =>
  chatChanges.note(chatId, (listed) => listed && { ...listed, draft });

/** Uses the draft that the service has. */
function takeSaved(chatId: string, text: string): void {
  // A sealed draft that is opened later must not replace the service's draft.
  const isSealed = sealed.has(chatId);
  const isNew = isSealed || keptText(chatId) !== keepWritten(text);
  // Finding a chat takes long in a list of thousands, most of which have no draft at all.
  if (!(isNew || unsaved.has(chatId)) || !isShared(chatId)) return;
  const ownPart = ownParts.get(chatId);
  const isNews = text ? !knownTexts.get(chatId)?.includes(text) : ownPart !== undefined;
  if (!unsaved.has(chatId)) putDraft(chatId, text);
  else if (!isSealed && (isNews || ownPart === '')) {
    // This device is about to replace what the other one has saved.
    const own = ownPart ?? draftOf(chatId);
    const both = joinTexts(text, own);
    useDraftsStore.getState().setDraft(chatId, both);
    if (text) ownParts.set(chatId, both === text ? '' : own);
  }
}

/** Call this when the connection has broken, because other devices may write meanwhile. */
export function doubtSavedDrafts(): void {
  deafUntil = moment();
}

/** Whether this page has heard of all changes to the service's draft. Only then may it replace the draft unread. */
const knowsSaved = (chatId: string): boolean => (heardAt.get(chatId) ?? 0) > deafUntil;

/** Loads the drafts of the signed-in user. Those of other accounts stay stored. */
export function loadOwnDrafts(): void {
  for (const timer of saveTimers.values()) clearTimeout(timer);
  saveTimers.clear();
  changedHere.clear();
  ownParts.clear();
  heardAt.clear();
  knownTexts.clear();
  leaving.clear();
  const userId = getSignedInUserId();
  const drafts = userId ? readStoredDrafts(userId) : {};
  inherited = userId ? readUnsavedDrafts(userId) : new Map();
  unsaved = new Set(inherited.keys());
  useDraftsStore.setState({ drafts });
  if (userId) void openSealedDrafts(listSealedDrafts(userId));
}

/** Follows the other tabs of this browser. A tab with an old draft would send it to the service again. */
export function followOtherTabs(): void {
  onDraftInOtherTab((chatId, text) => {
    const isWritingHere = changedHere.has(chatId) && unsaved.has(chatId);
    if (isWritingHere || draftOf(chatId) === text) return;
    const { [chatId]: _old, ...others } = useDraftsStore.getState().drafts;
    useDraftsStore.setState({ drafts: text ? { ...others, [chatId]: text } : others });
  });
}

/** Reads the drafts one after the other. One that cannot be opened now waits for the next start. */
async function openSealedDrafts(stored: readonly StoredDraft[]): Promise<void> {
  const opening = new Set(stored.map(({ chatId }) => chatId));
  sealed = opening;
  for (const draft of stored) {
    const text = await readSealedDraft(draft).catch(() => undefined);
    if (opening !== sealed) return; // The user has left.
    if (text !== undefined) takeOpened(draft, text);
  }
}

function takeOpened({ key, chatId }: StoredDraft, text: string | null): void {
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

/** Shows a draft and stores it on this device. */
function putDraft(chatId: string, text: string): void {
  const { [chatId]: old = '', ...others } = useDraftsStore.getState().drafts;
  const draft = keepWritten(text);
  noteTexts(chatId, old);
  sealed.delete(chatId);
  useDraftsStore.setState({ drafts: draft ? { ...others, [chatId]: draft } : others });
  storeOnDevice(chatId);
}

function storeOnDevice(chatId: string): void {
  const userId = getSignedInUserId();
  const text = keptText(chatId);
  noteTexts(chatId, text);
  if (userId) storeDraft(userId, chatId, text, isReadable(chatId));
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
  const dueAt = Date.now() + SAVE_DELAY_MS;
  const saveOnTime = () => {
    // After a sleep, a broken connection still looks sound, and this page has not heard of the other devices.
    if (Date.now() > dueAt + SLEEP_MS) doubtSavedDrafts();
    void save(chatId);
  };
  saveTimers.set(chatId, setTimeout(saveOnTime, SAVE_DELAY_MS));
  if (document.hidden) saveWaitingDrafts();
}

/**
 * Sends all drafts at once, because a hidden page can end at any moment. A text that might replace another device's waits
 * for the next page if this one ends.
 */
export function saveWaitingDrafts(): void {
  for (const [chatId, timer] of saveTimers) {
    clearTimeout(timer);
    void save(chatId, knowsSaved(chatId) ? saveOnLeave : saveInTurn);
  }
}

const turns = createTurns();

/** Resolves with the saved text. */
const saveInTurn = (chatId: string): Promise<string> =>
  turns.take([chatId], async () => {
    if (!knowsSaved(chatId)) await readSaved(chatId);
    const text = keptText(chatId);
    // The connection may break while the request is still waiting for it.
    if (unsaved.has(chatId)) await setChatDraftHttp(chatId, text, () => knowsSaved(chatId));
    return text;
  });

async function saveOnLeave(chatId: string): Promise<string> {
  const text = keptText(chatId);
  await setChatDraftOnLeave(chatId, text);
  return text;
}

/** A text that has waited joins what another device has written meanwhile. */
async function readSaved(chatId: string): Promise<void> {
  const askedAt = moment();
  const chat = await getChat(chatId);
  if (chat) useDraftsStore.getState().hydrate([chat], askedAt);
}

async function save(chatId: string, send = saveInTurn): Promise<void> {
  saveTimers.delete(chatId);
  if (sealed.has(chatId)) return;
  let text: string;
  try {
    text = await send(chatId);
  } catch (error) {
    heardAt.delete(chatId);
    // The draft stays marked as unsaved. Without a connection, it is sent after the next chat list has loaded.
    const mayRetry = isAppOnline() && !isRefused(error) && !saveTimers.has(chatId);
    if (mayRetry) saveTimers.set(chatId, setTimeout(save, RETRY_DELAY_MS, chatId));
    return;
  }
  if (keptText(chatId) !== text) return;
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
