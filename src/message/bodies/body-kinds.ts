import type { MessageKind } from '../../core/message-kinds';
import type { Message } from '../../core/records/message';

export type BodyKind = Exclude<MessageKind, 'media-group'> | 'album' | 'attachment';

interface BodyParts {
  /** How the caption below the body is formatted. Without this, the kind has no caption. */
  caption?: 'markup' | 'plain';
  hasLinkCard?: boolean;
  /** Whether a bot can add buttons. */
  hasKeyboard?: boolean;
}

/** The parts that a message can have besides its body. */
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

/** The kind of a message's body. A message without the data for its kind is shown as text. */
export function bodyKindOf(msg: Message): BodyKind {
  const { kind = 'text', attachments = [], location, contact } = msg;
  if (kind === 'sticker') return kind;
  if (kind === 'media-group' || isMediaGroup(msg)) return 'album';
  if (kind === 'location') return location ? kind : 'text';
  if (kind === 'contact') return contact ? kind : 'text';
  if (kind === 'text') return attachments.length > 0 ? 'attachment' : 'text';
  return kind;
}

/** Whether the message has several files. */
export function isMediaGroup({ kind, attachments = [] }: Message): boolean {
  return kind === 'media-group' || (attachments.length > 1 && ['photo', 'video', 'file', 'text'].includes(kind));
}

/** The caption below a body. Files and albums can have it in their `text`. */
export function captionOf({ text, caption }: Message, kind: BodyKind): string {
  return (kind === 'file' || kind === 'attachment' || kind === 'album' ? caption || text : caption) ?? '';
}
