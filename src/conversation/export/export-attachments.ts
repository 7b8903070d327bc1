import { isOwnMediaHost } from '../../core/cache/media-addresses';
import type { Attachment } from '../../core/records/message';
import { exportKindLabel } from '../../core/text/kind-labels';
import { toText } from '../../core/text/values';
import { escapeHtml } from './export-escape';
import type { TextPiece } from './export-file';
import { type ExportedMedia, isMedia, MAX_TOTAL_BYTES, mediaAddress, type MediaMap } from './export-media';

/**
 * Writes attachments into an exported chat, with their content while there is room. After that, the page shows media of
 * the app's own hosts from there. Foreign hosts would learn who opens the page and when, so their media become links.
 */
export function createAttachmentWriter(media: MediaMap) {
  let written = 0;

  /** The content of a file. It counts again at every place where it stands. */
  const take = (address: string): ExportedMedia | undefined => {
    const file = media.get(address);
    if (!file || written >= MAX_TOTAL_BYTES) return undefined;
    written += file.size;
    return file;
  };

  return (attachment: Attachment): readonly TextPiece[] => {
    const address = mediaAddress(attachment);
    const label = exportKindLabel(attachment.kind);
    if (!address)
      return [`<div class="att att-meta">${escapeHtml([label, ...contactOf(attachment)].join(' · '))}</div>`];
    const name = escapeHtml(attachment.name || label);
    const file = isMedia(attachment) ? take(address) : undefined;
    const link = `href="${escapeHtml(address)}" target="_blank" rel="noreferrer noopener"`;
    const isShown = file !== undefined || isOwnMediaHost(new URL(address));
    switch (isShown ? formOf(attachment, file) : linkFormOf(attachment)) {
      case 'image':
        return file
          ? [
              '<label class="att att-img"><input type="checkbox"><img src="',
              ...dataOf(file),
              `" alt="${name}" loading="lazy"></label>`,
            ]
          : [`<a class="att att-img" ${link}><img src="${escapeHtml(address)}" alt="${name}" loading="lazy"></a>`];
      case 'video':
        return [
          '<video class="att att-video" src="',
          ...sourceOf(address, file),
          '" controls preload="metadata"></video>',
        ];
      case 'audio':
        return [
          `<div class="att att-audio"><div class="att-name">${name}</div><audio src="`,
          ...sourceOf(address, file),
          '" controls preload="none"></audio></div>',
        ];
      case 'place':
        return [`<a class="att att-file" ${link}>${name}</a>`];
      case 'file':
        return [
          '<a class="att att-file" href="',
          // Without its type, the browser saves the file and never opens it as a page.
          ...sourceOf(address, file && { ...file, mime: '' }),
          `" download="${name}" target="_blank" rel="noreferrer noopener">📎 ${name}</a>`,
        ];
    }
  };
}

const contactOf = ({ kind, name, meta }: Attachment): string[] =>
  kind === 'contact' ? [name, toText(meta?.phone)].filter((text) => text !== undefined) : [];

type Form = 'image' | 'video' | 'audio' | 'place' | 'file';

const linkFormOf = ({ kind }: Attachment): Form => (kind === 'location' ? 'place' : 'file');

function formOf({ kind, mime = '' }: Attachment, file: ExportedMedia | undefined): Form {
  const type = file?.mime || mime;
  if (kind === 'location') return 'place';
  // An SVG picture can hold scripts. They would run when somebody opens the picture by itself.
  if (/svg/i.test(type)) return 'file';
  if (['voice', 'music', 'audio'].includes(kind)) return 'audio';
  if (kind === 'video' || kind === 'round' || /^video\//i.test(type)) return 'video';
  if (kind === 'photo' || kind === 'sticker' || /^image\//i.test(type)) return 'image';
  if (/^audio\//i.test(type)) return 'audio';
  return 'file';
}

const sourceOf = (address: string, file: ExportedMedia | undefined): TextPiece[] =>
  file ? dataOf(file) : [escapeHtml(address)];

const MEDIA_TYPE = /^(?:image|video|audio)\/[\w.+-]+$/;

const dataOf = ({ mime, content }: ExportedMedia): TextPiece[] => [
  `data:${MEDIA_TYPE.test(mime) ? mime : 'application/octet-stream'};base64,`,
  content,
];
