/** Deletes uploaded files that no message will show: after a deletion, or a cancelled or failed upload. */

import { MEDIA_ATTACHMENT_KINDS } from '../message-kinds';
import type { Attachment } from '../records/message';
import { apiFetch } from './api-fetch';
import { socketApiRequest } from './socket-request';

/** A stored file as the service knows it. */
export type MediaAttachmentRef = Pick<
  Attachment,
  'id' | 'attachmentId' | 'kind' | 'url' | 'downloadUrl' | 'previewUrl' | 'mime' | 'name' | 'size' | 'meta'
>;

/** Never fails. The service clears away the files that could not be deleted. */
export async function cleanupUploadedMedia(attachments: readonly MediaAttachmentRef[]): Promise<void> {
  const stored = attachments.filter(({ url, kind }) => url && isStoredMediaKind(kind));
  const ids = new Set(stored.map(mediaAttachmentIdForDeletion).filter((id) => id !== null));
  const byAddress = stored.filter((attachment) => mediaAttachmentIdForDeletion(attachment) === null);

  await Promise.allSettled([
    ...[...ids].map((id) => apiFetch(`/media/attachments/${encodeURIComponent(id)}`, { method: 'DELETE' })),
    byAddress.length > 0 && deleteByAddress(byAddress),
  ]);
}

/** The id under which the file can be deleted. Some attachments carry an id with another meaning. */
export function mediaAttachmentIdForDeletion({ attachmentId, id, meta, url }: MediaAttachmentRef): string | null {
  const storedId = attachmentId ?? id ?? meta?.attachmentId;
  const isStorageId = meta?.media === true || Boolean(meta?.attachmentId) || url?.includes('/media/attachments/');
  return storedId && isStorageId ? String(storedId) : null;
}

/** Whether attachments of this kind have a file in the media storage. */
export const isStoredMediaKind = (kind: string): boolean =>
  (MEDIA_ATTACHMENT_KINDS as readonly string[]).includes(kind);

const deleteByAddress = (attachments: MediaAttachmentRef[]) =>
  socketApiRequest({
    method: 'DELETE',
    path: '/media',
    timeoutMs: 2500,
    body: {
      urls: attachments.map(({ url }) => url),
      attachments,
      deleteFromDb: true,
      deleteFromCloud: true,
      cleanupMedia: true,
    },
  });
