/** What goes out at once, as a message of its own: a person's number, a place. */

import type { Attachment } from '../core/records/message';
import type { ComposerTarget } from './send-composer-message';

interface SharedContact {
  name: string;
  phone: string;
}

/** Sends name and number of people; whoever has neither is left out. */
export function shareContact({ onSend, replyTo }: ComposerTarget, contacts: readonly SharedContact[]): void {
  const attachments = contacts.filter(({ name, phone }) => name || phone).map(describeContact);
  // What fails stays in the chat, and says so there.
  if (attachments.length > 0) void onSend?.('', attachments, replyTo?.id);
}

function describeContact({ name, phone }: SharedContact): Attachment {
  const number = phone.replace(/[^\d+]/g, '');
  return {
    kind: 'contact',
    url: number && `tel:${number}`,
    name: name || undefined,
    meta: { name: name || undefined, phone: phone || undefined },
  };
}
