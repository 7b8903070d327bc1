/*
 * Builds names for saved files, keeping a given name and otherwise joining the kind, the message
 * id and the best known extension.
 */
import type { MediaAttachmentRef } from '../../core/api/media-cleanup';
import type { Message } from '../../core/records/message';
import { fileNameExtension } from '../../core/text/file-names';
import { mimeExtension } from '../../core/text/mime-types';

const USUAL_EXTENSIONS = new Map([
  ['round', 'mp4'],
  ['voice', 'm4a'],
  ['photo', 'jpg'],
  ['video', 'mp4'],
]);

type NamedFile = Pick<MediaAttachmentRef, 'name' | 'kind' | 'mime' | 'url'>;

/** The name under which a file of a message is saved. `index` tells apart several files without names. */
export function attachmentDownloadName({ name, kind, mime, url }: NamedFile, messageId: string, index = 0): string {
  if (name?.trim()) return name;
  // The MIME type goes before the address. A round video skips both and so always ends in mp4.
  const known = kind === 'round' ? undefined : (mimeExtension(mime) ?? fileNameExtension(url));
  const extension = known ?? USUAL_EXTENSIONS.get(kind);
  // Counts from one: the second file of message 42 gets '42-2'.
  const place = `${messageId}-${index + 1}`;
  return extension ? `${kind || 'file'}-${place}.${extension}` : `file-${place}`;
}

export function voiceDownloadName({ id, attachments = [], mediaUrl }: Message): string {
  // Only the first attachment is looked at. Without one, the extension comes from `mediaUrl`, so
  // '/a.ogg?sig=1' in message 7 gives 'voice-7.ogg'.
  const [file] = attachments;
  if (file?.name?.trim()) return file.name;
  const extension = mimeExtension(file?.mime) ?? fileNameExtension(file?.url) ?? fileNameExtension(mediaUrl) ?? 'm4a';
  return `voice-${id}.${extension}`;
}
