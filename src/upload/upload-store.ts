/** How far the files of unsent messages are. Only the uploads of the signed-in user stand here. */

import { create } from 'zustand';
import type { Attachment } from '../core/records/message';
import { calculateUploadProgress, normalizeBytes } from '../core/text/bytes';
import type { SendOptions } from '../composer/sending/outbox';

/** Where unsent messages with files outlive the page. */
export const UPLOADS_KEY = 'chat:upload-queue:v1';
/** Where the diary of uploads is kept. */
export const UPLOAD_LOG_KEY = 'chat:upload-log:v1';

export type UploadKind = 'photo' | 'video' | 'audio' | 'voice' | 'round' | 'file';

export type UploadStatus =
  | 'queued'
  | 'preparing'
  | 'uploading'
  | 'processing'
  | 'paused'
  | 'sent'
  | 'failed'
  | 'cancelled';

/** One file on its way. */
export interface UploadItem {
  uploadId: string;
  /** The message that the file belongs to. */
  clientMessageId: string;
  chatId: string;
  kind: UploadKind;
  /** Where the phone keeps the file. */
  localFileReference?: string;
  /** An address under which this page can show the file. */
  localUrl?: string;
  fileName: string;
  mimeType: string;
  totalBytes: number;
  uploadedBytes: number;
  /** Percent. */
  progress: number;
  status: UploadStatus;
  createdAt: number;
  updatedAt: number;
  /** Tries that were made without the user. */
  retryCount: number;
  durationSec?: number;
  /** Mask of a video note. */
  shape?: string;
  /** Measures of a picture or film, so that its place in the chat has its final size at once. */
  width?: number;
  height?: number;
  /** What to tell the user while the upload stands still. */
  error?: string;
  /** The service's record of the file. */
  attachment?: Attachment;
  serverAttachmentId?: string;
}

/** A message that waits for its files. */
export interface UploadMessageRecord {
  clientMessageId: string;
  chatId: string;
  text: string;
  /** Its files, in order. */
  uploadIds: string[];
  /** What goes along without an upload. */
  staticAttachments: Attachment[];
  replyToId?: string;
  opts?: SendOptions;
  useGroup: boolean;
  mediaLayout?: string;
  /** Whose message it is. */
  myId: string | null;
  createdAt: number;
  /** The chat's newest message at that moment. */
  writtenAfterId?: string;
  /** Set while the message is being handed over. */
  finalizedAt?: number;
}

interface UploadStore {
  items: Record<string, UploadItem>;
  messages: Record<string, UploadMessageRecord>;
  addItems: (items: readonly UploadItem[]) => void;
  patchItem: (uploadId: string, patch: Partial<UploadItem>) => void;
  removeItem: (uploadId: string) => void;
  setMessageRecord: (record: UploadMessageRecord) => void;
  patchMessageRecord: (clientMessageId: string, patch: Partial<UploadMessageRecord>) => void;
  /** Forgets a message with all its files. */
  removeMessage: (clientMessageId: string) => void;
}

export const useUploadStore = create<UploadStore>()((set, get) => ({
  items: {},
  messages: {},

  addItems: (items) => {
    const added = Object.fromEntries(items.map((item) => [item.uploadId, normalizeItem(item)]));
    set({ items: { ...get().items, ...added } });
  },
  patchItem: (uploadId, patch) => {
    const item = get().items[uploadId];
    if (!item) return;
    const next = normalizeItem({ ...item, ...patch, progress: patch.progress, updatedAt: Date.now() });
    set({ items: { ...get().items, [uploadId]: next } });
  },
  removeItem: (uploadId) => set({ items: without(get().items, uploadId) }),
  setMessageRecord: (record) => set({ messages: { ...get().messages, [record.clientMessageId]: record } }),
  patchMessageRecord: (clientMessageId, patch) => {
    const record = get().messages[clientMessageId];
    if (record) set({ messages: { ...get().messages, [clientMessageId]: { ...record, ...patch } } });
  },
  removeMessage: (clientMessageId) => {
    const others = Object.entries(get().items).filter(([, item]) => item.clientMessageId !== clientMessageId);
    set({ items: Object.fromEntries(others), messages: without(get().messages, clientMessageId) });
  },
}));

/** One upload, for whatever shows its file; nothing once the message has been handed over. */
export const useUpload = (uploadId: string | undefined): UploadItem | undefined =>
  useUploadStore(({ items }) => (uploadId ? items[uploadId] : undefined));

export const findUploadMessage = (clientMessageId: string): UploadMessageRecord | undefined =>
  useUploadStore.getState().messages[clientMessageId];

/** The files of a message that are still with it, in order. */
export function uploadsOf({ uploadIds }: Pick<UploadMessageRecord, 'uploadIds'>): UploadItem[] {
  const { items } = useUploadStore.getState();
  return uploadIds.map((id) => items[id]).filter((item) => item !== undefined);
}

/** What is told of a message with several files: the first of these that one of them has. */
const BY_URGENCY = ['uploading', 'preparing', 'processing', 'queued', 'paused', 'failed', 'cancelled'] as const;

export const aggregateUploadStatus = (items: readonly Pick<UploadItem, 'status'>[]): UploadStatus =>
  BY_URGENCY.find((status) => items.some((item) => item.status === status)) ?? 'sent';

/** Sizes that fit each other. Without a progress of its own an upload has that of its bytes. */
export function normalizeItem(item: Omit<UploadItem, 'progress'> & { progress?: number }): UploadItem {
  const { uploadedBytes, progress } = calculateUploadProgress(item.uploadedBytes, item.totalBytes);
  return { ...item, totalBytes: normalizeBytes(item.totalBytes), uploadedBytes, progress: item.progress ?? progress };
}

function without<T>(records: Record<string, T>, id: string): Record<string, T> {
  const { [id]: _removed, ...others } = records;
  return others;
}
