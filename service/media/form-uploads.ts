/*
 * Accepts files sent as a form, through one route for general files and one for voice recordings.
 * In both, withForm supplies the fields and the received files, and storeMedia takes each file
 * over from its path. General files then go through processing, while a voice message is returned
 * as an attachment at once.
 */
import { join } from 'node:path';
import { badRequest } from '../http/api-error.ts';
import { withForm } from '../http/form.ts';
import { isRecord, readText } from '../http/read.ts';
import { attachmentOf, storeMedia } from './media-store.ts';
import type { Processing } from './processing.ts';
import { withSpace } from './storage-errors.ts';
import type { Service } from '../service.ts';

/** Uploads as a form, for files that the storage has refused and for voice messages. */
export function registerFormUploads(service: Service, processing: Processing): void {
  const folder = join(service.filesDir, 'forms');

  service.route('POST /upload', async ({ user, request }) =>
    withSpace(() =>
      withForm(request, folder, async ({ fields, files }) => {
        if (!files.length) throw badRequest('Выберите файл');
        // Form fields are spread last, so they win over the same names in the header.
        const { kind, chatUploadFileName } = { ...readMetadata(request.headers['x-chat-upload-metadata']), ...fields };
        const attachments = [];
        for (const { path, name, mime } of files) {
          // One given name cannot fit several files, so with more than one each keeps its own.
          const ownName = files.length === 1 ? readText(chatUploadFileName, 255) : '';
          const media = { ownerId: user.id, name: ownName || name, mime, kind: readText(kind) };
          attachments.push(processing.begin(await storeMedia(service, { move: path }, media)));
        }
        return { attachments };
      }),
    ),
  );

  service.route('POST /media/voice', async ({ user, request }) =>
    withSpace(() =>
      withForm(request, folder, async ({ fields, files: [file] }) => {
        if (!file) throw badRequest('Запись не пришла');
        // A missing or unreadable duration becomes NaN, which fails the check "> 0" below, and the
        // media is stored without a duration.
        const duration = Number(fields.duration ?? fields.durationSec);
        const mime = fields.mime || file.mime;
        // A sound recording may be labelled as video, so both are accepted. The type is then
        // stored as audio: video/webm becomes audio/webm.
        if (!/^(audio|video)\//.test(mime)) throw badRequest('Это не запись голоса');
        const media = await storeMedia(
          service,
          { move: file.path },
          {
            ownerId: user.id,
            name: file.name || 'Голосовое сообщение',
            mime: mime.replace(/^video\//, 'audio/'),
            kind: 'voice',
            meta: duration > 0 ? { duration } : {},
          },
        );
        return { attachment: attachmentOf(media) };
      }),
    ),
  );
}

/** The phone shell's uploader can send only files, so the other fields are in a header. */
function readMetadata(header: string | string[] | undefined): Record<string, unknown> {
  if (!header) return {};
  try {
    // The JSON is percent-encoded, since header values cannot carry arbitrary Unicode. Broken
    // encoding or broken JSON is refused, but valid JSON that is no record counts as empty.
    const metadata: unknown = JSON.parse(decodeURIComponent(String(header)));
    return isRecord(metadata) ? metadata : {};
  } catch {
    throw badRequest('Неверное описание загрузки');
  }
}
