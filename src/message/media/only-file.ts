import type { Attachment, Message } from '../../core/records/message';

/** The only file of a message. A message that is just being created may have no attachment yet. */
export const onlyFile = ({ attachments, kind, mediaUrl }: Message): Attachment =>
  attachments?.[0] ?? { kind, url: mediaUrl };
