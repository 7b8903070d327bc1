import type { Attachment, Message } from '../../core/records/message';

/** The file that a message consists of. One that is just being made may have no record yet. */
export const onlyFile = ({ attachments, kind, mediaUrl }: Message): Attachment =>
  attachments?.[0] ?? { kind, url: mediaUrl };
