/** The kinds of attachments and messages. For a new one, the compiler names the places that have to know it. */

/** The kinds of attachments with a file in the media storage. */
export const MEDIA_ATTACHMENT_KINDS = ['photo', 'video', 'voice', 'audio', 'music', 'round', 'file'] as const;

const ATTACHMENT_KINDS = [...MEDIA_ATTACHMENT_KINDS, 'sticker', 'location', 'contact'] as const;

export type AttachmentKind = (typeof ATTACHMENT_KINDS)[number];

/** A message with a single attachment has its kind. A single song is shown as a list of songs. */
export type MessageKind = 'text' | 'poll' | 'media-group' | Exclude<AttachmentKind, 'audio' | 'music'>;

/** What the app does not know is a file. */
export const attachmentKindOf = (kind: unknown): AttachmentKind =>
  ATTACHMENT_KINDS.find((known) => known === kind) ?? 'file';
