import type { Attachment } from '../../core/records/message';
import { userTimeLabel } from '../../core/stores/user-clock';
import { localFormat } from '../../core/stores/date-formats';
import { isAudioAttachment, isRoundAttachment, isVideoAttachment } from '../media/attachment-kinds';
import type { LightboxContext, LightboxItem } from './lightbox-store';

/** The form in which the viewer shows an item. */
type ViewedLook = 'image' | 'video' | 'audio' | 'file';

export function lookOf(item: Attachment): ViewedLook {
  if (item.kind === 'photo' || item.mime?.startsWith('image/')) return 'image';
  if (isRoundAttachment(item) || isVideoAttachment(item)) return 'video';
  return isAudioAttachment(item) ? 'audio' : 'file';
}

/** Pictures and videos can be zoomed and turned, but video notes cannot. */
export const isZoomable = (item: Attachment): boolean =>
  ['image', 'video'].includes(lookOf(item)) && !isRoundAttachment(item);

const TITLES: Readonly<Record<ViewedLook, string>> = {
  image: 'Изображение',
  video: 'Видео',
  audio: 'Аудио',
  file: 'Файл',
};

export const titleOf = (item: Attachment): string =>
  item.name || (isRoundAttachment(item) ? 'Кружок' : TITLES[lookOf(item)]);

/** The address for showing, saving and copying an item. */
export const addressOf = ({ downloadUrl, url = '' }: Attachment): string => downloadUrl || url;

/** Data about the item's message. */
export function detailsOf(item: LightboxItem, context: LightboxContext | null): LightboxContext {
  return {
    messageId: item.messageId || context?.messageId,
    chatId: item.chatId || context?.chatId,
    senderName: item.senderName || context?.senderName,
    senderAvatar: context?.senderAvatar,
    createdAt: item.createdAt || context?.createdAt,
    caption: item.caption || context?.caption,
  };
}

/** The time of sending, for example "5 марта в 14:07". Empty when the time is invalid. */
export function sentAtLabel(createdAt = ''): string {
  const time = userTimeLabel(createdAt);
  return time && `${dayFormat.format(new Date(createdAt))} в ${time}`;
}

const dayFormat = localFormat({ day: 'numeric', month: 'long' });

/** Whether a caption is too long to be shown fully at first. */
export const isLongCaption = (caption: string): boolean =>
  Array.from(caption).length > 140 || caption.split(/\r\n|\r|\n/).length > 2;
