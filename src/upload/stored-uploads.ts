/**
 * Stores unsent messages with files in local storage, so that they survive a reload. All accounts and pages share one
 * record. A page writes only the messages that it has claimed, and can claim those that no other page has. The messages
 * of users who have signed out are sealed.
 */

import { sealText, unsealText } from '../core/cache/device-seal';
import { getRememberedUserId, getSignedInUserId } from '../core/stores/signed-in-user';
import { asRecord, entryOf, isRecord } from '../core/text/values';
import { readLocalJson, storeLocalValue } from '../platform/browser/local-storage';
import { holdPage } from '../platform/browser/page-hold';
import { holdAlone } from '../platform/browser/page-locks';
import {
  normalizeItem,
  type UploadItem,
  type UploadMessageRecord,
  type UploadStatus,
  UPLOADS_KEY,
  useUploadStore,
} from './upload-store';

const WRITE_AFTER_MS = 180;
export const INTERRUPTED_TEXT = 'Загрузка была прервана. Нажмите повтор, чтобы продолжить.';

interface StoredUploads {
  items: Record<string, UploadItem>;
  messages: Record<string, UploadMessageRecord & { sealed?: string }>;
}

/**
 * The messages that this page has claimed, each with the function that releases it. Finished messages stay in this map.
 */
const claims = new Map<string, () => void>();
let timer: ReturnType<typeof setTimeout> | undefined;
let lastWritten = '';

interface LeftMessage {
  record: UploadMessageRecord;
  /** The file that was under way when its page closed. */
  stopped: UploadItem | undefined;
}

/** Claims the signed-in user's messages that no other page has, and resolves with them. */
export async function hydrateUploadStore(): Promise<LeftMessage[]> {
  const userId = getSignedInUserId();
  const taken: LeftMessage[] = [];
  for (const { clientMessageId, myId, sealed } of Object.values(readStored().messages)) {
    if (!userId || myId !== userId || claims.has(clientMessageId)) continue;
    // This must be done before claiming the message. This page could otherwise store its messages without this one.
    const opened = sealed === undefined ? null : await openMessage(sealed).catch(() => undefined);
    if (opened === undefined || !(await claimMessage(clientMessageId))) continue;
    // Before it closed, the other page may have sent or deleted the message. Or the user has left: then this page must not
    // store again what is being sealed.
    const message = opened ?? findMessage(clientMessageId);
    if (!message || !entryOf(readStored().messages, clientMessageId) || getSignedInUserId() === null) {
      releaseMessage(clientMessageId);
      continue;
    }
    const { addItems, setMessageRecord } = useUploadStore.getState();
    addItems(message.items.map(asInterrupted));
    const waiting = { ...message.record, finalizedAt: undefined };
    setMessageRecord(waiting);
    taken.push({ record: waiting, stopped: message.items.find(({ status }) => !ENDED.includes(status)) });
  }
  return taken;
}

interface StoredMessage {
  record: UploadMessageRecord;
  items: UploadItem[];
}

/** A message that is not sealed. */
function findMessage(clientMessageId: string): StoredMessage | null {
  const { messages, items } = readStored();
  const record = entryOf(messages, clientMessageId);
  return record && record.sealed === undefined
    ? { record, items: record.uploadIds.flatMap((id) => entryOf(items, id) ?? []) }
    : null;
}

/** Null when the key of the message is lost. Fails when the message cannot be opened now. */
async function openMessage(sealed: string): Promise<StoredMessage | null> {
  const text = await unsealText(sealed);
  return text === null ? null : (JSON.parse(text) as StoredMessage);
}

/**
 * Leaves no readable message of a user who is not signed in. The ids stay, because the stored files belong to them. A
 * message that cannot be sealed now stays readable until the next sign-out, because it exists nowhere else.
 */
export async function sealLeftUploads(): Promise<void> {
  for (const { clientMessageId, chatId, uploadIds, myId } of Object.values(readStored().messages)) {
    const message = findMessage(clientMessageId);
    if (!message || myId === getRememberedUserId()) continue;
    const text = await sealText(JSON.stringify(message)).catch(() => null);
    // Another page may have changed the record meanwhile.
    const { messages, items } = readStored();
    if (!text || !entryOf(messages, clientMessageId) || myId === getRememberedUserId()) continue;
    for (const id of uploadIds) delete items[id];
    const ids = { clientMessageId, chatId, uploadIds, myId } as UploadMessageRecord;
    messages[clientMessageId] = { ...ids, sealed: text };
    writeStored({ items, messages });
  }
}

/** Returns false when another page has claimed the message. */
export async function claimMessage(clientMessageId: string): Promise<boolean> {
  const release = await holdAlone(`chat-upload:${clientMessageId}`);
  if (release) claims.set(clientMessageId, release);
  return release !== null;
}

/** A claimed message that is not in the store would be deleted from the record with the next change. */
function releaseMessage(clientMessageId: string): void {
  claims.get(clientMessageId)?.();
  claims.delete(clientMessageId);
}

/** Stores changes soon. Progress is left out, because an interrupted transfer starts again anyway. */
export function storeUploadsSoon(): void {
  timer ??= setTimeout(storeUploads, WRITE_AFTER_MS);
}

export function storeUploads(): void {
  clearTimeout(timer);
  timer = undefined;
  const own = ownUploads();
  const text = JSON.stringify(own);
  if (text === lastWritten) return;

  const others = readStored();
  const isOthers = ({ clientMessageId }: UploadItem | UploadMessageRecord) => !claims.has(clientMessageId);
  const items = { ...filterRecords(others.items, isOthers), ...own.items };
  const messages = { ...filterRecords(others.messages, isOthers), ...own.messages };
  const isStored = writeStored({ items, messages });
  lastWritten = isStored ? text : '';
  // With a full storage, the messages last only as long as the page.
  void holdPage(!isStored && Object.keys(own.messages).length > 0, UPLOADS_KEY);
}

/** The messages that this page has stored, and that another one has sent or deleted since. */
export function listEndedElsewhere(): UploadMessageRecord[] {
  const { messages } = readStored();
  const own = lastWritten ? Object.values(useUploadStore.getState().messages) : [];
  return own.filter(({ clientMessageId }) => !entryOf(messages, clientMessageId));
}

function writeStored({ items, messages }: StoredUploads): boolean {
  const isEmpty = Object.keys(messages).length === 0;
  return storeLocalValue(UPLOADS_KEY, isEmpty ? null : JSON.stringify({ version: 1, items, messages }));
}

/** Stores everything and releases all messages, because their user leaves. */
export function releaseUploads(): void {
  storeUploads();
  for (const clientMessageId of claims.keys()) releaseMessage(clientMessageId);
  lastWritten = '';
  void holdPage(false, UPLOADS_KEY);
}

/** The upload ids of all messages on this device, for all users. */
export const readStoredUploadIds = (): ReadonlySet<string> =>
  new Set(Object.values(readStored().messages).flatMap(({ uploadIds }) => uploadIds));

/** Whether messages of the signed-in user wait for their files, in this page or another one. */
export const hasStoredUploads = (): boolean =>
  Object.values(readStored().messages).some(({ myId }) => myId === getSignedInUserId());

function ownUploads(): StoredUploads {
  const { items, messages } = useUploadStore.getState();
  const isKept = ({ status, clientMessageId }: UploadItem) =>
    status !== 'cancelled' && Object.hasOwn(messages, clientMessageId);
  const kept = Object.values(items)
    .filter(isKept)
    .map((item) => ({ ...item, uploadedBytes: 0, progress: 0, updatedAt: item.createdAt }));
  return { items: Object.fromEntries(kept.map((item) => [item.uploadId, item])), messages };
}

function readStored(): StoredUploads {
  const stored = asRecord(readLocalJson(UPLOADS_KEY));
  const items = filterRecords(
    asRecord(stored.items) as unknown as StoredUploads['items'],
    (item) => isRecord(item) && Boolean(item.uploadId && item.clientMessageId && item.chatId),
  );
  const messages = filterRecords(
    asRecord(stored.messages) as unknown as StoredUploads['messages'],
    (record) => isRecord(record) && Boolean(record.clientMessageId && record.chatId) && Array.isArray(record.uploadIds),
  );
  return { items, messages };
}

const filterRecords = <T>(records: Record<string, T>, isKept: (record: T) => boolean): Record<string, T> =>
  Object.fromEntries(Object.entries(records).filter(([, record]) => isKept(record)));

const ENDED: readonly UploadStatus[] = ['sent', 'failed', 'paused'];

/** An upload from a closed page. If it was running, it is now paused until it is resumed. */
function asInterrupted(item: UploadItem): UploadItem {
  // The address belongs to the closed page and no longer works.
  const localUrl = item.localUrl?.startsWith('blob:') ? undefined : item.localUrl;
  const restored = normalizeItem({ ...item, localUrl, uploadedBytes: item.status === 'sent' ? item.totalBytes : 0 });
  if (ENDED.includes(item.status)) return restored;
  return { ...restored, status: 'paused', error: item.error ?? INTERRUPTED_TEXT };
}
