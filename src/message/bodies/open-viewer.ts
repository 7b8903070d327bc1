import { peekCachedMediaUrl } from '../../core/cache/media-cache';
import type { Attachment, Message } from '../../core/records/message';
import { isVideoAttachment } from '../media/attachment-kinds';
import { isMediaClickSuppressed } from '../media/media-clicks';
import { useLightboxStore } from '../viewer/lightbox-store';

/** Opens pictures and videos of a message in the viewer. The click at the end of a long press does nothing. */
export function openInViewer(msg: Message, files: readonly Attachment[], index = 0, kind?: string): void {
  if (isMediaClickSuppressed()) return;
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
