/**
 * The outbox: messages that are not on the service yet. Each message is in memory, in local storage and in a database
 * until it is sent or cancelled. So neither a reload nor a crash loses a message.
 */

import { getLastAccountId } from '../../auth/last-account';
import { localKeys, readLocalJson, readLocalValue, storeLocalValue } from '../../platform/browser/local-storage';
import { holdPage, whileStoring } from '../../platform/browser/page-hold';
import type { Attachment } from '../../core/records/message';
import { getRememberedUserId, getSignedInUserId } from '../../core/stores/signed-in-user';
import { findMessage, messagesOf, useChatStore } from '../../core/stores/chat-store';
import { isSwitchOn } from '../../core/stores/switches';
import { asRecord, isRecord } from '../../core/text/values';
import { isOutboxDiscarded } from './cancelled-messages';
import { sealLeftEdits } from './edit-storage';
import { deleteOutboxRecord, readOutboxRecords, saveOutboxRecord, sealFormerRecords } from './outbox-db';
import { announceSent } from './sent-messages';

export interface SendOptions {
  /** The quoted part of the answered message. */
  replyQuote?: string;
  silent?: boolean;
  /** When the service will publish the message, in ISO format. */
  scheduledAt?: string;
  topicId?: string;
  /** The id of the channel post, if the message is a comment. */
  parentMessageId?: string;
  linkPreviewDisabled?: boolean;
  /** For several files: one message with all of them, or a message for each. */
  sendMode?: 'group' | 'individual';
}

export interface OutboxEntry {
  /**
   * Identifies the message until the service gives it an id. If a message is sent twice, the service stores it only
   * once.
   */
  clientId: string;
  /** A placeholder id until the chat exists on the service. */
  chatId: string;
  /** The time of writing. Entries of older versions have none. */
  writtenAt?: string;
  /** The newest message of the chat at that time. */
  writtenAfterId?: string;
  /** The text as the user has written it, unencrypted even in a secret chat. */
  text: string;
  /** Uploaded files, stickers, places or contacts. */
  attachments: Attachment[];
  replyToId?: string;
  opts?: SendOptions;
  /** Whether several attachments form an album. */
  useGroup: boolean;
  /** "grid" for pictures side by side. Any other value shows them one at a time. */
  mediaLayout?: string;
  /** The id of the user who has written the message. */
  myId: string | null;
  /** Whether the app may resend the message on its own, after a lost connection or a closed page. */
  autoRetry?: boolean;
}

/** Each message has its own record, because several pages write here at the same time. */
const RECORD_KEY = 'chat:outbox:';
/** Older versions stored all messages in this record. */
const FORMER_KEY = 'chat:persistent-outbox:v1';

const entries = new Map<string, OutboxEntry>();
/** Messages that this page has removed from the outbox. An earlier read of the database must not bring them back. */
const droppedIds = new Set<string>();
/** Entries that were in local storage. If one is missing there now, another page has sent or deleted it. */
const storedIds = new Set<string>();
let isLoaded = false;

/** The messages that are being sent, by client id. */
export const sendsInFlight = new Map<string, Promise<boolean>>();

/** All unsent messages on this device in the order of writing. */
export function listOutbox(): OutboxEntry[] {
  loadPersistentOutbox();
  for (const { clientId } of entries.values()) if (isGoneElsewhere(clientId)) forgetElsewhere(clientId);
  return [...entries.values()].sort(byWriting);
}

const byWriting = (a: OutboxEntry, b: OutboxEntry): number =>
  a.writtenAt && b.writtenAt ? a.writtenAt.localeCompare(b.writtenAt) : 0;

/** Whether another page has sent or deleted the message. */
export const isGoneElsewhere = (clientId: string): boolean =>
  storedIds.has(clientId) && readLocalValue(RECORD_KEY + clientId) === null;

/** The unsent messages that are not being sent at the moment. */
export const listIdleEntries = (): OutboxEntry[] => listOutbox().filter(({ clientId }) => !sendsInFlight.has(clientId));

export function findOutboxEntry(clientId: string): OutboxEntry | undefined {
  loadPersistentOutbox();
  return isGoneElsewhere(clientId) ? undefined : entries.get(clientId);
}

/** Loads the entries from local storage, once in a page. */
function loadPersistentOutbox(): void {
  if (isLoaded) return;
  isLoaded = true;
  const former = readLocalJson(FORMER_KEY);
  const formerEntries = Array.isArray(former) ? former.map(readEntry).filter((entry) => entry !== null) : [];
  // If the storage is full, the old record stays.
  if (formerEntries.map(storeEntry).every(Boolean)) storeLocalValue(FORMER_KEY, null);
  for (const entry of formerEntries) entries.set(entry.clientId, entry);
  for (const key of localKeys(RECORD_KEY)) takeStored(key);
}

/** Follows the changes of other pages. `onNews` is called after each change. */
export function followOtherPages(onNews: () => void): void {
  window.addEventListener('storage', ({ key, newValue }) => {
    if (!key?.startsWith(RECORD_KEY)) return;
    if (newValue === null) forgetElsewhere(key.slice(RECORD_KEY.length));
    else takeStored(key);
    onNews();
  });
}

function takeStored(key: string): void {
  const entry = readEntry(readLocalJson(key));
  if (!entry) return;
  entries.set(entry.clientId, entry);
  storedIds.add(entry.clientId);
  droppedIds.delete(entry.clientId);
}

/** Removes a message that another page has sent or deleted. A sent one comes back from the service. */
function forgetElsewhere(clientId: string): void {
  const entry = entries.get(clientId);
  letGo(clientId);
  if (entry && findMessage(entry.chatId, clientId)?.failed) {
    useChatStore.getState().removeMessage(entry.chatId, clientId);
  }
}

function letGo(clientId: string): void {
  entries.delete(clientId);
  storedIds.delete(clientId);
  droppedIds.add(clientId);
  void holdPage(false, clientId);
}

function storeEntry(entry: OutboxEntry): boolean {
  const isStored = storeLocalValue(RECORD_KEY + entry.clientId, JSON.stringify(entry));
  if (isStored) storedIds.add(entry.clientId);
  return isStored;
}

/** Adds the signed-in user's entries that are only in the database. */
export async function mergeStoredOutbox(): Promise<void> {
  loadPersistentOutbox();
  const records = await readOutboxRecords().catch(() => []);
  const missing = records
    .map(readEntry)
    .filter((entry) => entry !== null)
    .filter((entry) => isCurrentUserRecord(entry) && !entries.has(entry.clientId) && !droppedIds.has(entry.clientId))
    .filter(({ clientId }) => !isOutboxDiscarded(clientId));
  for (const entry of missing) {
    entries.set(entry.clientId, entry);
    storeEntry(entry);
  }
}

/** Stands in local storage for the message of a signed-out user. The database keeps the message itself. */
const SEALED = 'sealed';

/**
 * Leaves no readable message of a user who is not signed in. A message that the database cannot take now stays readable,
 * because it exists nowhere else, and the next sign-out tries again.
 */
export async function sealLeftOutbox(): Promise<void> {
  await sealLeftEdits();
  for (const entry of listOutbox()) {
    const isLeft = () => entry.myId !== getRememberedUserId();
    if (!isLeft()) continue;
    const isSealed = await saveOutboxRecord(entry).then(
      () => true,
      () => false,
    );
    const key = RECORD_KEY + entry.clientId;
    // Another page may have sent the message, or its user may have signed in again.
    if (isSealed && readLocalValue(key) !== null && isLeft()) storeLocalValue(key, SEALED);
  }
  if (!getLastAccountId()) return; // Without this check, a new device would create an empty database.
  await sealFormerRecords().catch(() => {
    // The next sign-out tries again.
  });
}

/** Stores an entry in all three places. Returns whether it would survive a crash. */
export async function persistOutboxRecord(entry: OutboxEntry): Promise<boolean> {
  loadPersistentOutbox();
  entries.set(entry.clientId, entry);
  droppedIds.delete(entry.clientId);
  // The page may have ended since, and sealed the messages.
  const isMirrored = isCurrentUserRecord(entry) && storeEntry(entry);
  if (!isMirrored) void holdPage(true, entry.clientId);
  // Without a database, local storage must be enough. If that is full too, the message lasts only as long as the page.
  const isStored = await whileStoring(saveOutboxRecord(entry)).then(
    () => true,
    () => isMirrored,
  );
  void holdPage(!isStored && entries.has(entry.clientId), entry.clientId);
  return isStored;
}

export function dropOutboxRecord(clientId: string): void {
  loadPersistentOutbox();
  letGo(clientId);
  storeLocalValue(RECORD_KEY + clientId, null);
  deleteOutboxRecord(clientId).catch(() => {
    // The service recognises the client id, so a remaining copy cannot be sent twice.
  });
}

/** Moves the user's unsent messages when their chat gets another id. */
export function moveOutboxEntries(chatId: string, newChatId: string): void {
  for (const entry of listOutbox()) {
    if (entry.chatId === chatId && isCurrentUserRecord(entry))
      void persistOutboxRecord({ ...entry, chatId: newChatId });
  }
}

/** Whether the user wants the app to resend failed messages on its own. */
export const wantsAutoRetry = (): boolean => isSwitchOn('autoRetryFailedMessages');

/** Messages of another account wait until that account is signed in again. */
export function isCurrentUserRecord({ myId }: Pick<OutboxEntry, 'myId'>): boolean {
  return Boolean(myId) && String(myId) === getSignedInUserId();
}

export const hasContent = ({ text, attachments }: Pick<OutboxEntry, 'text' | 'attachments'>): boolean =>
  text.trim() !== '' || attachments.length > 0;

/** Removes messages that the service already has. This happens when the page was closed before the answer came. */
export function dropDeliveredEntries(): void {
  const waiting = listIdleEntries();
  for (const chatId of new Set(waiting.map((entry) => entry.chatId))) {
    const delivered = new Set(messagesOf(chatId).map(({ id, clientId }) => id !== clientId && clientId));
    for (const entry of waiting) {
      if (entry.chatId !== chatId || !delivered.has(entry.clientId)) continue;
      dropOutboxRecord(entry.clientId);
      announceSent(entry, chatId);
    }
  }
}

/** Reads a stored entry and fills in missing fields. Null when the entry cannot be sent. */
function readEntry(value: unknown): OutboxEntry | null {
  const { clientId, chatId, text, attachments, useGroup, ...others } = asRecord(value);
  if (!clientId || !chatId) return null;
  const entry: OutboxEntry = {
    myId: null,
    ...others,
    clientId: String(clientId),
    chatId: String(chatId),
    text: typeof text === 'string' ? text : '',
    attachments: Array.isArray(attachments) ? (attachments.filter(isRecord) as unknown as Attachment[]) : [],
    useGroup: useGroup !== false,
  };
  return hasContent(entry) ? entry : null;
}
