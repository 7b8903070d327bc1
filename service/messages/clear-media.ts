import { dropUnusedMedia, findMedia } from '../media/media-store.ts';
import type { Call, Service } from '../service.ts';
import type { MessageRow } from '../state/records.ts';

/** Whether the user wants to delete the files with the messages. */
export const wantsFilesGone = ({ query, body }: Call) => query.cleanupMedia === '1' || body.cleanupMedia === true;

/** Deletes the files of deleted messages. Files that are still in use stay. */
export async function clearMediaOf(service: Service, messages: MessageRow[]): Promise<void> {
  const addresses = new Set(messages.flatMap((message) => message.attachments).map((attachment) => attachment.url));
  const files = [...addresses].map((address) => findMedia(service, address)).filter((file) => file !== undefined);
  if (files.length) await dropUnusedMedia(service, files);
}
