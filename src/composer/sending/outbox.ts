/**
 * Messages on their way to the service. Each stands in memory, in local storage and in a database from the moment it
 * was written until the service has it or the user gives it up, so that neither a reload nor a crash loses one.
 */

import { localKeys, readLocalJson, readLocalValue, storeLocalValue } from '../../platform/local-storage';
import { holdPage } from '../../platform/page-hold';
import type { Attachment } from '../../core/records/message';
import { getSignedInUserId } from '../../core/stores/signed-in-user';
import { findMessage, messagesOf, useChatStore } from '../../core/stores/chat-store';
import { useSettingsStore } from '../../core/stores/settings-store';
import { asRecord, isRecord } from '../../core/text/values';
import { deleteOutboxRecord, readOutboxRecords, saveOutboxRecord } from './outbox-db';
import { announceSent } from './sent-messages';

export interface SendOptions {
  /** The part of the answered message that is quoted. */
  replyQuote?: string;
  silent?: boolean;
  /** When to publish the message, as an ISO time. */
  scheduledAt?: string;
  topicId?: string;
  /** The channel post that the message comments on. */
  parentMessageId?: string;
  linkPreviewDisabled?: boolean;
  /** Several files: one message with all of them, or one for each. */
  sendMode?: 'group' | 'individual';
}

export interface OutboxEntry {
  /** Names the message until the service gives it an id; a repeated send of the same name is stored once. */
  clientId: string;
  /** A placeholder until the service has made the chat. */
  chatId: string;
  /** When it was written; entries of older versions do not tell. */
  writtenAt?: string;
  /** The chat's newest message at that moment. */
  writtenAfterId?: string;
  /** As the user wrote it: plain, also in a secret chat. */
  text: string;
  /** Files that the service has already, stickers, a place or a contact. */
  attachments: Attachment[];
  replyToId?: string;
  opts?: SendOptions;
  /** Several attachments make one album. */
  useGroup: boolean;
  /** "grid"; anything else is an album to leaf through. */
  mediaLayout?: string;
  /** Whose message it is. */
  myId: string | null;
  /** Whether the app itself may try again when the connection fails or the page closes. */
  autoRetry?: boolean;
}

/** One record for each message: several pages write here at the same time. */
const RECORD_KEY = 'chat:outbox:';
/** Older versions kept all messages in one. */
const FORMER_KEY = 'chat:persistent-outbox:v1';
const DISCARD_MEMORY_MS = 30_000;

const entries = new Map<string, OutboxEntry>();
const discardedIds = new Set<string>();
/** What left the outbox on this page: a read of the database that began earlier must not bring it back. */
const droppedIds = new Set<string>();
/** Entries that stand in local storage: one that is missing there was sent or taken back on another page. */
const storedIds = new Set<string>();
let isLoaded = false;

/** The running sends by client id. */
export const sendsInFlight = new Map<string, Promise<boolean>>();

/** Every unsent message of this device, in the order of writing. */
export function listOutbox(): OutboxEntry[] {
  loadPersistentOutbox();
  for (const { clientId } of entries.values()) if (isGoneElsewhere(clientId)) letGo(clientId);
  return [...entries.values()].sort(byWriting);
}

const byWriting = (a: OutboxEntry, b: OutboxEntry): number =>
  a.writtenAt && b.writtenAt ? a.writtenAt.localeCompare(b.writtenAt) : 0;

/** Whether another page has sent the message or taken it back. */
export const isGoneElsewhere = (clientId: string): boolean =>
  storedIds.has(clientId) && readLocalValue(RECORD_KEY + clientId) === null;

/** Those of them that nobody is sending at the moment. */
export const listIdleEntries = (): OutboxEntry[] => listOutbox().filter(({ clientId }) => !sendsInFlight.has(clientId));

export function findOutboxEntry(clientId: string): OutboxEntry | undefined {
  loadPersistentOutbox();
  return isGoneElsewhere(clientId) ? undefined : entries.get(clientId);
}

/** Fills the memory from local storage, once a page. */
function loadPersistentOutbox(): void {
  if (isLoaded) return;
  isLoaded = true;
  const former = readLocalJson(FORMER_KEY);
  const formerEntries = Array.isArray(former) ? former.map(readEntry).filter((entry) => entry !== null) : [];
  // In a full storage they stay as they are.
  if (formerEntries.map(storeEntry).every(Boolean)) storeLocalValue(FORMER_KEY, null);
  for (const entry of formerEntries) entries.set(entry.clientId, entry);
  for (const key of localKeys(RECORD_KEY)) takeStored(key);
}

/** Follows what other pages write down, send and take back; `onNews` is told of each change. */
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

/** A message that was only waiting here goes; one that was sent comes back as the service's. */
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

/** Adds what only the database still holds. */
export async function mergeStoredOutbox(): Promise<void> {
  loadPersistentOutbox();
  const records = await readOutboxRecords().catch(() => []);
  const missing = records
    .map(readEntry)
    .filter((entry) => entry !== null)
    .filter(({ clientId }) => !entries.has(clientId) && !droppedIds.has(clientId));
  for (const entry of missing) {
    entries.set(entry.clientId, entry);
    storeEntry(entry);
  }
}

/** Stores an entry in all three places; answers whether it would survive a crash. */
export async function persistOutboxRecord(entry: OutboxEntry): Promise<boolean> {
  loadPersistentOutbox();
  entries.set(entry.clientId, entry);
  droppedIds.delete(entry.clientId);
  const isMirrored = storeEntry(entry);
  // Without a database, local storage has to do; where that is full as well, the message lasts as long as the page.
  const isStored = await saveOutboxRecord(entry).then(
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
    // The service knows the message by its client id: a copy that stays behind cannot send it twice.
  });
}

/** Lets the user's unsent messages follow their chat when it gets another id. */
export function moveOutboxEntries(chatId: string, newChatId: string): void {
  for (const entry of listOutbox()) {
    if (entry.chatId === chatId && isCurrentUserRecord(entry))
      void persistOutboxRecord({ ...entry, chatId: newChatId });
  }
}

/** The user gives a message up. A send under way notices at its next step. */
export function discardOutboxMessage(clientId: string): void {
  if (!clientId) return;
  const entry = findOutboxEntry(clientId);
  discardedIds.add(clientId);
  dropOutboxRecord(clientId);
  if (entry) useChatStore.getState().removeMessage(entry.chatId, clientId);
  if (!sendsInFlight.has(clientId)) setTimeout(() => forgetDiscard(clientId), DISCARD_MEMORY_MS);
}

export const isOutboxDiscarded = (clientId: string): boolean => discardedIds.has(clientId);

export const forgetDiscard = (clientId: string): boolean => discardedIds.delete(clientId);

/** Whether the user wants the app to send by itself what had no connection. */
export const wantsAutoRetry = (): boolean =>
  useSettingsStore.getState().settings?.extendedSettings?.autoRetryFailedMessages === true;

/** Messages of another account wait until that account is signed in again. */
export function isCurrentUserRecord({ myId }: Pick<OutboxEntry, 'myId'>): boolean {
  return Boolean(myId) && String(myId) === getSignedInUserId();
}

export const hasContent = ({ text, attachments }: Pick<OutboxEntry, 'text' | 'attachments'>): boolean =>
  text.trim() !== '' || attachments.length > 0;

/** Takes messages out of the outbox that the service turns out to hold: the page closed before it heard so. */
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

/** A stored entry, completed; nothing for what cannot be sent. */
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
