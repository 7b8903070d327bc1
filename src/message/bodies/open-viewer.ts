import { peekCachedMediaUrl } from '../../core/cache/media-cache';
import type { Attachment, Message } from '../../core/records/message';
import { isVideoAttachment } from '../media/attachment-kinds';
import { useLightboxStore } from '../viewer/lightbox-store';

/** Opens pictures and videos of a message in the viewer. */
export function openInViewer(msg: Message, files: readonly Attachment[], index = 0, kind?: string): void {
  const items = files.map((file) => ({
    ...file,
    // The copy that is already on screen appears without delay.
    url: peekCachedMediaUrl(file.url) ?? file.url,
    downloadUrl: file.url,
    kind: kind ?? (isVideoAttachment(file) ? 'video' : 'photo'),
  }));
  useLightboxStore.getState().openMedia(items, index, {
    messageId: msg.id,
    senderName: msg.from === 'me' ? 'Вы' : msg.author,
    senderAvatar: msg.authorAvatar,
    createdAt: msg.rawTime,
    caption: msg.caption,
  });
}
