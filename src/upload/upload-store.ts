/** The state of the signed-in user's uploads. */

import { create } from 'zustand';
import type { Attachment } from '../core/records/message';
import { calculateUploadProgress, normalizeBytes } from '../core/text/bytes';
import type { SendOptions } from '../composer/sending/outbox';
import { entryOf } from '../core/text/values';

/** The key for unsent messages with files in local storage. */
export const UPLOADS_KEY = 'chat:upload-queue:v1';
/** The key for the log of uploads. */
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

/** One file in the queue. */
export interface UploadItem {
  uploadId: string;
  /** The id of the file's message. */
  clientMessageId: string;
  chatId: string;
  kind: UploadKind;
  /** The path of the file on the phone. */
  localFileReference?: string;
  /** An address that shows the file in this page. */
  localUrl?: string;
  fileName: string;
  mimeType: string;
  totalBytes: number;
  uploadedBytes: number;
  /** In percent. */
  progress: number;
  status: UploadStatus;
  createdAt: number;
  updatedAt: number;
  /** How often the app has retried the upload on its own. */
  retryCount: number;
  durationSec?: number;
  /** The shape of a video note. */
  shape?: string;
  /** The dimensions of a picture or video. They give its place in the chat the final size from the start. */
  width?: number;
  height?: number;
  /** The message for the user while the upload is stopped. */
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
  /** The ids of its uploads, in their order. */
  uploadIds: string[];
  /** Attachments that need no upload. */
  staticAttachments: Attachment[];
  replyToId?: string;
  opts?: SendOptions;
  useGroup: boolean;
  mediaLayout?: string;
  /** The id of the user who has written the message. */
  myId: string | null;
  createdAt: number;
  /** The newest message of the chat at the time of writing. */
  writtenAfterId?: string;
  /** Set while the outbox is taking over the message. */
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
  /** Removes a message and all its uploads. */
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
    const item = findUpload(uploadId);
    if (!item) return;
    const next = normalizeItem({ ...item, ...patch, progress: patch.progress, updatedAt: Date.now() });
    set({ items: { ...get().items, [uploadId]: next } });
  },
  removeItem: (uploadId) => set({ items: without(get().items, uploadId) }),
  setMessageRecord: (record) => set({ messages: { ...get().messages, [record.clientMessageId]: record } }),
  patchMessageRecord: (clientMessageId, patch) => {
    const record = findUploadMessage(clientMessageId);
    if (record) set({ messages: { ...get().messages, [clientMessageId]: { ...record, ...patch } } });
  },
  removeMessage: (clientMessageId) => {
    const others = Object.entries(get().items).filter(([, item]) => item.clientMessageId !== clientMessageId);
    set({ items: Object.fromEntries(others), messages: without(get().messages, clientMessageId) });
  },
}));

/** One upload. Undefined when the outbox has taken over its message. */
export const useUpload = (uploadId: string | undefined): UploadItem | undefined =>
  useUploadStore(({ items }) => entryOf(items, uploadId));

export const findUpload = (uploadId: string): UploadItem | undefined =>
  entryOf(useUploadStore.getState().items, uploadId);

export const findUploadMessage = (clientMessageId: string): UploadMessageRecord | undefined =>
  entryOf(useUploadStore.getState().messages, clientMessageId);

/** The remaining uploads of a message, in their order. */
export function uploadsOf({ uploadIds }: Pick<UploadMessageRecord, 'uploadIds'>): UploadItem[] {
  const { items } = useUploadStore.getState();
  return uploadIds.map((id) => entryOf(items, id)).filter((item) => item !== undefined);
}

/** A message with several files shows the first of these states that any of its files has. */
const BY_URGENCY = ['uploading', 'preparing', 'processing', 'queued', 'paused', 'failed', 'cancelled'] as const;

export const aggregateUploadStatus = (items: readonly Pick<UploadItem, 'status'>[]): UploadStatus =>
  BY_URGENCY.find((status) => items.some((item) => item.status === status)) ?? 'sent';

/** Corrects sizes that do not match. Without a given progress, it is computed from the bytes. */
export function normalizeItem(item: Omit<UploadItem, 'progress'> & { progress?: number }): UploadItem {
  const { uploadedBytes, progress } = calculateUploadProgress(item.uploadedBytes, item.totalBytes);
  return { ...item, totalBytes: normalizeBytes(item.totalBytes), uploadedBytes, progress: item.progress ?? progress };
}

function without<T>(records: Record<string, T>, id: string): Record<string, T> {
  const { [id]: _removed, ...others } = records;
  return others;
}
