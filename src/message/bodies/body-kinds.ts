import type { Message } from '../../core/records/message';

export type BodyKind =
  | 'sticker'
  | 'album'
  | 'photo'
  | 'video'
  | 'voice'
  | 'round'
  | 'file'
  | 'location'
  | 'contact'
  | 'poll'
  | 'attachment'
  | 'text';

interface BodyParts {
  /** How the words under the body are read; it has none without this. */
  caption?: 'markup' | 'plain';
  hasLinkCard?: boolean;
  /** Bots may put buttons below. */
  hasKeyboard?: boolean;
}

/** What belongs to a message besides its body. */
export const BODY_PARTS: Readonly<Record<BodyKind, BodyParts>> = {
  sticker: {},
  album: { caption: 'markup', hasLinkCard: true, hasKeyboard: true },
  photo: { caption: 'markup', hasKeyboard: true },
  video: { caption: 'markup', hasKeyboard: true },
  voice: { caption: 'markup', hasKeyboard: true },
  round: { caption: 'markup', hasKeyboard: true },
  file: { caption: 'markup', hasKeyboard: true },
  location: { caption: 'plain' },
  contact: { caption: 'plain' },
  poll: {},
  attachment: { caption: 'markup', hasKeyboard: true },
  text: { hasLinkCard: true, hasKeyboard: true },
};

/** Which body a message has. One without the record that its kind needs is a text. */
export function bodyKindOf(msg: Message): BodyKind {
  const { kind = 'text', attachments = [], location, contact } = msg;
  if (kind === 'sticker') return kind;
  if (kind === 'media-group' || isMediaGroup(msg)) return 'album';
  if (kind === 'location') return location ? kind : 'text';
  if (kind === 'contact') return contact ? kind : 'text';
  if (kind === 'text') return attachments.length > 0 ? 'attachment' : 'text';
  return kind;
}

/** Whether several files make one message. */
export function isMediaGroup({ kind, attachments = [] }: Message): boolean {
  return kind === 'media-group' || (attachments.length > 1 && ['photo', 'video', 'file', 'text'].includes(kind));
}

/** The words under a body. Files and texts may carry them as their text. */
export function captionOf({ text, caption }: Message, kind: BodyKind): string {
  return (kind === 'file' || kind === 'attachment' || kind === 'album' ? caption || text : caption) ?? '';
}
