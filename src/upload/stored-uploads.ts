/**
 * Unsent messages with files outlive the page in local storage. All accounts and all pages share one record there: each
 * page writes only the messages that it has claimed, and takes over those that no other page has.
 */

import { getSignedInUserId } from '../core/stores/signed-in-user';
import { asRecord, isRecord } from '../core/text/values';
import { readLocalJson, storeLocalValue } from '../platform/local-storage';
import { holdAlone } from '../platform/page-locks';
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
  messages: Record<string, UploadMessageRecord>;
}

/** Messages of this page, with the function that lets another page have them. Also those that are gone by now. */
const claims = new Map<string, () => void>();
let timer: ReturnType<typeof setTimeout> | undefined;
let lastWritten = '';

/** Brings back the signed-in user's messages that no page works on, and resolves with them. */
export async function hydrateUploadStore(): Promise<UploadMessageRecord[]> {
  const userId = getSignedInUserId();
  const taken: UploadMessageRecord[] = [];
  for (const { clientMessageId, myId } of Object.values(readStored().messages)) {
    if (!userId || myId !== userId || claims.has(clientMessageId)) continue;
    if (!(await claimMessage(clientMessageId))) continue;
    // Its page may have sent or dropped it before it closed.
    const { messages, items } = readStored();
    const record = messages[clientMessageId];
    if (!record || getSignedInUserId() !== userId) continue;
    const { addItems, setMessageRecord } = useUploadStore.getState();
    addItems(record.uploadIds.flatMap((id) => items[id] ?? []).map(asInterrupted));
    const waiting = { ...record, finalizedAt: undefined };
    setMessageRecord(waiting);
    taken.push(waiting);
  }
  return taken;
}

/** False while another page works on the message. */
export async function claimMessage(clientMessageId: string): Promise<boolean> {
  const release = await holdAlone(`chat-upload:${clientMessageId}`);
  if (release) claims.set(clientMessageId, release);
  return release !== null;
}

/** Writes soon what has changed; how far a transfer is matters to nobody after it broke off. */
export function storeUploadsSoon(): void {
  timer ??= setTimeout(storeUploads, WRITE_AFTER_MS);
}

export function storeUploads(): void {
  clearTimeout(timer);
  timer = undefined;
  const own = ownUploads();
  const text = JSON.stringify(own);
  if (text === lastWritten) return;
  lastWritten = text;

  const others = readStored();
  const isOthers = ({ clientMessageId }: UploadItem | UploadMessageRecord) => !claims.has(clientMessageId);
  const items = { ...filterRecords(others.items, isOthers), ...own.items };
  const messages = { ...filterRecords(others.messages, isOthers), ...own.messages };
  const isEmpty = Object.keys(messages).length === 0;
  storeLocalValue(UPLOADS_KEY, isEmpty ? null : JSON.stringify({ version: 1, items, messages }));
}

/** Stores everything and lets go of it: another person uses this page now. */
export function releaseUploads(): void {
  storeUploads();
  for (const release of claims.values()) release();
  claims.clear();
  lastWritten = '';
}

/** The files of every message that waits on this device, whoever wrote it. */
export const readStoredUploadIds = (): ReadonlySet<string> => new Set(Object.keys(readStored().items));

function ownUploads(): StoredUploads {
  const { items, messages } = useUploadStore.getState();
  const isKept = ({ status, clientMessageId }: UploadItem) => status !== 'cancelled' && clientMessageId in messages;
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

/** A stored upload after its page has closed: what was running stands still until somebody wants it to go on. */
function asInterrupted(item: UploadItem): UploadItem {
  // An address of the page that has gone shows nothing any more.
  const localUrl = item.localUrl?.startsWith('blob:') ? undefined : item.localUrl;
  const restored = normalizeItem({ ...item, localUrl, uploadedBytes: item.status === 'sent' ? item.totalBytes : 0 });
  if (ENDED.includes(item.status)) return restored;
  return { ...restored, status: 'paused', error: item.error ?? INTERRUPTED_TEXT };
}
