/*
 * Connects the HTTP routes to the media table and to the processing jobs. A handler turns a key,
 * token, id or address into a row, which then goes to sendFile, attachmentOf or dropUnusedMedia.
 * The delete routes select rows by owner before they pass them on, because dropUnusedMedia does
 * not look at the owner. It does skip a row whose address the state still mentions, so a delete
 * request can succeed and leave the file in place.
 */
import { badRequest, forbidden, notFound } from '../http/api-error.ts';
import { isRecord, readIds, readText, requireId } from '../http/read.ts';
import { sendFile } from '../http/send-file.ts';
import { attachmentOf, dropUnusedMedia, findMedia, media, mediaFile } from './media-store.ts';
import type { Processing } from './processing.ts';
import type { Service } from '../service.ts';

/**
 * A long lifetime fits here, because storeMedia draws a new random key for each file, so changed
 * content gets another address.
 */
const YEAR_S = 31_536_000;

/** Reading stored files, their state after an upload, and their deletion. */
export function registerMedia(service: Service, processing: Processing): void {
  service.publicRoute(
    'GET /media/:key/:name',
    ({ params, request, reply }) => {
      const row = media(service).get(params.key ?? '');
      if (!row) throw notFound('Файл удалён');
      // Whatever a file contains, no script may run on this address when the file is opened directly.
      reply
        .header('Content-Security-Policy', "default-src 'none'; style-src 'unsafe-inline'; sandbox")
        .header('Cache-Control', `private, max-age=${YEAR_S}, immutable`);
      const { size, mime, pace } = row;
      return sendFile(request, reply, { path: mediaFile(service, row), size, mime, pace });
    },
    { base: 'products' },
  );

  service.route('POST /upload/processing', ({ user, body }) => processing.ask(readText(body.token, 100), user.id));

  service.route('DELETE /upload/processing', async ({ user, body }) => {
    // For an unknown token, cancel returns undefined, which dropUnusedMedia skips, so cancelling
    // twice is no error. For a token of another user, cancel throws before anything is deleted.
    await dropUnusedMedia(service, [processing.cancel(readText(body.token, 100), user.id)]);
  });

  service.route('POST /chats/:chatId/media-status', ({ user, params, body }) => {
    const chatId = requireId(params.chatId);
    if (!service.chats.member(chatId, user.id)) throw forbidden();
    // The ids come from the client. Without the filter by chat, a member of one chat could ask
    // about messages of others.
    const messages = readIds(body.messageIds)
      .slice(0, 100)
      .map((id) => service.chats.message(id))
      .filter((message) => message?.chatId === chatId);
    const attachments = messages.flatMap((message) =>
      (message?.attachments ?? []).flatMap((attachment) => {
        const row = findMedia(service, attachment.url);
        if (!row) return [];
        const backgroundProcessing = processing.isWorkingOn(row);
        // The order matters: values of the row replace older ones of the attachment, and the
        // current processing state replaces both.
        attachment.meta = { ...attachment.meta, ...row.meta, backgroundProcessing };
        const { url, size, mime } = attachmentOf(row);
        return [{ messageId: message?.id, url, downloadUrl: url, size, mime, meta: attachment.meta }];
      }),
    );
    return { attachments };
  });

  // Deletes only the user's own uploads. Files of messages are deleted with their messages.
  service.route('DELETE /media/attachments/:attachmentId', async ({ user, params }) => {
    const id = requireId(params.attachmentId);
    // An id that belongs to somebody else gives an empty list, so the request succeeds without
    // deleting.
    await dropUnusedMedia(
      service,
      [...media(service).values()].filter((row) => row.id === id && row.ownerId === user.id),
    );
  });

  service.route('DELETE /media', async ({ user, body }) => {
    const attachments = Array.isArray(body.attachments) ? body.attachments : [];
    const urls = Array.isArray(body.urls) ? body.urls : [];
    const addresses = [...urls, ...attachments.map((entry) => (isRecord(entry) ? entry.url : undefined))];
    const rows = addresses.map((address) => findMedia(service, readText(address)));
    // This also removes the undefined results for addresses that match no row.
    await dropUnusedMedia(
      service,
      rows.filter((row) => row?.ownerId === user.id),
    );
  });

  // This service cannot recognise speech. It only returns texts that are already known.
  service.route('POST /media/voice/transcribe', ({ body }) => {
    const row = findMedia(service, readText(body.url));
    if (!row) throw badRequest('Запись не найдена');
    return { text: row.transcript ?? '' };
  });
}
