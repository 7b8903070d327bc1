/*
 * Opens the media of a 'round' message in the lightbox, as a list with this single item and
 * details about its sender.
 */
import { MESSAGE_MENU } from '../../core/menu-labels';
import type { Attachment, Message } from '../../core/records/message';
import { useLightboxStore } from '../../message/viewer/lightbox-store';
import { attachmentDownloadName } from './download-names';
import type { MessageAction } from './message-action';

export const openRound: MessageAction = {
  label: MESSAGE_MENU.openRound,
  icon: 'eye',
  // Offered only when there is something to play: the right kind and an address for the file.
  isOffered: ({ message }) => roundOf(message) !== undefined,
  run: ({ message }) => {
    const round = roundOf(message);
    // Looked up again, because the message may have changed between the offer and the click.
    if (!round) return;
    const { id: messageId, from, author, authorAvatar: senderAvatar, rawTime: createdAt, caption } = message;
    const senderName = from === 'me' ? 'Вы' : author;
    const name = attachmentDownloadName(round, messageId);
    const about = { messageId, senderName, createdAt, caption };
    useLightboxStore.getState().openMedia([{ ...round, name, ...about }], 0, { ...about, senderAvatar });
  },
};

function roundOf({ kind, attachments = [], mediaUrl }: Message): Attachment | undefined {
  if (kind !== 'round') return undefined;
  // The first attachment with an address wins, even if others stand before it. `mediaUrl` is the
  // fallback, and then the type stays undefined.
  const url = attachments.find((file) => file.url)?.url ?? mediaUrl;
  const mime = attachments.find((file) => file.url)?.mime;
  return url ? { kind: 'round', url, downloadUrl: url, mime } : undefined;
}
